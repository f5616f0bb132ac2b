import { initializeApp } from '@firebase/app';
import { getMessaging, getToken, isSupported } from '@firebase/messaging';

import { environment } from '../../../environments/environment';

/**
 * The token under which the push project reaches this browser. The library starts `public/firebase-messaging-sw.js`, which
 * it finds by its name. That worker goes without the library, which would word its notices by itself.
 */
export async function browserToken(): Promise<string> {
  if (!(await isSupported())) throw new Error("This browser can't receive push messages");
  const { publicKey, ...project } = environment.push;
  return getToken(getMessaging(initializeApp(project)), { vapidKey: publicKey });
}
