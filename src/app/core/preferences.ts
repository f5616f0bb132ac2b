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

/** For what is typed and not sent: it is deleted by signing out, which asks first, and when somebody else signs in. */
export const keyOfInput = (name: string): string => input + name;

/** Whether the device keeps anything under such a key, maybe written before the console was opened. */
export async function keepsInput(): Promise<boolean> {
  const { keys } = await Preferences.keys();
  const kept = await Promise.all(keys.filter((key) => key.startsWith(input)).map((key) => readStored(key)));
  return kept.some(isFilled);
}

const isFilled = (value: unknown): boolean =>
  typeof value === 'object' ? Object.values(value ?? {}).some(isFilled) : Boolean(value);

/** The database of the files that wait on the device: see `shared/files/waiting-files.ts`. */
export const filesDatabase = 'waitingFiles';

/** What is typed and not sent can be kept too, with its files. */
export async function clearStored(except: string[], keepsInput = false): Promise<void> {
  if (!keepsInput) globalThis.indexedDB?.deleteDatabase(filesDatabase);
  const { keys } = await Preferences.keys();
  const isKept = (key: string) => except.includes(key) || (keepsInput && key.startsWith(input));
  await Promise.all(keys.filter((key) => !isKept(key)).map((key) => Preferences.remove({ key })));
}
