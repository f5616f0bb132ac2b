/*
 * Checks how several schedules and charges by hand for one stay share its days, so that the same
 * thing is billed once and different things side by side. A test links templates to a stay with
 * schedule, creates charges with bill, by hand or through the job, and compares the texts of
 * billed with the expected periods. Messages to the browser are caught in told, and the notes in
 * the list of schedules are read with noteOnLast. The store is shared and keeps the stays of
 * earlier tests, so the tests look at their own stays. Both told and the date are reset before
 * each test.
 */
import { afterAll, beforeEach, describe, expect, test, vi } from 'vitest';

import type { InvoiceItem } from '../../../../src/app/invoices/invoice-item.model.ts';
import type { Invoice } from '../../../../src/app/invoices/invoice.model.ts';
import type { ScheduledTemplate } from '../../../../src/app/invoices/schedule.model.ts';
import { LabelValueType } from '../../../../src/app/labels/label.model.ts';
import type { RecordDetails, RecordUpdateReply } from '../../../../src/app/records/open-record.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { dayPlus } from '../../../platform/days.ts';
import { systemCall } from '../../../platform/house.ts';
import { startTestServer } from '../../../test-client.ts';
import { fixtures, itIs } from '../../../test-fixtures.ts';
import { journeyOf } from '../../journey/journey.service.ts';
import { labels, listValues } from '../../labels/labels.service.ts';
import { rates } from '../../rates/rates.service.ts';
import { contacts, personName, stays } from '../../records/records.service.ts';
import { rooms } from '../../rooms/rooms.service.ts';
import { removeUnbilled } from '../automation.service.ts';
import { invoices } from '../invoices.service.ts';
import { itemTemplates } from '../setup/setup.service.ts';

// Several schedules for one stay: with different payers, for different things, or one after the other.

vi.useFakeTimers({ toFake: ['Date'] });
/**
 * Only Date is faked, so requests and promises still finish in real time. The one server serves
 * the whole file.
 */
const { server, as, close } = await startTestServer();
afterAll(close);
const { store } = server;

const told: string[] = [];
// The mock takes the place of the real sending and keeps the texts of the notifications. A payload
// without notifications adds nothing.
vi.spyOn(server.events, 'toBrowser').mockImplementation((_caller, _access, _event, payload) => {
  told.push(...((payload as RecordDetails).notifications ?? []).map(({ text }) => text));
});

beforeEach(() => {
  // The array is emptied in place, because the mock holds on to this very array. Tests do the same
  // when they want to see the messages of their last step alone.
  told.length = 0;
  itIs('2031-09-01');
});

const { model, newStay, newTemplate, newRateTemplate, newSchedule, post, byHand } = fixtures({ server, as });
const desk = () => as('admin@demo.test');
/**
 * Ids of price types. The first two are prices per night and per month, while "Full" is one sum
 * that doesn't grow with the length of the stay.
 */
const [nightly, monthly, full] = [1, 3, 4];
const [eachWeek, eachMonth, once] = [2, 4, 5];
const rentType = 1;

/**
 * Within this file the name hides TypeScript's own Record type. Without a payer, the stay pays for
 * itself.
 */
interface Record {
  stay: number;
  payer?: number;
}
/**
 * Links a template and a schedule to a stay, and returns the actions on that link. If somebody
 * else pays, the payer becomes the customer of the link and the stay its assigned guest; otherwise
 * the stay is the customer and nobody is assigned. The stored reply is what bill and remove send
 * back to name the link.
 */
async function schedule({ stay, payer }: Record, invoiceitemtemplateId: number, invoiceitemscheduleId: number) {
  const link = {
    customerguestinstanceId: payer ?? stay,
    assignedguestinstanceId: payer ? stay : null,
    invoiceitemtemplateId,
    invoiceitemscheduleId,
  };
  const stored = await post('/invoices/linkTemplateSchedule', link);
  return {
    /** Creates all charges of the schedule, or the given number. */
    async bill(most = Infinity): Promise<void> {
      // Doesn't wait for the due day, so bill(2) on September 1 also charges October. The loop
      // ends with the first reply other than 200, which is how the server says that nothing is
      // left to charge. That makes surplus calls harmless, and Infinity depends on it.
      for (let made = 0; made < most; made++) {
        const { status } = await desk().call('/invoices/invoiceItemFromScheduledTemplate', stored);
        if (status !== 200) break;
      }
    },
    remove: () => post('/invoices/linkTemplateSchedule', { ...stored, unlink: true }),
  };
}

const itemsOf = (customerguestinstanceId: number) =>
  post<InvoiceItem[]>('/invoices/getGuestInvoiceItems', { customerguestinstanceId });
/** The charges of a stay, sorted by date, e.g. "Rent 09/01 09/30". */
async function billed(stay: number): Promise<string[]> {
  // Cuts "2031-09-30T12:00" down to "09/30". A schedule's charge shows its last day there, while
  // byHand is given the day after the last night: a September of 30 nights is "09/01 09/30" from a
  // schedule and "09/01 10/01" by hand.
  const dayOf = (day: string | null | undefined) => day!.slice(5, 10).replace('-', '/');
  const items = await itemsOf(stay);
  return items
    .toSorted((a, b) => (a.startdate! < b.startdate! ? -1 : 1))
    .map(({ invoiceitemname, startdate, enddate }) => [invoiceitemname, dayOf(startdate), dayOf(enddate)].join(' '));
}

/** What "Schedule Charges" says of the last schedule on the page of a stay: its next charge, and a note. */
async function lastListed(stay: number) {
  // The last entry is taken, so the schedule in question has to be the one that was added last to
  // this stay.
  const listed = `/invoices/getScheduledTemplates?customerguestinstanceId=${stay}`;
  return (await desk().call<ScheduledTemplate[]>(listed)).data.at(-1)!.validation!['next']!;
}
const noteOnLast = async (stay: number) => (await lastListed(stay)).warntext;

/** Adds a month's rent by hand with the price type "Full". */
const atOnce = (
  customerguestinstanceId: number,
  invoiceitemname: string,
  startdate: string,
  enddate: string,
  price = 1000,
  invoiceitemtemplateId?: number,
) =>
  post('/invoices/addInvoiceItem', {
    customerguestinstanceId,
    invoiceitemtemplateId,
    invoiceitemname,
    startdate,
    enddate,
    ratetypeId: rentType,
    pricetypeId: full,
    baseprice: price,
    quantity: 1,
    price,
    charges: [{ chargename: invoiceitemname, price, payeeId: model.contactId }],
  });

/** Changes the dates of a stay, and updates its charges. */
async function change(
  guestId: number,
  arrivalDate: string,
  departureDate: string,
  customerTabletId = model.roomId,
): Promise<void> {
  // The room is sent with each change. A test that has put its stay into another room must pass
  // that room, or the default moves the guest back to the room of the model.
  const details = { datatype: 1, guestId, arrivalDate, departureDate, customerTabletId };
  const { transactionId, chargeUpdates } = await post<RecordUpdateReply>('/guest/updateGuestDetails', details);
  const answer = { customerguestinstanceId: guestId, transactionId };
  // Only if the reply announces updates does a second request apply them. The transactionId ties
  // it to the change of dates just made.
  if (chargeUpdates) await post('/invoices/checkForChargeUpdates/', answer);
}

test.each([0, 1])(
  'rent and furniture of one rate type are billed side by side, whichever is first (%i)',
  async (first) => {
    const stay = newStay('2031-09-01', '2031-12-01');
    const templates = [newTemplate('Rent', 1000, monthly), newTemplate('Furniture', 40, monthly)];
    // Both schedules go on after earlier charges. If a common rate type were enough to count as
    // earlier, the one added on October 2 would skip its September, which the expected list
    // contains for both. The last period is a single day, because the stay ends on 12/01.
    const following = newSchedule(eachMonth, { createfollowingii: true });
    const earlier = await schedule({ stay }, templates[first]!, following);
    await earlier.bill(1);
    itIs('2031-10-02');
    const later = await schedule({ stay }, templates[1 - first]!, following);
    await later.bill();
    await earlier.bill();
    const months = ['09/01 09/30', '10/01 10/31', '11/01 11/30', '12/01 12/01'];
    expect((await billed(stay)).sort()).toEqual(
      ['Furniture', 'Rent'].flatMap((name) => months.map((month) => `${name} ${month}`)),
    );
  },
);

test("an extra bed doesn't stand for the rent, whatever it costs", async () => {
  const stay = newStay('2031-09-01', '2031-09-04');
  const [extraBed] = itemTemplates(store).by('invoiceitemtemplatename', 'Extra Bed');
  // The bed is billed for the whole stay and then removed, so it is the obvious predecessor for
  // the shared room. The prices are close, 20 and 25 dollars a night, and still the room must be
  // charged from the first night on.
  const bed = await schedule({ stay }, extraBed!.id, newSchedule(once));
  await bed.bill();
  await bed.remove();
  const sharedRoom = newTemplate('Shared room', 25, nightly);
  await (await schedule({ stay }, sharedRoom, newSchedule(once))).bill();
  expect(await billed(stay)).toEqual(['Extra Bed 09/01 09/04', 'Shared room 09/01 09/04']);
  // The taxes are 4% and 5.875%. The city tax of $1.50 for each night belongs to the room, not to the bed.
  expect((await itemsOf(stay))[0]).toMatchObject({ price: 60, tax: 5.93 });
});

describe('a new rent takes the place of the former rent,', () => {
  test.each<[string, string, string]>([
    ['not of furniture that was given back before', '2031-09-01', '2031-09-30'],
    ['not of furniture that came later and is removed on the same day', '2031-09-10', '2031-10-31'],
  ])('%s', async (_what, startDate, givenBackOn) => {
    const stay = newStay('2031-09-01', '2031-11-30');
    const rent = await schedule({ stay }, newTemplate('Rent', 1000, monthly), newSchedule(eachMonth));
    const since = newSchedule(eachMonth, { startdateconfigId: 1, startDate, prorate: true });
    const furniture = await schedule({ stay }, newTemplate('Furniture', 40, monthly), since);
    // After this round rent and furniture have both charged September, and the furniture won't
    // charge October. If the new rent followed the furniture instead of the old rent, it could
    // begin in October and bill that month a second time.
    for (const { bill } of [rent, furniture]) await bill(1);
    itIs(givenBackOn);
    await furniture.remove();
    await rent.bill(1);
    itIs('2031-10-31');
    // In the second case the furniture is removed on this same day, just before the rent. The
    // latest removal alone therefore can't tell which schedule the new one replaces.
    await rent.remove();
    await (await schedule({ stay }, newTemplate('Rent 2032', 1100, monthly), newSchedule(eachMonth))).bill();
    const rents = (await billed(stay)).filter((text) => text.startsWith('Rent'));
    expect(rents).toEqual(['Rent 09/01 09/30', 'Rent 10/01 10/31', 'Rent 2032 11/01 11/30']);
  });

  test.each(['add', 'remove'])('and an extra bed by hand frees no night of it (first act: %s)', async (first) => {
    const stay = newStay('2031-09-01', '2031-10-31');
    const following = newSchedule(eachMonth, { createfollowingii: true });
    const former = await schedule({ stay }, newTemplate('Rent', 100, nightly), following);
    await former.bill(1);
    // Five nights at 40 dollars lie within the October that the next rent is to charge. They must
    // neither shorten nor split it: the expected "Rent 2032 10/01 10/31" is one piece.
    await byHand(stay, 'Extra bed', '2031-10-10', '2031-10-15', 5, { baseprice: 40 });
    itIs('2031-09-28');
    // Staff may remove the old schedule before or after they add the new one. Both orders have to
    // give the same charges.
    if (first === 'remove') await former.remove();
    const present = await schedule({ stay }, newTemplate('Rent 2032', 110, nightly), following);
    if (first === 'add') await former.remove();
    await present.bill();
    expect(await billed(stay)).toEqual(['Rent 09/01 09/30', 'Rent 2032 10/01 10/31', 'Extra bed 10/10 10/15']);
  });

  test('and waits for a day if the present month was charged by hand from the template of the former one', async () => {
    const stay = newStay('2031-09-01', '2031-10-31');
    const rent = newTemplate('Rent', 100, nightly);
    const fromNowOn = newSchedule(eachMonth, { createinpast: false });
    const former = await schedule({ stay }, rent, fromNowOn);
    // The hand charge covers all 30 nights of September and comes from the old rent's template.
    // With createinpast off, September is the one period that either schedule could charge by
    // 09-30.
    await byHand(stay, 'September', '2031-09-01', '2031-10-01', 30, { invoiceitemtemplateId: rent });
    itIs('2031-09-30');
    await schedule({ stay }, newTemplate('Rent 2032', 110, nightly), fromNowOn);
    // The job runs once while both schedules exist and once after the old one is gone. In neither
    // round may the new rent charge September again.
    await server.jobs.run('scheduled charges');
    await former.remove();
    await server.jobs.run('scheduled charges');
    expect(await billed(stay)).toEqual(['September 09/01 10/01']);
  });
});

describe('its price tells whether something takes the place of the rent.', () => {
  // The prices are compared across price types. Over 30 nights, 149 dollars a night come to 4470:
  // a lease for 700 is about 16% of it and counts as rent, parking for 300 is about 7% and
  // doesn't. Against 1638 a month, 40 a night make 1200 and count, 20 a night make 600 and don't.
  type Cost = [price: number, pricetypeId: number];
  // For each limit between two prices, one case lies within it, and one beyond it.
  test.each<[string, string, boolean, Cost, Cost]>([
    ['A suite for $3,000 a month', '$1,200 a month', true, [3000, monthly], [1200, monthly]],
    ['Parking for $200 a month', '$1,200 a month', false, [200, monthly], [1200, monthly]],
    ['A desk for $40 a month', '$1,200 a month', false, [40, monthly], [1200, monthly]],
    ['An extra bed for $20 a night', '$100 a night', false, [20, nightly], [100, nightly]],
    ['A lease for $700 a month', '$149 a night', true, [700, monthly], [149, nightly]],
    ['Parking for $300 a month', '$149 a night', false, [300, monthly], [149, nightly]],
    ['Some last nights for $40 each', '$1,638 a month', true, [40, nightly], [1638, monthly]],
    ['An extra bed for $20 a night', '$1,638 a month', false, [20, nightly], [1638, monthly]],
  ])('%s after a rent of %s: %s', async (what, _rent, isNextRent, cost, rent) => {
    const stay = newStay('2031-09-01', '2031-10-31');
    const former = await schedule({ stay }, newTemplate('Rent', ...rent), newSchedule(eachMonth));
    await former.bill(1);
    itIs('2031-09-10');
    // September is charged by now. A successor starts with October, whereas something else has all
    // of September still to charge, although it is added on the 10th.
    await former.remove();
    await schedule({ stay }, newTemplate(what, ...cost), newSchedule(eachMonth));
    // The former rent has charged September.
    expect((await lastListed(stay)).nextinvoicedate).toContain(isNextRent ? '2031-10-01' : '2031-09-01');
  });

  // Beside 1000 dollars a month, 20 dollars a night make 600 over 30 nights and count as rent. 12
  // dollars make 360 and don't.
  test.each([
    ['The rent at a discount, for $20 a night', true, 20],
    ['An extra bed for $12 a night', false, 12],
  ])('%s, charged by hand beside 1,000 dollars a month: %s', async (what, isRent, baseprice) => {
    const stay = newStay('2031-09-01', '2031-10-31');
    await schedule({ stay }, newTemplate('Rent', 1000, monthly), newSchedule(eachMonth));
    await byHand(stay, what, '2031-09-01', '2031-10-01', 30, { baseprice });
    expect((await lastListed(stay)).nextinvoicedate).toContain(isRent ? '2031-10-01' : '2031-09-01');
    // The same decision shows from the other side. This charge of 990 dollars is surely rent, so
    // the user is warned about the earlier one just in case that was rent, too.
    await byHand(stay, 'Rent', '2031-09-01', '2031-10-01', 30, { baseprice: 33 });
    expect(told.some((text) => text.startsWith(`These days are charged already: ${what}`))).toBe(isRent);
  });
});

test('rent and furniture that rise in turn are each billed once a month', async () => {
  const stay = newStay('2031-09-01', '2032-01-30');
  const later = { startdateconfigId: 1, startDate: '2031-09-10', prorate: true };
  // The successors reuse these two schedules. The furniture's keeps its start on 09-10, so a new
  // template has to go on after the charges of its predecessor and not from that date.
  const each = { Rent: newSchedule(eachMonth), Furniture: newSchedule(eachMonth, later) };
  // Rent and furniture cost the same 100 dollars a month, so here the price can't tell which of
  // the two a new schedule replaces.
  const add = (what: keyof typeof each, since = '') =>
    schedule({ stay }, newTemplate(`${what} ${since}`, 100, monthly), each[what]);
  const links = { Rent: await add('Rent'), Furniture: await add('Furniture') };
  const rises: [string, keyof typeof links][] = [
    ['2031-09-28', 'Rent'],
    ['2031-09-29', 'Furniture'],
    ['2031-11-28', 'Furniture'],
    ['2031-11-29', 'Rent'],
    ['2031-12-28', 'Rent'],
  ];
  for (const [day, what] of rises) {
    // The job first runs on the former date, for what the last round has added, and then on the
    // new one. The new schedule is added while the old one still runs, so for a moment three of
    // them share the stay.
    await server.jobs.run('scheduled charges');
    itIs(day);
    await server.jobs.run('scheduled charges');
    const present = await add(what, day);
    await links[what].remove();
    links[what] = present;
  }
  itIs('2032-01-30');
  await server.jobs.run('scheduled charges');
  // Keeps the first word and the last eleven characters, which are the two dates: "Rent 2031-09-28
  // 10/01 10/31" becomes "Rent 10/01 10/31". The month counts once, no matter which template has
  // charged it.
  const days = (await billed(stay)).map((text) => `${text.split(' ')[0]} ${text.slice(-11)}`);
  const months = ['10/01 10/31', '11/01 11/30', '12/01 12/31', '01/01 01/30'];
  expect(days.sort()).toEqual(
    [
      ...['09/01 09/30', ...months].map((month) => `Rent ${month}`),
      ...['09/10 09/30', ...months].map((month) => `Furniture ${month}`),
    ].sort(),
  );
});

test('after a stay was cancelled and booked again, staff can still correct the last charge before they replace its schedule', async () => {
  const stay = newStay('2031-09-01', '2031-09-30');
  const each = newSchedule(eachMonth);
  const former = await schedule({ stay }, newTemplate('Rent', 100, nightly), each);
  await former.bill();
  // Cancelling and booking again must not confuse what the schedule knows of its charges. The
  // deletion comes after that, so it is a decision of the staff about the stay as it is now.
  for (const statusFlagId of [StayStatus.cancelled, StayStatus.reserved])
    await post('/guest/updateGuestStatusFlag', { customerGuestInstanceId: stay, statusFlagId });
  const [item] = await itemsOf(stay);
  await post('/invoices/deleteInvoiceItem', item!);
  // The old schedule still runs here and must not bring the deleted charge back. After its removal
  // the new rent takes over the whole of September.
  await server.jobs.run('scheduled charges');
  await former.remove();
  await (await schedule({ stay }, newTemplate('Rent 2032', 110, nightly), each)).bill();
  expect(await billed(stay)).toEqual(['Rent 2032 09/01 09/30']);
});

test('a schedule leaves out the days by which staff have shortened the preview of a charge', async () => {
  const stay = newStay('2031-09-01', '2031-10-31');
  const rent = await schedule({ stay }, newTemplate('Rent', 100, nightly), newSchedule(eachMonth));
  // Turns the preview into a charge by hand: its next date becomes the start date, and the rest of
  // the preview is sent along as it was.
  const { nextinvoicedate: startdate, nextinvoiceenddate, ...preview } = await lastListed(stay);
  // 15 nights from 09-01 to 09-16 at 100 dollars make 1500. The spread of these values comes after
  // the preview's own, so they win.
  const halved = { startdate, enddate: '2031-09-16', invoiceenddate: '2031-09-16', quantity: 15, price: 1500 };
  const charges = [{ chargename: 'Rent', price: 1500, payeeId: model.contactId }];
  // The request still carries nextinvoiceenddate, the end of the whole period, beside the earlier
  // enddate. The second half of September was thus left out on purpose, and bill goes on with
  // October.
  await post('/invoices/addInvoiceItem', {
    ...preview,
    ...halved,
    customerguestinstanceId: stay,
    nextinvoiceenddate,
    charges,
  });
  await rent.bill();
  expect(await billed(stay)).toEqual(['Rent 09/01 09/16', 'Rent 10/01 10/31']);
});

describe('when staff have corrected the last charges by hand, the next rent', () => {
  const rest = '2031-09-16';
  /** Ends the charge for September after half of its nights. */
  async function halve(september: InvoiceItem): Promise<void> {
    // The sum is stored both on the item and on its charge, so both are set to 1500, the price of
    // 15 nights at 100 dollars.
    const charges = [{ ...september.charges[0]!, price: 1500 }];
    const ends = { enddate: rest, invoiceenddate: rest };
    await post('/invoices/updateInvoiceItem', { ...september, ...ends, quantity: 15, price: 1500, charges });
  }
  const remove = (item: InvoiceItem) => post('/invoices/deleteInvoiceItem', item);

  /** Charges the second half of September at a new price, and not October. */
  async function divide([september, october]: InvoiceItem[], stay: number): Promise<void> {
    // Shortening September opens the days from 09-16 on, and the charge by hand fills them again.
    // When October is deleted, there is no gap before it, and so the next rent leaves October
    // free.
    await halve(september!);
    await byHand(stay, 'Second half', rest, '2031-10-01', 15, { baseprice: 110 });
    await remove(october!);
  }

  test.each<[string, (items: InvoiceItem[], stay: number) => Promise<unknown>, string[], string?]>([
    [
      'charges the days after a shortened charge, although the last month was paid in advance',
      async ([september, october], stay) => {
        // November is entered by hand, so there is a later charge behind the gap. The next rent
        // must nevertheless bill the open half of September and then October, and stop before
        // November.
        await byHand(stay, 'In advance', '2031-11-01', '2031-11-30', 29);
        await remove(october!);
        await halve(september!);
      },
      ['Rent 09/01 09/16', 'Rent 2032 09/16 09/30', 'Rent 2032 10/01 10/31', 'In advance 11/01 11/30'],
    ],
    [
      'leaves a night free that was not entered again after its charge was deleted',
      async ([, october], stay) => {
        // The scheduled October had 31 nights, and the new entry has 30. The night of 10/31 stays
        // free, because the next rent begins on 11/01.
        await remove(october!);
        await byHand(stay, 'October', '2031-10-01', '2031-10-31', 30);
      },
      ['Rent 09/01 09/30', 'October 10/01 10/31', 'Rent 2032 11/01 11/30'],
    ],
    [
      'leaves a deleted month free, although the month before was divided at a new price',
      divide,
      ['Rent 09/01 09/16', 'Second half 09/16 10/01', 'Rent 2032 11/01 11/30'],
    ],
    [
      'also charges the second half of the divided month if staff then delete their charge for it',
      divide,
      ['Rent 09/01 09/16', 'Rent 2032 09/16 09/30', 'Rent 2032 11/01 11/30'],
      'Second half',
    ],
    [
      'charges the days after a shortened charge that staff have not charged by hand',
      async ([september, october], stay) => {
        // October is deleted here as well, but September keeps open days behind the week by hand.
        // The next rent charges these from 09/23 on, and October with them.
        await remove(october!);
        await halve(september!);
        await byHand(stay, 'A week', rest, '2031-09-23', 7);
      },
      [
        'Rent 09/01 09/16',
        'A week 09/16 09/23',
        'Rent 2032 09/23 09/30',
        'Rent 2032 10/01 10/31',
        'Rent 2032 11/01 11/30',
      ],
    ],
  ])('%s', async (_, correct, expected, deletedLater) => {
    const stay = newStay('2031-09-01', '2031-11-30');
    const former = await schedule({ stay }, newTemplate('Rent', 100, nightly), newSchedule(eachMonth));
    await former.bill(2);
    // The corrections are made while the old schedule still runs, and on September 1. The removal
    // follows four days later, so the next rent has to work out from the stored charges and
    // deletions what is still open.
    await correct(await itemsOf(stay), stay);
    itIs('2031-09-05');
    await former.remove();
    // Runs after the removal. Deleting "Second half" now gives 09/16 to 09/30 to the next rent,
    // while October, which was deleted before, remains free.
    for (const item of await itemsOf(stay)) if (item.invoiceitemname === deletedLater) await remove(item);
    await (await schedule({ stay }, newTemplate('Rent 2032', 110, nightly), newSchedule(eachMonth))).bill();
    expect(await billed(stay)).toEqual(expected);
  });
});

test('furniture that gets its first template again is not billed twice, even if a charge of that time was deleted', async () => {
  const stay = newStay('2031-09-01', '2031-11-30');
  const each = newSchedule(eachMonth);
  const [rent, furniture] = [newTemplate('Rent', 1000, monthly), newTemplate('Furniture', 40, monthly)];
  const formerRent = await schedule({ stay }, rent, each);
  const first = await schedule({ stay }, furniture, each);
  // Rent and furniture both have a charge for September. That of the furniture is deleted further
  // down, when its successor is already in place.
  for (const { bill } of [formerRent, first]) await bill(1);
  await first.remove();
  const between = await schedule({ stay }, newTemplate('Better furniture', 60, monthly), each);
  const ofFirst = (await itemsOf(stay)).find(({ invoiceitemname }) => invoiceitemname === 'Furniture');
  await post('/invoices/deleteInvoiceItem', ofFirst!);
  itIs('2031-09-28');
  // The deleted September of the first furniture passes to the better one, which charges it here.
  // October follows a month later.
  await between.bill(1);
  await formerRent.remove();
  // The change of rent in between is a second succession on the same stay. It must not be mixed up
  // with that of the furniture.
  await schedule({ stay }, newTemplate('Rent 2032', 1100, monthly), each);
  itIs('2031-10-28');
  await between.bill(1);
  await between.remove();
  // The first template returns with a schedule of its own. Its deleted September must not look
  // open: these days were charged by the furniture in between, so it begins with November.
  await (await schedule({ stay }, furniture, newSchedule(eachMonth))).bill();
  expect((await billed(stay)).filter((text) => /furniture/i.test(text))).toEqual([
    'Better furniture 09/01 09/30',
    'Better furniture 10/01 10/31',
    'Furniture 11/01 11/30',
  ]);
});

test('who extends a shortened stay again is not asked about charges, because nobody has deleted any', async () => {
  const stay = newStay('2031-09-01', '2031-10-31');
  const { bill } = await schedule({ stay }, newTemplate('Rent', 1000, monthly), newSchedule(eachMonth));
  await bill();
  // Cuts the October charge to 10/15 and may say so, which is why told is emptied before the stay
  // is extended again.
  await change(stay, '2031-09-01', '2031-10-15');
  told.length = 0;
  await change(stay, '2031-09-01', '2031-10-31');
  expect(told).toEqual([]);
  await bill();
  // The shortened charge isn't stretched back. The regained days come as a charge of their own,
  // from 10/16 to 10/31.
  expect(await billed(stay)).toEqual(['Rent 09/01 09/30', 'Rent 10/01 10/15', 'Rent 10/16 10/31']);
});

test('who removes a schedule before the next one begins reads which days nobody charges', async () => {
  const stay = newStay('2031-09-01', '2031-11-30');
  const former = await schedule({ stay }, newTemplate('Rent', 100, nightly), newSchedule(eachWeek));
  await former.bill(2);
  // Two weeks are charged up to 09/14, and this schedule has a fixed start on October 1. The 16
  // nights between them belong to neither of the two.
  const dated = newSchedule(eachMonth, { startdateconfigId: 1, startDate: '2031-10-01' });
  await schedule({ stay }, newTemplate('Rent 2032', 110, nightly), dated);
  const shown = () => noteOnLast(stay);
  expect(await shown()).toBe(
    '"Rent" still runs, and the first charge is made on 10/01/2031. If this schedule replaces it, remove "Rent" before that day.',
  );
  await former.remove();
  expect(await shown()).toBe(
    'In place of "Rent". No schedule charges 09/15/2031 to 09/30/2031. If these days are owed, press "Add Charge".',
  );
  // The charge ends on 10-01, the day after its last night, so it closes the gap up to the start
  // of the next schedule. The note about free days then disappears.
  await byHand(stay, 'Rest of September', '2031-09-15', '2031-10-01', 16);
  expect(await shown()).toBe('In place of "Rent".');
});

test('who replaces a rent by two halves reads for both that the rent still runs, until it is removed', async () => {
  itIs('2031-08-20');
  const [stay, payer] = [newStay('2031-09-01', '2031-11-30'), newStay('2031-09-01', '2031-11-30')];
  const [half, each] = [newTemplate('Half', 500, monthly), newSchedule(eachMonth)];
  const { remove } = await schedule({ stay }, newTemplate('Rent', 1000, monthly), each);
  // Each half costs 500 dollars against 1000 for the rent, and both count as its successor. The
  // decision is made per schedule: the first half must not use up the former rent so that the
  // second one seems to be something new.
  for (const record of [{ stay, payer }, { stay }]) await schedule(record, half, each);
  const notes = () => Promise.all([payer, stay].map(noteOnLast));
  expect(await notes()).toEqual(Array(2).fill(expect.stringContaining('"Rent" still runs')));
  await remove();
  expect(await notes()).toEqual(Array(2).fill('In place of "Rent".'));
});

test('a fee that is added after a removed one says why it is not charged', async () => {
  const stay = newStay('2031-09-01', '2031-11-30');
  const cleaning = await schedule({ stay }, newTemplate('Cleaning', 95, full), newSchedule(once));
  await cleaning.bill();
  await cleaning.remove();
  // Both are one-time sums, and 50 dollars are close enough to 95 to pass for a replacement. The
  // days are charged by the cleaning, so the pet fee would be left out without a word if this note
  // didn't tell the user.
  await schedule({ stay }, newTemplate('Pet fee', 50, full), newSchedule(once));
  expect(await noteOnLast(stay)).toBe(
    'In place of "Cleaning". All its days are charged already. If this is owed, too, press "Add Charge".',
  );
});

test('a payer who takes over from January on is billed from January on', async () => {
  const [stay, ...payers] = [1, 2, 3].map(() => newStay('2031-09-01', '2032-02-28'));
  const [rent, each] = [newTemplate('Rent', 1000, monthly), newSchedule(eachMonth)];
  const former = await schedule({ stay: stay!, payer: payers[0]! }, rent, each);
  // Four months are billed ahead, up to December, and the schedule is removed on September 1. The
  // second payer is added on 12-28 and has to go on after the first one's charges, not at the
  // arrival.
  await former.bill(4);
  await former.remove();
  itIs('2031-12-28');
  await (await schedule({ stay: stay!, payer: payers[1]! }, rent, each)).bill();
  const billedTo = async (payer: number) => (await itemsOf(payer)).map(({ startdate }) => startdate!.slice(0, 7));
  expect(await billedTo(payers[0]!)).toEqual(['2031-09', '2031-10', '2031-11', '2031-12']);
  expect(await billedTo(payers[1]!)).toEqual(['2032-01', '2032-02']);
});

test.each(['2031-09-01', '2031-10-15'])(
  'two who pay for a stay by one template are both billed each month, the second one added on %s',
  async (addedOn) => {
    const [stay, payer] = [newStay('2031-09-01', '2031-11-30'), newStay('2031-09-01', '2031-11-30')];
    const [rent, each] = [newTemplate('Rent', 1000, monthly), newSchedule(eachMonth)];
    const first = await schedule({ stay }, rent, each);
    // Compares strings: "2031-10-15" is greater than "2031-10", "2031-09-01" is not. In the late
    // case the first payer already has a charge for September when the second one is added.
    if (addedOn > '2031-10') await first.bill(1);
    itIs(addedOn);
    const second = await schedule({ stay, payer }, rent, each);
    // The two take turns, the later one first. In the late case the first payer has one charge too
    // many to ask for in the third round, which bill simply ends.
    for (let month = 0; month < 3; month++) for (const { bill } of [second, first]) await bill(1);
    const months = ['Rent 09/01 09/30', 'Rent 10/01 10/31', 'Rent 11/01 11/30'];
    // The page of the stay lists what both pay for it, so each month appears twice there and once
    // with the payer.
    expect(await billed(stay)).toEqual(months.flatMap((month) => [month, month]));
    expect(await billed(payer)).toEqual(months);
  },
);

test('a second car is billed by a schedule of its own, and two one-time fees are billed on their own days', async () => {
  const stay = newStay('2031-09-01', '2031-10-31');
  const [parking, fee] = [newTemplate('Parking', 50, monthly), newTemplate('Fee', 20, full)];
  const onceOn = (startDate: string) => newSchedule(once, { startdateconfigId: 1, startDate });
  const links = [
    await schedule({ stay }, parking, newSchedule(eachMonth)),
    await schedule({ stay }, parking, newSchedule(eachMonth)),
    await schedule({ stay }, fee, onceOn('2031-09-03')),
    await schedule({ stay }, fee, onceOn('2031-10-03')),
  ];
  // Two rounds give both parking schedules September and October. A fee is charged in the first
  // round, and its second call makes nothing. The fees run to 10/31 because a one-time charge
  // covers the time up to the departure.
  for (const { bill } of [...links, ...links]) await bill(1);
  expect(await billed(stay)).toEqual([
    'Parking 09/01 09/30',
    'Parking 09/01 09/30',
    'Fee 09/03 10/31',
    'Parking 10/01 10/31',
    'Parking 10/01 10/31',
    'Fee 10/03 10/31',
  ]);
});

test("months that one payer has paid in advance don't count for another one, even after that schedule was removed", async () => {
  const [stay, payer] = [newStay('2031-09-01', '2031-10-31'), newStay('2031-09-01', '2031-10-31')];
  const rent = newTemplate('Rent', 1000, monthly);
  const own = await schedule({ stay }, rent, newSchedule(eachMonth));
  await own.bill(1);
  const ahead = await schedule({ stay, payer }, rent, newSchedule(eachMonth));
  // The payer's schedule charges both months and is then removed, which makes it look like a
  // finished predecessor. It was for another payer, so the stay's own schedule still owes October.
  await ahead.bill();
  await ahead.remove();
  await own.bill();
  const months = ['Rent 09/01 09/30', 'Rent 10/01 10/31'];
  expect(await billed(stay)).toEqual(months.flatMap((month) => [month, month]));
});

test('one payer is billed for two stays with the same template and schedule', async () => {
  const [tenant, other, payer] = [1, 2, 3].map(() => newStay('2031-09-01', '2031-09-15')) as [number, number, number];
  const [rent, each] = [newTemplate('Rent', 100, nightly), newSchedule(eachWeek)];
  // The link is the same except for the stay it is assigned to. The charges of the first stay must
  // not count for the second, though one payer gets both.
  for (const stay of [tenant, other]) await (await schedule({ stay, payer }, rent, each)).bill();
  expect([await billed(tenant), await billed(other)]).toEqual([
    ['Rent 09/01 09/07', 'Rent 09/08 09/14'],
    ['Rent 09/01 09/07', 'Rent 09/08 09/14'],
  ]);
  // Stay, payer, template and schedule together may be linked once. A second identical link is
  // refused, and the message names the way out.
  await expect(schedule({ stay: tenant, payer }, rent, each)).rejects.toThrow(
    'like a second car, add another template',
  );
});

test('a merged stay with the same schedule twice is charged for no day anew, also after a charge was deleted', async () => {
  const [rent, each] = [newTemplate('Rent', 1000, monthly), newSchedule(eachMonth)];
  const [kept, merged] = [newStay('2031-09-01', '2031-11-30'), newStay('2031-09-01', '2031-11-30')];
  const { bill, remove } = await schedule({ stay: kept }, rent, each);
  // The schedule of the kept stay has charged nothing yet, while the merged one has billed
  // September and October. After the merge these charges have to count for the schedule that
  // remains.
  await (await schedule({ stay: merged }, rent, each)).bill(2);
  await post('/management/mergeGuestRecords/', { masterGuestId: kept, guestList: [merged] });
  const [september] = await itemsOf(kept);
  await post('/invoices/deleteInvoiceItem', september!);
  // Makes November. September was deleted and stays free, and October came with the merged stay.
  await bill(1);
  const months = ['Rent 10/01 10/31', 'Rent 11/01 11/30'];
  expect(await billed(kept)).toEqual(months);
  itIs('2031-09-02');
  await remove();
  // On September 2 the October charge still lies ahead, so the removal lists it among the charges
  // that stay.
  expect(told).toContain('Rent, 10/01/2031 to 10/31/2031: $1,000.00');
  // Even a fresh schedule finds nothing to charge: the deletion of September still holds, and the
  // other months are billed.
  await (await schedule({ stay: kept }, rent, newSchedule(eachMonth))).bill();
  expect(await billed(kept)).toEqual(months);
});

const addIt = 'add the schedule under "Payments", "Schedule Charges"';
const replaceIt = 'replace the other one under "Payments", "Schedule Charges", with a schedule for both amounts';
// The way out depends on the link. Another template can simply be added to the merged stay. With
// the same template and schedule that would be a second identical link, which the server refuses,
// so one schedule has to cover both amounts.
test.each<[string, string, string, (stay: number, payer: number) => Record]>([
  ['for their own stays', 'Other half', addIt, (_stay, payer) => ({ stay: payer })],
  ['for their own stays by the same schedule', 'Half', replaceIt, (_stay, payer) => ({ stay: payer })],
  ['for one stay', 'Half', replaceIt, (stay, payer) => ({ stay, payer })],
])('who merges the records of two who each pay half %s reads that one half ends', async (_what, name, way, second) => {
  const [stay, payer] = [newStay('2031-09-01', '2031-11-30'), newStay('2031-09-01', '2031-11-30')];
  const [half, each] = [newTemplate('Half', 500, monthly), newSchedule(eachMonth)];
  await schedule({ stay }, half, each);
  // For "Half" the second link reuses template and schedule of the first. "Other half" gets a
  // template of its own at the same price.
  await schedule(second(stay, payer), name === 'Half' ? half : newTemplate(name, 500, monthly), each);
  await post('/management/mergeGuestRecords/', { masterGuestId: stay, guestList: [payer] });
  expect(told).toEqual([
    `The schedule of "${name}" has ended with the merge, because another one charges Rent, too. If both are owed, ` +
      `somebody who may see the charges has to ${way}.`,
  ]);
});

describe('what is for the same thing is decided once:', () => {
  // The body of a describe block runs while the tests are collected, so this schedule is made
  // before beforeEach sets the date for the first time. The tests of the block share it.
  const each = newSchedule(eachMonth, { prorate: true });

  test('who pays $149 a night and then $700 a month is charged for each night once', async () => {
    const stay = newStay('2031-09-01', '2031-10-31');
    const nights = await schedule({ stay }, newTemplate('Nights', 149, nightly), newSchedule(eachWeek));
    await nights.bill(3);
    itIs('2031-09-22');
    // Three weeks are paid up to 09/21. 700 dollars are about 16% of 30 nights at 149 and still
    // count as the next rent, so it begins on 09/22.
    await nights.remove();
    const rent = newTemplate('Rent', 700, monthly);
    const { bill } = await schedule({ stay }, rent, each);
    // A later price changes nothing: the paid nights aren't charged again.
    itemTemplates(store).update(rent, { price: 10_000 });
    await bill();
    expect(await billed(stay)).toEqual([
      'Nights 09/01 09/07',
      'Nights 09/08 09/14',
      'Nights 09/15 09/21',
      'Rent 09/22 09/30',
      'Rent 10/01 10/31',
    ]);
  });

  // The next rent may match either the last charge or the template of the former one. 100 dollars
  // are a tenth of the template's 1000, but equal the last charge. 1100 don't match a charge of 0
  // or 200, but do match the template.
  test.each([
    ['had its price, although the template of that one costs more', 100, 100],
    ['was free', 0, 1100],
    ['was reduced to a fifth', 200, 1100],
  ])('a rent replaces one whose last charge %s', async (_what, price, next) => {
    const stay = newStay('2031-09-01', '2031-10-31');
    const former = await schedule({ stay }, newTemplate('Rent', 1000, monthly), each);
    await former.bill(1);
    const [item] = await itemsOf(stay);
    const charges = item!.charges!.map((charge) => ({ ...charge, price }));
    await post('/invoices/updateInvoiceItem', { ...item, baseprice: price, price, charges });
    itIs('2031-09-10');
    await former.remove();
    await (await schedule({ stay }, newTemplate('Next rent', next, monthly), each)).bill();
    expect(await billed(stay)).toEqual(['Rent 09/01 09/30', 'Next rent 10/01 10/31']);
  });

  test('nights by hand count for a schedule whose last charge staff have changed to "Full"', async () => {
    const stay = newStay('2031-09-01', '2031-11-30');
    const { bill } = await schedule({ stay }, newTemplate('Rent', 1000, monthly), each);
    await bill(1);
    // "Full" would normally mean a sum beside the rent. The changed item is still the schedule's
    // own charge, so October by hand, 31 nights at 33 dollars or 1023, still replaces a month of
    // 1000.
    await post('/invoices/updateInvoiceItem', { ...(await itemsOf(stay))[0], pricetypeId: full });
    await byHand(stay, 'October', '2031-10-01', '2031-11-01', 31, { baseprice: 33 });
    await bill();
    expect(await billed(stay)).toEqual(['Rent 09/01 09/30', 'October 10/01 11/01', 'Rent 11/01 11/30']);
  });

  test.each([false, true])(
    'who pays half owes it also for a month that the other one has paid ahead before leaving (merged: %s)',
    async (isMerged) => {
      const [stay, payer] = [newStay('2031-09-01', '2031-10-31'), newStay('2031-09-01', '2031-10-31')];
      const leaving = await schedule({ stay, payer }, newTemplate('Half', 500, monthly), each);
      itIs('2031-09-02');
      // Both halves are linked at the same time, so neither takes the place of the other, although
      // 500 dollars each and the same days would suit a replacement.
      const staying = await schedule({ stay }, newTemplate('Other half', 500, monthly), each);
      await leaving.bill();
      await staying.bill(1);
      await leaving.remove();
      if (isMerged) {
        // An unrelated stay of one night is merged in. The merge must not turn the half that has
        // left into a predecessor, which would cost the staying one its October.
        const other = newStay('2031-09-01', '2031-09-02');
        await post('/management/mergeGuestRecords/', { masterGuestId: stay, guestList: [other] });
      }
      await staying.bill();
      expect(await billed(stay)).toEqual([
        'Half 09/01 09/30',
        'Other half 09/01 09/30',
        'Half 10/01 10/31',
        'Other half 10/01 10/31',
      ]);
    },
  );

  test('a merge adds what is in the other stay, and keeps what was decided before', async () => {
    const [stay, merged] = [newStay('2031-09-01', '2031-11-30'), newStay('2031-09-01', '2031-11-30')];
    const former = await schedule({ stay }, newTemplate('Rent', 1000, monthly), each);
    await former.bill(1);
    await former.remove();
    const rent = newTemplate('Rent 2032', 1100, monthly);
    const { bill } = await schedule({ stay }, rent, each);
    // At 330 dollars a night, 30 nights make 9900, the very price that the template gets before
    // the merge. The charge from the other stay thus counts for the schedule and takes October.
    await byHand(merged, 'October', '2031-10-01', '2031-11-01', 31, { baseprice: 330 });
    // Against 9900 the former rent of 1000 would be about a tenth. That it was replaced had been
    // decided at 1100, and the merge must keep this, or September would be billed again.
    itemTemplates(store).update(rent, { price: 9900 });
    await post('/management/mergeGuestRecords/', { masterGuestId: stay, guestList: [merged] });
    await bill();
    expect(await billed(stay)).toEqual(['Rent 09/01 09/30', 'October 10/01 11/01', 'Rent 2032 11/01 11/30']);
  });

  test('days that a merged stay had waived are charged', async () => {
    const [stay, merged] = [newStay('2031-09-01', '2031-09-30'), newStay('2031-10-01', '2031-10-31')];
    const rent = newTemplate('Rent', 1000, monthly);
    const { bill } = await schedule({ stay }, rent, each);
    await bill();
    await (await schedule({ stay: merged }, rent, each)).bill();
    // The deletion waived October for the merged stay alone. After the merge the kept stay is
    // extended over that month, and its own schedule charges it.
    await post('/invoices/deleteInvoiceItem', (await itemsOf(merged))[0]!);
    await post('/management/mergeGuestRecords/', { masterGuestId: stay, guestList: [merged] });
    await change(stay, '2031-09-01', '2031-10-31');
    await bill();
    expect(await billed(stay)).toEqual(['Rent 09/01 09/30', 'Rent 10/01 10/31']);
  });

  describe('for a schedule that lacks its price until somebody sets it,', () => {
    /** A stay for which nothing says yet what a night costs. */
    function unpriced() {
      const rent = newRateTemplate('Rent', rentType);
      // A copy of the model's room gets a new id and has no rates of its own, so nothing gives the
      // template a price until setPrice stores rates for the stay.
      const { id: roomId } = rooms(store).insert({ ...rooms(store).get(model.roomId!)!, id: undefined });
      const stay = newStay('2031-09-01', '2031-09-20', { roomId });
      const agreed = { ratetypeId: rentType, pricetypeId: nightly, price: 400, payorId: model.contactId };
      const stayRates = [{ ...agreed, startdate: '2031-09-01', enddate: '2031-09-20' }];
      const setPrice = () => post('/invoices/saveRates', { customerguestinstanceId: stay, rates: stayRates });
      return { stay, rent, setPrice };
    }

    test('nights by hand count', async () => {
      const { stay, rent, setPrice } = unpriced();
      const { bill } = await schedule({ stay }, rent, newSchedule(eachMonth));
      // Without a price this first attempt must make nothing. The ten nights by hand are entered
      // while the price is still unknown, and they must count once it is there: the rent begins on
      // 09/11.
      await bill();
      await byHand(stay, 'By hand', '2031-09-01', '2031-09-11', 10);
      await setPrice();
      await bill();
      expect(await billed(stay)).toEqual(['By hand 09/01 09/11', 'Rent 09/11 09/20']);
    });

    test('all nights as one sum need another price type than "Full"', async () => {
      const { stay, rent } = unpriced();
      await schedule({ stay }, rent, newSchedule(eachMonth));
      // With no price there is also no price type that the message could recommend. It just asks
      // for another one than "Full", where other tests read "Monthly" or "Nightly".
      await atOnce(stay, 'All nights', '2031-09-01', '2031-09-20', 1900);
      expect(told).toEqual([expect.stringContaining('give "All nights" another price type than "Full".')]);
    });

    test('the charges of the former schedule count', async () => {
      const { stay, rent, setPrice } = unpriced();
      const former = await schedule({ stay }, newTemplate('Former rent', 100, nightly), newSchedule(eachWeek));
      await former.bill(1);
      await former.remove();
      // The former rent has charged one week up to 09/07. The schedule is added as its successor
      // before it has a price to compare, and this holds after the price is set: it goes on with
      // 09/08.
      const { bill } = await schedule({ stay }, rent, newSchedule(eachMonth));
      await setPrice();
      await bill();
      expect(await billed(stay)).toEqual(['Former rent 09/01 09/07', 'Rent 09/08 09/20']);
    });
  });

  test('nights by hand still count for a schedule if its price falls, and then their name is corrected', async () => {
    const stay = newStay('2031-09-01', '2031-10-31');
    const rent = newTemplate('Rent', 3000, monthly);
    const { bill } = await schedule({ stay }, rent, each);
    await byHand(stay, 'Septembr', '2031-09-01', '2031-10-01', 30);
    // Neither the fall of the price from 3000 to 900 nor the later edit of the name may reopen the
    // decision that this charge stands for September.
    itemTemplates(store).update(rent, { price: 900 });
    await post('/invoices/updateInvoiceItem', { ...(await itemsOf(stay))[0], invoiceitemname: 'September' });
    await bill();
    expect(await billed(stay)).toEqual(['September 09/01 10/01', 'Rent 10/01 10/31']);
  });

  test('a discount and the rent are not for the same thing', async () => {
    const stay = newStay('2031-09-01', '2031-09-30');
    // A negative price can't be the former rent, although the discount covers the same days and
    // was removed just before. The rent therefore charges September from its first day.
    const discount = await schedule({ stay }, newTemplate('Discount', -100, monthly), each);
    await discount.bill();
    await discount.remove();
    await (await schedule({ stay }, newTemplate('Rent', 1000, monthly), each)).bill();
    expect(await billed(stay)).toEqual(['Discount 09/01 09/30', 'Rent 09/01 09/30']);
  });

  test('nights by hand count for a schedule whose price type comes from a label', async () => {
    const [label] = labels(store).by('tagValueTypeId', LabelValueType.list);
    // Copies an existing list value under the name "Monthly". The template has no price type of
    // its own and takes it from the label that the stay carries.
    const { id: valuelist } = listValues(store).insert({
      ...listValues(store).find(() => true)!,
      id: undefined,
      valuename: 'Monthly',
    });
    const stay = newStay('2031-09-01', '2031-10-31', { labels: [{ tagId: label!.id, valuelist }] });
    const rent = newTemplate('Rent', 1000, monthly, { pricetypeId: null, pricetypelabelId: label!.id });
    const { bill } = await schedule({ stay }, rent, each);
    // 30 nights at 33 dollars make 990, about the monthly 1000. The comparison works only if the
    // price type is first read from the label.
    await byHand(stay, 'September', '2031-09-01', '2031-10-01', 30, { baseprice: 33 });
    await bill();
    expect(await billed(stay)).toEqual(['September 09/01 10/01', 'Rent 10/01 10/31']);
  });

  test('a new schedule leaves out what the running one has left out from the start', async () => {
    const stay = newStay('2031-09-01', '2031-09-30');
    await byHand(stay, 'By hand', '2031-09-11', '2031-09-21', 10);
    const following = newSchedule(eachMonth, { createfollowingii: true });
    itIs('2031-09-22');
    // Added on 09-22, the old schedule starts after the charge by hand and so leaves out 09/01 to
    // 09/10. The next one has no createfollowingii and would by itself begin at the arrival.
    const former = await schedule({ stay }, newTemplate('Rent', 100, nightly), following);
    itIs('2031-09-23');
    const present = await schedule({ stay }, newTemplate('Rent 2032', 110, nightly), newSchedule(eachMonth));
    // The attempt is made before and after the removal. Neither may bring up the first ten days,
    // which the running schedule had left out; the charge starts on 09/21.
    await present.bill();
    await former.remove();
    await present.bill();
    expect(await billed(stay)).toEqual(['By hand 09/11 09/21', 'Rent 2032 09/21 09/30']);
  });
});

describe('a cleaning', () => {
  test('is billed although staff charge the nights by hand', async () => {
    const stay = newStay('2031-09-10', '2031-09-20');
    const { bill } = await schedule({ stay }, newTemplate('Cleaning', 95, full), newSchedule(once));
    // Ten nights by hand cover the same days, but a cleaning of the type "Full" is a single sum
    // and not replaced by nights.
    await byHand(stay, 'By hand', '2031-09-10', '2031-09-20', 10);
    await bill();
    expect(await billed(stay)).toEqual(['By hand 09/10 09/20', 'Cleaning 09/10 09/20']);
  });

  test('can be charged once more from the same template, without a warning', async () => {
    const stay = newStay('2031-09-10', '2031-09-20');
    const cleaning = newTemplate('Cleaning', 95, full);
    await (await schedule({ stay }, cleaning, newSchedule(once))).bill();
    // The charge comes from the template of the schedule and falls on a charged day. As a one-time
    // sum it may be owed twice, so no message appears.
    await atOnce(stay, 'One more cleaning', '2031-09-10', '2031-09-10', 95, cleaning);
    expect(told).toEqual([]);
  });

  test('with a one-time schedule is billed once, even if the stay moves or the schedule is replaced', async () => {
    const stay = newStay('2031-09-10', '2031-09-20');
    const cleaning = newTemplate('Cleaning', 95, full);
    const former = await schedule({ stay }, cleaning, newSchedule(once));
    await former.bill();
    for (const [arrival, departure] of [
      ['2031-09-02', '2031-09-09'],
      ['2031-09-22', '2031-09-29'],
    ] as const) {
      // The stay moves wholly before and then wholly after the charged days. Since these no longer
      // touch the stay, looking for a charge within its dates would find none and bill the
      // cleaning again.
      await change(stay, arrival, departure);
      await former.bill();
    }
    await former.remove();
    await (await schedule({ stay }, cleaning, newSchedule(once))).bill();
    expect(await billed(stay)).toEqual(['Cleaning 09/10 09/20']);
  });

  test('is billed weekly from the second week on, if a weekly schedule replaces a one-time one', async () => {
    const stay = newStay('2031-09-01', '2031-09-04');
    const cleaning = newTemplate('Cleaning', 95, full);
    const former = await schedule({ stay }, cleaning, newSchedule(once));
    await former.bill();
    await former.remove();
    await change(stay, '2031-09-01', '2031-09-18');
    // The one-time charge for 09/01 to 09/04 stands for the whole first week, so 09/05 to 09/07
    // aren't made up for. The weekly ones begin on 09/08, and the last ends with the stay on
    // 09/18.
    await (await schedule({ stay }, cleaning, newSchedule(eachWeek))).bill();
    expect(await billed(stay)).toEqual(['Cleaning 09/01 09/04', 'Cleaning 09/08 09/14', 'Cleaning 09/15 09/18']);
  });
});

test.each([true, false])(
  'after a charge of a former schedule was deleted, the one in its place charges the days (Start After Previous: %s)',
  async (createfollowingii) => {
    const stay = newStay('2031-09-01', '2031-10-12');
    const rent = newTemplate('Rent', 100, nightly);
    const former = await schedule({ stay }, rent, newSchedule(eachWeek));
    // Four weeks are charged, up to 09/28. The monthly schedule that follows has nothing to do
    // before 09/29, until the first two weeks are deleted.
    await former.bill(4);
    await former.remove();
    itIs('2031-09-25');
    const present = await schedule({ stay }, rent, newSchedule(eachMonth, { createfollowingii }));
    const [first, second] = await itemsOf(stay);
    // The old schedule is gone when these charges are deleted, so their days pass to the present
    // one, and the user is told for each charge. To leave them free, its new charge has to be
    // deleted, too.
    for (const item of [first!, second!]) await post('/invoices/deleteInvoiceItem', item);
    expect(told.slice(-2)).toEqual([
      '"Rent" now charges 09/01/2031 to 09/07/2031. If they are not owed, delete that charge, too.',
      '"Rent" now charges 09/08/2031 to 09/14/2031. If they are not owed, delete that charge, too.',
    ]);
    await present.bill();
    // The two deleted weeks become one charge from 09/01 to 09/14. The weeks that remain split
    // September, so its last two days are billed apart from October.
    const weeks = ['Rent 09/15 09/21', 'Rent 09/22 09/28'];
    expect(await billed(stay)).toEqual(['Rent 09/01 09/14', ...weeks, 'Rent 09/29 09/30', 'Rent 10/01 10/12']);
  },
);

describe('that the next schedule charges the days of a deleted charge,', () => {
  const nowCharges = '"Rent 2032" now charges 09/01/2031 to 09/30/2031. If they are not owed, delete that charge, too.';
  // Sets up a charge whose schedule has been replaced: "Rent" has billed September and is removed,
  // and "Rent 2032" is ready to charge these days as soon as that charge is gone.
  async function replaced() {
    const stay = newStay('2031-09-01', '2031-09-30');
    const former = await schedule({ stay }, newTemplate('Rent', 1000, monthly), newSchedule(eachMonth));
    await former.bill();
    await former.remove();
    const present = await schedule({ stay }, newTemplate('Rent 2032', 1100, monthly), newSchedule(eachMonth));
    return { stay, present, item: (await itemsOf(stay))[0]! };
  }

  test.each<[string, (item: InvoiceItem) => Promise<unknown>]>([
    ['the charge', (item) => post('/invoices/deleteInvoiceItem', item)],
    [
      'its invoice with all charges',
      async ({ charges }) => {
        const invoice = await post('/invoices/addInvoice/', { payeeId: model.contactId, charges });
        // Here the charge disappears together with its invoice. The message must appear on this
        // way as well, once and not per step.
        await post('/invoices/deleteInvoice', { ...invoice, deleteCharges: true });
      },
    ],
  ])('users read who delete %s', async (_what, remove) => {
    const { stay, present, item } = await replaced();
    await remove(item);
    expect(told).toEqual([nowCharges]);
    await present.bill();
    expect(await billed(stay)).toEqual(['Rent 2032 09/01 09/30']);
  });

  test('nobody reads after the stay was cancelled, because nothing is charged', async () => {
    const { stay, item } = await replaced();
    // The status is written straight to the store, without the endpoint and its messages, so told
    // shows what the deletion alone has caused.
    stays(store).update(stay, { statusFlag: StayStatus.cancelled });
    await post('/invoices/deleteInvoiceItem', item);
    expect(told).toEqual([]);
  });

  test('staff read in the journey if a rule has deleted it', async () => {
    const { stay } = await replaced();
    // A system call has no user in front of a browser who could read the message. It is therefore
    // kept in the journey, as an open entry with the status 0.
    removeUnbilled(server, systemCall(store, 1), stay);
    expect(journeyOf(store, ['stay', stay])).toContainEqual(
      expect.objectContaining({ status: 0, message: expect.stringContaining('now charges 09/01/2031 to 09/30/2031') }),
    );
  });
});

test('a new schedule begins where a removed one ended, even if the whole stay is in the future', async () => {
  const following = newSchedule(eachWeek, { createfollowingii: true });
  // Once the stay begins today and once two months ahead. 21 days are three weeks: the former
  // schedule bills two, and the next one, called without a limit, may find just the third.
  for (const arrival of ['2031-09-01', '2031-11-01']) {
    const stay = newStay(arrival, dayPlus(arrival, { days: 21 }));
    const former = await schedule({ stay }, newTemplate('Former', 90, nightly), following);
    await former.bill(2);
    await former.remove();
    await (await schedule({ stay }, newTemplate('Rent', 100, nightly), following)).bill();
    expect((await billed(stay)).map((text) => text.split(' ')[0])).toEqual(['Former', 'Former', 'Rent']);
  }
});

describe('after what was charged by hand', () => {
  test('at the end of a stay, a schedule bills the nights before', async () => {
    const stay = newStay('2031-09-01', '2031-09-16');
    await byHand(stay, 'By hand', '2031-09-09', '2031-09-16', 7);
    const following = newSchedule(eachWeek, { createfollowingii: true });
    // On the arrival day nothing before the charge by hand is past, so the schedule begins at the
    // arrival in spite of createfollowingii. The week from 09/08 is cut to one night, because the
    // charge by hand begins on 09/09.
    await (await schedule({ stay }, newTemplate('Rent', 100, nightly), following)).bill();
    expect(await billed(stay)).toEqual(['Rent 09/01 09/07', 'Rent 09/08 09/08', 'By hand 09/09 09/16']);
  });

  test('a schedule begins after that charge, not in the gap before it, even if the charge is deleted later', async () => {
    const stay = newStay('2031-09-01', '2031-10-01');
    await byHand(stay, 'By hand', '2031-09-08', '2031-09-15', 7);
    // On 09-20 the charge by hand already lies in the past. The schedule follows it from 09/15 on
    // and leaves the first week alone, as the user would expect of "Start After Previous".
    itIs('2031-09-20');
    const following = newSchedule(eachMonth, { createfollowingii: true });
    const { bill } = await schedule({ stay }, newTemplate('Rent', 100, nightly), following);
    await bill();
    expect(await billed(stay)).toEqual(['By hand 09/08 09/15', 'Rent 09/15 09/30']);
    // The deletion opens the seven days of that charge and no more. The week before, 09/01 to
    // 09/07, had been left out from the start and remains so.
    await post('/invoices/deleteInvoiceItem', (await itemsOf(stay))[0]!);
    await bill();
    expect(told).toContain(
      '"Rent" now charges 09/08/2031 to 09/14/2031. If they are not owed, delete that charge, too.',
    );
    expect(await billed(stay)).toEqual(['Rent 09/08 09/14', 'Rent 09/15 09/30']);
  });

  test.each([true, false])(
    'that grows up to where a schedule goes on, and no further (%s)',
    async (createfollowingii) => {
      const stay = newStay('2031-09-01', '2031-09-10');
      await byHand(stay, 'By hand', '2031-09-01', '2031-09-10', 9);
      const lease = { createfollowingii, startdateconfigId: 1, startDate: '2031-10-01' };
      const { bill } = await schedule({ stay }, newTemplate('Rent', 100, nightly), newSchedule(eachMonth, lease));
      // The charge by hand ran to the departure, so it grows with the stay. It stops at 09/30,
      // because the lease begins on 10/01 and would otherwise bill the same nights.
      await change(stay, '2031-09-01', '2031-11-01');
      await bill();
      expect(await billed(stay)).toEqual(['By hand 09/01 09/30', 'Rent 10/01 10/31']);
    },
  );
});

test('a schedule without "Create In Past" doesn\'t bill past weeks after a stay was extended', async () => {
  const stay = newStay('2031-09-01', '2031-09-15');
  const rent = newTemplate('Rent', 100, nightly);
  const former = await schedule({ stay }, rent, newSchedule(eachWeek));
  await former.bill();
  await former.remove();
  itIs('2031-09-24');
  const { bill } = await schedule({ stay }, rent, newSchedule(eachWeek, { createinpast: false }));
  // On 09-24 the week from 09/15 to 09/21 is over and stays free. The one from 09/22 still runs
  // and is billed in full, though the stay was extended later than it began.
  await change(stay, '2031-09-01', '2031-10-06');
  await bill();
  expect(await billed(stay)).toEqual(['Rent 09/01 09/07', 'Rent 09/08 09/14', 'Rent 09/22 09/28', 'Rent 09/29 10/05']);

  expect(await noteOnLast(stay)).toBe(
    'The days from 09/15/2031 to 09/21/2031 are not charged, because "Create In Past" is off. If they are owed, press "Add Charge".',
  );
});

test('a schedule without "Create In Past" names the months before it was added as not charged', async () => {
  const stay = newStay('2031-07-10', '2031-12-01');
  // The stay began on 07/10, and today is 09/01. September is the first period that hasn't ended,
  // so the note has to name everything from the arrival to 08/31.
  await schedule(
    { stay },
    newTemplate('Rent', 1000, monthly),
    newSchedule(eachMonth, { createinpast: false, prorate: true }),
  );
  expect(await noteOnLast(stay)).toBe(
    'It charges from 09/01/2031 on. The days from 07/10/2031 to 08/31/2031 are not charged, because "Create In Past" is off. If they are owed, press "Add Charge".',
  );
});

test('the last night of a lease that ends during the stay is billed, and the next lease continues from there', async () => {
  const rent = newTemplate('Rent', 100, nightly);
  const untilOctober = newSchedule(eachMonth, { enddateconfigId: 1, endDate: '2031-10-31' });
  const fromNovember = newSchedule(eachMonth, { startdateconfigId: 1, startDate: '2031-11-01' });
  const stay = newStay('2031-10-01', '2031-11-30');
  // The later lease is billed first, so the earlier one finds charges behind its own end and must
  // still bill October.
  for (const lease of [fromNovember, untilOctober]) await (await schedule({ stay }, rent, lease)).bill();
  expect(await billed(stay)).toEqual(['Rent 10/01 10/31', 'Rent 11/01 11/30']);
  // October has 31 nights, including that of 10/31, on which the lease ends but not the stay.
  // November has 29, because the guest leaves on the 30th.
  expect((await itemsOf(stay)).map(({ quantity }) => quantity).sort()).toEqual([29, 31]);
});

test('months that a shortened stay loses are removed, and billed again if the stay gets them back', async () => {
  const stay = newStay('2031-09-01', '2031-12-01');
  const { bill } = await schedule({ stay }, newTemplate('Rent', 1000, monthly), newSchedule(eachMonth));
  await bill(3);
  await byHand(stay, 'Desk', '2031-11-01', '2031-11-11', 10, { baseprice: 4 });
  const kept = ['Rent 09/01 09/30', 'Rent 10/01 10/31'];

  // The stay loses November. The charge of the schedule and the desk, ten nights at 4 dollars, lie
  // wholly outside and are removed, each with a message.
  await change(stay, '2031-09-01', '2031-10-31');
  expect(told).toEqual([
    '"Rent" is removed: 11/01/2031 to 11/30/2031 lies outside the stay now. It was $1,000.00 with tax.',
    '"Desk" is removed: 11/01/2031 to 11/11/2031 lies outside the stay now. It was $40.00 with tax.',
  ]);
  expect(await billed(stay)).toEqual(kept);

  await change(stay, '2031-09-01', '2031-12-01');
  // Losing the days is no decision against charging them, as a deletion by staff would be. The
  // schedule makes November again, whereas the desk had no schedule and stays away.
  await bill(1);
  expect(await billed(stay)).toEqual([...kept, 'Rent 11/01 11/30']);
});

test('a one-time charge on a day that the stay has lost is not made again', async () => {
  const stay = newStay('2031-09-01', '2031-09-30');
  const fixed = newSchedule(once, { startdateconfigId: 1, startDate: '2031-09-20' });
  const { bill } = await schedule({ stay }, newTemplate('Parking', 10, nightly), fixed);
  await bill();
  // The fixed day 09-20 now lies after the departure, so the charge goes. The second bill must not
  // move it to a day within the stay.
  await change(stay, '2031-09-01', '2031-09-15');
  await bill();
  expect(await billed(stay)).toEqual([]);
});

test('nights that were credited are charged if the stay gets them back, also after the credited charge was edited', async () => {
  const stay = newStay('2031-09-01', '2031-09-30');
  const { bill } = await schedule({ stay }, newTemplate('Rent', 100, nightly), newSchedule(eachMonth));
  await bill();
  // On an invoice the charge can no longer just be shortened. The change of dates leaves it with a
  // correction for staff to answer.
  await post('/invoices/addInvoice/', { payeeId: model.contactId, charges: (await itemsOf(stay))[0]!.charges });
  await change(stay, '2031-09-01', '2031-09-20');
  const asked = (await itemsOf(stay)).find(({ correction }) => correction)!;
  // The answer names the change that made the charge outdated and accepts the proposed amount as
  // credit.
  const answer = { transactionId: asked.outdatedBy, creditAmount: asked.correction!.amount };
  await post('/invoices/checkForChargeUpdates/', { customerguestinstanceId: stay, ...answer });
  await change(stay, '2031-09-01', '2031-09-30');
  const rent = (await itemsOf(stay)).find(({ invoiceitemname }) => invoiceitemname === 'Rent')!;
  // Sends the item back with a mere comment. The edit must not lose the knowledge that the nights
  // from 09/20 on were credited, or the schedule would take them for paid.
  await post('/invoices/updateInvoiceItem', { ...rent, comment: 'Sea view' });
  await bill();
  expect(await billed(stay)).toContain('Rent 09/20 09/30');
});

test('days that a schedule has left out from the start are billed if the stay loses them and gets them back', async () => {
  const stay = newStay('2031-09-01', '2031-09-29');
  await byHand(stay, 'By hand', '2031-09-15', '2031-09-22', 7);
  itIs('2031-09-23');
  const following = newSchedule(eachWeek, { createfollowingii: true });
  // Added on 09-23, the schedule follows the charge by hand and leaves out 09/01 to 09/14.
  const { bill } = await schedule({ stay }, newTemplate('Rent', 100, nightly), following);
  // The stay now ends on 09-08 and loses the days after it, the charge by hand among them. When it
  // gets them back, the schedule bills them from 09/08 on. The first week was part of the stay
  // throughout and remains left out.
  await change(stay, '2031-09-01', '2031-09-08');
  await change(stay, '2031-09-01', '2031-09-29');
  await bill();
  expect(await billed(stay)).toEqual(['Rent 09/08 09/14', 'Rent 09/15 09/21', 'Rent 09/22 09/28']);
});

test('a charge follows each change of its stay, although an invoice for former days is still to be corrected', async () => {
  const stay = newStay('2031-09-11', '2031-09-21');
  await byHand(stay, 'Invoiced', '2031-09-16', '2031-09-21', 5);
  const { charges } = (await itemsOf(stay))[0]!;
  await post('/invoices/addInvoice/', { payeeId: model.contactId, charges });
  await byHand(stay, 'Open', '2031-09-11', '2031-09-16', 5);
  // The new dates don't touch the old ones. The open charge moves along and fills the whole stay,
  // while the invoiced one keeps its days until staff correct it.
  await change(stay, '2031-09-01', '2031-09-11');
  expect(await billed(stay)).toEqual(['Open 09/01 09/11', 'Invoiced 09/16 09/21']);
  // A second change comes before that correction is made. The open charge has to follow this one,
  // too, and not wait for the invoice.
  await change(stay, '2031-09-01', '2031-09-06');
  expect(await billed(stay)).toEqual(['Open 09/01 09/06', 'Invoiced 09/16 09/21']);
});

test.each(['admin@demo.test', 'new@demo.test'])(
  'after "Cancelled" by mistake, a month that staff had deleted is charged, and %s or a colleague reads so',
  async (name) => {
    const stay = newStay('2031-09-01', '2031-10-31');
    const { bill } = await schedule({ stay }, newTemplate('Rent', 1000, monthly), newSchedule(eachMonth));
    await bill();
    // September is deleted while the stay is booked. Unlike a deletion after the new booking, this
    // one doesn't survive the cancellation, so the month is charged again and somebody has to be
    // told.
    await post(
      '/invoices/deleteInvoiceItem',
      (await itemsOf(stay)).find(({ startdate }) => startdate! < '2031-10')!,
    );
    told.length = 0;
    for (const statusFlagId of [StayStatus.cancelled, StayStatus.checkedIn])
      await as(name).call('/guest/updateGuestStatusFlag', { customerGuestInstanceId: stay, statusFlagId });
    const text = 'now charges 09/01/2031 to 09/30/2031. If they are not owed, delete that charge, too.';
    const inJourney = journeyOf(store, ['stay', stay]).map(({ message }) => message!);
    // Tells for both places whether the message is there. It goes either to the browser of the
    // user or to the journey for a colleague, and not to both.
    const read = [told, inJourney].map((texts) => texts.some((told) => told.includes(text)));
    expect(read).toEqual(name === 'admin@demo.test' ? [true, false] : [false, true]);
    await bill();
    expect(await billed(stay)).toEqual(['Rent 09/01 09/30', 'Rent 10/01 10/31']);
  },
);

test("a schedule with fixed dates doesn't follow the stay, and the user reads how to end it", async () => {
  const stay = newStay('2031-09-01', '2031-11-30');
  const dates = { startdateconfigId: 1, startDate: '2031-09-01', enddateconfigId: 1, endDate: '2031-11-30' };
  const lease = newSchedule(eachMonth, { invoiceitemschedulename: 'Lease', ...dates });
  const { bill, remove } = await schedule({ stay }, newTemplate('Rent', 1000, monthly), lease);
  await bill();
  // Start and end are fixed at 09/01 and 11/30, so the charges stay as they are. The user reads
  // about both ends: the days before the new arrival, and those from 10/16 on.
  await change(stay, '2031-09-10', '2031-10-15');
  const wayOut = 'If nothing is owed for that time, remove the schedule, then shorten or delete its charges.';
  expect(told).toEqual([
    `The schedule "Lease" bills "Rent" from 09/01/2031 on, before the stay begins. ${wayOut}`,
    `The schedule "Lease" bills "Rent" from 10/16/2031 on, after the stay has ended. ${wayOut}`,
  ]);
  expect(await billed(stay)).toEqual(['Rent 09/01 09/30', 'Rent 10/01 10/31', 'Rent 11/01 11/30']);
  // Without the schedule nothing is billed outside the stay any more, so a further change of dates
  // brings no message.
  await remove();
  told.length = 0;
  await change(stay, '2031-09-10', '2031-10-16');
  expect(told).toEqual([]);
});

test("the last charge for a second car, whose schedule was removed, isn't extended with the stay", async () => {
  const stay = newStay('2031-09-01', '2031-09-14');
  const parking = newTemplate('Parking', 20, nightly);
  const [first, second] = [
    await schedule({ stay }, parking, newSchedule(eachWeek)),
    await schedule({ stay }, parking, newSchedule(eachWeek)),
  ];
  for (const { bill } of [first, second]) await bill();
  await second.remove();
  // The night of 09/14 was the departure day and becomes a paid night. The first schedule bills it
  // alone, then the week from 09/15. If the second car's last charge also grew with the stay, a
  // car that is gone would be billed.
  await change(stay, '2031-09-01', '2031-09-21');
  await first.bill();
  expect(await billed(stay)).toEqual([
    'Parking 09/01 09/07',
    'Parking 09/01 09/07',
    'Parking 09/08 09/14',
    'Parking 09/08 09/14',
    'Parking 09/14 09/14',
    'Parking 09/15 09/21',
  ]);
});

describe('with the rates of its room, a stay pays', () => {
  // The template takes its price from the rates. Like other code in a describe body, this runs
  // before the first test, so the tests share the template.
  const rent = newRateTemplate('Rent', rentType, { taxable: true, taxratetypeIds: [1, 2, 3] });
  function roomFor(price: number): number {
    const { id: roomId } = rooms(store).insert({
      ...rooms(store).get(model.roomId!)!,
      id: undefined,
      LocationNumber: `For ${price}`,
    });
    // No stay and no company is named, so the rate belongs to the room itself. roomFor puts it on
    // a copy of the model's room, which leaves the prices of other tests alone.
    const rate = { customerId: 1, stayId: null, companyId: null, ratetypeId: rentType, pricetypeId: nightly };
    rates(store).insert({ ...rate, roomId, price, startdate: '2031-01-01', enddate: '2032-12-31' });
    return roomId;
  }

  test('two prices in a month in which the guest moves, each with its own taxes', async () => {
    const [former, present] = [roomFor(100), roomFor(150)];
    const stay = newStay('2031-09-01', '2031-10-20');
    stays(store).update(stay, { roomId: former });
    await (await schedule({ stay }, rent, newSchedule(eachMonth))).bill();
    itIs('2031-09-20');
    // The guest moves on 09-20 after both months were billed. The September charge is split at
    // that day, and October is priced anew for the second room.
    await change(stay, '2031-09-01', '2031-10-20', present);
    expect(await billed(stay)).toEqual(['Rent 09/01 09/19', 'Rent 09/20 09/30', 'Rent 10/01 10/20']);
    // The taxes are 4% and 1.50 for each night, and 5.875% for the first 30 nights.
    const sums = (await itemsOf(stay)).map(({ price, tax }) => [price, tax]);
    // 11 nights at 150 make 1650, with 66 + 16.50 + 96.94 in taxes. 19 nights at 100 make 1900,
    // with 76 + 28.50 + 111.63. October's 19 nights at 150 make 2850 and come after the first 30
    // nights, 19 and 11, so just 114 + 28.50 are due.
    expect(sums.sort(([a], [b]) => a! - b!)).toEqual([
      [1650, 179.44],
      [1900, 216.13],
      [2850, 142.5],
    ]);
  });

  test('its nights after a move by the next schedule, if staff delete their charge', async () => {
    const stay = newStay('2031-09-01', '2031-09-20', { roomId: roomFor(110) });
    const former = await schedule({ stay }, rent, newSchedule(eachMonth));
    await former.bill();
    itIs('2031-09-10');
    await change(stay, '2031-09-01', '2031-09-20', roomFor(160));
    expect(await billed(stay)).toEqual(['Rent 09/01 09/09', 'Rent 09/10 09/20']);
    itIs('2031-09-12');
    await former.remove();
    const present = await schedule({ stay }, newTemplate('Rent 2032', 170, nightly), newSchedule(eachMonth));
    const sinceMove = (await itemsOf(stay)).find(({ startdate }) => startdate!.startsWith('2031-09-10'));
    // The second part of a charge that was split by the move. Its days pass to the new schedule,
    // while the nights in the first room stay charged at the old price.
    await post('/invoices/deleteInvoiceItem', sinceMove!);
    await present.bill();
    expect(await billed(stay)).toEqual(['Rent 09/01 09/09', 'Rent 2032 09/10 09/20']);
  });

  test("the room's price after the end of its agreed rates, and the user who extends it reads so", async () => {
    const stay = newStay('2031-09-01', '2031-09-15');
    stays(store).update(stay, { roomId: roomFor(120) });
    const [former, payor] = contacts(store).by('customerId', 1);
    const until = { startdate: '2031-09-01', enddate: '2031-09-15' };
    const agreed = { ratetypeId: rentType, pricetypeId: nightly, price: 80, payorId: payor!.id, ...until };
    // An older rate for the same days names a company and another contact. The message must name
    // the payer of the rate that applies, not of this one.
    const older = { ...agreed, companyId: 1, payorId: former!.id };
    await post('/invoices/saveRates', { customerguestinstanceId: stay, rates: [older, agreed] });
    await schedule({ stay }, rent, newSchedule(eachMonth));
    // The present room is passed on, because the default of change would move the guest. The
    // agreed 80 dollars end on 09-15, so the extension costs the room's own 120 from 09/16 on.
    await change(stay, '2031-09-01', '2031-09-25', stays(store).get(stay)!.roomId);
    expect(told).toEqual([
      `"Rent" costs $120.00 Nightly from 09/16/2031 on: the rates under "Set Financials" end before. Until then, ${personName(payor!)} pays.`,
    ]);
  });
});

test('after a charge by hand from the template of a schedule, the user reads which days that leaves out, and how to bill both', async () => {
  const stay = newStay('2031-09-01', '2031-12-01');
  const following = newSchedule(eachMonth, { createfollowingii: true, invoiceitemschedulename: 'Monthly' });
  const rent = newTemplate('Rent', 1000, monthly);
  const { bill } = await schedule({ stay }, rent, following);
  await bill(1);
  await byHand(stay, 'Old desk', '2031-09-01', '2031-09-11', 10, { baseprice: 4 });
  // September is charged already, and a desk for 4 dollars a night isn't rent, so there is nothing
  // to tell.
  expect(told).toEqual([]);
  await byHand(stay, 'Second desk', '2031-10-01', '2031-10-11', 10, { baseprice: 4 });
  const furniture = { baseprice: 4, invoiceitemtemplateId: newTemplate('Furniture', 4, nightly) };
  await byHand(stay, 'Furniture', '2031-10-11', '2031-10-21', 10, furniture);
  // Ten nights at 40 dollars are 1200 over 30 nights and come from the rent's own template. The
  // desk and the furniture at 4 dollars make 120 and don't touch the rent.
  await byHand(stay, 'Late rent', '2031-10-21', '2031-10-31', 10, { baseprice: 40, invoiceitemtemplateId: rent });
  expect(told).toEqual([
    'The schedule of "Rent" doesn\'t charge 10/21/2031 to 10/30/2031, because "Late rent" does. If both are owed, give your charge the price type "Full".',
  ]);
  const lateRent = (await itemsOf(stay)).find(({ invoiceitemname }) => invoiceitemname === 'Late rent');
  // As "Full" the charge no longer stands for nights. The schedule then bills October in one
  // piece, as if nothing had been entered.
  await post('/invoices/updateInvoiceItem', { ...lateRent, pricetypeId: full });
  await bill(2);
  // The other charges by hand free no day of the rent.
  expect(await billed(stay)).toContain('Rent 10/01 10/31');
});

test("who enters a month's rent again by hand reads that a schedule has charged it, or will do so", async () => {
  const stay = newStay('2031-09-01', '2031-12-01');
  const byMonth = newSchedule(eachMonth, { invoiceitemschedulename: 'Monthly' });
  const { bill } = await schedule({ stay }, newTemplate('Rent', 1000, monthly), byMonth);
  await bill(1);
  await byHand(stay, 'September', '2031-09-01', '2031-10-01', 30, { baseprice: 33 });
  // Has the type "Full", so unlike nights by hand it doesn't take October from the schedule. The
  // message says how to change that. For September, already billed, it says which charge is there
  // twice.
  await atOnce(stay, 'October', '2031-10-01', '2031-10-31');
  // 300 dollars over 30 nights are too little beside a rent of 1000 to be meant as the same thing,
  // so no third message follows.
  await byHand(stay, 'Extra bed', '2031-09-01', '2031-10-01', 30, { baseprice: 10 });
  expect(told).toEqual([
    'These days are charged already: Rent, 09/01/2031 to 09/30/2031. If they are owed only once, delete or shorten one of the two charges.',
    '"October" doesn\'t stop the schedule of "Rent" from charging 10/01/2031 to 10/31/2031. If these days are owed only once, give "October" the price type "Monthly".',
  ]);
});

test("who enters a month's rent twice by hand reads so, but not who enters something else", async () => {
  const stay = newStay('2031-09-01', '2031-12-01');
  const twice = ' If they are owed only once, delete or shorten one of the two charges.';
  await byHand(stay, 'September', '2031-09-01', '2031-10-01', 30, { baseprice: 33 });
  // October begins on the day that ends September. As the end date is the day after the last
  // night, the two don't overlap.
  await byHand(stay, 'October', '2031-10-01', '2031-11-01', 31, { baseprice: 33 });
  await byHand(stay, 'Extra bed', '2031-09-01', '2031-10-01', 30, { baseprice: 10 });
  // Without a stay or contact, the charge must not be compared with those of all guests.
  await byHand(undefined, 'Party room', '2031-09-01', '2031-10-01', 30, { baseprice: 33 });
  expect(told).toEqual([]);
  // No schedule is involved: the charges by hand are compared with each other. 30 dollars a night
  // are close to September's 33 and share its days from 09-15 on, while the extra bed for 10 isn't
  // mentioned.
  await byHand(stay, 'Rent', '2031-09-15', '2031-10-01', 16, { baseprice: 30 });
  expect(told).toEqual([`These days are charged already: September, 09/01/2031 to 10/01/2031.${twice}`]);
});

test('who enters one night or all nights as "Full" reads how the schedule leaves them out, also if they cost less', async () => {
  const stay = newStay('2031-09-01', '2031-09-10');
  const { bill } = await schedule({ stay }, newTemplate('Room', 100, nightly), newSchedule(eachMonth));
  // 90 dollars for one night are less than the schedule's 100, and still close enough to mean that
  // night.
  await atOnce(stay, 'First night', '2031-09-01', '2031-09-02', 90);
  // Nine nights at 100 dollars make 900, which is how a sum with a single date is recognised as
  // the whole stay. The advice therefore asks for the dates, too, and not just for a price type.
  await atOnce(stay, 'All nights', '2031-09-01', '2031-09-01', 900);
  const once = 'If these days are owed only once, give';
  expect(told.splice(0)).toEqual([
    expect.stringContaining(`${once} "First night" the price type "Nightly".`),
    expect.stringContaining(`${once} "All nights" the price type "Daily" and these dates.`),
  ]);
  await bill();
  // After the schedule has billed, the same entry is a double charge, and the message changes
  // accordingly.
  await atOnce(stay, 'All nights again', '2031-09-01', '2031-09-01', 900);
  expect(told).toEqual([expect.stringContaining('These days are charged already: Room, 09/01/2031 to 09/10/2031.')]);
});

test('who enters a month as one sum with a single date reads that the schedule charges it, too, but not who charges a lost key', async () => {
  const stay = newStay('2031-09-01', '2031-12-01');
  const { bill } = await schedule({ stay }, newTemplate('Rent', 1000, monthly), newSchedule(eachMonth));
  await atOnce(stay, 'Lost key', '2031-09-01', '2031-09-01', 95);
  expect(told).toEqual([]);
  // The single date says nothing of a month, but the amount equals the monthly price. 95 dollars
  // for a key are far from it and pass without a message.
  await atOnce(stay, 'First month', '2031-09-01', '2031-09-01', 1000);
  expect(told.splice(0)).toEqual([
    '"First month" doesn\'t stop the schedule of "Rent" from charging 09/01/2031 to 09/30/2031. If these days are owed only once, give "First month" the price type "Monthly".',
  ]);
  await bill(1);
  await atOnce(stay, 'Lost key', '2031-09-10', '2031-09-10', 95);
  // The date lies in the middle of the billed month. It is enough that it falls within the period
  // and that the sum fits.
  await atOnce(stay, 'September', '2031-09-10', '2031-09-10', 1000);
  expect(told).toEqual([expect.stringContaining('These days are charged already: Rent, 09/01/2031 to 09/30/2031.')]);
});

test('who adds a schedule reads that it also charges a month that was entered before as one sum', async () => {
  const stay = newStay('2031-09-01', '2031-12-01');
  await atOnce(stay, 'First month', '2031-09-01', '2031-09-01', 1000);
  await atOnce(stay, 'Lost key', '2031-09-01', '2031-09-01', 95);
  await atOnce(stay, 'August, before the stay', '2031-08-01', '2031-08-31');
  // The check also runs when a schedule is added. Neither 1000 nor 95 dollars is taken for a month
  // of furniture at 40.
  await schedule({ stay }, newTemplate('Furniture', 40, monthly), newSchedule(eachMonth));
  expect(told).toEqual([]);
  // Now the earlier sum fits the price. The one for August has the same amount, but lies before
  // the stay and isn't mentioned.
  await schedule({ stay }, newTemplate('Rent', 1000, monthly), newSchedule(eachMonth));
  expect(told).toEqual([
    '"First month" doesn\'t stop the schedule of "Rent" from charging 09/01/2031 to 09/30/2031. If these days are owed only once, give "First month" the price type "Monthly".',
  ]);
});

test('who enters a whole first month as one sum reads so, although the schedule charges only the rest of the calendar month', async () => {
  const stay = newStay('2031-09-24', '2031-12-01');
  await schedule({ stay }, newTemplate('Rent', 1000, monthly), newSchedule(eachMonth, { prorate: true }));
  await atOnce(stay, 'Lost key', '2031-09-24', '2031-09-24', 95);
  expect(told).toEqual([]);
  // The schedule will charge seven days, 09/24 to 09/30, so its next amount is far below 1000. The
  // sum has to be compared with the price of a whole month, or the double charge would go
  // unnoticed.
  await atOnce(stay, 'First month', '2031-09-24', '2031-09-24', 1000);
  expect(told).toEqual([
    expect.stringContaining(
      '"First month" doesn\'t stop the schedule of "Rent" from charging 09/24/2031 to 09/30/2031.',
    ),
  ]);
});

test('who enters a deleted charge again as "Full" reads that its schedule may charge the days after all', async () => {
  const stay = newStay('2031-09-01', '2031-12-01');
  const { bill } = await schedule({ stay }, newTemplate('Rent', 1000, monthly), newSchedule(eachMonth));
  await bill(1);
  await post('/invoices/deleteInvoiceItem', (await itemsOf(stay))[0]!);
  told.length = 0;
  // By the deletion September was left free. The new entry as "Full" doesn't take these days, so
  // the user is warned that the schedule may still charge them. August lies before the stay and
  // brings no message.
  await atOnce(stay, 'September', '2031-09-01', '2031-09-30');
  await atOnce(stay, 'August, before the stay', '2031-08-01', '2031-08-31');
  expect(told).toEqual([
    '"September" doesn\'t stop the schedule of "Rent" from charging 09/01/2031 to 09/30/2031. If these days are owed only once, give "September" the price type "Monthly".',
  ]);
});

test('who reactivates an invoice reads which of its days staff have charged anew meanwhile', async () => {
  const stay = newStay('2031-09-01', '2031-12-01');
  const { bill } = await schedule({ stay }, newTemplate('Rent', 1000, monthly), newSchedule(eachMonth));
  await bill(2);
  const { charges } = (await itemsOf(stay)).find(({ startdate }) => startdate!.startsWith('2031-09'))!;
  const { invoiceId } = await post<Invoice>('/invoices/addInvoice/', { payeeId: model.contactId, charges });
  // Marks the invoice as sent, voids it and returns its charges to the unbilled ones. What staff
  // do in between is passed as a function. told is emptied right before the last step, so it holds
  // the messages of that step alone.
  const reopen = async (meanwhile?: () => Promise<void>) => {
    invoices(store).update(invoiceId, { sentOn: '2031-09-01T16:00:00Z' });
    await post('/invoices/voidInvoice', { invoiceId });
    await meanwhile?.();
    told.length = 0;
    await post('/invoices/voidToUnbilled', { invoiceId });
  };
  await reopen();
  expect(told).toEqual([]);
  await reopen(async () => {
    // 900 dollars for the nights of September stand for the same rent of 1000. The extra bed for
    // 300 doesn't and isn't mentioned.
    await byHand(stay, 'Cheaper', '2031-09-01', '2031-10-01', 30, { baseprice: 30 });
    await byHand(stay, 'Extra bed', '2031-09-01', '2031-10-01', 30, { baseprice: 10 });
  });
  expect(told).toEqual([
    'This invoice charges the same days as "Cheaper, 09/01/2031 to 10/01/2031". If they are owed only once, delete or shorten one of the two charges.',
  ]);
});

test('a user who adds a schedule for days that another one has charged reads how to replace that one', async () => {
  const stay = newStay('2031-09-01', '2031-12-01');
  const former = await schedule({ stay }, newTemplate('Old rent', 900, monthly), newSchedule(eachMonth));
  await former.bill(2);
  // Added while the old rent still runs, with two months of it billed. The first charge then waits
  // until the next day, 09-02, which gives the user time to remove the old schedule.
  const { bill } = await schedule({ stay }, newTemplate('Rent', 1000, monthly), newSchedule(eachMonth));
  const shown = async () => {
    const { nextinvoicedate, nextinvoiceitemcreatedate, warntext } = await lastListed(stay);
    return [nextinvoicedate!.slice(0, 10), nextinvoiceitemcreatedate!.slice(0, 10), warntext];
  };
  expect(await shown()).toEqual([
    '2031-09-01',
    '2031-09-02',
    '"Old rent" still runs, so the first charge is made on 09/02/2031. If this schedule replaces it, remove "Old rent" before that day.',
  ]);
  await former.remove();
  // With the old rent gone, its charges count as those of a predecessor. The start moves from
  // September to November, and there is no more need to wait a day.
  expect(await shown()).toEqual([
    '2031-11-01',
    '2031-11-01',
    'In place of "Old rent". It charges from 11/01/2031 on: the days before are charged already.',
  ]);
  // Today is September 1, so the September charge has begun and isn't listed. October lies ahead
  // and is the one that staff may want to delete.
  expect(told).toEqual([
    'The schedule is removed. These charges begin after today and stay. Delete the ones that are not owed.',
    'Old rent, 10/01/2031 to 10/31/2031: $900.00',
  ]);
  await bill();
  const months = ['Old rent 09/01 09/30', 'Old rent 10/01 10/31', 'Rent 11/01 11/30', 'Rent 12/01 12/01'];
  expect(await billed(stay)).toEqual(months);
});

test('a schedule that was added and removed forty times on one day is listed without a delay', async () => {
  const stay = newStay('2031-09-01', '2031-09-30');
  const template = newTemplate('Rent', 1000, monthly);
  const scheduleId = newSchedule(eachMonth);
  // Leaves forty removed links with the same template and schedule, each a possible predecessor of
  // the next. If the search followed all their combinations, its time would explode; the test has
  // no clock of its own and would fail by the time limit of the test runner.
  for (let time = 1; time <= 40; time++) await (await schedule({ stay }, template, scheduleId)).remove();
  const last = await schedule({ stay }, template, scheduleId);
  await last.bill();
  expect(await billed(stay)).toEqual(['Rent 09/01 09/30']);
});
