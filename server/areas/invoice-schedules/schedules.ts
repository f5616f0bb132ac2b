import type { InvoiceSchedule } from '../../../src/app/invoices/invoice-schedules/invoice-schedule.model.ts';
import { field, type FieldsOf, type Sent } from '../../platform/fields.ts';
import { numbered } from '../../platform/lists.ts';
import { Owned, type OwnedRecord } from '../../platform/owned.ts';
import type { Store } from '../../platform/store.ts';
import { automaticMessage, sendsMessages } from '../messages/stored-messages.service.ts';
import { companyLimit } from '../record-views/record-view.service.ts';

export const frequencies = numbered('paymentfrequencytypeId', 'paymentfrequencytypename', [
  'Weekly',
  'Bi-Weekly',
  'Monthly',
  'At Departure',
]);

export const form = {
  guestschedule: field.flag(),
  userId: field.id().optional().titled('Payee'),
  paymentfrequencytypeId: field
    .choice(frequencies, 'paymentfrequencytypeId', 'paymentfrequencytypename')
    .titled('Payment Frequency'),
  dayofinterval: field.wholeNumber(0, 30).optional().titled('Day of interval'),
  startdate: field.day().titled('Start Date'),
  enddate: field.day().titled('End Date'),
  sendinvoicetime: field.timeOfDay().titled('Invoice Time'),
  sendinvoicemessageId: automaticMessage.optional().titled('Invoice Message Template'),
} satisfies FieldsOf<InvoiceSchedule, 'invoicescheduleId' | 'userName' | 'paymentfrequencytypename'>;

export interface StoredSchedule extends OwnedRecord, Sent<typeof form> {
  /** The moment until which it has sent its invoices. It begins with the moment in which its timing was set. */
  doneUntil: string;
  /** The day on which its payee and its frequency were set, "YYYY-MM-DD". Who left before that day gets no invoice. */
  setOn: string;
}

export const schedules = (store: Store) => store.collection<StoredSchedule>('invoiceSchedules');
sendsMessages(schedules, ({ sendinvoicemessageId }) => [sendinvoicemessageId]);

export const ownSchedules = new Owned('invoice schedule', schedules, {
  reach(asker) {
    const isWholeHouse = !companyLimit(asker);
    return () => isWholeHouse;
  },
});
