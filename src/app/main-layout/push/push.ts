import { Capacitor } from '@capacitor/core';

import { environment } from '../../../environments/environment';

/** Whether this deployment sends push messages: through the phone shell, or to browsers when it has a push project. */
export const hasPush = (): boolean =>
  Capacitor.isNativePlatform() || Boolean(environment.push.apiKey && environment.push.publicKey);

/** The console's path in the address of a message. Undefined if the address leads elsewhere. */
export function consolePath(address: unknown): string | undefined {
  const start = typeof address === 'string' ? address.search(/\bmain\b/) : -1;
  return start < 0 ? undefined : `/${String(address).slice(start)}`;
}
