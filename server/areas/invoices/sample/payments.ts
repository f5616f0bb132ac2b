/*
 * Adds credit memos, two special payment cases and schedules to a store that already has invoices.
 * It picks sent invoices that nobody has paid, creates each memo for the payee of one of them, and
 * books the used part as a payment on that invoice. It needs `addSampleSetup` for the list items
 * and `addSampleBilling` for the invoices: without an open invoice, there is no payee for the
 * first memo. The schedules come last and depend only on the current day.
 */
import { PaymentMethod } from '../../../../src/app/invoices/invoice.model.ts';
import { ScheduleDate, ScheduleFrequency } from '../../../../src/app/invoices/schedule.model.ts';
import { dayPlus, shownDay } from '../../../platform/days.ts';
import type { Store } from '../../../platform/store.ts';
import { dayAfter } from '../../core/sample/sample-values.service.ts';
import { contacts } from '../../records/records.service.ts';
import { invoices, settle } from '../invoices.service.ts';
import { creditMemos, useCredit } from '../memos/memos.service.ts';
import { book } from '../payments/book.ts';
import { paymentsInBooks } from '../payments/pay.ts';
import { schedules, type StoredSchedule } from '../schedules/schedules.service.ts';
import { booked } from './setup.ts';

const customerId = 1;

/** Sample credit memos: the reason, quantity, price, and the used amount. */
const credits: [description: string, quantity: number, rate: number, used: number][] = [
  ['Noise from building works', 2, 25, 0],
  ['Room not ready at arrival', 1, 30, 0],
  ['No hot water', 3, 40, 75],
  ['Parking charged twice', 2, 18, 36],
  ['Loyalty credit', 1, 100, 0],
  ['Lift out of order', 4, 15, 60],
  ['Left a night early', 1, 149, 0],
];

export function addSamplePayments(store: Store, today: Date): void {
  // The minimum total exceeds each used amount in `credits`, the largest being 75, so no single
  // credit pays an invoice in full.
  const open = invoices(store)
    .by('customerId', customerId)
    .filter(({ sentOn, isVoid, paid, paidOn, total }) => sentOn && !isVoid && !paid && !paidOn && total > 150);
  const payeeOf = ({ payeeId }: { payeeId: number }) => contacts(store).get(payeeId)!;
  const offered = open.filter((invoice) => !payeeOf(invoice).stripeBankAccount);

  // Positions 0 to 6 take the offered invoices 0, 0, 1, 2, 3, 4 and 5, and start over if there are
  // fewer. The used amount mustn't exceed quantity times price: 3 times 40 is 120, of which 75 are
  // used and 45 are left.
  credits.forEach(([description, quantity, baseamount, used], index) => {
    // The first two credit memos belong to the same payee.
    const invoice = offered[Math.max(0, index - 1) % offered.length]!;
    const [pandSId, classId] = booked(store, 'Lodging', 'Harbour Campus') as [number, number];
    const amount = quantity * baseamount;
    const memo = creditMemos(store).insert({
      customerId,
      payeeId: invoice.payeeId,
      cmqbId: 9001 + index,
      createdDate: `${dayAfter(today, -3 - 4 * index)}T${14 + index}:20:00.000Z`,
      lineitems: [{ creditmemolinitemId: 1, pandSId, classId, description, quantity, baseamount, amount }],
    });
    if (!used) return;
    const paymentdate = `${dayAfter(today, -1)}T15:${10 + index}:00.000Z`;
    const entry = { paymentamount: used, paymentmethodId: PaymentMethod.creditMemo, paymentdate };
    // The payment is booked first because `useCredit` takes it together with the memo. Settling
    // comes last, so that the invoice counts it.
    useCredit(store, book(store, invoice, entry), [memo]);
    settle(store, invoice.id);
  });

  // Two special cases: a payment by check that was only entered in the accounting system, and a card without funds. The card isn't
  // for one of the newest invoices, which people try first.
  paymentsInBooks(store).insert({ customerId, invoiceId: open[0]!.id, amount: 100 });
  const withCard = offered
    .map(payeeOf)
    .filter(({ cctype }) => cctype)
    .at(-5);
  // With fewer than five such contacts, `at(-5)` finds none and no card is changed.
  if (withCard) contacts(store).update(withCard.id, { ccdigits: '0051' });

  addSchedules(store, today);
}

function addSchedules(store: Store, today: Date): void {
  // The defaults follow the stay's dates at both ends, and `more` overrides them.
  const add = (invoiceitemschedulename: string, frequency: number, more: Partial<StoredSchedule> = {}) =>
    schedules(store).insert({
      customerId,
      invoiceitemschedulename,
      invoiceitemschedulefrequencyId: frequency,
      paymenttermId: 2,
      offsetdays: 0,
      createinpast: true,
      startdateconfigId: ScheduleDate.ofStay,
      enddateconfigId: ScheduleDate.ofStay,
      ...more,
    });
  add('Monthly, by the calendar', ScheduleFrequency.monthly, {
    prorate: true,
    createfollowingii: true,
    offsetdays: -5,
  });
  // With `createinpast` false, `waivedBefore` in `billed-days.service.ts` reports only waived
  // periods that end on or after the day on which the schedule was added.
  add('Monthly, from now on', ScheduleFrequency.monthly, { prorate: true, createinpast: false });
  add('Weekly from arrival', ScheduleFrequency.weekly);
  add('Once at arrival', ScheduleFrequency.once, { paymenttermId: 1 });
  add('Every 10 days from now on', ScheduleFrequency.custom, {
    custominvoiceitemschedulefrequency: 10,
    refinvoiceitemschedulefrequencytypeId: 1,
    createinpast: false,
  });
  // For services that begin later, e.g. a parking place from next month on.
  const startDate = dayPlus(`${dayAfter(today, 0).slice(0, 8)}01`, { months: 1 });
  // Only the start is fixed, while the end still follows the stay. On October 14th, the start is
  // November 1st. Going back to the first before adding a month avoids days that the next month
  // lacks, such as the 31st.
  add(`Monthly from ${shownDay(startDate)} on`, ScheduleFrequency.monthly, {
    prorate: true,
    startdateconfigId: ScheduleDate.fixed,
    startDate,
  });
}
