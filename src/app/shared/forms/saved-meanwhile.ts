import { asText } from './draft';

/**
 * Why a field that saves itself hasn't done so: a colleague has given it another value than the user has seen. The entry stays,
 * beside an `app-unsaved-entry`; saved again, it replaces the colleague's.
 */
export class SavedMeanwhile extends Error {
  constructor(caption: string) {
    super(`Somebody else has just saved "${caption}". Your entry is not saved yet.`);
  }
}

/** What refusals have told of a colleague's values, by what the user sees: the page may not show them yet. */
const told = new WeakMap<object, object>();

/** Fails where a change would replace something that the user hasn't seen. Made once more, it is meant. */
export function checkSeen(caption: string, change: object, seen: object, stored: object): void {
  const [before, now] = [{ ...seen, ...told.get(seen) }, stored] as Record<string, unknown>[];
  if (!Object.entries(change).some(([name, value]) => replacesUnseen(value, before![name], now![name]))) return;
  const news = Object.fromEntries(Object.keys(change).map((name) => [name, now![name]]));
  told.set(seen, { ...told.get(seen), ...news });
  throw new SavedMeanwhile(caption);
}

/** Whether `entered` would replace something that the user hasn't seen. A switch has only one other side to go to. */
export function replacesUnseen(entered: unknown, seen: unknown, stored: unknown): boolean {
  // A server trims what it stores, and that is nobody's change.
  const isStored = (value: unknown) => asText(value).trim() === asText(stored).trim();
  return typeof entered !== 'boolean' && !isStored(seen) && !isStored(entered);
}
