/*
 * Keeps the departments and turns stored users into the forms that the console receives. These
 * forms all start from listedEmployee: employeeRecord adds the session and customer data for the
 * signed-in user, administeredEmployees adds rights and views, and listedEmployees cuts the rows
 * down for callers who are limited to a company. New users start from blankUser, and shownTo holds
 * the rule for who sees whom.
 */
import { customers, ownUsers, users, type Session, type User } from '../../platform/accounts.ts';
import { pivotDataPath, reportCredential } from '../../platform/credentials.ts';
import { Owned, type Asker } from '../../platform/owned.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { securityOptions } from '../core/lists.service.ts';
import { companyLimit, customerViews } from '../record-views/record-view.service.ts';

export interface Department extends Stored {
  customerId: number;
  departmentName: string;
}

/**
 * Takes the store on each call instead of keeping one, so several servers can run in one process
 * with separate data.
 */
export const departments = (store: Store) => store.collection<Department>('departments');
export const ownDepartments = new Owned('department', departments, { name: ({ departmentName }) => departmentName });

/**
 * Needs nothing but the asker, so staffArea can use it directly as the handler of its routes.
 */
export const listedDepartments = (asker: Asker) =>
  ownDepartments.list(asker).map(({ id, departmentName }) => ({ refDepartmentid: id, Description: departmentName }));

/** The default values of a new user: no rights, no password, and two-factor sign-in not set up. */
export const blankUser: Omit<User, 'id' | 'customerId' | 'username'> = {
  password: '',
  firstName: '',
  lastName: '',
  mobile: '',
  roleId: 1,
  departmentIds: [],
  companyId: null,
  security: {},
  superAdmin: false,
  active: true,
  expiration: null,
  tfaActive: 0,
  tfaPreference: 2,
  tfaPhone: null,
  tfaEmail: null,
  languageCode: 'en',
  availableUntil: null,
  availableFor: '',
  notificationFlag: 1,
  channelPref: 3,
  defaultcustomerrecordviewId: null,
  settings: [
    {
      userConfigKeyId: 1,
      userConfigName: 'Show Labels',
      userConfigDesc: 'Show the labels of a record on its card',
      userConfigType: 'boolean',
      userConfigValue: '1',
      userConfigOptions: null,
    },
    {
      userConfigKeyId: 2,
      userConfigName: 'Notification Sound',
      userConfigDesc: 'Play a sound when something needs you',
      userConfigType: 'boolean',
      userConfigValue: '1',
      userConfigOptions: null,
    },
  ],
};

/** The signed-in user in the form in which the console stores it. */
export function employeeRecord(store: Store, user: User, session: Session) {
  // Requires that the customer of each user exists. listedEmployee assumes the same.
  const customer = customers(store).get(user.customerId)!;
  return {
    ...listedEmployee(store, user),
    masterCustomerId: customer.masterCustomerId,
    configOverride: user.configOverride ?? null,
    refCustomerSubscriptionType: customer.subscriptionType,
    logo: customer.logo,
    customerTimeRegion: customer.timeZone,
    username: user.username,
    config: user.settings,
    security: user.security,
    superAdmin: user.superAdmin,
    languageCode: user.languageCode,
    availableUntil: user.availableUntil,
    availableFor: user.availableFor,
    flexmonsterURL: pivotDataPath,
    reportSecurity: reportCredential(session),
    tfaPhone: user.tfaPhone,
    tfaEmail: user.tfaEmail,
    defaultcustomerrecordviewId: user.defaultcustomerrecordviewId,
  };
}

/** A test for which users the caller may see. Users who are limited to a company don't see those of other companies. */
export function shownTo(asker: Asker): (user: Pick<User, 'companyId'>) => boolean {
  // With limit 5, users of company 5 and users without a company are shown, and a user of company
  // 7 is not. Without a limit everyone is shown.
  const limit = companyLimit(asker);
  return ({ companyId }) => !limit || !companyId || companyId === limit;
}

/**
 * The list of users for the caller. Users who are limited to a company get only names, not e-mail addresses or sign-in names.
 */
export function listedEmployees(asker: Asker) {
  const limit = companyLimit(asker);
  // The caller's own row is built once and put into the list as this very object, so that the
  // comparison with own further down recognises it by identity. A copy would lose availableFor and
  // the notification type.
  const own = { ...listedEmployee(asker.store, asker.user), availableFor: asker.user.availableFor };
  const listed = ownUsers.list(asker).map((user) => (user.id === own.userId ? own : listedEmployee(asker.store, user)));
  if (!limit) return listed;
  // Filters first, because shownTo needs the companyId that the new rows no longer have. Each row
  // is then built from named fields, so a field added to listedEmployee doesn't reach these
  // callers by itself. userName becomes the full name in place of the sign-in name.
  return listed.filter(shownTo(asker)).map((colleague) => {
    const { availableFor, defaultNotificationTypeId } = own;
    const { userId, firstName, lastName, departmentIds, activeFlag, expiration } = colleague;
    const userName = `${firstName} ${lastName}`.trim();
    return {
      userId,
      userName,
      firstName,
      lastName,
      departmentIds,
      activeFlag,
      expiration,
      ...(colleague === own && { availableFor, defaultNotificationTypeId }),
    };
  });
}

/**
 * Has the same order as securityOptions, so one position finds both variants of a right. The rows
 * of all users share these objects; don't change them in place.
 */
const granted = securityOptions.map((option) => ({ ...option, allowed: 1 }));

/** Users of one customer with all fields that an administrator can change. */
export function administeredEmployees(store: Store, staff: User[]) {
  // Expects at least one user, and all of the same customer, because the first one decides whose
  // views are loaded. The sets spare a search through userIds for each user and view.
  const views = customerViews(store, staff[0]!.customerId).map(({ id, userIds }) => ({ id, users: new Set(userIds) }));
  // The ids come in the order of the views, not in the order in which they were assigned. A user
  // in views 1 and 2 gets '1,2', sent below as '["1,2"]'; a user in none gets '', sent as
  // '[null]'.
  const viewIds = (user: User) => views.flatMap(({ id, users }) => (users.has(user.id) ? [id] : [])).join(',');
  return staff.map((user) => ({
    ...listedEmployee(store, user),
    guestMasterId: user.contactId ?? null,
    locations: user.locationId ?? null,
    availableFor: user.availableFor,
    configOverride: user.configOverride ?? 0,
    security: securityOptions.map((refused, place) =>
      user.security[refused.securityOptionName] ? granted[place]! : refused,
    ),
    lnkcustomerrecordviewId: JSON.stringify([viewIds(user) || null]),
    defaultcustomerrecordviewId: user.defaultcustomerrecordviewId,
  }));
}

/** The fields of a user that all colleagues may see in lists and pickers. */
function listedEmployee(store: Store, user: User) {
  // The base of the other forms, so a field added here also reaches the full lists. Department ids
  // are joined to text, [1, 4] becoming '1,4'. A user without a systemaccess value counts as
  // having access, and isinvoicepayee follows from the contact, not from the stored field.
  return {
    userId: user.id,
    userName: user.username,
    firstName: user.firstName,
    lastName: user.lastName,
    mobile: user.mobile,
    roleId: user.roleId,
    customerId: user.customerId,
    customerName: customers(store).get(user.customerId)!.name,
    companyId: user.companyId,
    departmentIds: user.departmentIds.join(','),
    Description: user.departmentIds.map((id) => departments(store).get(id)?.departmentName).join(', '),
    notificationFlag: user.notificationFlag,
    defaultNotificationTypeId: user.channelPref,
    activeFlag: user.active ? 1 : 0,
    expiration: user.expiration,
    systemaccess: user.systemaccess ?? 1,
    isinvoicepayee: user.contactId ? 1 : 0,
    tfaActive: user.tfaActive,
  };
}

/** A user's name for lists, histories and messages. */
export function fullName(store: Store, userId: number | null | undefined): string {
  // Gives an empty string for null, undefined, 0 and an unknown id, so callers can print the
  // result without a check.
  const user = userId ? users(store).get(userId) : undefined;
  return user ? `${user.firstName} ${user.lastName}`.trim() : '';
}
