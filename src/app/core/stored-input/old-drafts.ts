/*
 * Goes through the owners named in the stored input keys, renews the last use of some and removes
 * what the long absent left.
 */
import { Preferences } from '@capacitor/preferences';

import { filesDatabase, forget, input, keepSeen, ownerOf } from './preferences';

const longestAway = 30 * 86_400_000;

/** Deletes the drafts of users who haven't used this device for thirty days. */
export async function deleteOldDrafts(present?: number): Promise<void> {
  const keys = (await Preferences.keys()).keys.filter((key) => key.startsWith(input));
  for (const owner of new Set(keys.map(ownerOf))) {
    const { value } = await Preferences.get({ key: input + owner });
    // Without a stored time, the count starts now. Otherwise null would be read as 0 and
    // everything deleted at once.
    if (!value || owner === String(present)) await keepSeen(owner);
    else if (Date.now() - Number(value) > longestAway) {
      globalThis.indexedDB?.deleteDatabase(filesDatabase(owner));
      await Promise.all(keys.filter((key) => ownerOf(key) === owner).map(forget));
    }
  }
}
