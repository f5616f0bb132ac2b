import type { ConfigKey } from '../../src/app/core/config-keys.model.ts';
import { Owned } from './owned.ts';
import type { Store, Stored } from './store.ts';

/** An operator of one or more buildings: everything else belongs to one. */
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

export interface User extends Stored {
  customerId: number;
  /** The sign-in name: an e-mail address, in lower case. */
  username: string;
  password: string;
  /** A mailed password that becomes the password when it is used. */
  temporaryPassword?: { password: string; until: number } | null;
  firstName: string;
  lastName: string;
  mobile: string;
  roleId: number;
  departmentIds: number[];
  companyId: number | null;
  security: Record<string, 0 | 1>;
  superAdmin: boolean;
  /** 1 may save records although the customer has locked them. */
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
  /** The contact who is this user. */
  contactId?: number | null;
  locationId?: number | null;
  /** 0 is listed with the staff, but can't sign in. */
  systemaccess?: 0 | 1;
  /** 1 may be the payee of an invoice schedule. */
  isinvoicepayee?: 0 | 1;
}

export interface Session extends Stored {
  /** A digest: the token itself is only with its owner. */
  token: string;
  userId: number;
  /** "code" opens nothing but the two-factor calls. */
  state: 'code' | 'full';
  startedAt: number;
  /** To the hour; nothing until it has been used for one. */
  usedAt?: number;
  ip: string;
  remember: boolean;
  code?: { digest: string; to: string; preference: 1 | 2; until: number } | null;
  /** The session that the code was entered in, until this one is used: the answer with its token may have got lost. */
  enteredIn?: number | null;
}

export const customers = (store: Store) => store.collection<Customer>('customers');
export const users = (store: Store) => store.collection<User>('users');
export const ownUsers = new Owned('user', users, { name: (user) => `${user.firstName} ${user.lastName}`.trim() });
export const sessions = (store: Store) => store.collection<Session>('sessions');
