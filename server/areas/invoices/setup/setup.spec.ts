/*
 * Exercises the billing setup through requests to one test server: templates and schedules that
 * create charges, tax rates, financial lists, post dates in the ledger and invoice schedules.
 * Requests are sent as a manager, as the admin of another customer or as a user limited to a
 * company, and the replies are checked for status, error and data. The tests share one store and
 * don't restore it, so many of them create their own stays, templates and schedules. Some states
 * are prepared by changing the store directly.
 */
import { afterAll, describe, expect, test } from 'vitest';

import type { InvoiceSchedule } from '../../../../src/app/invoice-schedules/invoice-schedule.model.ts';
import type { FinancialList, FinancialListItem } from '../../../../src/app/invoices/billing-setup.model.ts';
import type { InvoiceItem, TaxRate } from '../../../../src/app/invoices/invoice-item.model.ts';
import type { PostDateRecord } from '../../../../src/app/invoices/ledger/post-date.model.ts';
import type { ScheduledTemplate } from '../../../../src/app/invoices/schedule.model.ts';
import { customers, users } from '../../../platform/accounts.ts';
import { startTestServer } from '../../../test-client.ts';
import { fixtures } from '../../../test-fixtures.ts';
import { labels } from '../../labels/labels.service.ts';
import { contactOf, stays } from '../../records/records.service.ts';
import { roomTypes } from '../../rooms/rooms.service.ts';
import { scheduleLinks } from '../schedules/schedules.service.ts';
import { addLink } from '../stay-schedules/linking.service.ts';
import { taxRates } from './setup.service.ts';

/**
 * The server must run before the tests are defined, because `textLabel` and `userId` are read from
 * the store at that time, not when a test runs.
 */
const { server, as, close } = await startTestServer();
afterAll(close);
const { store } = server;
const [manager, other, limited] = [as('manager@demo.test'), as('admin@other.test'), as('travel@northwind.test')];
// With these rights, the refusals expected for this user below result from the limit to a company,
// not from a lack of access to invoices.
users(store).update(limited.user.id, { security: { invoices: 1, manage: 1 } });

type Ids = Record<'invoiceitemtemplateId' | 'invoiceitemscheduleId' | 'taxrateId' | 'financiallisttypeId', number>;
/**
 * A refused request comes back with `status` and `error` instead of throwing. If a preparing step
 * is refused, this shows only in a later expectation.
 */
const invoices = <T = Ids>(operation: string, body: object = {}, who = manager) =>
  who.call<T>(`/invoices/${operation}`, body);
const financial = <T = Ids>(operation: string, body: object = {}, who = manager) =>
  who.call<T>(`/financial/${operation}`, body);

const { model, newStay } = fixtures({ server, as });
/**
 * The stay has 15 nights. Its weeks start on 10, 17 and 24 March, and the departure on the 25th
 * cuts the last one short.
 */
const stayDays = ['2031-03-10', '2031-03-25'] as const;

/**
 * A complete template that can be saved as it is. Tests spread it and replace single fields, so a
 * change here alters what they expect, such as the price of 100.
 */
const template = {
  invoiceitemtemplatename: 'Locker',
  invoiceitemname: 'Locker',
  ratetypeId: 3,
  priceFrom: 'fixed',
  price: 100,
  pricetypeId: 4,
  payeetypeId: 1,
};
/**
 * With these two date settings, the schedule takes its start and end from the stay. With setting
 * 1, the date must be sent along as `startDate` or `endDate`.
 */
const schedule = {
  invoiceitemschedulename: 'Weekly',
  invoiceitemschedulefrequencyId: 2,
  paymenttermId: 1,
  offsetdays: 0,
  startdateconfigId: 2,
  enddateconfigId: 2,
};

/** A charge that is entered by hand. */
const lockerWeek = {
  invoiceitemname: 'Locker',
  ratetypeId: 3,
  pricetypeId: 2,
  baseprice: 10,
  quantity: 7,
  price: 70,
  startdate: '2031-03-10',
  enddate: '2031-03-16',
  charges: [{ chargename: 'Locker', price: 70, payeeId: model.contactId }],
};

// The tests share one path: save a template and a schedule, link both to a stay, then read the
// preview of the next charge or create it.
describe('templates and schedules', () => {
  test('create the previewed charge for a stay, with the tax rate of its room type', async () => {
    roomTypes(store).update(model.roomTypeId!, { standardRoomTypeId: 5 });
    // Existing rates of this type are expired first, so that the tax expected below can come only
    // from the two rates saved next.
    for (const { id } of taxRates(store).by('taxratetypeId', 4)) taxRates(store).update(id, { expired: true });
    // The room type of the model counts as standard type 5, so only this rate applies: 100 × 0.06
    // = 6. The rate for type 2 would give 50.
    await invoices('saveTaxRate', { taxratetypeId: 4, taxratepercentage: 0.06, roomTypes: [5] });
    await invoices('saveTaxRate', { taxratetypeId: 4, taxratepercentage: 0.5, roomTypes: [2] });
    const { invoiceitemtemplateId } = (
      await invoices('saveInvoiceItemTemplate', { ...template, taxable: true, taxratetypeIds: [4] })
    ).data;
    // This date is two days after the arrival, so the preview must show 12 March and not the
    // stay's 10 March. It is sent as midnight and comes back as noon UTC.
    const fixed = { startdateconfigId: 1, startDate: '2031-03-12T00:00:00.000Z' };
    const { invoiceitemscheduleId } = (await invoices('saveInvoiceItemSchedule', { ...schedule, ...fixed })).data;
    const customerguestinstanceId = newStay(...stayDays);
    await invoices('linkTemplateSchedule', { customerguestinstanceId, invoiceitemtemplateId, invoiceitemscheduleId });

    const [link] = (
      await manager.call<ScheduledTemplate[]>(
        `/invoices/getScheduledTemplates?customerguestinstanceId=${customerguestinstanceId}`,
      )
    ).data;
    const preview = link!.validation!['next']!;
    expect(preview).toMatchObject({ estimatedPrice: 100, nextinvoicedate: '2031-03-12T12:00:00.000Z' });
    // The link is sent back as it was listed. The charge must then have the very dates that the
    // preview announced.
    await invoices('invoiceItemFromScheduledTemplate', link);
    expect((await invoices<InvoiceItem[]>('getGuestInvoiceItems', { customerguestinstanceId })).data).toMatchObject([
      { startdate: preview.nextinvoicedate, enddate: preview.nextinvoiceenddate, charges: [{ price: 100, tax: 6 }] },
    ]);
  });

  test('use the dates of the assigned stay, not those of the paying one', async () => {
    const customerguestinstanceId = newStay(...stayDays);
    // The dates of the two stays don't overlap, so a start or end taken from the paying stay can't
    // pass by chance.
    const assignedguestinstanceId = newStay('2031-04-02', '2031-04-20');
    const { invoiceitemtemplateId } = (await invoices('saveInvoiceItemTemplate', template)).data;
    const { invoiceitemscheduleId } = (await invoices('saveInvoiceItemSchedule', schedule)).data;
    const link = { customerguestinstanceId, assignedguestinstanceId, invoiceitemtemplateId, invoiceitemscheduleId };
    await invoices('linkTemplateSchedule', link);
    const listed = `/invoices/getScheduledTemplates?customerguestinstanceId=${customerguestinstanceId}`;
    const [{ validation }] = (await manager.call<[ScheduledTemplate]>(listed)).data;
    expect(validation!['next']).toMatchObject({
      invoicestartdate: '2031-04-02T12:00:00.000Z',
      invoiceenddate: '2031-04-20T12:00:00.000Z',
    });
  });

  test("create charges for company users too, if another company's guest pays for or uses their stays", async () => {
    const own = stays(store).find((stay) => contactOf(store, stay).companyId === 1)!;
    const other = stays(store).find((stay) => contactOf(store, stay).companyId === 2)!;
    // The copy gets an id of its own, so links and charges of the original stay don't count for
    // it.
    const { id: customerguestinstanceId } = stays(store).insert({ ...own, id: undefined });
    const fixed = { ...template, payeetypeId: 3, fixedpayeeId: other.contactId };
    const { invoiceitemtemplateId } = (await invoices('saveInvoiceItemTemplate', fixed)).data;
    const { invoiceitemscheduleId } = (await invoices('saveInvoiceItemSchedule', schedule)).data;
    const link = { customerguestinstanceId, invoiceitemtemplateId, invoiceitemscheduleId };
    const assigned = { assignedguestinstanceId: other.id };
    // Both refusals must come before the manager links the stays. The same `made` request is sent
    // again afterwards and then succeeds, so it is the link that lets the limited user bill the
    // other company's guest.
    expect((await invoices('linkTemplateSchedule', { ...link, ...assigned }, limited)).status).toBe(400);
    const made = { ...link, guestmasterId: own.contactId, ...assigned };
    expect((await invoices('invoiceItemFromTemplate', made, limited)).status).toBe(404);

    const { data } = await invoices('linkTemplateSchedule', { ...link, ...assigned });
    expect((await invoices('invoiceItemFromTemplate', made, limited)).data).toMatchObject({ payeeId: other.contactId });
    expect((await invoices('invoiceItemFromScheduledTemplate', data, limited)).error).toBeUndefined();
    const [item] = (await invoices<InvoiceItem[]>('getGuestInvoiceItems', link, limited)).data;
    expect(item).toMatchObject({ payeeId: other.contactId, ...assigned });
  });

  // Each row has a description, changes to the charge by hand, the expected start of the next
  // charge and sometimes the day of the link. The charge covers 10 to 16 March unless changed. If
  // it counts for the own stay, the schedule goes on at 17 March; if it is for another stay, at 10
  // March. A charge for 17 to 23 March leaves the first week open, so that week is next. In the
  // last row the link dates from 20 March, so earlier weeks aren't made up for, and the billed
  // week leads to 24 March.
  test.each<[string, object, string, string?]>([
    ['the own stay, entered there', {}, '2031-03-17'],
    ['the own stay, entered without a record', { customerguestinstanceId: null, assigned: 'own' }, '2031-03-17'],
    ['another stay, paid by this guest', { assigned: 'other' }, '2031-03-10'],
    ['the end of the own stay', { startdate: '2031-03-17', enddate: '2031-03-23' }, '2031-03-10'],
    ['the week of its link', { startdate: '2031-03-17', enddate: '2031-03-23' }, '2031-03-24', '2031-03-20'],
  ])(
    'after a charge by hand for %s, a schedule goes on where its own stay is unbilled',
    async (_for, item, next, linkedOn) => {
      // Both stays have the same dates, so only the assignment can tell their charges apart.
      const [own, other] = [newStay(...stayDays), newStay(...stayDays)];
      const customerguestinstanceId = own;
      const { invoiceitemtemplateId } = (await invoices('saveInvoiceItemTemplate', template)).data;
      const following = { ...schedule, createfollowingii: true, createinpast: true };
      const { invoiceitemscheduleId } = (await invoices('saveInvoiceItemSchedule', following)).data;
      await invoices('linkTemplateSchedule', { customerguestinstanceId, invoiceitemtemplateId, invoiceitemscheduleId });

      const { assigned, ...record } = item as { assigned?: 'own' | 'other' };
      // This stays undefined if the row names no assigned stay.
      const assignedguestinstanceId = assigned && { own, other }[assigned];
      // It comes from the template of the schedule, or else it would be for something else.
      const ids = { customerguestinstanceId, assignedguestinstanceId, invoiceitemtemplateId };
      // The fields of the row come last, so that a null stay id or other dates replace the values
      // from `ids` and `lockerWeek`.
      const byHand = { ...lockerWeek, ...ids, ...record };
      expect((await invoices('addInvoiceItem', byHand)).error).toBeUndefined();
      // The request sets the day of the link itself. For another day, the stored link is replaced
      // by a copy with that day.
      if (linkedOn) {
        const [linked] = scheduleLinks(store).by('stayId', own);
        scheduleLinks(store).remove(linked!.id);
        addLink(store, { ...linked!, linkedOn });
      }
      const [link] = (
        await manager.call<ScheduledTemplate[]>(`/invoices/getScheduledTemplates?customerguestinstanceId=${own}`)
      ).data;
      expect(link!.validation!['next']!.nextinvoicedate).toBe(`${next}T12:00:00.000Z`);
    },
  );

  test('charge a flat fee once a week, even if the stay first ended within a week and was extended later', async () => {
    const customerguestinstanceId = newStay(...stayDays);
    const { invoiceitemtemplateId } = (await invoices('saveInvoiceItemTemplate', template)).data;
    const { invoiceitemscheduleId } = (await invoices('saveInvoiceItemSchedule', schedule)).data;
    const ids = { customerguestinstanceId, invoiceitemtemplateId, invoiceitemscheduleId };
    const { data: link } = await invoices('linkTemplateSchedule', ids);
    // These are the charges from 10, 17 and 24 March. The third one starts a day before the
    // departure, but its flat fee stands for the full week.
    for (let week = 1; week <= 3; week++) await invoices('invoiceItemFromScheduledTemplate', link);
    // After the extension, the next charge must start on 31 March, not on 26 March. The week after
    // that would start on 7 April, after the new departure, so a further request is refused.
    stays(store).update(customerguestinstanceId, { departure: '2031-04-02' });
    await invoices('invoiceItemFromScheduledTemplate', link);
    expect((await invoices('invoiceItemFromScheduledTemplate', link)).error).toContain('no further charge');
    const made = (await invoices<InvoiceItem[]>('getGuestInvoiceItems', { customerguestinstanceId })).data;
    expect(made.map(({ startdate }) => startdate!.slice(5, 10))).toEqual(['03-10', '03-17', '03-24', '03-31']);
  });

  test('do not bill days again that the user has removed from a charge, nor those of a deleted charge', async () => {
    const customerguestinstanceId = newStay(...stayDays);
    const nightly = { ...template, pricetypeId: 1 };
    const { invoiceitemtemplateId } = (await invoices('saveInvoiceItemTemplate', nightly)).data;
    const { invoiceitemscheduleId } = (await invoices('saveInvoiceItemSchedule', schedule)).data;
    const ids = { customerguestinstanceId, invoiceitemtemplateId, invoiceitemscheduleId };
    const { data: link } = await invoices('linkTemplateSchedule', ids);
    // Each call creates one more charge before it returns the list, so the three calls below also
    // move the billing forward.
    const made = async () => {
      await invoices('invoiceItemFromScheduledTemplate', link);
      return (await invoices<InvoiceItem[]>('getGuestInvoiceItems', { customerguestinstanceId })).data;
    };
    const [first] = await made();
    // The user drops 10 to 12 March. The nights from 13 to 16 March remain, so the price is 4 ×
    // 100 = 400. The next charge must still start on 17 March and not go back to the dropped days.
    const later = { startdate: '2031-03-13', quantity: 4, price: 400, charges: [{ ...first!.charges[0], price: 400 }] };
    expect((await invoices('updateInvoiceItem', { ...first, ...later })).error).toBeUndefined();
    const starts = (await made()).map(({ startdate }) => startdate!.slice(5, 10));
    // The deleted charge leaves 13 to 16 March without a bill. The schedule must go on at 24 March
    // all the same, after the charge from 17 March.
    await invoices('deleteInvoiceItem', first!);
    const left = (await made()).map(({ startdate }) => startdate!.slice(5, 10));
    expect([starts, left]).toEqual([
      ['03-13', '03-17'],
      ['03-17', '03-24'],
    ]);
  });

  // While both schedules run, each bills independently of the other.
  test.each([2, 4])(
    'of price type %i go on after a schedule that was taken off, also one that bills once',
    async (pricetypeId) => {
      const customerguestinstanceId = newStay(...stayDays);
      const { invoiceitemtemplateId } = (await invoices('saveInvoiceItemTemplate', { ...template, pricetypeId })).data;
      // Saves a schedule with the given frequency, links it to the same stay and template, and
      // creates a single charge from it.
      const billBy = async (invoiceitemschedulefrequencyId: number) => {
        const changed = { ...schedule, invoiceitemschedulefrequencyId };
        const { invoiceitemscheduleId } = (await invoices('saveInvoiceItemSchedule', changed)).data;
        const ids = { customerguestinstanceId, invoiceitemtemplateId, invoiceitemscheduleId };
        const { data: link } = await invoices('linkTemplateSchedule', ids);
        await invoices('invoiceItemFromScheduledTemplate', link);
        return link;
      };
      // The first two schedules run side by side, so both bill from 10 March. Once the weekly one
      // is unlinked, its week counts as billed for schedules added later, so the last two start on
      // 17 March.
      const weekly = await billBy(2);
      await billBy(1);
      await invoices('linkTemplateSchedule', { ...weekly, unlink: true });
      await billBy(3);
      await billBy(5);
      const made = (await invoices<InvoiceItem[]>('getGuestInvoiceItems', { customerguestinstanceId })).data;
      expect(made.map(({ startdate }) => startdate!.slice(5, 10))).toEqual(['03-10', '03-10', '03-17', '03-17']);
    },
  );

  test("let company users choose a payee from outside only for the company's own stays", async () => {
    const stranger = contactOf(
      store,
      stays(store).find((stay) => contactOf(store, stay).companyId === 2)!,
    ).id;
    const own = stays(store).find((stay) => contactOf(store, stay).companyId === 1)!.id;
    // The template itself names the outside payee, so the refusal below doesn't come from a payee
    // that differs from the template.
    const fixed = { ...template, payeetypeId: 3, fixedpayeeId: stranger };
    const { invoiceitemtemplateId } = (await invoices('saveInvoiceItemTemplate', fixed)).data;
    const item = { ...lockerWeek, invoiceitemtemplateId, charges: [{ ...lockerWeek.charges[0], payeeId: stranger }] };
    const add = async (more: object) => (await invoices('addInvoiceItem', { ...item, ...more }, limited)).status;
    // Without a stay, nothing ties the charge to the user's company, so the payee isn't found.
    // With a stay of the company, the same payee is accepted.
    expect([await add({}), await add({ customerguestinstanceId: own })]).toEqual([404, 200]);
  });

  // A label with a text value can't supply a price, so one row below uses it as a label of the
  // wrong type.
  const textLabel = labels(store).by('tagValueTypeId', 2)[0]!.id;
  // Each row starts from a valid template or schedule and breaks one rule. The row that expects
  // undefined must be saved: with frequency 5, a missing end date is accepted, though the weekly
  // schedule above it is refused for that.
  test.each([
    ['Template', { ...template, price: null }, '"Fixed Price" is missing'],
    ['Template', { ...template, pricetypeId: null }, '"Price Type" is missing'],
    [
      'Template',
      { ...template, priceFrom: 'label', pricelabelId: textLabel },
      '"Price Label" must be a label of the fitting type',
    ],
    ['Template', { ...template, taxable: true }, '"Tax Rate Type" is missing'],
    ['Schedule', { ...schedule, invoiceitemschedulefrequencyId: 6 }, '"Custom Frequency" is missing'],
    ['Schedule', { ...schedule, enddateconfigId: 1 }, '"End Date" is missing'],
    ['Schedule', { ...schedule, invoiceitemschedulefrequencyId: 5, enddateconfigId: 1 }, undefined],
    [
      'Schedule',
      { ...schedule, startdateconfigId: 1, startDate: '2031-03-02', enddateconfigId: 1, endDate: '2031-03-01' },
      'The end date of the schedule is before its start date',
    ],
  ])('require the fields that depend on a chosen option (%#)', async (kind, body, error) => {
    // The kind completes the name of the operation, such as `saveInvoiceItemTemplate`.
    expect((await invoices(`saveInvoiceItem${kind}`, body)).error).toBe(error);
  });

  test('are found by id, but not those of another customer', async () => {
    const asked = { invoiceitemtemplateId: 2 };
    // Reading a foreign or malformed id gives an empty list, while saving under a foreign id is
    // refused with 404.
    expect((await invoices('getInvoiceItemTemplates', asked)).data).toMatchObject([asked]);
    expect((await invoices('getInvoiceItemTemplates', asked, other)).data).toEqual([]);
    expect((await invoices('getInvoiceItemSchedules', { invoiceitemscheduleId: 'abc' })).data).toEqual([]);
    expect((await invoices('saveInvoiceItemTemplate', { ...template, ...asked }, other)).status).toBe(404);
  });
});

describe('tax rates', () => {
  const austin = {
    taxratetypeId: 1,
    taxratepercentage: 0.06,
    locations: [{ city: 'Austin', state: 'TX' }],
    roomTypes: [1, 2],
  };

  test('each place has only one rate of a type for each room type', async () => {
    const { taxrateId } = (await invoices('saveTaxRate', austin)).data;
    const errorOf = async (change: object) => (await invoices('saveTaxRate', { ...austin, ...change })).error;
    // Room type 2 is in both lists, and one shared room type is enough for a conflict. The next
    // line shows that upper and lower case make no difference for places.
    expect(await errorOf({ roomTypes: [2, 3] })).toBe('This tax rate is already defined');
    expect(await errorOf({ locations: [{ city: 'austin', state: 'tx' }] })).toBe('This tax rate is already defined');
    expect(await errorOf({ roomTypes: [3], taxratenightly: 2 })).toMatch(/one amount/);
    expect(await errorOf({ taxratepercentage: 0 })).toMatch(/one amount/);
    expect(await errorOf({ locations: [{ state: 'TX' }] })).toMatch(/city or a zip/);
    // These changes cause no conflict: a rate saved under its own id isn't compared with itself,
    // and another room type or another tax type is a different case.
    for (const change of [{ taxrateId }, { roomTypes: [3] }, { taxratetypeId: 2 }])
      expect(await errorOf(change)).toBeUndefined();
  });

  test("a change of a rate that the operators maintain is sent to them for review, and isn't stored", async () => {
    const kept = taxRates(store).find((rate) => Boolean(rate.keptByOperators))!;
    // The stored record has its id as `id`, but the request expects it as `taxrateId`.
    const reply = await invoices('saveTaxRate', { ...kept, taxrateId: kept.id, taxratepercentage: 0.07 });
    expect(reply.data).toEqual({ result: 'Message Sent' });
    // `toBe` compares identity, so the store must still hold the very same record.
    expect(taxRates(store).get(kept.id)).toBe(kept);
    expect(server.outbox.newestFirst()[0]!.text).toContain('State - 7%');
  });

  test('the list can be searched and has pages, and the taxes of an address include expired ones', async () => {
    // Of the 510 rates, only the one with zip 7 is expired, which leaves 509 current ones. Pages
    // count from 0 and hold 500 rates, so page 1 has 9 of them, or 10 if expired rates are
    // included.
    for (let zip = 0; zip < 510; zip++)
      taxRates(store).insert({
        ...austin,
        customerId: 1,
        expired: zip === 7,
        locations: [{ city: null, state: 'Yukon', zip: `${zip}` }],
      });
    const count = async (filter: object) =>
      (await invoices<TaxRate[]>('getAllCustomerTaxRates', { search: 'yuk', ...filter })).data.length;
    expect([await count({ page: 0 }), await count({ page: 1 }), await count({ page: 1, expired: true })]).toEqual([
      500, 9, 10,
    ]);
    const there = await invoices<TaxRate[]>(
      'getCustomerTaxRates',
      { state: 'Yukon', zip: '7', country: 1 },
      as('contacts@demo.test'),
    );
    // Rates without locations apply everywhere and can be in the reply too. They are left out
    // here, so that only the rate of this zip remains.
    expect(there.data.filter((rate) => rate.locations!.length)).toMatchObject([
      { expired: true, taxrateTypeName: 'State' },
    ]);
  });
});

describe('financial lists', () => {
  // An id of 0 marks a new item, while an existing id updates that item. Nested `listItems` become
  // its sub-items.
  const item = (name: string, listItems: object[] = [], financiallistId = 0) => ({
    name,
    fullName: name,
    active: '1',
    parent: 0,
    financiallistId,
    listItems,
  });
  const itemsOf = async (financiallisttypeId: number, who = manager) =>
    (await financial<FinancialListItem[]>('getFinancialListDetails', { financiallisttypeId }, who)).data;

  test("a tree is stored completely or not at all, and items in use can't be deleted", async () => {
    const { financiallisttypeId } = (
      await financial('saveCustomFinancialList', { listName: 'Sites', listItems: [item('A'), item('B')] })
    ).data;
    const save = (listItems: object[]) =>
      financial('saveCustomFinancialList', { listName: 'Sites', financiallisttypeId, listItems });
    const remove = async (financiallistId: number) =>
      (await financial('deleteFinancialListItem', { financiallistId, financiallisttypeId })).error;
    const [a, b] = (await itemsOf(financiallisttypeId)).map((entry) => entry.financiallistId) as [number, number];

    // B isn't sent here but must stay in the list, as the tree read below shows. Saving adds and
    // changes items; it doesn't delete those left out.
    await save([item('A', [item('C', [item('D')])], a)]);
    // The id of A is used for an item and for its own sub-item. The name "Renamed" must not be
    // stored either, because a refused tree changes nothing.
    expect((await save([item('Renamed', [item('A', [], a)], a)])).error).toBe('"A" can\'t stand below itself');
    expect((await save([item('Income', [], 1)])).error).toBe('"Income" doesn\'t belong to this list');
    const tree = await itemsOf(financiallisttypeId);
    // The items come in the order of the tree, each parent before its sub-items, and the number
    // after the name is the level.
    expect(tree.map((entry) => entry.listitemname + entry.level)).toEqual(['A0', 'C1', 'D2', 'B0']);

    // The template now refers to B, which blocks its deletion. A is blocked by its sub-items, so
    // only D, which has neither, can be removed, and three of the four items remain.
    await invoices('saveInvoiceItemTemplate', { ...template, financiallist: [b] });
    expect(await remove(a)).toMatch(/sub-items/);
    expect(await remove(b)).toMatch(/in use/);
    expect(await remove(tree[2]!.financiallistId)).toBeUndefined();
    expect(await itemsOf(financiallisttypeId)).toHaveLength(3);
  });

  test('a list of the accounting system is added once, and only changed by its synchronisation', async () => {
    const customer = customers(store).get(other.user.customerId)!;
    // Without access to the accounting system, adding a list is refused with 409. The access is
    // then switched on for the rest of the test.
    customers(store).update(customer.id, { config: { ...customer.config, QB_ACCESS: 0 } });
    expect((await financial('addSystemLists', { typeIds: [1] }, other)).status).toBe(409);
    customers(store).update(customer.id, { config: { ...customer.config, QB_ACCESS: 1 } });
    // The type is sent twice but added once. The new list stays empty until the first
    // synchronisation.
    expect((await financial<FinancialList[]>('addSystemLists', { typeIds: [1, 1] }, other)).data).toHaveLength(1);
    expect(await itemsOf(1, other)).toEqual([]);
    await financial('refreshCOAList', {}, other);
    const synced = await itemsOf(1, other);
    await financial('refreshAllLists', { lists: [{ financiallisttypeId: 1 }] }, other);
    // A repeated synchronisation must keep the ids and add no duplicates, since other records
    // refer to items by id.
    expect(await itemsOf(1, other)).toEqual(synced);
    expect(synced[1]).toMatchObject({ parentfinanciallistId: synced[0]!.financiallistId, level: 1 });
    expect(
      (await financial('saveCustomFinancialList', { listName: 'Mine', financiallisttypeId: 1 }, other)).status,
    ).toBe(400);
  });
});

describe('the ledger', () => {
  const listed = async (filter: object, who = manager) =>
    (await financial<PostDateRecord[]>('getRecordsForPostDate', filter, who)).data;

  test('only the named records get the post date, and the filter then finds them', async () => {
    const open = await listed({ noPostDate: true, hideUnbilledCharges: true });
    expect(open.filter((row) => row.postDate || (row.type === 'Charge' && !row.invoiceId))).toEqual([]);
    // One record of each type is taken, so that the update is tested for all three.
    const records = ['Charge', 'Invoice Payment', 'Credit Memo'].map((type) => open.find((row) => row.type === type)!);
    // A colleague has deleted this record after the user selected it.
    const gone = { type: 'Charge', recordId: 1e6 };
    const update = (...records: object[]) => financial('updatePostDateRecords', { records, postDate: '2040-03-01' });
    expect((await update(gone)).status).toBe(404);
    // The deleted record is skipped and the three others are updated. Only a request in which no
    // record is found is refused.
    await update(gone, ...records);
    const count = async (postDate: object) => (await listed({ postDate })).length;
    // A time in the filter date is ignored. "After" excludes the day itself, while "between"
    // includes both of its ends.
    expect(await count({ dateType: 'equals', date: '2040-03-01T00:00:00.000Z' })).toBe(3);
    expect(await count({ dateType: 'after', date: '2040-03-01' })).toBe(0);
    expect(await count({ dateType: 'between', dateStart: '2040-03-01', dateEnd: '2040-03-01' })).toBe(3);
    expect(await listed({ noPostDate: true, hideUnbilledCharges: true })).toHaveLength(open.length - 3);
  });

  test('users who are limited to a company can access only its records', async () => {
    // The key joins type and id, because records of different types can have the same id.
    const own = new Set((await listed({}, limited)).map((row) => row.type + row.recordId));
    const foreign = Map.groupBy(
      (await listed({})).filter((row) => !own.has(row.type + row.recordId)),
      (row) => row.type,
    );
    // Each of the three types must have a record outside the company, or else the loop below would
    // skip a type without notice.
    expect(foreign.size).toBe(3);
    for (const [record] of foreign.values())
      expect(
        (await financial('updatePostDateRecords', { records: [record], postDate: '2040-01-01' }, limited)).status,
      ).toBe(404);
  });
});

describe('invoice schedules', () => {
  const userId = users(store).find(({ contactId }) => Boolean(contactId))!.id;
  // A valid schedule from which the refused ones below differ in one field each. For example, an
  // end on 30 April lies before its start on 1 May.
  const monthly = {
    userId,
    paymentfrequencytypeId: 3,
    dayofinterval: 25,
    startdate: '2031-05-01T00:00:00.000Z',
    enddate: '2031-12-01',
    sendinvoicetime: '08:30',
  };

  test('the payee is the sent user, unless the guest is the payee', async () => {
    const { data: added } = await invoices<InvoiceSchedule>('insertInvoiceSchedule/', monthly);
    expect(added).toMatchObject({ userId, startdate: monthly.startdate, paymentfrequencytypename: 'Monthly' });
    // `added` still contains the user's id, but the guest becomes the payee, so the id must be
    // cleared. The flag is sent as true and comes back as 1.
    await invoices('updateInvoiceSchedule/', { ...added, guestschedule: true });
    expect((await invoices('getInvoiceSchedule/', added)).data).toMatchObject({ userId: null, guestschedule: 1 });
  });

  test.each([
    { userId: manager.user.id },
    { paymentfrequencytypeId: 1 },
    { paymentfrequencytypeId: null },
    { enddate: '2031-04-30' },
    { sendinvoicetime: '25:00' },
  ])('a schedule with %j is refused', async (change) =>
    expect((await invoices('insertInvoiceSchedule/', { ...monthly, ...change })).status).toBe(400),
  );

  test("users who are limited to a company can't change any settings", async () => {
    const replies = [
      await invoices('insertInvoiceSchedule/', monthly, limited),
      await invoices('saveInvoiceItemTemplate', template, limited),
      await invoices('saveInvoiceItemSchedule', schedule, limited),
      await invoices('saveTaxRate', { taxratetypeId: 1, taxratedaily: 1 }, limited),
      await financial('saveCustomFinancialList', { listName: 'Mine' }, limited),
      await financial('refreshClassesList', {}, limited),
    ];
    // Each change must be refused with 403, while reading the schedules is allowed and gives an
    // empty list.
    expect(replies.map(({ status }) => status)).toEqual(replies.map(() => 403));
    expect((await invoices('getInvoiceScheduleList/', {}, limited)).data).toEqual([]);
  });
});
