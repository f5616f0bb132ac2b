import { asKind, EntryStatus, priceSourceOf, targetIds } from '../../../src/app/expenses/expense.model.ts';
import { calculateInvoiceItem, isByTime } from '../../../src/app/invoices/pricing/pricing.model.ts';
import type { LabelValue } from '../../../src/app/labels/label.model.ts';
import { dayPlus, earliest, shownDay } from '../../platform/days.ts';
import type { Call } from '../../platform/endpoint.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Asker } from '../../platform/owned.ts';
import type { Server } from '../../platform/server.ts';
import type { Collection, Store } from '../../platform/store.ts';
import { daysToPay } from '../companies/companies.service.ts';
import { rateTypeName } from '../core/rate-types.service.ts';
import {
  type BilledDays,
  type Books,
  daysFreedBy,
  daysToSkip,
  forgetWaived,
  makingTime,
} from '../invoices/schedules/billed-days.service.ts';
import {
  covers,
  fixedDayOf,
  makingDay,
  nextPeriod,
  type Run,
  unlessRefused,
  runOf,
  spanOf,
  unchargedPast,
} from '../invoices/schedules/periods.service.ts';
import { joinLinks } from '../invoices/schedules/same-thing.service.ts';
import { nowCharged } from '../invoices/schedules/schedule-texts.service.ts';
import { priceOfTemplate } from '../invoices/setup/template-price.service.ts';
import { listValues } from '../labels/labels.service.ts';
import { aboutRecord, render } from '../guest-messages/render.service.ts';
import { rates } from '../rates/rates.service.ts';
import { rateNear } from '../rates/stay-rates.service.ts';
import { tellWarnings } from '../records/announce.service.ts';
import { contactOf, isBooked, stays, type Stay } from '../records/records.service.ts';
import { buildingOf, rooms } from '../rooms/rooms.service.ts';
import {
  assignedBy,
  type Expense,
  type ExpenseLink,
  expenseLinks,
  expenses,
  isFor,
  removedExpenseLinks,
  scheduleOf,
  type StoredTemplate,
  type Target,
  templateOf,
} from './expenses.service.ts';
import { type Journal, storeExpense } from './store-expense.ts';

/**
 * The next expense of a link. If `finished`, nothing is left to bill, and the expense covers the whole period. Refuses if the
 * record lacks a value.
 */
export function nextExpense(server: Server, call: Call, link: ExpenseLink) {
  const { store } = call;
  const template = templateOf(store, link);
  const schedule = scheduleOf(store, link);
  const target = assignedBy(link);
  const place = placeOf(store, target);
  const run = runOfLink(store, link);
  const { whole } = run;
  const priceOn = (day: string) => priceOf(store, template, place, day);
  const priceTypeOn = (day: string) => priceOn(day).pricetypeId;
  const next = nextPeriod(run, priceTypeOn);
  const period = next ?? whole;
  const priced = calculateInvoiceItem({
    ...period,
    ...priceOn(period.startdate),
    invoiceenddate: run.nightsUntil,
    quantity: 1,
    price: 0,
  });
  const day = makingDay(schedule, period);
  const time = makingTime(expenseBooks(store, target), link, day);

  const about = place.stay
    ? aboutRecord(store, call, place.stay)
    : { customer: call.customer, sender: call.user, room: place.room };
  const filled = (text: string | null | undefined) => render(server, text, about, 'text').trim() || null;
  const { vendorId, vendorcontactId = null, paymentmethodId = null, ratetypeId, financiallist = [] } = template;
  const journal: Journal = {
    ...target,
    vendorId,
    vendorcontactId,
    paymentmethodId,
    entryStatusId: EntryStatus.open,
    paymentDate: null,
    dueDate: dayPlus(day, { days: daysToPay(schedule.paymenttermId) }),
    entryComment: filled(template.expensenotes),
    lineItems: [
      {
        ...target,
        ratetypeId,
        financiallist,
        amount: priced.price,
        tax: 0,
        startDate: period.startdate,
        endDate: period.enddate,
        entryDetails: filled(template.description) ?? template.expensetemplatename,
        journalEntryNote: filled(template.lineitemnotes),
      },
    ],
  };
  const days = { ...period, pricetypeId: priced.pricetypeId, invoiceenddate: run.nightsUntil };
  const madeFor = { ...spanOf(days, next?.period), pricetypeId: days.pricetypeId, period: next?.period ?? whole };
  return { journal, whole, priced, ...time, madeFor, finished: !next, unchargedPast: unchargedPast(run, priceTypeOn) };
}

/** Stores an expense of a schedule. */
export const makeExpense = (asker: Asker, link: ExpenseLink, journal: Journal, madeFor: BilledDays): Expense =>
  storeExpense(asker, journal, undefined, { linkId: link.id, madeFor });

/** Stores a previewed expense. Refuses if somebody else has created it meanwhile. `seen` is the previewed period. */
export function makePreviewed(
  server: Server,
  call: Call,
  link: ExpenseLink,
  journal: Journal,
  seen: { start: string | null; end: string | null },
): Expense {
  const { madeFor } = nextExpense(server, call, link);
  const day = seen.start ?? journal.lineItems[0]!.startDate;
  if (day && daysToSkip(expenseBooks(call.store, assignedBy(link)), link).some(covers(day)))
    throw new Refusal(409, `The schedule has already made the expense for ${shownDay(day)}`);
  const afterSeen = seen.end && isByTime(madeFor) ? dayPlus(seen.end, { days: 1 }) : madeFor.nextStart;
  const nextStart = earliest(afterSeen, madeFor.nextStart);
  return makeExpense(call, link, journal, { ...madeFor, nextStart });
}

/** How a link's schedule runs for its record. `as` is the stay before a change. Refuses if the record lacks a date. */
function runOfLink(store: Store, link: ExpenseLink, as?: Stay): Run {
  const target = assignedBy(link);
  const { stay, valueOf } = placeOf(store, target, as);
  const skipped = daysToSkip(expenseBooks(store, target), link);
  return runOf(scheduleOf(store, link), { ...link, skipped }, stay, valueOf);
}

/** The links to a stay, a room or a building, and those whose expenses are assigned to it. */
const listsFor = (links: Collection<ExpenseLink>, target: Target): (readonly ExpenseLink[])[] => {
  const { customerguestinstanceId, customerTabletid, tagvalueId } = target;
  if (tagvalueId) return [links.by('tagvalueId', tagvalueId)];
  return customerguestinstanceId
    ? [
        links.by('customerguestinstanceId', customerguestinstanceId),
        links.by('assignedStayId', customerguestinstanceId),
      ]
    : [links.by('customerTabletid', customerTabletid), links.by('assignedRoomId', customerTabletid)];
};

/** The stored lists from which `expenseBooks` reads. Each of them is a new object after a change. */
export function expensesFor(store: Store, link: ExpenseLink): unknown[] {
  const target = assignedBy(link);
  return [
    ...targetIds.map(([, name]) => target[name] && expenses(store).by(name, target[name])),
    ...[expenseLinks(store), removedExpenseLinks(store)].flatMap((links) => listsFor(links, target)),
  ];
}

/** The data with which `billed-days.service.ts` applies its rules to expenses. */
export function expenseBooks(store: Store, target: Target): Books<ExpenseLink> {
  return {
    links: expenseLinks(store),
    removed: removedExpenseLinks(store),
    ofRecord: (links) => [...new Set(listsFor(links, target).flat())].filter((link) => isFor(target, assignedBy(link))),
    what: 'expense',
    nameOf: (link) => templateOf(store, link).expensetemplatename,
    termsOf(link) {
      const { id: templateId, ratetypeId, vendorId } = templateOf(store, link);
      const schedule = scheduleOf(store, link);
      return {
        templateId,
        type: `${ratetypeId} from ${vendorId}`,
        previousUntil: schedule.createfollowingii && link.linkedOn,
        onceOn: fixedDayOf(schedule),
      };
    },
    pricesOf: (link, day) =>
      unlessRefused(() => [priceOf(store, templateOf(store, link), placeOf(store, target), day)]) ?? [],
    // The dates on a bill have no influence on the days for which a schedule has made the expense.
    madeDays: (link) =>
      expenses(store)
        .by('linkId', link.id)
        .flatMap(({ madeFor }) => madeFor ?? []),
    // An expense by hand takes no schedule's place: an electricity bill doesn't stop the internet contract.
    findByHand: () => [],
    byHandDays: () => [],
    runOf: (link, as) => unlessRefused(() => runOfLink(store, link, as)),
  };
}

/** Changes expenses or their stay. The user reads which days schedules pay only because of this change. */
export function correctExpenses(server: Server, call: Call, target: Target, change: () => void): void {
  const { store } = server;
  const books = expenseBooks(store, target);
  const freed = daysFreedBy([books], change);
  const { customerguestinstanceId: stayId } = target;
  const stay = stays(store).get(stayId ?? 0);
  // Schedules make no expenses for cancelled stays and leads.
  const willBeMade = !stay || isBooked(stay);
  const texts = (willBeMade ? freed : []).map(({ link, days }) => nowCharged(books, link, days));
  tellWarnings(server, call, 'invoices', stayId, 'schedule', texts);
}

const targetOf = ({ id }: Stay): Target => asKind({ customerguestinstanceId: id }, 1);

/** Forgets waived days that a changed stay has lost: like `forgetWaivedCharges`, for its expenses. */
export const forgetWaivedExpenses = (server: Server, call: Call, before: Stay, after: Stay): void =>
  correctExpenses(server, call, targetOf(after), () =>
    forgetWaived(expenseBooks(server.store, targetOf(after)), before, after),
  );

/** Runs the merge of two stays: like `joinCharged`, for their expenses. */
export const joinExpenses = (store: Store, merged: Stay, target: Stay, merge: () => void): void =>
  joinLinks(expenseBooks(store, targetOf(merged)), expenseBooks(store, targetOf(target)), merge);

/** A record with those around it, e.g. a stay with its room and building. The nearest one with a label defines its value. */
function placeOf(store: Store, target: Target, as?: Stay) {
  const stay = as ?? stays(store).get(target.customerguestinstanceId ?? 0);
  const room = rooms(store).get(target.customerTabletid ?? stay?.roomId ?? 0);
  const building = listValues(store).get(target.tagvalueId ?? (room && buildingOf(store, room)) ?? 0);
  const values = [
    stay?.labels,
    stay && contactOf(store, stay).labels,
    room?.labels,
    building?.additionalInfo,
  ].flat() as (LabelValue | undefined)[];
  return {
    stay,
    room,
    valueOf: (tagId: number | null | undefined) => values.find((value) => tagId && value?.tagId === tagId),
  };
}

function priceOf(store: Store, template: StoredTemplate, place: ReturnType<typeof placeOf>, day: string) {
  const priceFrom = priceSourceOf(template);
  if (priceFrom !== 'rate') return priceOfTemplate(store, { ...template, priceFrom }, place.valueOf);
  // Prices that guests pay aren't costs. Only rates that are marked as expenses count.
  const own = place.stay ? rates(store).by('stayId', place.stay.id) : [];
  const found = [...own, ...(place.room ? rates(store).by('roomId', place.room.id) : [])].filter(
    ({ isExpense, ratetypeId }) => isExpense && ratetypeId === template.priceratetypeId,
  );
  const rate = rateNear(found, day);
  if (!rate)
    throw new Refusal(
      400,
      `This record has no ${rateTypeName(template.priceratetypeId)} rate that is marked as an expense`,
    );
  return { baseprice: rate.price, pricetypeId: rate.pricetypeId };
}
