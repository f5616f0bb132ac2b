import { may } from '../../../src/app/core/session/rights.model.ts';
import type { DashboardItem, NamedValue, TaskEntry } from '../../../src/app/dashboard/dashboard.model.ts';
import { InvoiceStatus } from '../../../src/app/invoices/invoice.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { shownMoney } from '../../../src/app/shared/money/money.model.ts';
import { isClosed } from '../../../src/app/tasks/task.model.ts';
import { calendarOf, dayPlus } from '../../platform/days.ts';
import type { Asker } from '../../platform/owned.ts';
import { companies } from '../companies/companies.service.ts';
import { ownInvoices, sharesOn, statusName, statusOf } from '../invoices/invoices.service.ts';
import { journeyEntries } from '../journey/journey.service.ts';
import { labels, namedDays } from '../labels/labels.service.ts';
import type { Option } from '../records/options.service.ts';
import { contactOf, personName, type Stay } from '../records/records.service.ts';
import {
  type House,
  mayReach,
  type Nights,
  nightsBlocked,
  nightsByRoom,
  nightsHeld,
} from '../records/room-nights.service.ts';
import type { StoredTask } from '../tasks/tasks.service.ts';
import { type Choices, chosenLabels } from './configuration.ts';
import { colorRule, namedValues } from './labelled.ts';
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

/**
 * A bar of the dashboard: a stay's nights in one room, with the days before and after for which the room is blocked or billed.
 */
export interface Bar extends Nights {
  stay: Stay;
  roomId: number | null;
  billTo?: string;
  blockedFrom?: string;
  blockedUntil?: string;
  /** The days whose events and invoices are shown on this bar, if the stay has several bars. */
  marks: Period;
}

/**
 * The times of a bar, without a time zone, so that it has the same days everywhere. Arrivals are later in the day than
 * departures.
 */
function timesOf({ start, end }: Nights, { checkouttime }: Stay) {
  const checkout = /^\d\d:\d\d/.exec(checkouttime ?? '')?.[0] ?? '11:00';
  const [from, to] = start < end ? ['15:00', checkout] : ['09:00', '18:00'];
  return { start: `${start}T${from}:00`, end: `${end}T${to}:00` };
}

const daysOf = ({ arrival: start, departure: end }: Stay): Nights => ({ start, end });

const atNoon = (day: string) => `${day}T12:00:00`;

/** Whether a day lies in the period. Also works for a time, because its text begins with the day. */
export const isWithin = ({ start, end }: Period, day: string): boolean => day >= start && day < end;

export const eventsIn = (period: Period, days: NamedValue[]): NamedValue[] =>
  days.filter(({ value }) => isWithin(period, value)).map(({ name, value }) => ({ name, value: atNoon(value) }));

export const taskEntry = (task: StoredTask): TaskEntry => ({
  maintenanceId: task.id,
  time: task.due!,
  status: isClosed(task) ? 1 : 0,
  text: task.issueDesc.slice(0, 200),
});

/** Returns functions that turn records into dashboard items, as the user has configured them. */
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
  const valueOf = (stay: Stay, id?: number | null) => (id ? stay.labels.find(({ tagId }) => tagId === id) : undefined);
  const billToLabel = choices.billTo[0]?.listValue;
  const guestEvents = chosenLabels(choices.guestEvents);
  const { blockedFrom, blockedUntil } = house.dates;
  const hasDates = Boolean(billToLabel || blockedFrom.length || blockedUntil.length);

  /** The days for which the room is blocked or billed before and after the stay. */
  function sectionDays(stay: Stay) {
    if (!hasDates) return {};
    const blocked = nightsBlocked(house, stay);
    const before = blocked.filter(({ end }) => end === stay.arrival).map(({ start }) => start);
    const after = blocked.filter(({ start }) => start === stay.departure).map(({ end }) => end);
    return {
      blockedFrom: before.sort()[0],
      blockedUntil: after.length ? dayPlus(after.sort().at(-1)!, { days: -1 }) : undefined,
      billTo: valueOf(stay, billToLabel)?.valuedate?.slice(0, 10),
    };
  }

  /**
   * The nights that the bars of a stay show. A cancelled stay has its booked days. A guest who left on the day of arrival has a
   * day use.
   */
  function nightsOf(stay: Stay): Nights[] {
    if (stay.statusFlag === StayStatus.cancelled) return [daysOf(stay)];
    const held = nightsHeld(house, stay);
    return held.length ? held : [{ start: stay.arrival, end: stay.arrival }];
  }

  /** The bars of a stay, one for each room that it has had, as far as they are in the period. */
  function barsOf(stay: Stay): Bar[] {
    if (!mayReach(stay, period, hasDates)) return [];
    const nights = nightsByRoom(stay, nightsOf(stay));
    const { blockedFrom, ...after } = sectionDays(stay);
    const bars = nights.map((night, index): Bar => {
      const [isFirst, next] = [index === 0, nights[index + 1]];
      const start = isFirst || night.start < period.start ? period.start : night.start;
      const end = next && next.start < period.end ? next.start : period.end;
      return { ...night, stay, marks: { start, end }, ...(isFirst && { blockedFrom }), ...(next ? {} : after) };
    });
    return bars.filter(touches);
  }

  /** A single bar for the whole stay, whatever rooms it has had. For the row of its guest. */
  function wholeBar(stay: Stay): Bar | undefined {
    if (!mayReach(stay, period, hasDates)) return undefined;
    const nights = nightsOf(stay);
    const [{ start }, { end }] = [nights[0]!, nights.at(-1)!];
    const bar: Bar = { stay, roomId: stay.roomId, start, end, marks: period, ...sectionDays(stay) };
    return touches(bar) ? bar : undefined;
  }

  /** Whether a part of the bar is in the period. */
  function touches({ start, end, billTo, blockedFrom, blockedUntil }: Bar): boolean {
    const days = [start, end, billTo, blockedFrom, blockedUntil];
    return days.some((day) => day && day < period.end) && days.some((day) => day && day >= period.start);
  }

  function invoicesOf({ stay, marks }: Bar) {
    const ids = showsInvoices
      ? sharesOn(store, { stayId: stay.id, contactId: null }).map(({ invoiceId }) => invoiceId)
      : [];
    if (!ids.length) return [];
    return [...new Set(ids)]
      .flatMap((id) => ownInvoices.find(asker, id) ?? [])
      .filter(({ isVoid, duedate }) => !isVoid && isWithin(marks, duedate))
      .map((invoice) => {
        const status = statusOf(invoice, today);
        const text = `Invoice ${invoice.id}, ${shownMoney(invoice.total)}, ${statusName(status)}`;
        return { invoiceId: invoice.id, day: invoice.duedate, text, color: invoiceColors[status] ?? '#475569' };
      });
  }

  const messagesOf = ({ stay, marks }: Bar) =>
    journeyEntries(store)
      .by('subject', `stay ${stay.id}`)
      .filter(({ type, timestamp }) => type === 'message' && isWithin(marks, dayAtHouse(timestamp)))
      .map(({ id, timestamp, details }) => ({ time: timestamp, text: details.message ?? 'Message', data: { id } }));

  /** The items for a bar. It can link to only one invoice, so each further invoice gets its own item. */
  function stayItems(shown: Bar, tasks: StoredTask[] = []): DashboardItem[] {
    const { stay, billTo, blockedFrom, blockedUntil } = shown;
    const contact = contactOf(store, stay);
    const values = contact.labels.length ? [...stay.labels, ...contact.labels] : stay.labels;
    const [invoice, ...further] = invoicesOf(shown);
    const isWhole = shown.start === stay.arrival && shown.end === stay.departure;
    const bar: DashboardItem = {
      type: 'guest-stay',
      display: 'range',
      ...timesOf(shown, stay),
      booked: isWhole ? undefined : timesOf(daysOf(stay), stay),
      billTo,
      blockedFrom,
      blockedUntil,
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
    if (showsLabels && choices.guestLabels.length)
      bar.guestLabels = namedValues(store, choices.guestLabels, values).filter(({ value }) => value);
    if (showsLabels && guestEvents.length)
      bar.guestEvents = eventsIn(shown.marks, namedDays(store, guestEvents, values));
    if (tasks.length) bar.tasksItem = tasks.map(taskEntry);
    if (showsMessages) bar.messagesItem = messagesOf(shown);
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

  /** The bar for users who may not see the stay. It shows that the unit is taken, but not by whom. */
  const takenItem = ({ stay, blockedFrom, blockedUntil, ...nights }: Bar): DashboardItem => ({
    type: 'guest-stay',
    display: 'range',
    ...timesOf(nights, stay),
    blockedFrom,
    blockedUntil,
    text: 'Occupied',
    colordashboard: plain,
  });

  const optionItem = ({ id, statusId }: Option, stay: Stay): DashboardItem => ({
    type: 'option',
    display: 'range',
    ...timesOf(daysOf(stay), stay),
    itemId: id,
    customerGuestInstanceId: stay.id,
    dealStatusId: statusId,
    text: personName(contactOf(store, stay)),
    colordashboard: statusColors[StayStatus.lead],
  });

  return { barsOf, wholeBar, stayItems, takenItem, optionItem };
}
