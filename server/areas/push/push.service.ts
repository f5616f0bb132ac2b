import type { Store, Stored } from '../../platform/store.ts';

/** A device for push messages. A phone is known by its own id, a browser by its token. */
export interface PushDevice extends Stored {
  userId: number;
  uuid: string | null;
  token: string | null;
  /** Push messages are paused until this time. */
  snoozeUntil: string | null;
}

/** Whether the device can get push messages. Other browsers are stored only for their snooze time. */
export const isReached = ({ uuid, token }: PushDevice): boolean => Boolean(uuid ?? token);

/**
 * Whether a user has paused push messages: on all devices that can get them, or on a browser that can't, which counts for all.
 */
export function isSnoozed(devices: readonly PushDevice[]): boolean {
  const isAsleep = ({ snoozeUntil }: PushDevice) => Date.parse(snoozeUntil ?? '') > Date.now();
  const reached = devices.filter(isReached);
  return (
    (reached.length > 0 && reached.every(isAsleep)) || devices.some((device) => !isReached(device) && isAsleep(device))
  );
}

export const pushDevices = (store: Store) => store.collection<PushDevice>('pushDevices');
