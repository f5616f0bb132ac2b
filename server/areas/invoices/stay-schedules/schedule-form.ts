/*
 * Answers two requests: one lists the customer's own schedules, the other saves one. The field
 * definitions check each value by itself while a request is read, and `checkComplete` then checks
 * the values against each other before anything is stored. Both answers pass through
 * `sentSchedule`, so a listed schedule and a saved one look the same to the client. A request to
 * save that carries an item name takes another path and ends in `scheduleItem`.
 */
import type { InvoiceItemSchedule } from '../../../../src/app/invoices/schedule.model.ts';
import { ScheduleDate, ScheduleFrequency } from '../../../../src/app/invoices/schedule.model.ts';
import { LabelValueType } from '../../../../src/app/labels/label.model.ts';
import { atNoon } from '../../../platform/days.ts';
import { demand } from '../../../platform/endpoint.ts';
import { Field, field, read, type Sent, type FieldsOf } from '../../../platform/fields.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import { paymentTerms } from '../../companies/companies.service.ts';
import { labelField } from '../../labels/label-field.service.ts';
import { demandUnlimitedUser } from '../../record-views/record-view.service.ts';
import { linksOf, ownSchedules, schedules, type StoredSchedule } from '../schedules/schedules.service.ts';
import { idsOf, ofRecord } from '../setup/billed-record.ts';
import { demandFilled } from '../setup/demand-filled.ts';
import { dayField } from '../setup/item-form.ts';
import { metadata } from '../setup/metadata.ts';
import { scheduledItem, scheduleItem } from './scheduled-items.ts';

const dateSource = field.oneOf(Object.values(ScheduleDate));
const isOn = field.flag().map(Boolean);

/**
 * An optional field here may still be demanded: whether it is needed depends on the frequency and
 * the date types, which `checkComplete` looks at. `satisfies` makes the compiler compare the
 * fields with the model.
 */
const form = {
  invoiceitemschedulename: field.text(200).titled('Name'),
  invoiceitemschedulefrequencyId: field.oneOf(Object.values(ScheduleFrequency)).titled('Frequency'),
  custominvoiceitemschedulefrequency: field.number(-1000, 1000).optional().titled('Custom Frequency'),
  refinvoiceitemschedulefrequencytypeId: field
    .choice(
      metadata.invoiceItemScheduleFrequencyTypes,
      'refinvoiceitemschedulefrequencytypeId',
      'refinvoiceitemschedulefrequencytypename',
    )
    .optional()
    .titled('Frequency Type'),
  paymenttermId: field.choice(paymentTerms, 'paymenttermId', 'paymenttermname').titled('Payment Term'),
  createfollowingii: isOn,
  groupcharges: isOn,
  createinpast: isOn,
  prorate: isOn.optional(),
  proratelabelId: labelField(LabelValueType.yesNo, 'Prorate Label'),
  offsetdays: field.number(-3650, 3650).titled('Offset Days'),
  startdateconfigId: dateSource.titled('Start Date Type'),
  startDate: dayField().optional().titled('Start Date'),
  startdatelabelId: labelField(LabelValueType.date, 'Start Date Label'),
  enddateconfigId: dateSource.optional().titled('End Date Type'),
  endDate: dayField().optional().titled('End Date'),
  enddatelabelId: labelField(LabelValueType.date, 'End Date Label'),
} satisfies FieldsOf<InvoiceItemSchedule, 'invoiceitemscheduleId'>;

const asked = {
  /** Accepts any text as id. If no schedule has this id, the list is empty. */
  id: field.text(50).optional().sentAs('invoiceitemscheduleId'),
  stay: ofRecord.stay,
  contact: ofRecord.contact.sentAs('guestMasterId'),
};
/**
 * `stored` is looked up among the customer's own schedules. Without an id, the request creates a
 * new schedule.
 */
const schedule = field.group({
  stored: field.record(ownSchedules).optional().sentAs('invoiceitemscheduleId'),
  ...form,
});

/** The same request saves a financial schedule, or from the item dialog an item that will be created later. */
const scheduleOrItem = new Field({
  example: schedule.parts.example,
  // `Object()` is needed because `in` throws on null or plain text. Such a body is then read as a
  // schedule.
  read: (sent, name, asker) =>
    'invoiceitemname' in Object(sent) ? read(asker, scheduledItem, sent, name) : read(asker, schedule, sent, name),
});

export function addFinancialSchedules(server: Server): void {
  // These rights are enough, because forms for room rates and the booking widget also offer the schedules.
  server.post('/invoices/getInvoiceItemSchedules', ['invoices', 'manage', 'admin'], asked, (call) => {
    const { id: only, stay, contact } = call.sent;
    // The route also admits users with other rights, but the schedules of a particular stay or
    // contact need this one.
    if (stay || contact) demand(call.user, 'invoices');
    // Null means that no stay or contact was asked for, so nothing is filtered out. An empty list
    // means that they have no schedules, and the answer is empty.
    const linked = stay || contact ? linksOf(call, idsOf(call.sent)).map((link) => link.invoiceitemscheduleId) : null;
    return ownSchedules
      .list(call)
      .filter(({ id }) => (only === null || only === String(id)) && (!linked || linked.includes(id)))
      .map(sentSchedule);
  });

  server.post('/invoices/saveInvoiceItemSchedule', 'invoices', scheduleOrItem, (call) => {
    const { store, sent, customer } = call;
    if ('invoiceitemname' in sent) return scheduleItem(call, sent);
    demandUnlimitedUser(call);
    // Takes the record out of the values, so that it isn't written into itself. Only a new
    // schedule gets a `customerId`; an update leaves the stored one alone.
    const { stored, ...fields } = sent;
    checkComplete(fields);
    return sentSchedule(
      stored
        ? schedules(store).update(stored.id, fields)
        : schedules(store).insert({ ...fields, customerId: customer.id }),
    );
  });
}

/**
 * The defaults turn a missing date into null, so both dates are present in every answer.
 */
const sentSchedule = ({ id, startDate = null, endDate = null, ...stored }: StoredSchedule) => ({
  ...stored,
  invoiceitemscheduleId: id,
  startDate: atNoon(startDate),
  endDate: atNoon(endDate),
});

/** Refuses a schedule whose choices require further values. Values of hidden fields are stored without a check. */
function checkComplete(sent: Sent<typeof form>): void {
  const isCustom = sent.invoiceitemschedulefrequencyId === ScheduleFrequency.custom;
  const ends = sent.invoiceitemschedulefrequencyId !== ScheduleFrequency.once;
  // A schedule that runs once has no end. Its end type becomes null, so a leftover end date from a
  // hidden field is neither demanded nor compared with the start.
  const [start, end] = [sent.startdateconfigId, ends ? sent.enddateconfigId : null];
  // Each key is a field, and its value tells whether the field must be filled. A custom schedule
  // with a fixed start, for example, needs its custom frequency, frequency type, start date and
  // end type.
  demandFilled(form, sent, {
    custominvoiceitemschedulefrequency: isCustom,
    refinvoiceitemschedulefrequencytypeId: isCustom,
    startDate: start === ScheduleDate.fixed,
    startdatelabelId: start === ScheduleDate.label,
    enddateconfigId: ends,
    endDate: end === ScheduleDate.fixed,
    enddatelabelId: end === ScheduleDate.label,
  });
  // Runs after `demandFilled`, which has already refused a missing date, hence the `!`. An end on
  // the start day is accepted.
  if (start === ScheduleDate.fixed && end === ScheduleDate.fixed && sent.endDate! < sent.startDate!)
    throw new Refusal(400, 'The end date of the schedule is before its start date');
}
