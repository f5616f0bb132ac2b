/*
 * Stores invoice items that are to be charged at a later time, and ties them to the records they
 * name. The declarations after the collection decide what happens to an item when its stay,
 * contact or payee is deleted; scheduleItem checks a sent item and inserts it.
 */
import { foreignKey, inField } from '../../../platform/dependents.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field, type Sent } from '../../../platform/fields.ts';
import type { OwnedRecord } from '../../../platform/owned.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Store } from '../../../platform/store.ts';
import { holdsPlaceholders } from '../../labels/texts.service.ts';
import { checkNamed } from '../pricing/payees.ts';
import { itemForm, itemRecord } from '../setup/item-form.ts';
import { bookedIn } from '../setup/setup.service.ts';

export const scheduledItem = {
  ...itemForm,
  ...itemRecord,
  startDate: field.moment(),
  endDate: field.moment(),
};

/** Only stored here. The real application server creates items from them when their time has come. */
const scheduledItems = (store: Store) => store.collection<OwnedRecord & Sent<typeof scheduledItem>>('scheduledItems');
foreignKey('stay', scheduledItems, inField('stayId'), 'remove');
foreignKey('contact', scheduledItems, inField('contactId'), 'remove');
// The assigned stay and the payee are mere references: the item outlives them and loses the link.
foreignKey('stay', scheduledItems, inField('assignedguestinstanceId'), 'set null');
foreignKey('contact', scheduledItems, inField('payeeId'), 'set null');
bookedIn(scheduledItems);
holdsPlaceholders(scheduledItems, ({ invoiceitemname }) => `the scheduled invoice item "${invoiceitemname}"`);

export function scheduleItem(call: Call, item: Sent<typeof scheduledItem>) {
  checkNamed(call, item, [item]);
  // Equal dates pass, so an item may cover a single day.
  if (item.endDate < item.startDate) throw new Refusal(400, 'The end date is before the start date');
  // customerId comes after the spread, so the caller's own one replaces a value in the item.
  return { invoiceitemscheduleId: scheduledItems(call.store).insert({ ...item, customerId: call.customer.id }).id };
}
