import type { FastifyRequest } from 'fastify';

import { customers, users, type User } from '../../platform/accounts.ts';
import { hashPassword, isPassword, maySignIn, startSession } from '../../platform/credentials.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { Attempts } from './attempts.ts';
import { sendCode } from './two-factor.ts';

/** Checking a password is slow on purpose; more at a time than this would keep everybody waiting. */
const mostAtOnce = 40;

export function signIn(server: Server) {
  const { store } = server;
  const attempts = new Attempts();
  const nobody = hashPassword('nobody');
  let running = 0;

  return async (request: FastifyRequest) => {
    const { username, secret } = readBasic(request.headers.authorization);
    attempts.check(username);
    if (running >= mostAtOnce) throw new Refusal(503, 'Too many people are signing in. Please try again in a moment.');
    running += 1;
    let user: User | undefined;
    try {
      const found = users(store).by('username', username)[0];
      const known = await isPassword(secret, found?.password ?? (await nobody));
      if (found && (known || (await takeTemporary(server, found, secret)))) user = users(store).get(found.id);
    } finally {
      running -= 1;
    }
    if (!user) {
      attempts.failed(username);
      throw new Refusal(401, 'Invalid username/password');
    }
    attempts.succeeded(username);
    if (!maySignIn(user)) {
      throw new Refusal(403, 'This user is no longer active. Please ask your administrator.');
    }

    const query = request.query as Record<string, string | undefined>;
    const { token, session } = startSession(store, user.id, 'code', {
      ip: String(query['ip'] || request.ip).slice(0, 100),
      remember: query['remember'] === 'true',
    });
    if (user.tfaActive) {
      const to = user.tfaPreference === 1 ? user.tfaPhone : user.tfaEmail;
      sendCode(server, session, user.tfaPreference, to ?? user.username);
    }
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

/** A mailed password is good once; from then on it is the user's password. */
async function takeTemporary({ store }: Server, user: User, secret: string): Promise<boolean> {
  const temporary = user.temporaryPassword;
  if (!temporary || temporary.until < Date.now() || !(await isPassword(secret, temporary.password))) return false;
  users(store).update(user.id, { password: temporary.password, temporaryPassword: null });
  return true;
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
