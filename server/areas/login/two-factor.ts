/*
 * Sends six-digit sign-in codes and exchanges a correctly entered one for a full session. Both
 * request handlers first find the session behind the bearer token. Sending stores the digest of
 * the code on that session, and entering compares the typed code with it, so a code works just
 * under the token for which it was sent. One counter limits the codes sent and another the codes
 * tried, and a right code resets both.
 */
import { randomInt } from 'node:crypto';
import type { FastifyRequest } from 'fastify';

import { sessions, users, type Session, type User } from '../../platform/accounts.ts';
import { findCaller, readBearer, startSession, tokenDigest, type Caller } from '../../platform/credentials.ts';
import { field, type Sent } from '../../platform/fields.ts';
import { perServer } from '../../platform/per-server.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { OpenCall, Server } from '../../platform/server.ts';
import { employeeRecord } from '../staff/staff.service.ts';
import { Attempts } from './attempts.ts';

/**
 * In milliseconds. The text of the message names the 10 minutes separately, so change both
 * together.
 */
const codeLife = 10 * 60_000;

/** Limits the codes that are sent to a user before one is entered. */
const codesOf = perServer(() => new Attempts('Too many codes have been sent.'));

/**
 * Counts the code before anything is stored, so a refusal by the counter leaves the session and
 * its earlier code as they were. A session holds one code: sending another replaces it, and the
 * earlier one stops working.
 */
export function sendCode(server: Server, session: Session, preference: 1 | 2, to: string): void {
  const { store, outbox } = server;
  codesOf(server).begin(String(session.userId));
  // The number can be anything from 0 to 999999, and padding keeps six digits: 42 becomes
  // "000042".
  const code = String(randomInt(1_000_000)).padStart(6, '0');
  store.transaction(() => {
    sessions(store).update(session.id, {
      code: { digest: tokenDigest(code), to, preference, until: Date.now() + codeLife },
    });
    outbox.send({
      channel: preference === 1 ? 'SMS' : 'E-mail',
      to,
      subject: 'Your sign-in code',
      text: `${code} is your code. It is valid for 10 minutes.`,
    });
  });
}

/**
 * The fields may be left out, because a sign-in with a stored address ignores them.
 */
export const addressForm = {
  tfaPreference: field.wholeNumber().optional(),
  tfaPhone: field.text(40).or(''),
  tfaEmail: field.text(320).or(''),
};

/**
 * Sends a code. Users who are setting up two-factor sign-in can enter a new address. For all others, it's always the stored
 * one.
 */
export function sendTestCode(server: Server) {
  return ({ http, sent }: OpenCall<typeof addressForm>) => {
    const { user, session } = codeCaller(server, http);
    // True while a user with active two-factor sign-in still has to enter a code. The form is then
    // ignored.
    const settled = session.state === 'code' && user.tfaActive;
    const preference = settled ? user.tfaPreference : sent.tfaPreference === 2 ? 2 : 1;
    const to = settled ? storedAddress(user) : newAddress(preference, sent);
    sendCode(server, session, preference, to);
    return { status: 'pending', to };
  };
}

export const codeForm = { code: field.text(100).or(''), update: field.flag() };

/**
 * Call this once for a server. The counter of tries lives in this closure, so a second handler
 * would count separately.
 */
export function enterCode(server: Server) {
  const { store } = server;
  // Counted for each user, so that a new code or a new sign-in gives no more tries.
  const attempts = new Attempts();
  return ({ http, reply, sent }: OpenCall<typeof codeForm>) => {
    const { user, customer, session, token } = codeCaller(server, http);
    attempts.begin(user.username);
    const { code } = session;
    // A code that was never sent, has expired or is wrong gets the same reply, and each counts as
    // a try because the counter has already begun.
    if (!code || code.until < Date.now() || code.digest !== tokenDigest(sent.code)) {
      return reply.code(400).type('text/plain').send('Code rejected');
    }
    attempts.succeeded(user.username);
    // The key must stay the one under which sendCode counts: the user's id as a string.
    codesOf(server).succeeded(String(user.id));

    return store.transaction(() => {
      let confirmed = user;
      // Saves the address to which the code went, not one from this form, so that an address is
      // stored once a code sent there has been entered. The address of the other channel is kept.
      if (sent.update && !(session.state === 'code' && user.tfaActive)) {
        confirmed = users(store).update(user.id, {
          tfaActive: 1,
          tfaPreference: code.preference,
          tfaPhone: code.preference === 1 ? code.to : user.tfaPhone,
          tfaEmail: code.preference === 2 ? code.to : user.tfaEmail,
        });
      }
      // A session that is already full keeps its token. One in the state "code" is exchanged for a
      // new session below.
      let current = { token, session };
      if (session.state === 'code') {
        // If the code is entered again, the reply with the first session was lost, so that session ends.
        for (const lost of sessions(store).by('enteredIn', session.id)) sessions(store).remove(lost.id);
        // The new session notes the one in which the code was entered. The loop above finds it by
        // this id if the code comes again.
        const { ip, remember } = session;
        current = startSession(store, user.id, 'full', { ip, remember, enteredIn: session.id });
      }
      return {
        userAuthenticationToken: current.token,
        useraccesslogId: current.session.id,
        userId: user.id,
        customerId: customer.id,
        tfaActive: confirmed.tfaActive,
        tfaPreference: confirmed.tfaPreference,
        tfaPhone: confirmed.tfaPhone,
        tfaEmail: confirmed.tfaEmail,
        employeeDetails: [employeeRecord(store, confirmed, current.session)],
      };
    });
  };
}

/** Finds the user of a sign-in that still needs a code. Only the two requests in this file accept it. */
function codeCaller({ store }: Server, request: FastifyRequest): Caller & { token: string } {
  const credential = readBearer(request.headers.authorization);
  const caller = credential && findCaller(store, credential);
  if (!caller) throw new Refusal(401, 'Your sign-in has expired. Please sign in again.');
  return { ...caller, token: credential.token };
}

export function storedAddress(user: User): string {
  return (user.tfaPreference === 1 ? user.tfaPhone : user.tfaEmail) ?? user.username;
}

/**
 * Checks the address for the chosen channel and ignores the other one. The patterns are loose: six
 * characters such as "12 345" pass as a phone number.
 */
function newAddress(preference: 1 | 2, { tfaPhone: phone, tfaEmail: email }: Sent<typeof addressForm>): string {
  if (preference === 1) {
    if (!/^\+?[\d\s().-]{6,}$/.test(phone)) throw new Refusal(400, 'This is not a phone number');
    return phone;
  }
  if (!/^\S+@\S+$/.test(email)) throw new Refusal(400, 'This is not an e-mail address');
  return email;
}
