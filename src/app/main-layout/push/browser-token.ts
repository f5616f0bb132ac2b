import { initializeApp } from '@firebase/app';
import { getMessaging, getToken, isSupported } from '@firebase/messaging';

import { environment } from '../../../environments/environment';

/**
 * The token by which the push service reaches this browser. The library starts the service worker
 * `public/firebase-messaging-sw.js`, which it finds by this name. The worker itself doesn't use the library, because that would
 * show notifications with texts of its own.
 */
export async function browserToken(): Promise<string> {
  if (!(await isSupported())) throw new Error("This browser can't receive push messages");
  const { publicKey, ...project } = environment.push;
  return getToken(getMessaging(initializeApp(project)), { vapidKey: publicKey });
}
