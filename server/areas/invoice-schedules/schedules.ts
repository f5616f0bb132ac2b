import type { InvoiceSchedule } from '../../../src/app/invoices/invoice-schedules/invoice-schedule.model.ts';
import { field, type FieldsOf, type Sent } from '../../platform/fields.ts';
import { numbered } from '../../platform/lists.ts';
import type { OwnedRecord } from '../../platform/owned.ts';
import type { Store } from '../../platform/store.ts';
import { automaticMessage, sendsMessages } from '../messages/stored-messages.service.ts';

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
    .optional()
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
}

export const schedules = (store: Store) => store.collection<StoredSchedule>('invoiceSchedules');
sendsMessages(schedules, ({ sendinvoicemessageId }) => [sendinvoicemessageId]);
