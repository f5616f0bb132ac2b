/*
 * Works out the next expense of a link's schedule and drafts it, without storing it. runOf gathers
 * the schedule, the record and the periods already made; nextExpense picks the period, prices it
 * and fills in the texts. The returned origin holds what an expense must keep, so that timeOf can
 * later tell which time it stands for. originOf repeats the calculation when a preview is saved,
 * so that expenses made since then count.
 */
import { EntryStatus, priceSourceOf } from '../../../src/app/expenses/expense.model.ts';
import { PriceType } from '../../../src/app/invoices/billing-setup.model.ts';
import { calculateInvoiceItem, isByTime } from '../../../src/app/invoices/pricing/pricing.model.ts';
import type { LabelValue } from '../../../src/app/labels/label.model.ts';
import { dayPlus, shownDay } from '../../platform/days.ts';
import type { Call } from '../../platform/endpoint.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { daysToPay } from '../companies/companies.service.ts';
import { priceTypes, rateTypeName } from '../invoices/rate-types.service.ts';
import {
  covers,
  type Made,
  makingDay,
  nextPeriod,
  nightsEnd,
  type Run,
  spanOf,
  wholePeriod,
} from '../invoices/schedules/periods.service.ts';
import { isOwn } from '../invoices/schedules/replaced-links.service.ts';
import { schedules } from '../invoices/schedules/schedules.service.ts';
import { labels, listValues } from '../labels/labels.service.ts';
import { aboutRecord, render } from '../messages/render.service.ts';
import { rates } from '../rates/rates.service.ts';
import { rateNear } from '../rates/stay-rates.service.ts';
import { contactOf, stays } from '../records/records.service.ts';
import { buildingOf, rooms } from '../rooms/rooms.service.ts';
import {
  assignedBy,
  type Expense,
  type ExpenseLink,
  expenseLines,
  expenses,
  expenseTemplates,
  isFor,
  type StoredTemplate,
  type Target,
} from './expenses.service.ts';
import type { Journal } from './journals.ts';

/** A link's schedule as it stands. Refuses where the record lacks a date. */
function runOf(store: Store, link: ExpenseLink) {
  // Template and schedule are taken as present: a link must not outlive either of them.
  const template = expenseTemplates(store).get(link.expensetemplateId)!;
  const schedule = schedules(store).get(link.scheduleId)!;
  const target = assignedBy(link);
  const place = placeOf(store, target);
  const whole = wholePeriod(schedule, place.stay, place.valueOf);
  // Only the first line of an expense tells its days. Without a line, timeOf falls back to the
  // stored period.
  const made = expensesOf(store, link)
    .filter((expense) => isOwn(link, expense))
    .map((expense) => timeOf(expense, expenseLines(store).by('journalId', expense.id)[0]));
  const nightsUntil = nightsEnd(whole, place.stay);
  const run: Run = { schedule, linkedOn: link.linkedOn, whole, nightsUntil, made, valueOf: place.valueOf };
  // The price is a function of the day, because rates can differ over time. For a label or a fixed
  // price the day has no effect.
  return { run, template, target, place, priceOn: (day: string) => priceOf(store, template, place, day) };
}

/** What a link makes next; where it is `finished`, an expense for its whole time. Refuses where the record lacks something. */
export function nextExpense(server: Server, call: Call, link: ExpenseLink) {
  const { store } = call;
  const { run, template, target, place, priceOn } = runOf(store, link);
  const { schedule, whole, made } = run;
  // Finding the period already needs the price type, so a missing price can refuse at this point,
  // before anything is drafted.
  const next = nextPeriod(run, (day) => priceOn(day).pricetypeId);
  // A finished schedule has no next period. The whole time takes its place, so there is still an
  // expense to show, and `finished` tells the two cases apart.
  const period = next ?? whole;
  // The price on the first day applies to the entire period; a rate that changes in the middle
  // doesn't split it.
  const priced = calculateInvoiceItem({
    ...period,
    ...priceOn(period.startdate),
    invoiceenddate: run.nightsUntil,
    quantity: 1,
    price: 0,
  });
  // The due date counts from this day, not from the start of the period: made on 1 March with 14
  // days to pay, the expense is due on 15 March.
  const createOn = makingDay(schedule, period);

  // A room or building has no guest, so its texts are filled from the customer, the user and the
  // room, which is undefined for a building.
  const about = place.stay
    ? aboutRecord(store, call, place.stay)
    : { customer: call.customer, sender: call.user, room: place.room };
  // A text that is blank after filling becomes null. That lets the line's description fall back to
  // the template's name.
  const filled = (text: string | null | undefined) => render(server, text, about, 'text').trim() || null;
  const { vendorId, vendorcontactId = null, paymentmethodId = null, ratetypeId, financiallist = [] } = template;
  // The expense and its single line get the same target, so a search by record finds it through
  // either.
  const journal: Journal = {
    ...target,
    vendorId,
    vendorcontactId,
    paymentmethodId,
    entryStatusId: EntryStatus.open,
    paymentDate: null,
    dueDate: dayPlus(createOn, { days: daysToPay(schedule.paymenttermId) }),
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
  // Keeps the schedule's own period apart from the dates on the line, because the user may edit
  // the line before saving.
  const origin: Origin = {
    linkId: link.id,
    expensetemplateId: link.expensetemplateId,
    period: next?.period ?? whole,
    pricetypeId: priced.pricetypeId,
    invoiceenddate: run.nightsUntil,
  };
  return { journal, whole, priced, createOn, origin, finished: !next, made };
}

/** What an expense keeps of its schedule. */
type Origin = Required<Pick<Expense, 'linkId' | 'expensetemplateId' | 'period' | 'pricetypeId' | 'invoiceenddate'>>;

/** The time for which a scheduled expense stands: the days of its line, which the user may have changed, or a fee's period. */
function timeOf({ period, pricetypeId, invoiceenddate }: Expense | Origin, line?: Days): Made {
  // The period must exist, so only expenses that came from a schedule may be passed.
  const { startdate, enddate } = period!;
  // Each date falls back on its own: for a period from 1 to 31 March, a line that starts on 5
  // March and has no end gives 5 to 31 March.
  const days = { startdate: line?.startDate ?? startdate, enddate: line?.endDate ?? enddate };
  return { ...spanOf({ ...days, pricetypeId, invoiceenddate }, period), period };
}
/**
 * Structural, so that a line of a journal and a stored expense line both fit.
 */
type Days = Pick<Journal['lineItems'][number], 'startDate' | 'endDate'>;

/** What was made from a link's template for the same record. */
export const expensesOf = (store: Store, link: Omit<ExpenseLink, 'id' | 'replaces'>): Expense[] =>
  expenses(store)
    .by('expensetemplateId', link.expensetemplateId)
    .filter((expense) => isFor(assignedBy(link), expense));

/** For a previewed expense, which somebody else may have created meanwhile. A fee may bear a day of another period. */
export function originOf(
  server: Server,
  call: Call,
  link: ExpenseLink,
  { lineItems: [line] }: Journal,
  startAsSeen: string | null,
): Origin {
  // `made` is read anew here, so it includes an expense that was stored after the preview was
  // opened.
  const { made, origin, priced } = nextExpense(server, call, link);
  // For a fee, the previewed start identifies the period: if it was 1 April and the line says 20
  // March, 1 April is checked. A price by time is checked by the line's start, as is a fee without
  // a previewed start.
  const day = (!isByTime(priced) && startAsSeen) || line!.startDate;
  // Without any day there is nothing to compare, and the expense is accepted.
  if (day && made.some(covers(day)))
    throw new Refusal(409, `The schedule has already made the expense for ${shownDay(day)}`);
  return origin;
}

/** A record with what lies around it. A label is looked for from the inside out. */
function placeOf(store: Store, target: Target) {
  // Each step leads outwards: the stay gives its room, the room its building. An id on the target
  // itself takes precedence over the derived one. Id 0 stands for none, so no record may use it.
  const stay = stays(store).get(target.customerguestinstanceId ?? 0);
  const room = rooms(store).get(target.customerTabletid ?? stay?.roomId ?? 0);
  const building = listValues(store).get(target.tagvalueId ?? (room && buildingOf(store, room)) ?? 0);
  // The order is the priority, since valueOf takes the first match: stay, contact, room, building.
  // A label set on both stay and building yields the stay's entry, even if that entry is empty.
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

/**
 * The price comes from a rate, a label or the template itself. Each way returns a base price with
 * its price type, or refuses.
 */
function priceOf(store: Store, template: StoredTemplate, place: ReturnType<typeof placeOf>, day: string) {
  const source = priceSourceOf(template);
  if (source === 'rate') {
    // What the stay or its room is charged is no cost: only a rate that is marked as an expense counts.
    const own = place.stay ? rates(store).by('stayId', place.stay.id) : [];
    const found = [...own, ...(place.room ? rates(store).by('roomId', place.room.id) : [])].filter(
      ({ isExpense, ratetypeId }) => isExpense && ratetypeId === template.priceratetypeId,
    );
    // The candidates are already limited to the template's rate type, so a nearby rate of another
    // type can't step in.
    const rate = rateNear(found, day);
    if (!rate)
      throw new Refusal(
        400,
        `This record has no ${rateTypeName(template.priceratetypeId)} rate that is marked as an expense`,
      );
    return { baseprice: rate.price, pricetypeId: rate.pricetypeId };
  }
  const baseprice = source === 'label' ? place.valueOf(template.pricelabelId)?.valueint : template.price;
  // Tests the type rather than truthiness, so a price of 0 is valid and only a missing one is
  // refused.
  if (typeof baseprice !== 'number')
    throw new Refusal(
      400,
      `The price comes from "${labels(store).get(template.pricelabelId!)?.tagName}", which is empty`,
    );
  // The label holds the id of a list value, and the price type is found by that value's name.
  // Renaming the value therefore breaks the match.
  const typeName = listValues(store).get(place.valueOf(template.pricetypelabelId)?.valuelist ?? 0)?.valuename;
  const labelled = priceTypes.find(({ pricetypename }) => pricetypename === typeName)?.pricetypeId;
  // A name that matches no price type gives undefined, so the template's own type applies next,
  // and the full price if it has none.
  return { baseprice, pricetypeId: labelled ?? template.pricetypeId ?? PriceType.full };
}
