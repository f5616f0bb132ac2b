import type { PayeeWithoutSchedule } from '../../../src/app/invoice-schedules/invoice-schedule.model.ts';
import { PaymentFrequency } from '../../../src/app/invoice-schedules/invoice-schedule.model.ts';
import { invoiceTotals } from '../../../src/app/invoices/pricing/totals.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { users } from '../../platform/accounts.ts';
import { todayOf } from '../../platform/days.ts';
import type { Asker } from '../../platform/owned.ts';
import type { Store } from '../../platform/store.ts';
import { companies } from '../companies/companies.service.ts';
import { itemOf, ownShares, stayFor, type StoredShare } from '../invoices/invoices.service.ts';
import { contacts, isBooked, lastDayOf, type Stay } from '../records/records.service.ts';
import { ownSchedules, type StoredSchedule } from './schedules.ts';

const stayOf = (store: Store, share: StoredShare): Stay | undefined => stayFor(store, itemOf(store, share));

/** Schedules only bill booked stays. Staff decide what is owed for cancelled stays and leads. */
const isForSchedules = (stay: Stay | undefined): boolean => !stay || isBooked(stay);

/** Whether the schedule will invoice this open share at all. */
function reaches(store: Store, schedule: StoredSchedule, share: StoredShare): boolean {
  const stay = stayOf(store, share);
  const payeeId = schedule.guestschedule ? stay?.contactId : users(store).get(schedule.userId ?? 0)?.contactId;
  if (share.customerId !== schedule.customerId || share.payeeId !== payeeId || !isForSchedules(stay)) return false;
  if (schedule.paymentfrequencytypeId !== PaymentFrequency.atDeparture) return true;
  if (!stay) return false;
  const left = lastDayOf(stay);
  return left >= schedule.setOn && left >= schedule.startdate && left <= schedule.enddate;
}

/**
 * Whether the schedule invoices this open share on `day`. With "at departure", it includes guests who left earlier, because
 * their check-out or their price may have been entered late.
 */
export function isDue(store: Store, schedule: StoredSchedule, share: StoredShare, day: string): boolean {
  if (!reaches(store, schedule, share)) return false;
  if (schedule.paymentfrequencytypeId !== PaymentFrequency.atDeparture) return true;
  const stay = stayOf(store, share)!;
  return stay.statusFlag !== StayStatus.reserved && lastDayOf(stay) <= day;
}

/** The payees with open charges that no present or future schedule invoices, sorted by amount. */
export function payeesWithoutSchedule(asker: Asker): PayeeWithoutSchedule[] {
  const { store, user } = asker;
  const today = todayOf(store, user.customerId);
  const running = ownSchedules.list(asker).filter(({ enddate }) => enddate >= today);
  const left = ownShares
    .by(asker, 'invoiceId', null)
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
