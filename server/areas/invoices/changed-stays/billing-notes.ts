import { PayeeType, PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import { isWrittenOff } from '../../../../src/app/invoices/invoice.model.ts';
import { shownEnd } from '../../../../src/app/invoices/pricing/naming.model.ts';
import { isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { minus, shownMoney, sum } from '../../../../src/app/shared/money/money.model.ts';
import { dayPlus, earliest, latest, shownDay, shownDays } from '../../../platform/days.ts';
import type { Store } from '../../../platform/store.ts';
import { priceTypeName, rateTypeName } from '../../core/rate-types.service.ts';
import type { StoredRate } from '../../rates/rates.service.ts';
import { rateOn, ratesForStay } from '../../rates/stay-rates.service.ts';
import { contactName, stays, type Stay } from '../../records/records.service.ts';
import { type ChangedStay, isWithinStay, type outdatedItems } from '../charges/after-change.ts';
import { invoices, isInvoiced, itemsFor, shares, statusNow, stayIdOf, type StoredItem } from '../invoices.service.ts';
import { costs, pricedDays, priceFinder } from '../pricing/day-prices.ts';
import { forTimeLeft } from '../pricing/time-left.ts';
import { isSamePrice } from '../room-billing/room-schedules.service.ts';
import { followsStay, nextPeriod, spanOf } from '../schedules/periods.service.ts';
import { nameWithDays } from '../schedules/schedule-texts.service.ts';
import { madeBy, type ScheduleLink, templateOf } from '../schedules/schedules.service.ts';
import { runsFor, standingDays } from '../stay-schedules/charged-days.ts';

/**
 * The messages after a stay got other dates or another room: which days aren't billed, and which charges on invoices are for
 * too many days or at the old price.
 */
export function billingNotes(store: Store, stay: Stay, before: ChangedStay['before']): string[] {
  const afterMove = stay.roomId === before.roomId ? [] : billedAtOldPrice(store, stay, before).map(({ text }) => text);
  if (stay.arrival === before.arrival && stay.departure === before.departure) return afterMove;
  const running = runsFor(store, { stayId: stay.id, contactId: null, assignedguestinstanceId: null });
  const scheduled = running.map((link) => billedBySchedule(store, link));
  const isEarlier = stay.arrival < before.arrival;
  return [
    ...billedInPart(store, stay, before, scheduled),
    ...billedTooLong(store, stay).map(({ text }) => text),
    ...afterMove,
    ...running.flatMap((link) => billedOutside(store, stay, link)),
    ...(isEarlier ? new Set(running.flatMap((link) => billedBeforeAgreed(store, link))) : []),
    ...new Set(scheduled.flatMap(({ otherPrice }) => otherPrice ?? [])),
  ];
}

interface BilledTime {
  ratetypeId: number;
  firstDay: string;
  nextStart: string;
  /** The last billed day, or for nights, the day after the last one. */
  until: string;
}

/** The rate types that are billed for only a part of the stay since its dates have changed. */
function billedInPart(store: Store, stay: Stay, before: ChangedStay['before'], scheduled: BilledTime[]): string[] {
  const items = itemsFor(store, stay.id).filter((item) => isByTime(item) && item.price > 0);
  const billed = items.flatMap((item) =>
    standingDays(item).map(({ firstDay, nextStart }): BilledTime => {
      const until = item.pricetypeId === PriceType.nightly ? nextStart : dayPlus(nextStart, { days: -1 });
      return { ratetypeId: item.ratetypeId, firstDay, nextStart, until };
    }),
  );
  const types = [...Map.groupBy([...billed, ...scheduled], ({ ratetypeId }) => ratetypeId).values()].map((all) => ({
    ...all.reduce((a, b) => (a.nextStart < b.nextStart ? b : a)),
    firstDay: all.map(({ firstDay }) => firstDay).sort()[0]!,
  }));
  return types.flatMap(({ ratetypeId, firstDay, nextStart, until }) => {
    // A rate type that didn't reach the former dates is meant to be short, like three days of parking. The longest one is not.
    const wasAtStart = firstDay <= before.arrival || types.every((other) => firstDay <= other.firstDay);
    const wasAtEnd = nextStart >= before.departure || types.every((other) => nextStart >= other.nextStart);
    const isLate = wasAtStart && stay.arrival < before.arrival && stay.arrival < firstDay;
    const isShort = wasAtEnd && nextStart < stay.departure;
    return [
      isLate ? billedFrom(ratetypeId, firstDay, stay) : [],
      isShort ? billedUntil(ratetypeId, until, stay) : [],
    ].flat();
  });
}

/** The message that nobody is billed for the first days of a stay. */
export const billedFrom = (ratetypeId: number, firstDay: string, { arrival }: Pick<Stay, 'arrival'>): string =>
  `"${rateTypeName(ratetypeId)}" is billed from ${shownDay(firstDay)} on, the stay begins on ${shownDay(arrival)}.`;

/** The message that nobody is billed for the last days of a stay. */
export const billedUntil = (ratetypeId: number, until: string, { departure }: Pick<Stay, 'departure'>): string =>
  `"${rateTypeName(ratetypeId)}" is billed until ${shownDay(until)}, the stay lasts until ${shownDay(departure)}.`;

type Running = ReturnType<typeof runsFor>[number];

/** The rates from which a schedule takes its prices. */
function ratesOfLink(store: Store, link: ScheduleLink): StoredRate[] {
  const { priceFrom, priceratetypeId } = templateOf(store, link);
  const payer = priceFrom === 'rate' && stays(store).get(stayIdOf(link) ?? 0);
  return payer ? ratesForStay(store, payer, priceratetypeId ?? 0, link.assignedguestinstanceId) : [];
}

/** Until when a schedule bills: its rates may end before it does, or only those that were agreed for the stay. */
function billedBySchedule(store: Store, { link, run }: Running) {
  const { ratetypeId } = templateOf(store, link);
  const rates = ratesOfLink(store, link);
  // Of rates that end on the same day, the first one counts, so it becomes the last.
  const inTurn = rates.toReversed().sort((a, b) => a.enddate.localeCompare(b.enddate));
  const until = earliest(run.whole.enddate, ...inTurn.slice(-1).map(({ enddate }) => enddate));
  const billed = { ratetypeId, firstDay: run.whole.startdate, until, nextStart: dayPlus(until, { days: 1 }) };

  const agreed = inTurn.findLast((rate) => rate.stayId);
  const from = agreed && dayPlus(agreed.enddate, { days: 1 });
  const next = from && from < run.nightsUntil && rateOn(rates, from);
  if (!next) return { ...billed, otherPrice: undefined };
  const payor = agreed.payorId ? ` Until then, ${contactName(store, agreed.payorId)} pays.` : '';
  const price = `${costsOtherwise(ratetypeId, next)} from ${shownDay(from)} on`;
  return { ...billed, otherPrice: `${price}: the rates under "Set Financials" end before.${payor}` };
}

/** What a schedule charges for the first days of a stay, if the rates that were agreed for the stay begin later. */
function billedBeforeAgreed(store: Store, { link, run }: Running): string[] {
  const rates = ratesOfLink(store, link);
  const [agreed] = rates.filter(({ stayId }) => stayId).sort((a, b) => a.startdate.localeCompare(b.startdate));
  if (!agreed || agreed.startdate <= run.whole.startdate) return [];
  const first = rateOn(rates, dayPlus(agreed.startdate, { days: -1 }));
  if (!first) return [];
  const { payeeId, contactId } = stays(store).get(stayIdOf(link)!)!;
  const { payorId } = agreed;
  const { payeetypeId, ratetypeId } = templateOf(store, link);
  const isNew = payeetypeId === PayeeType.financial && payorId !== (first.payorId ?? payeeId ?? contactId);
  const payor = payorId && isNew ? ` ${contactName(store, payorId)} pays only from then on.` : '';
  const price = costsOtherwise(ratetypeId, first);
  return [`${price} before ${shownDay(agreed.startdate)}: the rates under "Set Financials" begin then.${payor}`];
}

/** Names a price on days without an agreed one. Without its unit, it would read like the price of all these days. */
const costsOtherwise = (ratetypeId: number, { price, pricetypeId }: StoredRate): string =>
  `"${rateTypeName(ratetypeId)}" costs ${shownMoney(price)} ${priceTypeName(pricetypeId)}`;

/** A schedule with dates of its own bills days that the stay doesn't have. Its open charges for these days stay, too. */
function billedOutside(store: Store, { arrival, departure }: Stay, { link, run }: Running): string[] {
  const open = madeBy(store, link)
    .filter((item) => !isInvoiced(store, item))
    .map((item) => spanOf(item, item.period));
  const firstFrom = (day: string) => {
    const charged = open.filter(({ nextStart }) => nextStart > day).map(({ firstDay }) => latest(firstDay, day));
    return [...charged, nextPeriod(run, () => PriceType.nightly, day)?.startdate ?? []].flat().sort()[0];
  };
  const { invoiceitemtemplatename } = templateOf(store, link);
  const schedule = `The schedule "${run.schedule.invoiceitemschedulename}" bills "${invoiceitemtemplatename}"`;
  const wayOut = 'If nothing is owed for that time, remove the schedule, then shorten or delete its charges.';
  const early = !followsStay(run.schedule, 'start') && firstFrom('');
  const late = !followsStay(run.schedule, 'end') && firstFrom(dayPlus(departure, { days: 1 }));
  return [
    early && early < arrival ? `${schedule} from ${shownDay(early)} on, before the stay begins. ${wayOut}` : [],
    late ? `${schedule} from ${shownDay(late)} on, after the stay has ended. ${wayOut}` : [],
  ].flat();
}

/** The shares for a stay that are on invoices, grouped by invoice and rate type. */
function invoicedFor(store: Store, stayId: number) {
  const billed = itemsFor(store, stayId).flatMap((item) =>
    shares(store)
      .by('invoiceitemId', item.id)
      .flatMap((share) => (share.invoiceId ? { item, share, invoiceId: share.invoiceId } : [])),
  );
  const alike = Map.groupBy(billed, ({ item, invoiceId }) => `${invoiceId} ${item.ratetypeId}`);
  return [...alike.values()].filter(
    ([first]) => !isWrittenOff(statusNow(store, invoices(store).get(first!.invoiceId)!)),
  );
}

/** A charge on an invoice that has another price than the room of the stay. */
interface OldPrice {
  ratetypeId: number;
  invoiceId: number;
  text: string;
}

/**
 * For each charge on an invoice, the first day that has another price since the guest has moved. Only charges with the price of a room
 * count: those whose template takes it from the rates, and those that had the price of the room before the move. With
 * `isMovingOn`, the room before the move doesn't count, because the guest has left it without a night.
 */
export function billedAtOldPrice(
  store: Store,
  stay: Stay,
  before: ChangedStay['before'],
  isMovingOn = false,
): OldPrice[] {
  return invoicedFor(store, stay.id).flatMap((all) => {
    const [first] = all
      // If another stay pays, the price comes from the rates of that one.
      .filter(({ item }) => stayIdOf(item) === stay.id && item.price > 0)
      .flatMap(({ item, invoiceId }) => {
        const [costBefore, costNow] = [{ ...stay, ...before }, stay].map((version) =>
          priceFinder(store, item, version),
        );
        return pricedDays(item)
          .filter((day) => day >= stay.arrival && day < stay.departure)
          .flatMap((day) => ({ day, item, invoiceId, was: costBefore!(day), now: costNow!(day) }))
          .filter(({ was, now }) => was && now && !costs(item, now) && (isMovingOn || !isSamePrice(was, now)))
          .filter(({ was }) => item.invoiceitemtemplateId || costs(item, was));
      })
      .sort((a, b) => (a.day < b.day ? -1 : 1));
    if (!first) return [];
    const { day, item, invoiceId, now } = first;
    const unit = (pricetypeId: number) =>
      now!.pricetypeId === item.pricetypeId ? '' : ` ${priceTypeName(pricetypeId)}`;
    const was = `${shownMoney(item.baseprice)}${unit(item.pricetypeId)}`;
    const priceNow = `${shownMoney(now!.price)}${unit(now!.pricetypeId)}`;
    const { ratetypeId } = item;
    const text = `"${rateTypeName(ratetypeId)}" is on invoice ${invoiceId} at ${was}: from ${shownDay(day)} on, the room costs ${priceNow}.`;
    return { ratetypeId, invoiceId, text };
  });
}

/** Charges of one rate type on an invoice that are partly for days that the stay has lost. */
export interface BilledTooLong {
  invoiceId: number;
  items: StoredItem[];
  /** The price of these days, with taxes. */
  amount: number;
  text: string;
}

export function billedTooLong(store: Store, stay: Stay): BilledTooLong[] {
  return invoicedFor(store, stay.id).flatMap((all) => {
    const { invoiceId, item } = all[0]!;
    const owed = all.flatMap(({ share }) => (share.price > 0 ? (forTimeLeft(store, share) ?? []) : []));
    const totalOf = (some: typeof all) => sum(some.flatMap(({ share }) => [share.price, share.tax]));
    // Refunds and credits are shares with a negative price, so they are already included.
    const total = totalOf(all);
    const rest = minus(total, sum(owed.flatMap(({ price, taxrates }) => [price, ...taxrates.map(({ tax }) => tax)])));
    if (rest <= 0) return [];
    const credited = minus(0, totalOf(all.filter(({ share }) => share.price < 0)));
    const days = all
      .flatMap((entry) => (entry.item.price > 0 ? [entry.item.startdate, shownEnd(entry.item)] : []))
      .sort();
    const text =
      `"${rateTypeName(item.ratetypeId)}" is on invoice ${invoiceId}` +
      lostDaysInWords(stay, days, `${shownMoney(rest)} of it is for`) +
      (credited ? ` ${shownMoney(credited)} that was refunded or credited before is already taken off.` : '');
    return { invoiceId, items: [...new Set(all.map((entry) => entry.item))], amount: rest, text };
  });
}

function lostDaysInWords({ arrival, departure, statusFlag }: Stay, billed: string[], amount: string): string {
  const [first, last] = [billed[0]!, billed.at(-1)!];
  if (statusFlag === StayStatus.cancelled) return `, but the stay is cancelled: ${amount} its days.`;
  return last > departure
    ? ` until ${shownDay(last)}, the stay ends on ${shownDay(departure)}: ${amount} later days.`
    : ` from ${shownDay(first)} on, the stay begins on ${shownDay(arrival)}: ${amount} earlier days.`;
}

/**
 * The message after the answer "No" to "Update Charges?": the charges that "Yes" would have shortened or removed, because they
 * begin before the stay or end after it.
 */
export function keptOutside(store: Store, stay: Stay, outdated: ReturnType<typeof outdatedItems>): string[] {
  const outside = outdated.filter(({ old, parts }) => {
    const own = spanOf(old, old.period);
    // The new price can be for each night instead of each month. So both spans are counted in the units of the old price.
    const left = parts.map((part) => spanOf({ ...part, pricetypeId: old.pricetypeId }, part.period));
    if (!left.length) return !isWithinStay(store, old);
    return left[0]!.firstDay > own.firstDay || left.at(-1)!.nextStart < own.nextStart;
  });
  if (!outside.length) return [];
  const names = outside.map(({ old }) => nameWithDays(old)).join('; ');
  const [guest, days] = [contactName(store, stay.contactId), shownDays(stay.arrival, stay.departure)];
  return [
    `${guest} stays from ${days}, but these charges are for more days: ${names}. Shorten or delete them if the other days aren't owed.`,
  ];
}
