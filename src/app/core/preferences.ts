import { Preferences } from '@capacitor/preferences';

import { parsedJson } from './stored-values.model';

/** What the device keeps under `key`; nothing when there is none or when it can't be read. */
export async function readStored<T>(key: string): Promise<T | undefined> {
  const { value } = await Preferences.get({ key });
  return (parsedJson(value) as T | null) ?? undefined;
}

export async function store(key: string, value: unknown): Promise<void> {
  await Preferences.set({ key, value: JSON.stringify(value) });
  if (key.startsWith(input)) await keepSeen(ownerOf(key));
}

export const forget = (key: string): Promise<void> => Preferences.remove({ key });

export const input = 'input ';
let userId = (): number | undefined => undefined;

/** Who is signed in. */
export const readInputOwner = (from: typeof userId): void => void (userId = from);

/**
 * For what the signed-in user types and hasn't sent. It waits for them, whoever else uses the device meanwhile, and is deleted
 * when they sign out, which asks first.
 */
export const keyOfInput = (name: string): string => `${input}${userId()} ${name}`;

/** Whether the device keeps anything of theirs, maybe written before the console was opened. */
export async function keepsInput(): Promise<boolean> {
  const { keys } = await Preferences.keys();
  const kept = await Promise.all(keys.filter((key) => key.startsWith(keyOfInput(''))).map((key) => readStored(key)));
  return kept.some(isFilled);
}

const isFilled = (value: unknown): boolean =>
  typeof value === 'object' ? Object.values(value ?? {}).some(isFilled) : Boolean(value);

/** The database of the files that go with it: see `shared/files/waiting-files.ts`. */
export const filesDatabase = (owner: unknown = userId()): string => `waitingFiles ${owner}`;

export const ownerOf = (key: string): string => key.split(' ')[1]!;
/** When the owner was here last stands beside what they have typed. */
export const keepSeen = (owner: string): Promise<void> =>
  Preferences.set({ key: input + owner, value: String(Date.now()) });

/** The signed-in user's input can be kept too, with its files; that of others is. */
export async function clearStored(except: string[], keepsInput = false): Promise<void> {
  const own = keyOfInput('');
  if (!keepsInput) globalThis.indexedDB?.deleteDatabase(filesDatabase());
  const { keys } = await Preferences.keys();
  const isKept = (key: string) =>
    except.includes(key) || (key.startsWith(input) && (keepsInput || !key.startsWith(own)));
  await Promise.all(keys.filter((key) => !isKept(key)).map((key) => Preferences.remove({ key })));
}
