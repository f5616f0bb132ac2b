import type { InvoiceSchedule } from '../../../src/app/invoice-schedules/invoice-schedule.model.ts';
import { field, type FieldsOf, type Sent } from '../../platform/fields.ts';
import { numbered } from '../../platform/lists.ts';
import { Owned, type OwnedRecord } from '../../platform/owned.ts';
import type { Store } from '../../platform/store.ts';
import { automaticMessage, sendsMessages } from '../guest-messages/stored-messages.service.ts';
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
  /** Invoices have been sent until this moment. It starts with the moment at which the schedule's days were set. */
  doneUntil: string;
  /** The day on which payee and frequency were set, "YYYY-MM-DD". Guests who left before that day get no invoice. */
  setOn: string;
}

export const schedules = (store: Store) => store.collection<StoredSchedule>('invoiceSchedules');
sendsMessages(schedules, ({ sendinvoicemessageId }) => [sendinvoicemessageId]);

export const ownSchedules = new Owned('invoice schedule', schedules, {
  reach(asker) {
    const isUnlimited = !companyLimit(asker);
    return () => isUnlimited;
  },
});
