import type { PayeeWithoutSchedule } from '../../../src/app/invoice-schedules/invoice-schedule.model.ts';
import { PaymentFrequency } from '../../../src/app/invoice-schedules/invoice-schedule.model.ts';
import { isByTime } from '../../../src/app/invoices/pricing/pricing.model.ts';
import { invoiceTotals } from '../../../src/app/invoices/pricing/totals.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { users } from '../../platform/accounts.ts';
import { dayIn, latest, todayOf, zoneOf } from '../../platform/days.ts';
import type { Asker } from '../../platform/owned.ts';
import type { Store } from '../../platform/store.ts';
import { companies } from '../companies/companies.service.ts';
import { itemOf, mainStayPaying, stayFor, type StoredShare } from '../invoices/invoices.service.ts';
import { contacts, hasNeverCome, isBooked, lastDayOf, type Stay } from '../records/records.service.ts';
import { ownSchedules, schedules, type StoredSchedule } from './schedules.ts';

const stayOf = (store: Store, share: StoredShare): Stay | undefined => stayFor(store, itemOf(store, share));

/** Schedules only bill booked stays. Staff decide what is owed for cancelled stays and leads. */
const isForSchedules = (stay: Stay | undefined): boolean => !stay || isBooked(stay);

/**
 * The stay at whose end a share is due. What the main guest pays for the group is due when the main guest leaves. But what is
 * charged after that day, or for the time from that day on, is due when the member of the group leaves. If one of the two has never
 * come, only the other one counts.
 */
function endingStay(store: Store, share: StoredShare): Stay | undefined {
  const [stay, main] = [stayOf(store, share), mainStayPaying(store, share)];
  if (!stay || !main || !isBooked(main) || hasNeverCome(store, main)) return stay;
  const [item, left] = [itemOf(store, share), lastDayOf(main)];
  const chargedOn = dayIn(zoneOf(store, item.customerId), item.createdDate);
  const isLater = latest(item.startdate, chargedOn) > left || (isByTime(item) && item.startdate === left);
  return isLater && !hasNeverCome(store, stay) ? stay : main;
}

/** Whether the payee has an invoice schedule of their own that will invoice the share, for example a travel manager. */
const isForOwnSchedule = (store: Store, share: StoredShare): boolean =>
  schedules(store)
    .by('customerId', share.customerId)
    .some(
      (schedule) =>
        !schedule.guestschedule &&
        schedule.enddate >= todayOf(store, share.customerId) &&
        reaches(store, schedule, share),
    );

/** Whether the schedule will invoice this open share at all. */
function reaches(store: Store, schedule: StoredSchedule, share: StoredShare): boolean {
  const stay = stayOf(store, share);
  const isPayee = schedule.guestschedule
    ? share.payeeId === stay?.contactId || (mainStayPaying(store, share) && !isForOwnSchedule(store, share))
    : share.payeeId === users(store).get(schedule.userId ?? 0)?.contactId;
  if (share.customerId !== schedule.customerId || !isPayee || !isForSchedules(stay)) return false;
  if (schedule.paymentfrequencytypeId !== PaymentFrequency.atDeparture) return true;
  const ending = endingStay(store, share);
  if (!ending || hasNeverCome(store, ending)) return false;
  const left = lastDayOf(ending);
  return left >= schedule.setOn && left >= schedule.startdate && left <= schedule.enddate;
}

/**
 * Whether the schedule invoices this open share on `day`. With "at departure", it includes guests who left earlier, because
 * their check-out or their price may have been entered late.
 */
export function isDue(store: Store, schedule: StoredSchedule, share: StoredShare, day: string): boolean {
  if (!reaches(store, schedule, share)) return false;
  if (schedule.paymentfrequencytypeId !== PaymentFrequency.atDeparture) return true;
  const stay = endingStay(store, share)!;
  return stay.statusFlag !== StayStatus.reserved && lastDayOf(stay) <= day;
}

/** The present and the future schedules. */
export function runningSchedules(asker: Asker): StoredSchedule[] {
  const today = todayOf(asker.store, asker.user.customerId);
  return ownSchedules.list(asker).filter(({ enddate }) => enddate >= today);
}

/** The payees of those open shares that no present or future schedule invoices, sorted by amount. */
export function payeesWithoutSchedule(asker: Asker, open: readonly StoredShare[]): PayeeWithoutSchedule[] {
  const { store } = asker;
  const running = runningSchedules(asker);
  const left = open
    .filter((share) => isForSchedules(stayOf(store, share)))
    .filter((share) => !running.some((schedule) => reaches(store, schedule, share)));
  return [...Map.groupBy(left, ({ payeeId }) => payeeId)]
    .map(([payeeId, own]) => {
      const { firstName, lastName, companyId } = contacts(store).get(payeeId)!;
      const companyname = companies(store).get(companyId ?? 0)?.companyname ?? null;
      return { payeeId, firstName, lastName, companyname, openAmount: invoiceTotals({ charges: own }).full };
    })
    .filter(({ openAmount }) => openAmount > 0)
    .sort((a, b) => b.openAmount - a.openAmount);
}
