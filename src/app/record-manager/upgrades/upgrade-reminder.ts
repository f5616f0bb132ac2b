import { DateTime } from 'luxon';

import { readStored, store } from '../../core/stored-input/preferences';

const key = 'roomUpgradeChecked';

/** Whether the upgrade prices have been opened on this device since the last reminder. */
export async function areUpgradesSeen(): Promise<boolean> {
  const seen = await readStored<{ set: string; expires: string }>(key);
  return Number(seen?.set) === 1 && Date.parse(seen!.expires) >= Date.now();
}

/** Marks the prices as seen until the time of the next reminder, which is tomorrow at "HH:mm" in this time zone. */
export function markUpgradesSeen(reminder: string, zone: string | undefined): Promise<void> {
  const [hour = 0, minute = 0] = reminder.split(':').map((part) => Number(part) || 0);
  const expires = DateTime.local({ zone }).startOf('day').set({ hour, minute }).plus({ days: 1 });
  return store(key, { set: '1', expires: expires.toJSDate() });
}
