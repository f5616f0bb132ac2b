import { CustomerMessageType } from '../../../src/app/guest-messages/stored-message.model.ts';
import {
  daysOf,
  PaymentFrequency,
  type InvoiceSchedule,
  type PaymentFrequencyType,
} from '../../../src/app/invoices/invoice-schedules/invoice-schedule.model.ts';
import { ownUsers, users } from '../../platform/accounts.ts';
import type { Area } from '../../platform/area.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, type Sent, type FieldsOf } from '../../platform/fields.ts';
import { numbered } from '../../platform/lists.ts';
import { Owned, type OwnedRecord } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Store } from '../../platform/store.ts';
import { dayAfter } from '../core/sample/sample-values.service.ts';
import { automaticMessage, ownMessages, sendsMessages, storedMessages } from '../messages/stored-messages.service.ts';
import { companyLimit, wholeHouse } from '../record-views/record-view.service.ts';
import { fullName } from '../staff/staff.service.ts';

const frequencies: PaymentFrequencyType[] = numbered('paymentfrequencytypeId', 'paymentfrequencytypename', [
  'Weekly',
  'Bi-Weekly',
  'Monthly',
  'At Departure',
]);

const form = {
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

type StoredSchedule = OwnedRecord & Sent<typeof form>;

/** Kept for the real application server, which sends the invoices. */
const schedules = (store: Store) => store.collection<StoredSchedule>('invoiceSchedules');
sendsMessages(schedules, ({ sendinvoicemessageId }) => [sendinvoicemessageId]);
const ownSchedules = new Owned('invoice schedule', schedules, {
  reach(asker) {
    const isWholeHouse = !companyLimit(asker);
    return () => isWholeHouse;
  },
});
const schedule = field.record(ownSchedules).sentAs('invoicescheduleId');

export const invoiceSchedulesArea: Area = {
  name: 'invoice schedules',
  setUp(server) {
    const { store } = server;
    const house = wholeHouse(server);
    server.get('/invoices/getPaymentFrequencyTypes', ['manage', 'invoices'], () => frequencies);
    server.post('/invoices/getInvoiceScheduleList', 'manage', (call) =>
      ownSchedules.list(call).map((one) => sentSchedule(store, one)),
    );
    server.post('/invoices/getInvoiceSchedule', 'manage', { schedule }, ({ sent }) =>
      sentSchedule(store, sent.schedule),
    );

    house.post('/invoices/insertInvoiceSchedule', 'manage', form, (call) =>
      sentSchedule(store, schedules(store).insert({ ...checked(call, call.sent), customerId: call.customer.id })),
    );
    house.post('/invoices/updateInvoiceSchedule', 'manage', { schedule, ...form }, (call) => {
      const { schedule, ...fields } = call.sent;
      return sentSchedule(store, schedules(store).update(schedule.id, checked(call, fields)));
    });
  },
  sample({ store }, { today }) {
    const message = storedMessages(store).find(
      (one) => one.customerId === 1 && one.refCustomerMessageTypeId === CustomerMessageType.invoice,
    );
    const common = {
      customerId: 1,
      startdate: dayAfter(today, -90),
      enddate: dayAfter(today, 275),
      sendinvoicetime: '09:00',
      sendinvoicemessageId: message?.id ?? null,
    };
    const userId = users(store).by('isinvoicepayee', 1)[0]!.id;
    schedules(store).insert({
      ...common,
      guestschedule: 0,
      userId,
      paymentfrequencytypeId: PaymentFrequency.monthly,
      dayofinterval: 1,
    });
    schedules(store).insert({
      ...common,
      guestschedule: 1,
      userId: null,
      paymentfrequencytypeId: PaymentFrequency.weekly,
      dayofinterval: 5,
    });
  },
};

/** Without what a choice hides. */
function checked(call: Call, sent: Sent<typeof form>): Sent<typeof form> {
  const userId = sent.guestschedule ? null : sent.userId;
  if (!sent.guestschedule && !ownUsers.find(call, userId)?.isinvoicepayee)
    throw new Refusal(400, '"Payee" must be a user who is an invoice payee');
  if (sent.enddate < sent.startdate) throw new Refusal(400, 'The schedule ends before it starts');
  const days = daysOf(sent.paymentfrequencytypeId);
  const dayofinterval = days ? sent.dayofinterval : null;
  if (dayofinterval !== null && !days?.some(({ value }) => value === dayofinterval))
    throw new Refusal(400, '"Day of interval" does not fit this frequency');
  const message = ownMessages.find(call, sent.sendinvoicemessageId);
  if (message && message.refCustomerMessageTypeId !== CustomerMessageType.invoice)
    throw new Refusal(400, '"Invoice Message Template" must be an invoice message');
  return { ...sent, userId, dayofinterval };
}

const sentSchedule = (store: Store, { id, ...stored }: StoredSchedule): InvoiceSchedule => ({
  ...stored,
  invoicescheduleId: id,
  userName: fullName(store, stored.userId),
  paymentfrequencytypename: form.paymentfrequencytypeId.inWords(stored.paymentfrequencytypeId, store),
  startdate: `${stored.startdate}T00:00:00.000Z`,
  enddate: `${stored.enddate}T00:00:00.000Z`,
});
