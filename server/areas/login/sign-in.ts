import { customers, users, type User } from '../../platform/accounts.ts';
import { isPassword, maySignIn, startSession } from '../../platform/credentials.ts';
import { field } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { OpenCall, Server } from '../../platform/server.ts';
import { Attempts, unlessCrowded } from './attempts.ts';
import { sendCode, storedAddress } from './two-factor.ts';

/** Further fields of a sign-in. The name and the password are in the "authorization" header. */
export const signInForm = { ip: field.text(100).optional(), remember: field.flag().map(Boolean) };

export function signIn(server: Server) {
  const { store } = server;
  const attempts = new Attempts();

  return async ({ http, sent }: OpenCall<typeof signInForm>) => {
    const { username, secret } = readBasic(http.headers.authorization);
    const user = await unlessCrowded(() => {
      attempts.begin(username);
      return userWithPassword(server, username, secret);
    });
    if (!user) throw new Refusal(401, 'Invalid username/password');
    attempts.succeeded(username);
    if (!maySignIn(store, user)) {
      throw new Refusal(403, 'This user is no longer active. Please ask your administrator.');
    }

    const { token, session } = store.transaction(() => {
      const started = startSession(store, user.id, 'code', { ip: sent.ip ?? http.ip, remember: sent.remember });
      if (user.tfaActive) sendCode(server, started.session, user.tfaPreference, storedAddress(user));
      return started;
    });
    return {
      userAuthenticationToken: token,
      useraccesslogId: session.id,
      userId: user.id,
      customerId: customers(store).get(user.customerId)!.id,
      tfaActive: user.tfaActive,
      tfaPreference: user.tfaPreference,
      tfaPhone: user.tfaPhone,
      tfaEmail: user.tfaEmail,
    };
  };
}

/**
 * Finds the user with this name and password. It always takes the same time, so it doesn't reveal whether the name exists or
 * has a temporary password.
 */
async function userWithPassword(server: Server, username: string, secret: string): Promise<User | undefined> {
  const { store } = server;
  const found = users(store).by('username', username)[0];
  const mailed = found?.temporaryPassword;
  const isOwn = await isPassword(secret, found?.password ?? '');
  const isMailed = !isOwn && (await isPassword(secret, mailed && mailed.until > Date.now() ? mailed.password : ''));

  // Read the user again: the password may have been changed in the meantime.
  const user = found && users(store).get(found.id);
  if (isOwn && user?.password === found!.password) return user;
  if (!isMailed || user?.temporaryPassword?.password !== mailed!.password) return undefined;
  // A temporary password becomes the user's password when it is first used. All other sessions end, because somebody else may
  // know the old password.
  return store.transaction(() => {
    server.endSessions(user.id);
    return users(store).update(user.id, { password: mailed!.password, temporaryPassword: null });
  });
}

function readBasic(header: string | undefined): { username: string; secret: string } {
  const encoded = /^Basic (\S+)$/i.exec(header ?? '')?.[1] ?? '';
  const decoded = Buffer.from(encoded, 'base64').toString();
  const end = decoded.lastIndexOf(':');
  const username = decoded.slice(0, Math.max(end, 0)).trim().toLowerCase();
  const secret = decoded.slice(end + 1).toLowerCase();
  if (!username || username.length > 320 || !/^[0-9a-f]{64}$/.test(secret)) {
    throw new Refusal(401, 'Invalid username/password');
  }
  return { username, secret };
}
