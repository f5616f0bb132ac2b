/*
 * Fills the demo store with expenses that reach back about three months and with expense
 * templates, two of which are put on schedules. The expenses go through storeExpense, which checks
 * the target and calculates the total, and a second write then gives them dates in the past.
 * Users, companies, stays, rooms, buildings and the schedule "Weekly from arrival" must be in the
 * store before this runs, because they are looked up by name or position.
 */
import { asKind, EntryStatus, type ExpenseTarget, kindOf } from '../../../src/app/expenses/expense.model.ts';
import { PriceType } from '../../../src/app/invoices/billing-setup.model.ts';
import { PaymentMethod } from '../../../src/app/invoices/invoice.model.ts';
import { ScheduleDate, ScheduleFrequency } from '../../../src/app/invoices/schedule.model.ts';
import { product } from '../../../src/app/shared/money/money.model.ts';
import { users } from '../../platform/accounts.ts';
import type { SampleStart } from '../../platform/area.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { companies } from '../companies/companies.service.ts';
import { dayAfter, randomNumbers } from '../core/sample/sample-values.service.ts';
import { undecided } from '../invoices/schedules/same-thing.service.ts';
import { schedules } from '../invoices/schedules/schedules.service.ts';
import { staysWithStory } from '../journey/sample-stays.service.ts';
import { buildings } from '../labels/labels.service.ts';
import { rooms } from '../rooms/rooms.service.ts';
import { journalMeta } from './choices.ts';
import { expenseLinks, expenses, expenseTemplates } from './expenses.service.ts';
import { storeExpense } from './store-expense.ts';

const customerId = 1;
const [laundry, repairs] = ['Sparkle Laundry Service', 'Elevator Partners'];

/**
 * The type must be the name of an expense type in journalMeta, since typeId looks it up by that
 * text.
 */
type Cost = [description: string, type: string, amount: number];

/** Sample expenses: the kind of record, the vendor, and the lines. */
const costs: ['stay' | 'room' | 'building', string, ...Cost[]][] = [
  ['stay', laundry, ['Dry cleaning, two suits', 'Laundry', 64]],
  ['room', repairs, ['Balcony door re-hung', 'Repairs', 180], ['Hinges and seals', 'Supplies', 42.5]],
  ['building', repairs, ['Lift inspection', 'Repairs', 640]],
  ['stay', laundry, ['Mid-stay cleaning', 'Cleaning', 85]],
  ['room', laundry, ['Carpet and curtains cleaned', 'Cleaning', 210]],
  ['building', laundry, ['Linen service', 'Laundry', 1260], ['Replacement towels', 'Supplies', 318]],
  ['room', repairs, ['Thermostat replaced', 'Repairs', 145]],
  ['building', repairs, ['Boiler service', 'Utilities', 475]],
];

/**
 * An unknown name makes this throw, so a typing mistake in the costs table stops the sample at
 * once.
 */
const typeId = (name: string) => journalMeta.expenseType.find((type) => type.expenseTypeName === name)!.expenseTypeId;
const vendorNamed = (store: Store, name: string) => companies(store).by('companyname', name)[0]!.id;
/**
 * Takes an object with one of the target ids and adds the moduleId that kindOf derives from it.
 * The result is spread into expenses, their lines and schedule links, so that these agree on their
 * record.
 */
const targetOf = (ids: ExpenseTarget) => ({ ...asKind(ids, kindOf(ids)), moduleId: kindOf(ids)! });

export function addSampleExpenses({ store }: Server, { today }: SampleStart): void {
  const random = randomNumbers(25);
  const user = users(store).by('username', 'manager@demo.test')[0]!;
  // Skips the first room and takes at most the eight after it.
  const [guests, units] = [staysWithStory(store), rooms(store).by('customerId', customerId).slice(1, 9)];
  const houses = buildings(store, customerId);

  // The 48 passes go through the eight cost rows six times, from the oldest expense to the newest.
  // Index 0 is a stay expense 94 days back, index 47 a building expense with daysAgo 0.
  for (let index = 0; index < 48; index++) {
    const [kind, vendor, ...lines] = costs[index % costs.length]!;
    const daysAgo = (47 - index) * 2;
    // The object is built in full before [kind] selects from it, so each pass draws a stay, a room
    // and a building and uses one of them. Drawing only the needed one would shift the random
    // values that follow.
    const target = targetOf(
      {
        stay: { customerguestinstanceId: random.pick(guests).id },
        room: { customerTabletid: random.pick(units).id },
        building: { tagvalueId: random.pick(houses).id },
      }[kind],
    );
    // Expenses older than 30 days are paid and those of the last 6 days are open. In between,
    // chance decides, and only there is a random number drawn for it.
    const isPaid = daysAgo > 30 || (daysAgo > 6 && random.chance(50));
    // The service day is one day before daysAgo, so even the newest expense lies in the past. With
    // daysAgo 10, the service was 11 days ago, the payment 5 days ago if paid, and the due date is
    // in 4 days.
    const day = dayAfter(today, -daysAgo - 1);
    const { id } = storeExpense(
      { store, user },
      {
        ...target,
        vendorId: vendorNamed(store, vendor),
        vendorcontactId: null,
        entryComment: null,
        entryStatusId: isPaid ? EntryStatus.paid : EntryStatus.open,
        paymentmethodId: isPaid ? random.pick([PaymentMethod.card, PaymentMethod.check]) : null,
        paymentDate: isPaid ? dayAfter(today, 5 - daysAgo) : null,
        dueDate: dayAfter(today, 14 - daysAgo),
        lineItems: lines.map(([entryDetails, type, amount]) => ({
          ...target,
          entryDetails,
          amount,
          ratetypeId: typeId(type),
          startDate: day,
          endDate: day,
          tax: type === 'Supplies' ? product([amount, 0.08875]) : null,
          journalEntryNote: null,
          financiallist: [],
        })),
      },
    );
    const review = { userId: user.id, date: `${dayAfter(today, 8 - daysAgo)}T16:00:00.000Z` };
    // storeExpense stamps a new expense with the current time, so the creation date is moved back
    // to the service day afterwards. Paid expenses with a daysAgo above 24 also get a review. At
    // 26, the lowest such value, the review is dated 18 days ago, so it never lies in the future.
    expenses(store).update(id, {
      createdDate: `${day}T15:00:00.000Z`,
      ...(daysAgo > 24 && isPaid && { review, qbId: 7000 + id }),
    });
  }

  // The amount of the cost becomes the price of the template. The inserted record is returned
  // because a link needs its id.
  const template = (
    expensetemplatename: string,
    vendor: string,
    [description, type, price]: Cost,
    pricetypeId: number,
  ) =>
    expenseTemplates(store).insert({
      customerId,
      expensetemplatename,
      description,
      price,
      pricetypeId,
      typeId: 1,
      financiallist: [],
      vendorId: vendorNamed(store, vendor),
      ratetypeId: typeId(type),
    });
  const weekly = template(
    'Weekly Housekeeping',
    laundry,
    ['Weekly clean and fresh linen', 'Cleaning', 55],
    PriceType.full,
  );
  template('Linen Hire', laundry, ['Linen hire', 'Laundry', 3.5], PriceType.nightly);
  const lift = template('Lift Maintenance Contract', repairs, ['Lift maintenance', 'Repairs', 390], PriceType.monthly);

  const scheduleId = schedules(store).by('invoiceitemschedulename', 'Weekly from arrival')[0]!.id;
  // Puts the weekly template on up to three stays. With fewer stays, fewer links are made.
  for (const { id } of guests.slice(0, 3)) {
    expenseLinks(store).insert({
      ...targetOf({ customerguestinstanceId: id }),
      customerId,
      expensetemplateId: weekly.id,
      scheduleId,
      assignedStayId: id,
      assignedRoomId: null,
      linkedOn: dayAfter(today, 0),
      ...undecided,
    });
  }

  // A room or building has no arrival, so its schedule needs a fixed start.
  const contract = schedules(store).insert({
    customerId,
    invoiceitemschedulename: 'Monthly, for the contract year',
    paymenttermId: 2,
    offsetdays: 0,
    invoiceitemschedulefrequencyId: ScheduleFrequency.monthly,
    createinpast: false,
    startdateconfigId: ScheduleDate.fixed,
    startDate: dayAfter(today, 7),
    enddateconfigId: ScheduleDate.fixed,
    endDate: dayAfter(today, 371),
  });
  // The lift contract runs for the first building, so there must be at least one. Its window goes
  // from 7 to 371 days after today, which is 365 days with both ends counted.
  expenseLinks(store).insert({
    ...targetOf({ tagvalueId: houses[0]!.id }),
    customerId,
    expensetemplateId: lift.id,
    scheduleId: contract.id,
    assignedStayId: null,
    assignedRoomId: null,
    linkedOn: dayAfter(today, 0),
    ...undecided,
  });
}
