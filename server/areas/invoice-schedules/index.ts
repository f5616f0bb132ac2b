import { CustomerMessageType } from '../../../src/app/guest-messages/stored-message.model.ts';
import {
  daysOf,
  PaymentFrequency,
  type InvoiceSchedule,
} from '../../../src/app/invoices/invoice-schedules/invoice-schedule.model.ts';
import { ownUsers, users } from '../../platform/accounts.ts';
import type { Area } from '../../platform/area.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, type Sent } from '../../platform/fields.ts';
import { Owned } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Store } from '../../platform/store.ts';
import { dayAfter } from '../core/sample/sample-values.service.ts';
import { ownMessages, storedMessages } from '../messages/stored-messages.service.ts';
import { companyLimit, wholeHouse } from '../record-views/record-view.service.ts';
import { fullName } from '../staff/staff.service.ts';
import { addScheduledInvoices } from './scheduled-invoices.ts';
import { form, frequencies, schedules, type StoredSchedule } from './schedules.ts';

const ownSchedules = new Owned('invoice schedule', schedules, {
  reach(asker) {
    const isWholeHouse = !companyLimit(asker);
    return () => isWholeHouse;
  },
});
const schedule = field.record(ownSchedules).sentAs('invoicescheduleId');

/** Whom a schedule bills, and when. */
const deciding = [
  'guestschedule',
  'userId',
  'paymentfrequencytypeId',
  'dayofinterval',
  'startdate',
  'enddate',
  'sendinvoicetime',
] as const;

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

    house.post('/invoices/insertInvoiceSchedule', 'manage', form, (call) => {
      const own = { customerId: call.customer.id, doneUntil: new Date().toISOString() };
      return sentSchedule(store, schedules(store).insert({ ...checked(call, call.sent), ...own }));
    });
    house.post('/invoices/updateInvoiceSchedule', 'manage', { schedule, ...form }, (call) => {
      const { schedule, ...fields } = call.sent;
      const changed = checked(call, fields);
      // Nothing is billed for a day that was over when it was chosen.
      const isSame = deciding.every((name) => changed[name] === schedule[name]);
      const doneUntil = isSame ? schedule.doneUntil : new Date().toISOString();
      return sentSchedule(store, schedules(store).update(schedule.id, { ...changed, doneUntil }));
    });
    addScheduledInvoices(server);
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
      doneUntil: new Date().toISOString(),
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
      paymentfrequencytypeId: PaymentFrequency.atDeparture,
      dayofinterval: null,
    });
  },
};

/** Without what a choice hides. */
function checked(call: Call, sent: Sent<typeof form>): Sent<typeof form> {
  const userId = sent.guestschedule ? null : sent.userId;
  if (!sent.guestschedule && !ownUsers.find(call, userId)?.isinvoicepayee)
    throw new Refusal(400, '"Payee" must be a user who is an invoice payee');
  if (sent.enddate < sent.startdate) throw new Refusal(400, 'The end date of the schedule is before its start date');
  const days = daysOf(sent.paymentfrequencytypeId);
  const dayofinterval = days ? sent.dayofinterval : null;
  if (dayofinterval !== null && !days?.some(({ value }) => value === dayofinterval))
    throw new Refusal(400, '"Day of interval" does not fit this frequency');
  const message = ownMessages.find(call, sent.sendinvoicemessageId);
  if (message && message.refCustomerMessageTypeId !== CustomerMessageType.invoice)
    throw new Refusal(400, '"Invoice Message Template" must be an invoice message');
  return { ...sent, userId, dayofinterval };
}

const sentSchedule = (store: Store, { id, doneUntil: _done, ...stored }: StoredSchedule): InvoiceSchedule => ({
  ...stored,
  invoicescheduleId: id,
  userName: fullName(store, stored.userId),
  paymentfrequencytypename: form.paymentfrequencytypeId.inWords(stored.paymentfrequencytypeId, store),
  startdate: `${stored.startdate}T00:00:00.000Z`,
  enddate: `${stored.enddate}T00:00:00.000Z`,
});
