import type { Store, Stored } from '../../platform/store.ts';

/** Where a user's push messages go: a phone by its own id, a browser by its token. */
export interface PushDevice extends Stored {
  userId: number;
  uuid: string | null;
  token: string | null;
  /** Messages are held back until then. */
  snoozeUntil: string | null;
}

/** Whether no device of a user takes a push now. */
export const isSnoozed = (devices: readonly PushDevice[]): boolean =>
  devices.length > 0 && devices.every(({ snoozeUntil }) => Date.parse(snoozeUntil ?? '') > Date.now());

export const pushDevices = (store: Store) => store.collection<PushDevice>('pushDevices');
