/*
 * Tests the invoice item dialog through its class, without rendering its template. `open` builds
 * it on stubbed services that answer by path, the tests then set form controls as a user would,
 * and the results are read from `dialog.item()`, the form value or the last call of `post`.
 * Effects run only when a test calls `TestBed.tick()` or awaits something that lets them run, so
 * the order of changes and ticks matters. Tests that depend on the current day replace the clock
 * and must restore it afterwards.
 */
import { TestBed } from '@angular/core/testing';
import { DateTime } from 'luxon';
import { defer, firstValueFrom, NEVER, type Observable, of } from 'rxjs';

import { NoticeService } from '../core/notices/notice.service';
import { AppServerService } from '../core/requests/app-server.service';
import { LoginService } from '../core/session/login.service';
import { PriceType } from '../invoices/billing-setup.model';
import type { InvoiceItem } from '../invoices/invoice-item.model';
import { InvoicesService } from '../invoices/invoices.service';
import { DIALOG_PLACE } from '../shared/dialogs/dialog';
import { DialogStack } from '../shared/dialogs/dialog-stack.service';
import { InvoiceItemFormComponent } from './invoice-item-form.dialog';
import { chargeRow } from './item-form';

/**
 * The default template. Most expected prices follow from its 80 for each night, for example 31
 * nights × 80 = 2480.
 */
const room = { invoiceitemname: 'Room', ratetypeId: 1, pricetypeId: PriceType.nightly, baseprice: 80, payeeId: 7 };

/**
 * Throws what the code under test reports as a failure, so that it can't pass as a mere notice.
 */
const failed = (failure: unknown) => {
  throw failure;
};
/**
 * Records the writing requests of all tests and answers at once with an empty object. The typed
 * parameters give `lastCall` its path and body types.
 */
const post = vi.fn((_path: string, _body: object) => of({}));
/**
 * Passes on path and body only, while `post` and `update` are the mock itself and record further
 * arguments too.
 */
const save = (path: string, body: object) => post(path, body);

/**
 * By default the request for the stored items never answers. Tests that need the server's copy of
 * an item pass it as `stored`.
 */
function open(
  data: Partial<InvoiceItem>,
  stored: Observable<Partial<InvoiceItem>[]> = NEVER,
  template: Partial<InvoiceItem> = room,
): InvoiceItemFormComponent {
  // The mock is shared by the whole file, so calls of earlier tests would otherwise be counted
  // here.
  post.mockClear();
  // The template is handed out by reference. A test can therefore change its object between two
  // requests and get a different reply. The tax rate is 10 percent, so a price of 400 gives a tax
  // of 40.
  const replies: Record<string, Observable<unknown>> = {
    '/invoices/getGuestInvoiceItems': stored,
    '/invoices/getInvoice': of({ charges: [], payments: [] }),
    '/invoices/invoiceItemFromTemplate': defer(() => of(template)),
    '/invoices/getTaxratesForGuest': of([{ taxrateId: 1, taxratetypeId: 1, taxratepercentage: 0.1 }]),
  };
  // A path without a prepared reply stays unanswered instead of failing, so unrelated requests
  // don't disturb a test.
  const query = (path: string) => replies[path] ?? NEVER;
  // The time zone matters for scheduled items, whose moments are turned into days of this zone.
  const user = { customerId: 1, timeZone: 'America/New_York' };
  TestBed.configureTestingModule({
    providers: [
      {
        provide: AppServerService,
        useValue: { post, update: post, save, query, blocking: <T>(request: T) => request, getURL: () => NEVER },
      },
      { provide: LoginService, useValue: { user, sessionStarted: NEVER, sessionEnded: NEVER } },
      { provide: NoticeService, useValue: { show: vi.fn(), failed } },
      { provide: DialogStack, useValue: { load: () => Promise.resolve(Object), show: () => Promise.resolve(true) } },
      { provide: DIALOG_PLACE, useValue: { data, close: vi.fn() } },
    ],
  });
  // The constructor calls `inject`, so it has to run in an injection context.
  return TestBed.runInInjectionContext(() => new InvoiceItemFormComponent());
}

/** Opens the dialog, saves it without changes, and returns the last request. */
async function saved(data: Partial<InvoiceItem>): Promise<[path: string, body: object]> {
  // The form must be valid right after opening, because the test makes no entries. `submitForm`
  // returns an observable, and the request is made when it is subscribed to.
  const dialog = open(data);
  expect(dialog.form.valid).toBe(true);
  await firstValueFrom(dialog.submitForm());
  return post.mock.lastCall!;
}

describe('invoice item dialog', () => {
  it('fills the next period of a schedule from its template and bills the night between two periods', async () => {
    // The invoice end date lies after the end date, so the stay goes on and the night of January
    // 31 counts too. That makes 31 nights instead of 30.
    const period = { startdate: '2031-01-01', enddate: '2031-01-31', invoiceenddate: '2031-02-15' };
    const opened = {
      ...period,
      autoTemplate: true,
      invoiceitemtemplateId: 3,
      customerguestinstanceId: 42,
      charges: [],
    };
    // The days are sent as noon UTC. The item had no charges, so the expected one comes from the
    // template's name, price and payee.
    expect(await saved(opened)).toMatchObject([
      '/invoices/addInvoiceItem',
      {
        customerguestinstanceId: 42,
        invoiceItemTemplateId: 3,
        quantity: 31,
        price: 2480,
        startdate: '2031-01-01T12:00:00.000Z',
        enddate: '2031-01-31T12:00:00.000Z',
        charges: [{ chargename: 'Room', price: 2480, payeeId: 7 }],
      },
    ]);
  });

  it('starts a new item today, and moves it to the next day after midnight', () => {
    // At this time it is the same day in all time zones of these tests.
    vi.useFakeTimers({ now: new Date('2031-01-01T10:30:00Z'), toFake: ['Date'] });
    // With `autoTemplate` the dialog applies the template by itself, so this test doesn't call
    // `invoiceItemFromTemplate`.
    const { form } = open({ autoTemplate: true, invoiceitemtemplateId: 3, charges: [] });
    TestBed.tick();
    const shown = () => [form.value.startdate, form.value.enddate, form.value.price].map(String).join(' ');
    // A nightly item ends on the day after its start, which gives one night for 80.00.
    expect(shown()).toBe('2031-01-01T00:00:00.000Z 2031-01-02T00:00:00.000Z 80.00');
    vi.setSystemTime('2031-01-02T10:30:00Z');
    // Changing the clock alone notifies nobody. The event stands for the user coming back to the
    // tab, and the tick then runs the effects.
    document.dispatchEvent(new Event('visibilitychange'));
    TestBed.tick();
    expect(shown()).toBe('2031-01-02T00:00:00.000Z 2031-01-03T00:00:00.000Z 80.00');
    vi.useRealTimers();
  });

  it.each([
    ['a night', PriceType.nightly, '2031-01-02', '2031-02-02'],
    ['a single day', PriceType.daily, '2031-01-01', '2031-02-01'],
    ['a month', PriceType.monthly, '2031-01-31', '2031-02-28'],
    ['thirty days', PriceType.per30Days, '2031-01-30', '2031-03-02'],
    ['a single day, for a fixed price', PriceType.full, '2031-01-01', '2031-02-01'],
  ])('fills in the dates of a template until the user enters some: %s', (_what, pricetypeId, january, february) => {
    // Only `Date` is replaced, so real timeouts still run. The dates of a new item start from this
    // day.
    vi.useFakeTimers({ now: new Date('2031-01-01T10:30:00Z'), toFake: ['Date'] });
    const template: Partial<InvoiceItem> = { ...room };
    const dialog = open({ charges: [] }, NEVER, template);
    const { startdate, enddate: end, pricetypeId: priceType } = dialog.form.controls;
    const shown = () => [startdate.value!.toISODate(), end.value!.toISODate(), dialog.item().quantity];
    // The template is applied twice with different price types. The second time must replace the
    // end date that the first one filled in, because the user hasn't entered any.
    dialog.invoiceItemFromTemplate(3);
    template.pricetypeId = pricetypeId;
    dialog.invoiceItemFromTemplate(3);
    // Each price type fills in an end that makes the quantity exactly 1. Thirty days from January
    // 1 on end on January 30, and from February 1 on they end on March 2.
    expect(shown()).toEqual(['2031-01-01', january, 1]);
    // Switches to another type first, so that setting the tested type again below is a real change
    // for most rows.
    priceType.setValue(PriceType.nightly);
    startdate.setValue(DateTime.utc(2031, 2, 1));
    // A dirty control counts as entered by the user. The start is kept from here on, while the end
    // still follows it.
    startdate.markAsDirty();
    priceType.setValue(pricetypeId);
    expect(shown()).toEqual(['2031-02-01', february, 1]);
    end.setValue(DateTime.utc(2031, 2, 10));
    end.markAsDirty();
    startdate.setValue(DateTime.utc(2031, 2, 2));
    // Both dates are dirty now, so applying the template again must leave them alone. The quantity
    // is left out of the check because it differs by price type.
    dialog.invoiceItemFromTemplate(3);
    expect(shown().slice(0, 2)).toEqual(['2031-02-02', '2031-02-10']);
    vi.useRealTimers();
  });

  describe('keeps the days of a new item that becomes "Full"', () => {
    const { nightly, daily, monthly, full, per30Days } = PriceType;
    // The name contains both dates, so it shows which days the item covers even though a "Full"
    // item always has a quantity of 1 here.
    const rent = { ...room, invoiceitemname: 'Rent [invoiceitem.startdate] to [invoiceitem.enddate]' };
    // Builds a step that enters a day in January. The control is marked as dirty first, so that
    // whatever reacts to the new value already sees it as the user's entry.
    const enter = (name: 'startdate' | 'enddate', day: number) => (dialog: InvoiceItemFormComponent) => {
      dialog.form.controls[name].markAsDirty();
      dialog.form.controls[name].setValue(DateTime.utc(2031, 1, day));
    };
    // The start defaults to today, so the clock is fixed before the dialog opens. The hook below
    // restores it even if a case fails.
    beforeEach(() => void vi.useFakeTimers({ now: new Date('2031-01-01T10:30:00Z'), toFake: ['Date'] }));
    afterEach(() => void vi.useRealTimers());

    // The arrow keys go through the price types in the order of this list: nightly, daily, monthly, full, per 30 days.
    it.each<[string, number, (number | ReturnType<typeof enter>)[], string]>([
      ['a month', monthly, [full], '01/01/2031 to 01/31/2031'],
      [
        'a month, after all other types',
        monthly,
        [full, per30Days, full, monthly, daily, nightly, full],
        '01/01/2031 to 01/31/2031',
      ],
      ['a night, although the keys pass "Monthly"', nightly, [daily, monthly, full], '01/01/2031 to 01/02/2031'],
      ['a single day, if the template is "Full" itself', full, [per30Days, monthly, full], '01/01/2031 to 01/01/2031'],
      ['a month from another start on', monthly, [full, enter('startdate', 5)], '01/05/2031 to 02/04/2031'],
      ['an end that was entered before', monthly, [enter('enddate', 20), daily, full], '01/01/2031 to 01/20/2031'],
      [
        'an end that was entered after it',
        monthly,
        [full, enter('enddate', 20), monthly, full],
        '01/01/2031 to 01/20/2031',
      ],
    ])('%s', (_what, pricetypeId, acts, days) => {
      const dialog = open({ charges: [] }, NEVER, { ...rent, pricetypeId });
      dialog.invoiceItemFromTemplate(3);
      // A number selects a price type, and a function enters a date. In the case with another
      // start, the month from January 1 to 31 is kept by "Full", and moving the start to January 5
      // moves the end to February 4.
      for (const act of acts)
        if (typeof act === 'number') dialog.form.controls.pricetypeId.setValue(act);
        else act(dialog);
      // The days come from the template's own price type or from the user, not from types passed
      // on the way. The price stays that of a single unit, 80.
      expect(dialog.item()).toMatchObject({ invoiceitemname: `Rent ${days}`, quantity: 1, price: 80 });
    });

    it('of the template that was applied last, for the record that was assigned last', () => {
      const template: Partial<InvoiceItem> = { ...rent, pricetypeId: monthly };
      const dialog = open({ charges: [] }, NEVER, template);
      const { pricetypeId, assignedguestinstanceId } = dialog.form.controls;
      const shown = () => dialog.item().invoiceitemname;
      TestBed.tick();
      dialog.invoiceItemFromTemplate(3);
      pricetypeId.setValue(full);
      template.pricetypeId = full;
      // The new template is "Full" itself and covers a single day. The month remembered from the
      // former template must not come back.
      dialog.invoiceItemFromTemplate(4);
      expect(shown()).toBe('Rent 01/01/2031 to 01/01/2031');
      // The price type comes from a label of the guest.
      Object.assign(template, { pricetypeId: monthly, startdate: '2031-02-01' });
      // Assigning a record requests the template again, which now answers with a monthly price
      // from February 1. "Full" must then keep February 1 to 28.
      assignedguestinstanceId.setValue(42);
      TestBed.tick();
      pricetypeId.setValue(full);
      expect(shown()).toBe('Rent 02/01/2031 to 02/28/2031');
    });
  });

  it('starts a new item with the arrival that the server names, also after midnight', () => {
    vi.useFakeTimers({ now: new Date('2031-01-01T10:30:00Z'), toFake: ['Date'] });
    // The reply names a start date. Unlike a start that merely defaults to today, it must not move
    // when the day changes.
    const { form } = open({ autoTemplate: true, charges: [] }, NEVER, { ...room, startdate: '2031-01-20' });
    TestBed.tick();
    vi.setSystemTime('2031-01-02T10:30:00Z');
    document.dispatchEvent(new Event('visibilitychange'));
    TestBed.tick();
    expect([form.value.startdate, form.value.enddate].map((day) => day!.toISODate())).toEqual([
      '2031-01-20',
      '2031-01-21',
    ]);
    vi.useRealTimers();
  });

  it('takes arrival, payee and price of a record that is assigned after the template, unless the user has entered them', () => {
    vi.useFakeTimers({ now: new Date('2031-01-01T10:30:00Z'), toFake: ['Date'] });
    const template: Partial<InvoiceItem> = { ...room };
    const dialog = open({ charges: [] }, NEVER, template);
    const { assignedguestinstanceId, startdate, enddate, payeeId, baseprice } = dialog.form.controls;
    TestBed.tick();
    dialog.invoiceItemFromTemplate(3);
    // Changes the stub's reply first, then assigns the record, and lets the effects run so that
    // the reply is applied. The result lists start, end, payee and price.
    const assign = (stayId: number, reply: Partial<InvoiceItem>) => {
      Object.assign(template, reply);
      assignedguestinstanceId.setValue(stayId);
      TestBed.tick();
      return [startdate.value!.toISODate(), enddate.value!.toISODate(), payeeId.value, dialog.item().price];
    };
    const first = ['2031-01-20', '2031-01-21', 8, 90];
    // One night at the new base price of 90 gives a price of 90, and the end follows the arrival.
    expect(assign(42, { startdate: '2031-01-20', payeeId: 8, baseprice: 90 })).toEqual(first);
    // The end date isn't marked, yet it stays as well, because it depends on the start, which is
    // now the user's. The second reply must therefore change nothing.
    for (const control of [startdate, payeeId, baseprice]) control.markAsDirty();
    expect(assign(43, { startdate: '2031-02-20', payeeId: 9, baseprice: 70 })).toEqual(first);
    vi.useRealTimers();
  });

  describe('with a stored charge', () => {
    const { nightly, daily, monthly, full } = PriceType;

    /** Opens a charge that starts on January 2. */
    function opened(item: Partial<InvoiceItem> & { price: number }) {
      // The charge has an id, which makes it a stored one with a price that was agreed on before.
      const charge = { chargeId: 5, chargename: 'Extra bed', price: item.price, tax: 0, payeeId: 7 };
      // The order of the spreads matters: the values of a case replace the defaults of the room,
      // and the id and the charge are set last.
      const listed = { ...room, startdate: '2031-01-02', ...item, invoiceitemId: 4, charges: [charge] };
      const dialog = open(listed, of([listed]));
      TestBed.tick();
      const fields = dialog.form.controls;
      /** The day of the end date, the base price, the quantity and the price. */
      const shown = () => {
        const { baseprice, quantity, price } = dialog.item();
        return [fields.enddate.value!.day, baseprice, quantity, price];
      };
      return { fields, shown };
    }

    const nextDay = DateTime.utc(2031, 1, 3);
    // January 2 to 5 is three nights, 3 × 60 = 180. The items below derive from each other: a
    // fixed price of 360, the same for a single day, and one day of a monthly price, where 0.03 ×
    // 1000 = 30.
    const extraBed = { pricetypeId: nightly, enddate: '2031-01-05', baseprice: 60, quantity: 3, price: 180 };
    const atOnce = { pricetypeId: full, enddate: '2031-01-05', baseprice: 360, quantity: 1, price: 360 };
    const oneDay = { ...atOnce, enddate: '2031-01-02' };
    const lastDay = { ...oneDay, pricetypeId: monthly, baseprice: 1000, quantity: 0.03, price: 30 };

    // The two lists give end day, base price, quantity and price, first after the new price type
    // and then after moving the start to January 3. A fixed 360 becomes 120 for each of 3 nights,
    // then 180 for each of 2. In the last row the price isn't kept: 4 days × 60 = 240, then 3 × 60
    // = 180.
    it.each([
      ['keeps its price as "Full"', extraBed, full, [5, 180, 1, 180], [5, 180, 1, 180]],
      ['keeps its price when it is no longer "Full"', atOnce, nightly, [5, 120, 3, 360], [5, 180, 2, 360]],
      ['with a single date is then for a night', oneDay, nightly, [3, 360, 1, 360], [4, 360, 1, 360]],
      ['with a single date is then for a month', oneDay, monthly, [1, 360, 1, 360], [2, 360, 1, 360]],
      ['for the last day of a month stays for this day as "Full"', lastDay, full, [2, 30, 1, 30], [3, 30, 1, 30]],
      ['is calculated anew for another price type', extraBed, daily, [5, 60, 4, 240], [5, 60, 3, 180]],
    ])('%s, also with a corrected start', (_what, item, pricetypeId, changed, corrected) => {
      const { fields, shown } = opened(item);
      fields.pricetypeId.setValue(pricetypeId);
      expect(shown()).toEqual(changed);
      // The control isn't marked as dirty here. The kept price must survive the corrected start
      // because the base price is divided anew, not because the price was entered.
      fields.startdate.setValue(nextDay);
      expect(shown()).toEqual(corrected);
    });

    it.each([
      ['a price for each night', extraBed, [daily, monthly, full, monthly, daily, nightly]],
      ['a fixed price', { ...atOnce, baseprice: 180, quantity: 2 }, [monthly, nightly, full]],
    ])('goes through the price types by the arrow keys without losing %s', (_what, item, pricetypeIds) => {
      const { fields, shown } = opened(item);
      const former = shown();
      for (const pricetypeId of pricetypeIds) {
        fields.pricetypeId.setValue(pricetypeId);
        // The types in between may show prices of their own. Only "Full" has to show the stored
        // price each time it is passed.
        if (pricetypeId === full) expect(shown()[3]).toBe(item.price);
      }
      // Each list ends with the type the item started with, so end, base price, quantity and price
      // must all be back, including an unusual quantity of 2 for a fixed price.
      expect(shown()).toEqual(former);
    });

    it('calculates the price again once the user enters a quantity or a base price', () => {
      const { fields, shown } = opened(extraBed);
      fields.pricetypeId.setValue(full);
      fields.quantity.setValue(2);
      // "Full" had turned 3 × 60 into 1 × 180. An entered quantity of 2 ends the keeping of the
      // price, so it becomes 2 × 180 = 360.
      expect(shown()).toEqual([5, 180, 2, 360]);
      fields.pricetypeId.setValue(nightly);
      fields.baseprice.setValue('70');
      fields.startdate.setValue(nextDay);
      // The entered base price counts from now on: January 3 to 5 is two nights, 2 × 70 = 140.
      expect(shown()).toEqual([5, 70, 2, 140]);
    });
  });

  it('keeps a price that was entered, also while its dates are being typed, and as "Full"', () => {
    const { form } = open({ charges: [] });
    form.patchValue({ pricetypeId: PriceType.nightly, price: '300', startdate: DateTime.utc(2031, 1, 1) });
    // Typing 21 passes through 2, so the end is January 2 for a moment. The entered 300 must
    // survive that, and the base price is derived at the end: 300 / 20 nights = 15.00.
    for (const day of [2, 21]) form.patchValue({ enddate: DateTime.utc(2031, 1, day) });
    expect(form.value).toMatchObject({ baseprice: '15.00', quantity: 20, price: '300' });
    form.patchValue({ pricetypeId: PriceType.daily });
    // Counting days instead of nights adds one to the quantity. The price stays as entered.
    expect(form.value).toMatchObject({ quantity: 21, price: '300' });
    form.patchValue({ price: '400' });
    form.patchValue({ pricetypeId: PriceType.full });
    expect(form.value).toMatchObject({ baseprice: '400.00', quantity: 1, price: '400' });
    // The user agrees on a price for each day instead.
    form.patchValue({ pricetypeId: PriceType.daily });
    // The later entry wins. The base price now determines the price, so "Full" gives 1 × 20 =
    // 20.00 and no longer the 400 from before.
    form.patchValue({ baseprice: '20' });
    form.patchValue({ pricetypeId: PriceType.full });
    expect(form.value).toMatchObject({ baseprice: '20', quantity: 1, price: '20.00' });
  });

  it('starts with a quantity of 1 when a price for each month becomes a fixed price', () => {
    const { form } = open({ charges: [] });
    const period = { startdate: DateTime.utc(2031, 1, 1), enddate: DateTime.utc(2031, 1, 4) };
    form.patchValue({ ...period, pricetypeId: PriceType.monthly, baseprice: '20' });
    // Four days are 0.13 of a month after rounding, and 0.13 × 20 = 2.60.
    expect(form.value).toMatchObject({ quantity: 0.13, price: '2.60' });
    form.patchValue({ pricetypeId: PriceType.full });
    // This is a new item without a stored charge, so "Full" takes the base price as the price and
    // doesn't keep 2.60.
    expect(form.value).toMatchObject({ quantity: 1, price: '20.00' });
  });

  // The columns are the invoice end date, the hint, the end shown in the name and the quantity
  // after the end moves to January 3. If the item was the last one, that day is the departure and
  // two nights remain. If the stay goes on, the night of January 3 counts too, and the name shows
  // the morning after it.
  it.each([
    ['the last item of a stay', '2031-01-05', 'The morning after the last night', '01/03/2031', 2],
    ['an item that goes on in another one', '2031-01-31', 'The last night', '01/04/2031', 3],
  ])('counts the nights of an item as before after a new end date: %s', (_what, whole, hint, end, quantity) => {
    // The name written before the change already follows the same rule: it shows January 5 for the
    // last item and January 6 for one that goes on.
    const invoiceitemname = `Room 01/01/2031 to 01/0${whole === '2031-01-05' ? 5 : 6}/2031`;
    const charge = { chargeId: 5, chargename: invoiceitemname, price: 320, tax: 0, payeeId: 7 };
    const period = { startdate: '2031-01-01', enddate: '2031-01-05', invoiceenddate: whole };
    const item = { ...room, ...period, invoiceitemname, quantity: 4, price: 320, charges: [charge] };
    const listed = { ...item, invoiceitemId: 4, customerguestinstanceId: 42 };
    const dialog = open(listed, of([listed]));
    TestBed.tick();
    dialog.form.controls.enddate.setValue(DateTime.utc(2031, 1, 3));
    const name = `Room 01/01/2031 to ${end}`;
    // The charge has the same name as the item, so its dates must be replaced as well.
    expect(dialog.item()).toMatchObject({ quantity, invoiceitemname: name, charges: [{ chargename: name }] });
    expect(dialog.endHint()).toBe(hint);
  });

  it("keeps start and end of a scheduled item, whose days follow the user's time zone", async () => {
    // In New York the end is still June 20, at 22:00. From June 1 that makes 19 nights, 19 × 80 =
    // 1520. Both moments must be sent unchanged next to the derived day.
    const moments = { startDate: '2031-06-01T13:30:00Z', endDate: '2031-06-21T02:00:00Z' };
    expect(await saved({ ...room, ...moments, template: true, quantity: 19, price: 1520 })).toMatchObject([
      '/invoices/saveInvoiceItemSchedule',
      { ...moments, enddate: '2031-06-20T12:00:00.000Z' },
    ]);
  });

  it('shows the stored taxes of an item, and new taxes after its price has changed', async () => {
    // The stored tax is 5 percent of 320, while the stub answers with 10 percent. The two results
    // can therefore be told apart.
    const taxrates = [{ taxrateId: 1, taxratetypeId: 1, taxratepercentage: 0.05, tax: 16 }];
    const charge = { chargeId: 5, chargename: 'Room', price: 320, tax: 16, payeeId: 7, taxrates };
    const period = { startdate: '2031-01-01T12:00:00.000Z', enddate: '2031-01-05T12:00:00.000Z' };
    const taxed = { taxable: true, taxratetypeIds: [1], invoiceitemId: 4, customerguestinstanceId: 42 };
    const dialog = open({ ...room, ...period, ...taxed, quantity: 4, price: 320, charges: [charge] });
    TestBed.tick();
    // Waits for the loaded rates. Without this, the next check could pass simply because no new
    // rate had arrived yet.
    await dialog.rates.settled();
    expect(dialog.item().tax).toBe(16);
    dialog.form.controls.price.setValue('400');
    // A changed price makes the stored tax obsolete, so the loaded rate applies: 400 × 0.1 = 40.
    expect(dialog.item().tax).toBe(40);
  });

  it("enters the days that a stay still has, also in the item's names", () => {
    const [name, left] = ['Room 01/01/2031 to 01/05/2031', 'Room 01/01/2031 to 01/03/2031'];
    const period = { startdate: '2031-01-01T12:00:00.000Z', enddate: '2031-01-05T12:00:00.000Z' };
    const charge = { chargeId: 5, chargename: name, price: 320, tax: 0, payeeId: 7 };
    const item = { ...room, ...period, invoiceitemname: name, quantity: 4, price: 320, charges: [charge] };
    const listed = { ...item, invoiceitemId: 4, customerguestinstanceId: 42 };
    // Two of the four nights remain, so the price becomes 2 × 80 = 160. Opening the dialog must
    // enter all this by itself, as the test sets no control.
    const correctDates = { invoiceitemId: 4, startdate: '2031-01-01', enddate: '2031-01-03', invoiceenddate: null };
    const dialog = open({ ...listed, correctDates }, of([listed]));
    TestBed.tick();
    const entered = { invoiceitemname: left, quantity: 2, price: 160, charges: [{ chargename: left, price: 160 }] };
    expect(dialog.item()).toMatchObject(entered);
  });

  describe('with an item that a colleague has changed since the list was loaded', () => {
    const charge = { chargeId: 5, chargename: 'Room', price: 320, tax: 0, payeeId: 7 };
    const period = { startdate: '2031-01-01T12:00:00.000Z', enddate: '2031-01-05T12:00:00.000Z' };
    const ids = { invoiceitemId: 4, customerguestinstanceId: 42 };
    const listed = { ...room, ...period, ...ids, quantity: 4, price: 320, comment: 'Quiet', charges: [charge] };
    // The colleague raised the base price: 4 nights × 90 = 360. The charge has to match the new
    // total.
    const newer = { ...listed, baseprice: 90, price: 360, charges: [{ ...charge, price: 360 }] };
    // Divides 320 equally among the payees. For payees 7 and 8 this gives two charges of 160 with
    // the ids 5 and 6.
    const shared = (...payees: number[]) =>
      payees.map((payeeId, place) => ({ ...charge, chargeId: 5 + place, payeeId, price: 320 / payees.length }));

    /** Opens the form first. Then a colleague saves the item. */
    function edited(theirs: Partial<InvoiceItem>) {
      // `defer` reads this variable at each subscription. The first request gets the listed item,
      // and one made after the assignment below gets the colleague's.
      let stored: Partial<InvoiceItem> = listed;
      const dialog = open(
        listed,
        defer(() => of([stored])),
      );
      // Lets the effects run while `stored` still holds the listed item. The swap has to come
      // after this, or the dialog would start from the newer item.
      TestBed.tick();
      stored = theirs;
      return dialog;
    }

    it('keeps the changes of both people', async () => {
      // The colleague changed the price, the payee of the item and the payee of the charge. The
      // user changes only the comment, so nothing clashes and a single save must contain all of
      // it.
      const dialog = edited({ ...newer, payeeId: 8, charges: [{ ...charge, price: 360, payeeId: 9 }] });
      dialog.form.patchValue({ comment: 'Sea view' });
      await dialog.editor.save();
      const charges = [{ chargeId: 5, price: 360, payeeId: 9 }];
      expect(post).toHaveBeenLastCalledWith(
        '/invoices/updateInvoiceItem',
        expect.objectContaining({ baseprice: 90, price: 360, payeeId: 8, comment: 'Sea view' }),
        undefined,
      );
      expect((post.mock.lastCall![1] as InvoiceItem).charges).toMatchObject(charges);
    });

    it('gives a new payee and name to the charges that had the old ones, but not to others', async () => {
      // This charge differs from the item in both payee and name, so the new values of the item
      // must not reach it. The other charge still has payee 7 and the name "Room" and must follow.
      const own = { ...charge, chargeId: 6, chargename: 'Desk', payeeId: 8, price: 0 };
      const dialog = edited({ ...listed, charges: [charge, own] });
      dialog.form.patchValue({ payeeId: 9, invoiceitemname: 'Suite' });
      await dialog.editor.save();
      expect((post.mock.lastCall![1] as InvoiceItem).charges).toMatchObject([
        { payeeId: 9, chargename: 'Suite' },
        { payeeId: 8, chargename: 'Desk' },
      ]);
    });

    it("divides the colleague's new price among the payees that the user has entered", async () => {
      const dialog = edited(newer);
      const { charges } = dialog.form.controls;
      // Without an id the row is a new charge. With equal weights, the colleague's 360 is divided
      // into 180 for each payee, although the user's form was opened with 320.
      charges.push(chargeRow({ ...charge, chargeId: undefined, payeeId: 9 }));
      for (const row of charges.controls) row.controls.weight.setValue(1);
      await dialog.editor.save();
      expect((post.mock.lastCall![1] as InvoiceItem).charges).toMatchObject([
        { chargeId: 5, price: 180, payeeId: 7 },
        { price: 180, payeeId: 9 },
      ]);
    });

    it.each([
      ['another split', { charges: shared(7, 8) }, 'the split among payees'],
      ['another price', newer, 'the price and its dates'],
      ['an invoice', { charges: [{ ...charge, invoiceId: 1084 }] }, 'the price and its dates, the split among payees'],
    ])("warns before the user's changes replace %s from a colleague", async (_what, theirs, clashes) => {
      const dialog = edited({ ...listed, ...theirs });
      // The user changes both payee and price, but the warning names only those parts that the
      // colleague has changed too. A charge put on an invoice clashes with both.
      dialog.form.controls.charges.at(0).controls.payeeId.setValue(9);
      dialog.form.controls.price.setValue('400');
      // The colleague's save also reloads the list behind the dialog.
      TestBed.inject(InvoicesService).guestInvoiceItems.set([]);
      TestBed.tick();
      await dialog.editor.save();
      // The first save sends nothing and only reports the clashes. The entries stay in the form,
      // and saving again counts as consent to replace the colleague's values.
      expect([post.mock.calls, dialog.editor.clashes()]).toEqual([[], clashes]);
      expect(dialog.item().charges).toMatchObject([{ price: 400, payeeId: 9 }]);
      await dialog.editor.save();
      expect(post.mock.lastCall![1]).toMatchObject({ price: 400, charges: [{ price: 400, payeeId: 9 }] });
    });

    it('does not delete an item that has been billed meanwhile', async () => {
      const dialog = edited({ ...listed, charges: [{ ...charge, invoiceId: 1084 }] });
      // The dialog was opened before the item was billed, so it can't know yet.
      expect(dialog.isBilled()).toBe(false);
      // The stubbed dialog stack resolves to true, so a declined question can't be the reason why
      // no request follows. The newly read item has an invoice id, which stops the deletion and
      // updates `isBilled`.
      await dialog.deleteInvoiceItem();
      expect(post).not.toHaveBeenCalled();
      expect(dialog.isBilled()).toBe(true);
    });
  });
});
