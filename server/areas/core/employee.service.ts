/*
 * Turns stored users into the records that the console shows, at three levels of detail. The full
 * record of the signed-in user extends the one that colleagues see, and an asker limited to a
 * company gets a reduced one. Names of customers and departments are looked up in the store at
 * each call and aren't kept with the user.
 */
import { customers, ownUsers, users, type User } from '../../platform/accounts.ts';
import { Owned, type Asker } from '../../platform/owned.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { companyLimit } from '../record-views/record-view.service.ts';

export interface Department extends Stored {
  customerId: number;
  departmentName: string;
}

export const departments = (store: Store) => store.collection<Department>('departments');
export const ownDepartments = new Owned('department', departments, { name: ({ departmentName }) => departmentName });

/** The signed-in user as the console keeps it. */
export function employeeRecord(store: Store, user: User) {
  // The user's customer must exist in the store; listedEmployee relies on the same.
  const customer = customers(store).get(user.customerId)!;
  // A field added to listedEmployee also reaches this record.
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
    tfaPhone: user.tfaPhone,
    tfaEmail: user.tfaEmail,
    defaultcustomerrecordviewId: user.defaultcustomerrecordviewId,
  };
}

/** Who is limited to a company gets what a picker needs: no way to reach or sign in as staff, and nobody of other companies. */
export function listedEmployees(asker: Asker) {
  const limit = companyLimit(asker);
  const listed = ownUsers.list(asker).map((user) => listedEmployee(asker.store, user));
  if (!limit) return listed;
  // Users without a company stay in the list, since they belong to no other company. The map names
  // each field that it passes on, so a field added to listedEmployee doesn't reach limited askers
  // by itself. Here userName is the full name and not the username.
  return listed
    .filter(({ companyId }) => !companyId || companyId === limit)
    .map(({ userId, firstName, lastName, departmentIds, activeFlag, expiration }) => ({
      userId,
      userName: `${firstName} ${lastName}`.trim(),
      firstName,
      lastName,
      departmentIds,
      activeFlag,
      expiration,
    }));
}

/** A staff user as colleagues see it in lists and pickers. */
function listedEmployee(store: Store, user: User) {
  // Department ids become a text such as '2,5', and Description holds the names in the same order.
  // An id without a department leaves an empty name there, because join writes undefined as
  // nothing.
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
    systemaccess: 1,
    tfaActive: user.tfaActive,
  };
}

/** The name under which a user stands in lists, histories and messages. */
export function fullName(store: Store, userId: number | null | undefined): string {
  // Null, undefined, 0 and an unknown id all give an empty text, so callers needn't check first.
  // The trim removes the space that an empty first or last name would leave.
  const user = userId ? users(store).get(userId) : undefined;
  return user ? `${user.firstName} ${user.lastName}`.trim() : '';
}
