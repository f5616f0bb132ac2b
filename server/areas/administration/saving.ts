/*
 * Adds and changes staff users. `newUser` and `changedUser` declare what a request may send; the
 * two handlers await the hashing of a new password and then return a function that does the
 * storing without a pause. Both store through `write`, which checks the name and the views, so
 * that adding is a blank row followed by a change. Changing a user does more around that: it
 * protects super-admins, demands that an administrator remains, and ends sessions.
 */
import type { UserRole } from '../../../src/app/administration/users/employee.model.ts';
import type { UserForm } from '../../../src/app/administration/users/user-form.ts';
import { may } from '../../../src/app/core/session/rights.model.ts';
import { isUserName } from '../../../src/app/core/session/session.model.ts';
import { ownUsers, users, type User } from '../../platform/accounts.ts';
import { hashPassword, isAtWork, maySignIn } from '../../platform/credentials.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, type FieldsOf, partial, type Sent } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { ownCompanies } from '../companies/companies.service.ts';
import { allRights, channel } from '../core/lists.service.ts';
import { ownLocations } from '../locations/locations.service.ts';
import { companyLimit, customerViews, ownViews, recordViews } from '../record-views/record-view.service.ts';
import { linkableContacts } from '../records/records.service.ts';
import { administeredEmployees, blankUser, ownDepartments } from '../staff/staff.service.ts';
import { tasksLeftBy } from '../tasks/filter/task-filter.service.ts';
import { ownAvailabilityGroups } from '../user-settings/availability.service.ts';

/** The roles of users. A role is only a name and gives no rights. */
export const roles: UserRole[] = [
  { roleId: 1, roleName: 'Staff' },
  { roleId: 2, roleName: 'Manager' },
];

/**
 * In lower case, names that differ only in capitals count as the same name when `write` looks for
 * duplicates.
 */
const username = field
  .text(320)
  .map((name) => name.toLowerCase())
  .sentAs('userName')
  .titled('User Name/Email');

/** The fields of a user. Missing fields keep their values. The customer and the super-admin mark can't be set by a request. */
const userForm = partial({
  firstName: field.text(100).or('').titled('First Name'),
  lastName: field.text(100).or('').titled('Last Name'),
  mobile: field.text(40).or('').titled('Mobile Number'),
  contactId: field.idOf(linkableContacts).optional().sentAs('guestMasterId').titled('Contact'),
  active: field.flag().map(Boolean).sentAs('activeFlag'),
  notificationFlag: field.flag(),
  channelPref: channel.or(0),
  roleId: field.choice(roles, 'roleId', 'roleName'),
  departmentIds: field.list(field.idOf(ownDepartments)).titled('Departments'),
  companyId: field.idOf(ownCompanies).optional().titled('Company'),
  locationId: field.idOf(ownLocations).optional().sentAs('locations').titled('Location'),
  availableFor: field.list(field.idOf(ownAvailabilityGroups)).map((ids) => ids.join(',')),
  configOverride: field.flag(),
  expiration: field.day().optional().sentAs('expires').titled('Expires'),
  defaultcustomerrecordviewId: field.idOf(ownViews).optional().sentAs('lnkdefaultcustomerrecordviewId'),
  viewIds: field.list(field.idOf(ownViews)).sentAs('lnkcustomerrecordviewId'),
  rights: field.list({ securityOptionName: field.oneOf(allRights), allowed: field.flag() }).sentAs('security'),
  /** The digest of the new password, if one was entered. */
  secret: field
    .text(64)
    .must('a digest', (digest) => /^[0-9a-f]{64}$/.test(digest))
    .optional()
    .like(null)
    .sentAs('password'),
} satisfies FieldsOf<
  UserForm['controls'],
  | 'userName'
  | 'guestMasterId'
  | 'activeFlag'
  | 'defaultNotificationTypeId'
  | 'locations'
  | 'availableForVal'
  | 'password'
  | 'security'
  | 'lnkcustomerrecordviewId'
  | 'lnkdefaultcustomerrecordviewId'
>);

/**
 * `username` stands outside `partial`, so the rule that missing fields keep their values doesn't
 * cover it: `write` compares and stores it with each save.
 */
export const newUser = { username, ...userForm };
export const changedUser = { edited: field.record(ownUsers).sentAs('userId'), ...newUser };

export async function addUser(call: Call<typeof newUser>) {
  const { store, customer, sent } = call;
  // Without a new password, null or undefined passes through here, and `write` then leaves the
  // stored password alone.
  const password = sent.secret && (await hashPassword(sent.secret));
  return () => {
    // The row must exist before `write` runs, because `write` updates by id and enters that id in
    // the chosen record views.
    const blank = users(store).insert({ ...blankUser, customerId: customer.id, username: '' });
    return { response: administeredEmployees(store, [write(call, blank, sent, password)]) };
  };
}

export async function changeUser(server: Server, call: Call<typeof changedUser>) {
  const { store } = server;
  // `edited` is the stored user, not an id. It is taken out so that `sent` holds just the fields
  // that `write` expects.
  const { edited, ...sent } = call.sent;
  // Anybody who could change a super-admin's name or password could sign in as that user.
  if (edited.superAdmin && !call.user.superAdmin) {
    throw new Refusal(403, 'Only an operator of the service can change this user');
  }
  const password = sent.secret && (await hashPassword(sent.secret));
  return () => {
    // Read again, because another request may have changed the user while the password was hashed.
    // `edited` still shows the user as of the start of this request.
    const saved = write(call, ownUsers.get(call, edited.id), sent, password);
    // The right alone isn't enough: the user must also be able to sign in, and must not be limited
    // to a company.
    const administers = (user: User) => may(user, 'admin') && maySignIn(store, user) && !companyLimit({ store, user });
    // Checked after the write, so that the list contains the user with the new rights. That covers
    // administrators who take the right from themselves.
    if (!ownUsers.list(call).some(administers)) {
      throw new Refusal(400, 'At least one user must have access to the administration');
    }
    // The order matters: a user who may no longer sign in takes the first branch even if a new
    // password was sent, so this request's own session is not passed along then.
    if (!maySignIn(store, saved)) server.endSessions(saved.id);
    else if (password) server.endSessions(saved.id, call.session.id);
    // Just the step from at work to not at work counts. Saving a user who had left before gives no
    // `openTasks`, while a user who leaves without tasks gives 0.
    const leaves = isAtWork(store, edited) && !isAtWork(store, saved);
    return { userId: saved.id, ...(leaves && { openTasks: tasksLeftBy(call, saved.id).length }) };
  };
}

/**
 * The three refusals come before the first change to the store, so a refused form leaves views and
 * user as they were when this was called.
 */
function write(asker: Asker, before: User, sent: Sent<typeof newUser>, password: string | null | undefined): User {
  const { store } = asker;
  // `viewIds` is taken out because views hold their users, not the reverse, and `secret` because
  // the digest that was sent must not be stored. Missing rights become an empty list, which
  // changes none.
  const { viewIds, rights = [], secret: _secret, ...form } = sent;
  // A stored name that isn't an e-mail address can stay as long as it isn't changed.
  if (form.username !== before.username && !isUserName(form.username)) {
    throw new Refusal(400, 'The user name must be an e-mail address');
  }
  // Searches the users of all customers, since the name is what identifies a user at sign-in. The
  // user's own row is skipped, or saving with an unchanged name would be refused.
  if (
    users(store)
      .by('username', form.username)
      .some(({ id }) => id !== before.id)
  ) {
    throw new Refusal(409, 'This user name is taken');
  }
  // An empty list counts as sent, so a default view together with an empty list is refused.
  if (viewIds && form.defaultcustomerrecordviewId && !viewIds.includes(form.defaultcustomerrecordviewId)) {
    throw new Refusal(400, 'The default record view must be one of the chosen views');
  }
  if (viewIds) giveViews(store, before, viewIds);
  // Rights that aren't sent stay: stored `{ admin: 1, recordManager: 1 }` with `admin` sent as 0
  // becomes `{ admin: 0, recordManager: 1 }`. If a right is sent twice, the last entry wins.
  const given = Object.fromEntries(rights.map(({ securityOptionName, allowed }) => [securityOptionName, allowed]));
  return users(store).update(before.id, {
    ...form,
    security: { ...before.security, ...given },
    // The temporary password was sent to the old address.
    ...(form.username !== before.username && { temporaryPassword: null }),
    ...(password && { password, temporaryPassword: null }),
  });
}

/** Gives a user exactly these record views. Other users of the views stay unchanged. */
function giveViews(store: Store, user: User, viewIds: number[]): void {
  for (const { id, userIds } of customerViews(store, user.customerId)) {
    // Skips views that are right already, whether the user is in both lists or in neither, so they
    // aren't written.
    if (userIds.includes(user.id) === viewIds.includes(id)) continue;
    const others = userIds.filter((userId) => userId !== user.id);
    // With users 4 and 7 stored, taking 7 away leaves `[4]`, and adding 9 gives `[4, 7, 9]`.
    recordViews(store).update(id, { userIds: viewIds.includes(id) ? [...others, user.id] : others });
  }
}
