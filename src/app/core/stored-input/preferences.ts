import { Preferences } from '@capacitor/preferences';

import { parsedJson } from '../stored-values.model';

/** Reads a value from the device. Undefined if there is none, or if it isn't valid JSON. */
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

/** Registers where the id of the signed-in user is read from. */
export const readInputOwner = (from: typeof userId): void => void (userId = from);

/**
 * The key for a draft of the signed-in user. Drafts are stored separately for each user of the device. They are deleted when
 * the user signs out, after a question.
 */
export const keyOfInput = (name: string): string => `${input}${userId()} ${name}`;

/** Whether the device holds drafts of the signed-in user, also from an earlier visit. */
export async function keepsInput(): Promise<boolean> {
  const { keys } = await Preferences.keys();
  const kept = await Promise.all(keys.filter((key) => key.startsWith(keyOfInput(''))).map((key) => readStored(key)));
  return kept.some(isFilled);
}

const isFilled = (value: unknown): boolean =>
  typeof value === 'object' ? Object.values(value ?? {}).some(isFilled) : Boolean(value);

/** The name of the database for files that belong to drafts (`shared/files/waiting-files.ts`). */
export const filesDatabase = (owner: unknown = userId()): string => `waitingFiles ${owner}`;

export const ownerOf = (key: string): string => key.split(' ')[1]!;
/** Stores when this user has last used the device. */
export const keepSeen = (owner: string): Promise<void> =>
  Preferences.set({ key: input + owner, value: String(Date.now()) });

/**
 * Deletes stored values, except these keys and the drafts of other users. With `keepsInput`, the user's own drafts are kept
 * too.
 */
export async function clearStored(except: string[], keepsInput = false): Promise<void> {
  const own = keyOfInput('');
  if (!keepsInput) globalThis.indexedDB?.deleteDatabase(filesDatabase());
  const { keys } = await Preferences.keys();
  const isKept = (key: string) =>
    except.includes(key) || (key.startsWith(input) && (keepsInput || !key.startsWith(own)));
  await Promise.all(keys.filter((key) => !isKept(key)).map((key) => Preferences.remove({ key })));
}
