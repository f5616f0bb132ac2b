/*
 * Serves the pages for invoice schedules, and adds sample schedules. What staff send passes
 * `checked` before it is stored, and what is stored passes `sentSchedule` before it is sent. Two
 * stored values are set by the server and are not sent: `setOn`, the day since which a schedule
 * has had its present reach, and `doneUntil`, the moment up to which its due days count as done.
 * Both start at the moment of the insert, and an update renews them only if the change calls for
 * it.
 */
import { CustomerMessageType } from '../../../src/app/guest-messages/stored-message.model.ts';
import {
  daysOf,
  PaymentFrequency,
  type InvoiceSchedule,
} from '../../../src/app/invoice-schedules/invoice-schedule.model.ts';
import { ownUsers, users } from '../../platform/accounts.ts';
import type { Area } from '../../platform/area.ts';
import { todayOf } from '../../platform/days.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, type Sent } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Store } from '../../platform/store.ts';
import { dayAfter } from '../core/sample/sample-values.service.ts';
import { ownMessages, storedMessages } from '../guest-messages/stored-messages.service.ts';
import { ownShares } from '../invoices/invoices.service.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { linkableStays } from '../records/records.service.ts';
import { fullName } from '../staff/staff.service.ts';
import { billingHints } from './billing-hints.ts';
import { payeesWithoutSchedule } from './reach.ts';
import { addScheduledInvoices } from './scheduled-invoices.ts';
import { form, frequencies, ownSchedules, schedules, type StoredSchedule } from './schedules.ts';

const schedule = field.record(ownSchedules).sentAs('invoicescheduleId');
const ofStay = { stay: field.record(linkableStays).sentAs('customerguestinstanceId') };

/** `reach` defines whose charges a schedule invoices, `timing` on which days. */
const reach = ['guestschedule', 'userId', 'paymentfrequencytypeId'] as const;
const timing = ['dayofinterval', 'startdate', 'enddate', 'sendinvoicetime'] as const;

export const invoiceSchedulesArea: Area = {
  name: 'invoice schedules',
  setUp(server) {
    const { store } = server;
    const unlimited = unlimitedUsers(server);
    server.get('/invoices/getPaymentFrequencyTypes', ['manage', 'invoices'], () => frequencies);
    server.post('/invoices/getInvoiceScheduleList', 'manage', (call) =>
      ownSchedules.list(call).map((schedule) => sentSchedule(store, schedule)),
    );
    server.post('/invoices/getInvoiceSchedule', 'manage', { schedule }, ({ sent }) =>
      sentSchedule(store, sent.schedule),
    );
    // Shares without an `invoiceId` are the ones that are still open.
    unlimited.post('/invoices/getPayeesWithoutSchedule', 'invoices', (call) =>
      payeesWithoutSchedule(call, ownShares.by(call, 'invoiceId', null)),
    );
    server.post('/invoices/getBillingHints', 'invoices', ofStay, (call) => billingHints(call, call.sent.stay));

    unlimited.post('/invoices/insertInvoiceSchedule', 'manage', form, (call) => {
      const customerId = call.customer.id;
      // With `doneUntil` at the present moment, a schedule whose start date is in the past doesn't
      // make up for earlier due days.
      const own = { customerId, setOn: todayOf(store, customerId), doneUntil: new Date().toISOString() };
      return sentSchedule(store, schedules(store).insert({ ...checked(call, call.sent), ...own }));
    });
    unlimited.post('/invoices/updateInvoiceSchedule', 'manage', { schedule, ...form }, (call) => {
      const { schedule, ...fields } = call.sent;
      // The comparison below needs the checked values. If a guest schedule is sent with a leftover
      // payee, `userId` becomes null here as it is in the store, and so doesn't pass for a change
      // of reach.
      const changed = checked(call, fields);
      // A changed schedule doesn't bill days before the change.
      const isNew = (fields: readonly (keyof typeof form)[]) => fields.some((name) => changed[name] !== schedule[name]);
      // A new payee moves both values. A new time of day moves only `doneUntil`, and a new message
      // template moves neither, so a due day that is still open isn't lost.
      const setOn = isNew(reach) ? todayOf(store, call.customer.id) : schedule.setOn;
      const doneUntil = isNew(reach) || isNew(timing) ? new Date().toISOString() : schedule.doneUntil;
      return sentSchedule(store, schedules(store).update(schedule.id, { ...changed, setOn, doneUntil }));
    });
    addScheduledInvoices(server);
  },
  sample({ store }, { today }) {
    const message = storedMessages(store).find(
      (message) => message.customerId === 1 && message.refCustomerMessageTypeId === CustomerMessageType.invoice,
    );
    // The start date is 90 days back, but `doneUntil` is now, so the samples don't cause invoices
    // for those days.
    const common = {
      customerId: 1,
      startdate: dayAfter(today, -90),
      enddate: dayAfter(today, 275),
      sendinvoicetime: '09:00',
      sendinvoicemessageId: message?.id ?? null,
      setOn: todayOf(store, 1),
      doneUntil: new Date().toISOString(),
    };
    // A schedule for one payee needs a user with a contact, the same rule that `checked` applies.
    const userId = users(store).find(({ contactId }) => Boolean(contactId))!.id;
    schedules(store).insert({
      ...common,
      guestschedule: 0,
      userId,
      paymentfrequencytypeId: PaymentFrequency.monthly,
      dayofinterval: 1,
    });
    const guests = { ...common, guestschedule: 1, userId: null } as const;
    schedules(store).insert({
      ...guests,
      paymentfrequencytypeId: PaymentFrequency.atDeparture,
      dayofinterval: null,
    });
    // Monthly, because rents are charged by the month. Otherwise a guest who stays for a year would pay only at the end.
    schedules(store).insert({ ...guests, paymentfrequencytypeId: PaymentFrequency.monthly, dayofinterval: 1 });
  },
};

/** The sent values without those of hidden fields. */
function checked(call: Call, sent: Sent<typeof form>): Sent<typeof form> {
  // A schedule for guests has no single payee, so a user that was sent with it is dropped.
  const userId = sent.guestschedule ? null : sent.userId;
  if (!sent.guestschedule && !ownUsers.find(call, userId)?.contactId)
    throw new Refusal(400, '"Payee" must be a user with a "Contact"');
  // Days in the form 2027-03-05 sort as text in the order of the calendar. A schedule may start
  // and end on the same day.
  if (sent.enddate < sent.startdate) throw new Refusal(400, 'The end date of the schedule is before its start date');
  // A frequency without a list of days, such as the one at departure, gets null whatever was sent.
  // With a list, null is allowed too, and the day of the start date then counts.
  const days = daysOf(sent.paymentfrequencytypeId);
  const dayofinterval = days ? sent.dayofinterval : null;
  if (dayofinterval !== null && !days?.some(({ value }) => value === dayofinterval))
    throw new Refusal(400, '"Day of interval" does not fit this frequency');
  // A template is looked up among those of the customer. If none is found, this check is passed
  // over.
  const message = ownMessages.find(call, sent.sendinvoicemessageId);
  if (message && message.refCustomerMessageTypeId !== CustomerMessageType.invoice)
    throw new Refusal(400, '"Invoice Message Template" must be an invoice message');
  return { ...sent, userId, dayofinterval };
}

/**
 * Leaves out the two values of the server, and adds the names that the page shows. A stored day
 * such as 2027-01-04 is sent as midnight in UTC, 2027-01-04T00:00:00.000Z.
 */
const sentSchedule = (
  store: Store,
  { id, doneUntil: _done, setOn: _set, ...stored }: StoredSchedule,
): InvoiceSchedule => ({
  ...stored,
  invoicescheduleId: id,
  userName: fullName(store, stored.userId),
  paymentfrequencytypename: form.paymentfrequencytypeId.inWords(stored.paymentfrequencytypeId, store),
  startdate: `${stored.startdate}T00:00:00.000Z`,
  enddate: `${stored.enddate}T00:00:00.000Z`,
});
