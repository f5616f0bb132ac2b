import { DateTime } from 'luxon';

import { readStored, store } from '../../core/preferences';

const key = 'roomUpgradeChecked';

/** Whether somebody has looked at the upgrade prices since the reminder last came due. */
export async function areUpgradesSeen(): Promise<boolean> {
  const seen = await readStored<{ set: string; expires: string }>(key);
  return Number(seen?.set) === 1 && Date.parse(seen!.expires) >= Date.now();
}

/** They count as seen until tomorrow at the `reminder`'s time of day, "HH:mm" in that time zone. */
export function markUpgradesSeen(reminder: string, zone: string | undefined): Promise<void> {
  const [hour = 0, minute = 0] = reminder.split(':').map((part) => Number(part) || 0);
  const expires = DateTime.local({ zone }).startOf('day').set({ hour, minute }).plus({ days: 1 });
  return store(key, { set: '1', expires: expires.toJSDate() });
}
