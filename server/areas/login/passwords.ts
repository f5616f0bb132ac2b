import { randomInt } from 'node:crypto';
import { setTimeout as pause } from 'node:timers/promises';

import { users } from '../../platform/accounts.ts';
import { hashPassword, isPassword, passwordDigest } from '../../platform/credentials.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field } from '../../platform/fields.ts';
import type { OpenCall, Server } from '../../platform/server.ts';
import { Attempts, unlessCrowded } from './attempts.ts';

const temporaryLife = 60 * 60_000;
const betweenMails = 60_000;
/** Longer than the work takes, so that the time of the answer doesn't tell whether a mail was sent. */
const answerAfter = 300;

const lowerCase = (longest: number) => field.text(longest).map((text) => text.toLowerCase());

export const forgotForm = { username: lowerCase(320) };

/** The old password stays good, so that nobody can lock a colleague out; the answer is the same for unknown names. */
export function forgotPassword({ store, outbox }: Server) {
  return async ({ sent: { username } }: OpenCall<typeof forgotForm>) => {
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
          // On a line of its own, nothing else is copied along.
          text: `Your temporary password is\n${typed}\nIt is valid for one hour. Please change it after you have signed in.`,
        });
      });
    }
    await due;
    return { data: { status: 'sent' } };
  };
}

/** The console sends the digests of what was typed. */
export const changeForm = {
  currentPassword: lowerCase(64).or(''),
  newPassword: lowerCase(64)
    .must('a digest', (digest) => /^[0-9a-f]{64}$/.test(digest))
    .like('0'.repeat(64)),
};

/** Wrong tries count: a console that was left open must not be a place to guess its user's password. */
export function changePassword(server: Server) {
  const attempts = new Attempts();

  return async ({ store, user, session, sent }: Call<typeof changeForm>) => {
    attempts.begin(String(user.id));
    if (!(await isPassword(sent.currentPassword, user.password))) return () => ({ mess: 'notFound' });
    attempts.succeeded(String(user.id));
    const password = await hashPassword(sent.newPassword);
    return () => {
      users(store).update(user.id, { password, temporaryPassword: null });
      server.endSessions(user.id, session.id);
      return { mess: 'updated' };
    };
  };
}

export function passwordPolicy({ customer: { config } }: Call) {
  const complexity = Number(config['PASSWORD.COMPLEXITY'] ?? 1);
  // The console takes no password of more than 28 characters.
  const length = Math.min(Math.max(Number(config['PASSWORD.LENGTH'] ?? 6), 1), 28);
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
