import { may } from '../../../src/app/core/rights.model.ts';
import type { DashboardItem, NamedValue, TaskEntry } from '../../../src/app/dashboard/dashboard.model.ts';
import { InvoiceStatus } from '../../../src/app/invoices/invoice.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { shownMoney } from '../../../src/app/shared/money/money.model.ts';
import { isClosed } from '../../../src/app/tasks/task.model.ts';
import { calendarOf, dayPlus } from '../../platform/days.ts';
import type { Asker } from '../../platform/owned.ts';
import { companies } from '../companies/companies.service.ts';
import { chargesOn, ownInvoices, statusName, statusOf } from '../invoices/invoices.service.ts';
import { journeyEntries } from '../journey/journey.service.ts';
import { labels } from '../labels/labels.service.ts';
import type { Option } from '../options/options.service.ts';
import { contactOf, personName, type Stay } from '../records/records.service.ts';
import { type House, mayReach, nightsBlocked, nightsTaken } from '../records/room-nights.service.ts';
import type { StoredTask } from '../tasks/tasks.service.ts';
import type { Choices } from './configuration.ts';
import { colorRule, namedDays, namedValues } from './labelled.ts';
import type { Period } from './requests.ts';

export const statusColors: Record<number, string> = {
  [StayStatus.lead]: '#b692f6',
  [StayStatus.reserved]: '#6aa9ff',
  [StayStatus.checkedIn]: '#4cc79a',
  [StayStatus.checkedOut]: '#b4bcc8',
  [StayStatus.cancelled]: '#f78f8f',
  [StayStatus.waitlist]: '#f7bf4f',
};
const plain = '#b4bcc8';
const invoiceColors: Record<number, string> = { [InvoiceStatus.paid]: '#0c6b37', [InvoiceStatus.pastDue]: '#d32f2f' };

/** Without a zone, so that they stand on these days everywhere. Whoever arrives comes after the one who departs. */
function nightsOf({ arrival, departure, checkouttime }: Stay) {
  const checkout = /^\d\d:\d\d/.exec(checkouttime ?? '')?.[0] ?? '11:00';
  const [from, to] = arrival < departure ? ['15:00', checkout] : ['09:00', '18:00'];
  return { display: 'range', start: `${arrival}T${from}:00`, end: `${departure}T${to}:00` } as const;
}

const atNoon = (day: string) => `${day}T12:00:00`;

export const eventsIn = ({ start, end }: Period, days: NamedValue[]): NamedValue[] =>
  days.filter(({ value }) => value >= start && value < end).map(({ name, value }) => ({ name, value: atNoon(value) }));

export const taskEntry = (task: StoredTask): TaskEntry => ({
  maintenanceId: task.id,
  time: task.due!,
  status: isClosed(task) ? 1 : 0,
  text: task.issueDesc.slice(0, 200),
});

/** Turns records into the items of one answer, as its user has configured them. */
export function itemMaker(asker: Asker, house: House, choices: Choices, period: Period) {
  const { store, user } = asker;
  const dayAtHouse = calendarOf(asker);
  const today = dayAtHouse();
  const stayColor = colorRule(choices.stayColor);
  const showsMessages = Boolean(choices.includeMessages[0]?.boolValue) && may(user, 'recordJourney');
  const showsInvoices = may(user, 'invoices');
  const showsLabels = may(user, ['recordLabels', 'updateRecord']);
  const ownLabels = labels(store).by('customerId', user.customerId);
  const [adults, children] = ['number_of_adults', 'number_of_children'].map(
    (ident) => ownLabels.find(({ placeholderident }) => placeholderident === ident)?.id,
  );
  const isInPeriod = (time: string) => time >= period.start && time < period.end;
  const valueOf = (stay: Stay, id?: number | null) => (id ? stay.labels.find(({ tagId }) => tagId === id) : undefined);
  const billToLabel = choices.billTo[0]?.listValue;
  const hasDates = [choices.billTo, house.dates.blockedFrom, house.dates.blockedUntil].some(
    ([first]) => first?.listValue,
  );

  /** The days up to which a bar goes on before its stay and after it, as the unit is taken there too. */
  function sectionDays(stay: Stay) {
    const { arrival, departure, statusFlag } = stay;
    if (!hasDates && statusFlag !== StayStatus.checkedIn) return {};
    const taken = nightsTaken(house, stay);
    const before = taken.filter(({ start, end }) => start < arrival && end === arrival).map(({ start }) => start);
    const after = taken.filter(({ end }) => end > departure).map(({ end }) => end);
    return {
      billTo: valueOf(stay, billToLabel)?.valuedate?.slice(0, 10),
      blockedFrom: before.sort()[0],
      blockedUntil: after.length ? dayPlus(after.sort().at(-1)!, { days: -1 }) : undefined,
      isThere: (before.length + after.length > 0 && !nightsBlocked(house, stay).length) || undefined,
    };
  }

  /** Whether any of its bar lies in the period. */
  function touches(stay: Stay): boolean {
    if (!mayReach(stay, period, hasDates)) return false;
    if (stay.arrival < period.end && stay.departure >= period.start) return true;
    const { billTo, blockedFrom, blockedUntil } = sectionDays(stay);
    const days = [stay.arrival, stay.departure, billTo, blockedFrom, blockedUntil];
    return days.some((day) => day && day < period.end) && days.some((day) => day && day >= period.start);
  }

  function invoicesOf(stay: Stay) {
    const ids = showsInvoices
      ? chargesOn(store, { stayId: stay.id, contactId: null }).map(({ invoiceId }) => invoiceId)
      : [];
    if (!ids.length) return [];
    return [...new Set(ids)]
      .flatMap((id) => ownInvoices.find(asker, id) ?? [])
      .filter(({ isVoid, duedate }) => !isVoid && isInPeriod(duedate))
      .map((invoice) => {
        const status = statusOf(invoice, today);
        const text = `Invoice ${invoice.id}, ${shownMoney(invoice.total)}, ${statusName(status)}`;
        return { invoiceId: invoice.id, day: invoice.duedate, text, color: invoiceColors[status] ?? '#475569' };
      });
  }

  const messagesOf = (stay: Stay) =>
    journeyEntries(store)
      .by('subject', `stay ${stay.id}`)
      .filter(({ type, timestamp }) => type === 'message' && isInPeriod(dayAtHouse(timestamp)))
      .map(({ id, timestamp, details }) => ({ time: timestamp, text: details.message ?? 'Message', data: { id } }));

  /** A bar leads to one invoice: any further one gets a bar of its own. */
  function stayItems(stay: Stay, tasks: StoredTask[] = []): DashboardItem[] {
    const contact = contactOf(store, stay);
    const values = contact.labels.length ? [...stay.labels, ...contact.labels] : stay.labels;
    const [invoice, ...further] = invoicesOf(stay);
    const bar: DashboardItem = {
      type: 'guest-stay',
      ...nightsOf(stay),
      itemId: stay.id,
      customerGuestInstanceId: stay.id,
      text: personName(contact),
      status: stay.statusFlag,
      colordashboard: stayColor(values) ?? statusColors[stay.statusFlag] ?? plain,
      companyname: companies(store).get(contact.companyId ?? 0)?.companyname,
      confirmationNumber: stay.confirmationNumber,
      noadults: valueOf(stay, adults)?.valueint ?? undefined,
      nochildren: valueOf(stay, children)?.valueint ?? undefined,
    };
    Object.assign(bar, sectionDays(stay));
    if (showsLabels && choices.guestLabels.length)
      bar.guestLabels = namedValues(store, choices.guestLabels, values).filter(({ value }) => value);
    if (showsLabels && choices.guestEvents.length)
      bar.guestEvents = eventsIn(period, namedDays(store, choices.guestEvents, values));
    if (tasks.length) bar.tasksItem = tasks.map(taskEntry);
    if (showsMessages) bar.messagesItem = messagesOf(stay);
    if (invoice) {
      bar.invoiceId = invoice.invoiceId;
      bar.invoicesItem = [{ time: atNoon(invoice.day), text: invoice.text, colordashboard: invoice.color }];
    }
    return [
      bar,
      ...further.map(({ invoiceId, day, text, color }): DashboardItem => {
        const wholeDay = { display: 'range', start: `${day}T00:00:00`, end: `${day}T23:59:00` } as const;
        return { type: 'invoice', ...wholeDay, itemId: invoiceId, invoiceId, text, colordashboard: color };
      }),
    ];
  }

  /** That a unit is taken concerns everybody who books it; by whom does not. */
  const takenItem = (stay: Stay): DashboardItem => {
    const { blockedFrom, blockedUntil } = sectionDays(stay);
    return {
      type: 'guest-stay',
      ...nightsOf(stay),
      blockedFrom,
      blockedUntil,
      text: 'Occupied',
      colordashboard: plain,
    };
  };

  const optionItem = ({ id, statusId }: Option, stay: Stay): DashboardItem => ({
    type: 'option',
    ...nightsOf(stay),
    itemId: id,
    customerGuestInstanceId: stay.id,
    dealStatusId: statusId,
    text: personName(contactOf(store, stay)),
    colordashboard: statusColors[StayStatus.lead],
  });

  return { touches, stayItems, takenItem, optionItem };
}
