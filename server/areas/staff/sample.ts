/*
 * Completes the sample staff after addSampleCustomers: gives the users a default view and adds two
 * special cases, one expired and one without system access.
 */
import { users } from '../../platform/accounts.ts';
import type { SampleStart } from '../../platform/area.ts';
import type { Server } from '../../platform/server.ts';
import { dayAfter } from '../core/sample/sample-values.service.ts';
import { viewsOf } from '../record-views/record-view.service.ts';
import { blankUser } from './staff.service.ts';

export function addSampleStaff({ store }: Server, { password, today }: SampleStart): void {
  // Copied first, because the loop updates the collection that it walks through. The two users
  // below come later and keep null.
  for (const user of [...users(store).all()]) {
    users(store).update(user.id, { defaultcustomerrecordviewId: viewsOf(store, user)[0]?.id ?? null });
  }
  // Relies on the first customer and its first department having id 1.
  const sample = { ...blankUser, customerId: 1, departmentIds: [1], locationId: 1 };
  users(store).insert({
    ...sample,
    username: 'seasonal@demo.test',
    firstName: 'Selma',
    lastName: 'Quiroga',
    password,
    security: { recordManager: 1 },
    expiration: dayAfter(today, -40),
  });
  users(store).insert({
    ...sample,
    username: 'owner@demo.test',
    firstName: 'Oswin',
    lastName: 'Thackeray',
    systemaccess: 0,
    isinvoicepayee: 1,
  });
}
