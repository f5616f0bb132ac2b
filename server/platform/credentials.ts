import { createHash, createHmac, randomBytes, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';

import { customers, sessions, users, type Customer, type Session, type User } from './accounts.ts';
import { todayOf } from './days.ts';
import type { Store } from './store.ts';

const derivedKey = promisify(scrypt) as (secret: string, salt: Buffer, length: number) => Promise<Buffer>;

/** The signed-in user who sends a request or an event. */
export interface Caller {
  user: User;
  customer: Customer;
  session: Session;
}

/** A salted hash (scrypt). `secret` is what the console sends: the SHA-256 digest of the typed password. */
export async function hashPassword(secret: string): Promise<string> {
  const salt = randomBytes(16);
  const hash = await derivedKey(secret, salt, 32);
  return `${salt.toString('base64')}:${hash.toString('base64')}`;
}

export async function isPassword(secret: string, stored: string): Promise<boolean> {
  const [salt = '', hash = ''] = stored.split(':');
  const expected = Buffer.from(hash, 'base64');
  const given = await derivedKey(secret, Buffer.from(salt, 'base64'), 32);
  return expected.length === given.length && timingSafeEqual(expected, given);
}

/** The console sends this digest of a typed password, never the password itself. */
export const passwordDigest = (typed: string): string => createHash('sha256').update(typed).digest('hex');

export const tokenDigest = (token: string): string => createHash('sha256').update(token).digest('base64');

/** Starts a session. The returned token is the user's credential; the store keeps only its hash. */
export function startSession(
  store: Store,
  userId: number,
  state: Session['state'],
  details: Pick<Session, 'ip' | 'remember' | 'code' | 'enteredIn'>,
): { token: string; session: Session } {
  const token = randomBytes(24).toString('base64url');
  const session = sessions(store).insert({
    token: tokenDigest(token),
    userId,
    state,
    startedAt: Date.now(),
    ...details,
  });
  return { token, session };
}

const hour = 3_600_000;
/** How long a session lives after its last use. A "code" session lasts long enough to set up two-factor sign-in. */
const sessionLife = { code: hour / 2, full: 30 * 24 * hour };

const lastUse = ({ startedAt, usedAt = startedAt }: Session) => usedAt;
const hasExpired = (session: Session) => lastUse(session) < Date.now() - sessionLife[session.state];

export function removeExpiredSessions(store: Store): void {
  store.transaction(() => {
    for (const { id } of sessions(store).filter(hasExpired)) sessions(store).remove(id);
  });
}

/** The user to whom the token belongs. Undefined if the user or the customer in the credential is a different one. */
export function findCaller(
  store: Store,
  credential: { userId: number; customerId: number; token: string },
): Caller | undefined {
  const session = sessions(store).by('token', tokenDigest(credential.token))[0];
  if (!session) return undefined;
  const caller = callerOfSession(store, session.id);
  if (caller?.user.id !== credential.userId || caller.customer.id !== credential.customerId) return undefined;
  try {
    if (session.state === 'full' && lastUse(session) < Date.now() - hour)
      sessions(store).update(session.id, { usedAt: Date.now() });
    if (session.enteredIn) {
      sessions(store).remove(session.enteredIn);
      sessions(store).update(session.id, { enteredIn: null });
    }
  } catch (failure) {
    // This write is only bookkeeping: with a full disk, requests that only read must still work.
    console.error('Keeping a session failed:', failure);
  }
  return caller;
}

/**
 * The session's user and customer as they are stored now, or undefined when the session has ended or the user is locked out.
 */
export function callerOfSession(store: Store, sessionId: number): Caller | undefined {
  const session = sessions(store).get(sessionId);
  const user = session && !hasExpired(session) ? users(store).get(session.userId) : undefined;
  const customer = user && maySignIn(store, user) ? customers(store).get(user.customerId) : undefined;
  return session && user && customer && { user, customer, session };
}

/** Whether a user still belongs to the staff. The last day ends at midnight in the customer's time zone. */
export const isAtWork = (store: Store, { active, expiration, customerId }: User): boolean =>
  active && (!expiration || expiration >= todayOf(store, customerId));

export const maySignIn = (store: Store, user: User): boolean => user.systemaccess !== 0 && isAtWork(store, user);

/** Reads "Bearer base64(user&&&<userId>&&&<customerId>&&&<token>)". */
export function readBearer(header: string | undefined): Parameters<typeof findCaller>[1] | undefined {
  const encoded = /^Bearer (\S+)$/i.exec(header ?? '')?.[1];
  if (!encoded) return undefined;
  const [kind, userId, customerId, token] = Buffer.from(encoded, 'base64').toString().split('&&&');
  if (kind !== 'user' || !token) return undefined;
  return { userId: Number(userId), customerId: Number(customerId), token };
}

/** The only address that accepts `reportCredential`. */
export const pivotDataPath = '/reports/pivotData';

/**
 * A second, weaker credential of a session: it opens the data of pivot reports and nothing else. It ends with the session,
 * and the session's token can't be derived from it.
 */
export const reportCredential = ({ id, token }: Session): string =>
  btoa(`${id}:${createHmac('sha256', token).update(pivotDataPath).digest('base64url')}`);

/** Reads "Basic <that credential>". */
export function findReportCaller(store: Store, header: string | undefined): Caller | undefined {
  const given = /^Basic (\S+)$/i.exec(header ?? '')?.[1] ?? '';
  const caller = callerOfSession(store, parseInt(Buffer.from(given, 'base64').toString(), 10));
  if (caller?.session.state !== 'full') return undefined;
  return tokenDigest(given) === tokenDigest(reportCredential(caller.session)) ? caller : undefined;
}
