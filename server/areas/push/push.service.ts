import type { Store, Stored } from '../../platform/store.ts';

/** Where a user's push messages go: a phone by its own id, a browser by its token. */
export interface PushDevice extends Stored {
  userId: number;
  uuid: string | null;
  token: string | null;
  /** Messages are held back until then. */
  snoozeUntil: string | null;
}

/** Push messages reach it. A browser that gets none is known only for its snooze. */
export const isReached = ({ uuid, token }: PushDevice): boolean => Boolean(uuid ?? token);

/** Whether a user wants no push now: a snooze is for its own device, and for all where that gets none. */
export function isSnoozed(devices: readonly PushDevice[]): boolean {
  const isAsleep = ({ snoozeUntil }: PushDevice) => Date.parse(snoozeUntil ?? '') > Date.now();
  const reached = devices.filter(isReached);
  return (reached.length > 0 && reached.every(isAsleep)) || devices.some((one) => !isReached(one) && isAsleep(one));
}

export const pushDevices = (store: Store) => store.collection<PushDevice>('pushDevices');
