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
/** The reply always takes the same time, longer than the work itself. So it doesn't reveal whether an e-mail was sent. */
const answerAfter = 300;

const lowerCase = (longest: number) => field.text(longest).map((text) => text.toLowerCase());

export const forgotForm = { username: lowerCase(320) };

/**
 * Sends a temporary password. The old one keeps working, so that nobody can lock out a colleague. The reply is the same for
 * unknown names.
 */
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
          // On its own line, the password can be copied without other text.
          text: `Your temporary password is\n${typed}\nIt is valid for one hour. Please change it after you have signed in.`,
        });
      });
    }
    await due;
    return { data: { status: 'sent' } };
  };
}

/** The console sends digests instead of the typed passwords. */
export const changeForm = {
  currentPassword: lowerCase(64).or(''),
  newPassword: lowerCase(64)
    .must('a digest', (digest) => /^[0-9a-f]{64}$/.test(digest))
    .like('0'.repeat(64)),
};

/** Changes a password. Wrong tries are limited, so that nobody can guess the password at a console that was left open. */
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
  // Passwords can have at most 28 characters in the console.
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
