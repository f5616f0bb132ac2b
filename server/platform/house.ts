import { rights } from '../../src/app/core/session/rights.model.ts';
import { type ChangeOrigin, customers, type Session, type User } from './accounts.ts';
import type { Call } from './endpoint.ts';
import type { Store } from './store.ts';

const nobody: Omit<User, 'customerId'> = {
  id: 0,
  username: '',
  password: '',
  firstName: '',
  lastName: '',
  mobile: '',
  roleId: 0,
  departmentIds: [],
  companyId: null,
  security: Object.fromEntries(Object.keys(rights).map((right) => [right, 1])),
  superAdmin: true,
  configOverride: 1,
  active: true,
  expiration: null,
  tfaActive: 0,
  tfaPreference: 1,
  tfaPhone: null,
  tfaEmail: null,
  languageCode: 'en',
  availableUntil: null,
  availableFor: '',
  notificationFlag: 0,
  channelPref: 0,
  settings: [],
  defaultcustomerrecordviewId: null,
};

const noSession: Session = { id: 0, token: '', userId: 0, state: 'full', startedAt: 0, ip: '', remember: false };

/**
 * The caller of what the server does by itself. A job hands it to the same functions that requests call. It has every right,
 * and its user has the id 0, which no stored user has: the history shows no name for it.
 */
export const systemCall = (store: Store, customerId: number, origin?: ChangeOrigin): Call => ({
  store,
  customer: customers(store).get(customerId)!,
  user: { ...nobody, customerId, origin },
  session: noSession,
  sent: {},
});
