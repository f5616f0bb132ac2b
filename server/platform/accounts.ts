import type { ConfigKey } from '../../src/app/core/config-keys.model.ts';
import { Owned } from './owned.ts';
import type { Store, Stored } from './store.ts';

/** A company that runs one or more buildings. Every other record belongs to one customer. */
export interface Customer extends Stored {
  name: string;
  logo: string;
  timeZone: string;
  subscriptionType: number;
  masterCustomerId: number | null;
  /** What is set on the configuration page. */
  config: Partial<Record<ConfigKey, unknown>>;
  /** The customer's own words, by translation key. */
  words: Record<string, string>;
}

export interface UserSetting {
  userConfigKeyId: number;
  userConfigName: string;
  userConfigDesc: string;
  userConfigType: string;
  userConfigValue: unknown;
  /** JSON text when the type is "json". */
  userConfigOptions: string | null;
}

/** How a change came about that no user made by hand. The history keeps it. */
export interface ChangeOrigin {
  /** The automation rule that made it, and the rule's action. */
  rule?: string;
  action?: string;
  /** How many automation rules have started one another up to this change. */
  chainLength?: number;
  /** If true, the change starts no automation rule. */
  startsNoRules?: boolean;
}

export interface User extends Stored {
  customerId: number;
  /** The sign-in name: an e-mail address, in lower case. */
  username: string;
  password: string;
  /** Mailed after "Forgot password". It replaces `password` when the user first signs in with it. */
  temporaryPassword?: { password: string; until: number } | null;
  firstName: string;
  lastName: string;
  mobile: string;
  roleId: number;
  departmentIds: number[];
  companyId: number | null;
  security: Record<string, 0 | 1>;
  superAdmin: boolean;
  /** With 1, the user may save records that the customer's settings lock for everybody else. */
  configOverride?: 0 | 1;
  active: boolean;
  /** The last day on which the user may sign in, "YYYY-MM-DD". */
  expiration: string | null;
  tfaActive: 0 | 1;
  tfaPreference: 1 | 2;
  tfaPhone: string | null;
  tfaEmail: string | null;
  languageCode: string;
  availableUntil: string | null;
  availableFor: string;
  notificationFlag: 0 | 1;
  channelPref: number;
  settings: UserSetting[];
  defaultcustomerrecordviewId: number | null;
  /** The record among the contacts that describes this user as a person. With it, invoice schedules can have this payee. */
  contactId?: number | null;
  locationId?: number | null;
  /** With 0, the user is listed with the staff but can't sign in. */
  systemaccess?: 0 | 1;
  /** Given to a call only, never stored with the user. */
  origin?: ChangeOrigin;
}

export interface Session extends Stored {
  /** A hash of the token. The token itself is stored in the user's browser only. */
  token: string;
  userId: number;
  /** With "code", the password was right and the two-factor code is still missing: only the two-factor endpoints answer. */
  state: 'code' | 'full';
  startedAt: number;
  /** The last use of the session. Updated at most once an hour, to save writes. Missing during the first hour. */
  usedAt?: number;
  ip: string;
  remember: boolean;
  code?: { digest: string; to: string; preference: 1 | 2; until: number } | null;
  /**
   * The "code" session from which this one was made. It is removed when the new token is first used: if the answer that
   * held the token was lost, the user can enter the code again.
   */
  enteredIn?: number | null;
}

export const customers = (store: Store) => store.collection<Customer>('customers');
export const users = (store: Store) => store.collection<User>('users');
export const ownUsers = new Owned('user', users, { name: (user) => `${user.firstName} ${user.lastName}`.trim() });
export const sessions = (store: Store) => store.collection<Session>('sessions');
