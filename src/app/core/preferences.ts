import { Preferences } from '@capacitor/preferences';

import { parsedJson } from './stored-values.model';

/** What the device keeps under `key`; nothing when there is none or when it can't be read. */
export async function readStored<T>(key: string): Promise<T | undefined> {
  const { value } = await Preferences.get({ key });
  return (parsedJson(value) as T | null) ?? undefined;
}

export async function store(key: string, value: unknown): Promise<void> {
  await Preferences.set({ key, value: JSON.stringify(value) });
}

export const forget = (key: string): Promise<void> => Preferences.remove({ key });

const input = 'input ';

/** For what is typed and not sent: it is deleted with the sign-out, which asks first. */
export const keyOfInput = (name: string): string => input + name;

/** Whether the device keeps anything under such a key, maybe written before the console was opened. */
export async function keepsInput(): Promise<boolean> {
  const { keys } = await Preferences.keys();
  const kept = await Promise.all(keys.filter((key) => key.startsWith(input)).map((key) => readStored(key)));
  return kept.some(isFilled);
}

const isFilled = (value: unknown): boolean =>
  typeof value === 'object' ? Object.values(value ?? {}).some(isFilled) : Boolean(value);

/** What the keys of unsent checklists begin with. */
export const checklistKey = keyOfInput('taskChecklist ');

/** The database of the files that wait on the device: see `shared/files/waiting-files.ts`. */
export const filesDatabase = 'waitingFiles';

/** The answers of checklists that aren't sent, with their files, can be kept too. */
export async function clearStored(except: string[], keepsAnswers = false): Promise<void> {
  if (!keepsAnswers) globalThis.indexedDB?.deleteDatabase(filesDatabase);
  const { keys } = await Preferences.keys();
  const isKept = (key: string) => except.includes(key) || (keepsAnswers && key.startsWith(checklistKey));
  await Promise.all(keys.filter((key) => !isKept(key)).map((key) => Preferences.remove({ key })));
}
