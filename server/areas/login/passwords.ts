import { randomInt } from 'node:crypto';
import { setTimeout as pause } from 'node:timers/promises';
import type { FastifyRequest } from 'fastify';

import { users } from '../../platform/accounts.ts';
import { hashPassword, isPassword, passwordDigest } from '../../platform/credentials.ts';
import { record, text } from '../../platform/read.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { RequestCall, Server } from '../../platform/server.ts';
import { unlessCrowded } from './attempts.ts';

const temporaryLife = 60 * 60_000;
const betweenMails = 60_000;
/** Longer than the work takes, so that the time of the answer doesn't tell whether a mail was sent. */
const answerAfter = 300;

/** The old password stays good, so that nobody can lock a colleague out; the answer is the same for unknown names. */
export function forgotPassword({ store, outbox }: Server) {
  return async (request: FastifyRequest) => {
    const username = text(record(request.body, 'request')['username'], 'username', 320).trim().toLowerCase();
    const due = pause(answerAfter);
    const typed = temporaryPassword();
    const password = await unlessCrowded(() => hashPassword(passwordDigest(typed)));
    const user = users(store).by('username', username)[0];
    const mailed = user?.temporaryPassword?.until ?? 0;
    if (user && mailed < Date.now() + temporaryLife - betweenMails) {
      store.transaction(() => {
        users(store).update(user.id, { temporaryPassword: { password, until: Date.now() + temporaryLife } });
        outbox.send({
          channel: 'E-mail',
          to: username,
          subject: 'Your temporary password',
          text: `Your temporary password is ${typed}. It is valid for one hour; please change it after you have signed in.`,
        });
      });
    }
    await due;
    return { data: { status: 'sent' } };
  };
}

export async function changePassword(server: Server, { user, session, body }: RequestCall) {
  const { store } = server;
  const next = text(body['newPassword'], 'newPassword', 64).toLowerCase();
  if (!/^[0-9a-f]{64}$/.test(next)) throw new Refusal(400, 'The new password did not arrive as expected');
  if (!(await isPassword(String(body['currentPassword'] ?? '').toLowerCase(), user.password))) {
    return () => ({ mess: 'notFound' });
  }
  const password = await hashPassword(next);
  return () => {
    users(store).update(user.id, { password, temporaryPassword: null });
    server.endSessions(user.id, session.id);
    return { mess: 'updated' };
  };
}

export function passwordPolicy({ customer }: RequestCall) {
  const { complexity, length } = customer.passwordPolicy;
  return [
    { key: 'PASSWORD.COMPLEXITY', value: complexity },
    { key: 'PASSWORD.LENGTH', value: length },
  ];
}

function temporaryPassword(): string {
  const letters = 'abcdefghjkmnpqrstuvwxyzABCDEFGHJKLMNPQRSTUVWXYZ23456789';
  const body = Array.from({ length: 10 }, () => letters[randomInt(letters.length)]).join('');
  return `${body}A7!`;
}
