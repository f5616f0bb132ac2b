/*
 * Lets super-admins switch off two-factor sign-in for a user of any customer. One request fills
 * both lists of the form, first the customers and then the users of the chosen one. The reset
 * itself takes both ids and checks that they belong together.
 */
import type { ResetCustomer, ResetUser } from '../../../src/app/tolvi-admin/tolvi-admin.model.ts';
import { customers, sessions, users } from '../../platform/accounts.ts';
import { field } from '../../platform/fields.ts';
import { compareNames } from '../../platform/lists.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { anyCustomerId } from './any-customer.ts';

const reset = { resetCustomerId: anyCustomerId, resetUserId: field.id() };

export function addTwoFactorReset(server: Server): void {
  const { store } = server;
  const whose = { resetCustomerId: anyCustomerId.optional() };
  server.post('/tolviAdmin/getResetLists', 'superAdmin', whose, ({ sent }): ResetCustomer[] | ResetUser[] => {
    // Without a customer the reply is the list of customers, so the two forms of the reply depend
    // on this field alone.
    if (!sent.resetCustomerId)
      return [...customers(store).all()].map(({ id, name }) => ({ customerId: id, customerName: name }));
    return users(store)
      .by('customerId', sent.resetCustomerId)
      .map(({ id, firstName, lastName, username }) => ({
        userId: id,
        userName: `${firstName} ${lastName} (${username})`,
      }))
      .sort((a, b) => compareNames(a.userName, b.userName));
  });

  server.post('/tolviAdmin/resetTfa', 'superAdmin', reset, ({ sent }) => {
    const user = users(store).get(sent.resetUserId);
    // An unknown user gives undefined here and gets the same refusal as a user of another
    // customer.
    if (user?.customerId !== sent.resetCustomerId) throw new Refusal(404, 'This customer has no such user');
    users(store).update(user.id, { tfaActive: 0, tfaPhone: null, tfaEmail: null });
    // End sign-ins that wait for a code, because it was sent to the old address.
    for (const { id, state } of sessions(store).by('userId', user.id)) if (state === 'code') sessions(store).remove(id);
    return { status: 'reset' };
  });
}
