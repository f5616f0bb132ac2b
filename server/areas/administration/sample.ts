/*
 * Adds the staff part of the sample data: the users stored so far get a default record view, and
 * then two more users are inserted, one whose access has expired and one linked to a contact.
 */
import { users } from '../../platform/accounts.ts';
import type { SampleStart } from '../../platform/area.ts';
import type { Server } from '../../platform/server.ts';
import { dayAfter } from '../core/sample/sample-values.service.ts';
import { shares } from '../invoices/invoices.service.ts';
import { viewsOf } from '../record-views/record-view.service.ts';
import { contacts } from '../records/records.service.ts';
import { blankUser } from '../staff/staff.service.ts';

export function addSampleStaff({ store }: Server, { password, today }: SampleStart): void {
  for (const user of [...users(store).all()]) {
    // A user without views gets null.
    users(store).update(user.id, { defaultcustomerrecordviewId: viewsOf(store, user)[0]?.id ?? null });
  }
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
  // A user whose company pays a part of several stays.
  const share = shares(store).find(({ invoiceId, chargename }) => !invoiceId && chargename === 'Company share')!;
  // The share and its payee must be stored before this runs: without the share, reading `payeeId`
  // throws, and without the contact, reading `firstName` does.
  const payee = contacts(store).get(share.payeeId)!;
  users(store).insert({
    ...sample,
    username: 'payee@demo.test',
    firstName: payee.firstName,
    lastName: payee.lastName,
    contactId: payee.id,
    systemaccess: 0,
  });
}
