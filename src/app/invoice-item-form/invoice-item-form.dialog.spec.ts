import { TestBed } from '@angular/core/testing';
import { NEVER, type Observable, of } from 'rxjs';

import { AppServerService } from '../core/app-server.service';
import { LoginService } from '../core/login.service';
import { NoticeService } from '../core/notices/notice.service';
import { PriceType } from '../invoices/billing-setup.model';
import type { InvoiceItem } from '../invoices/invoice-item.model';
import { DIALOG_PLACE } from '../shared/dialogs/dialog';
import { DialogStack } from '../shared/dialogs/dialog-stack.service';
import { InvoiceItemFormComponent } from './invoice-item-form.dialog';

const room = { invoiceitemname: 'Room', ratetypeId: 1, pricetypeId: PriceType.nightly, baseprice: 80, payeeId: 7 };

const post = vi.fn((_path: string, _body: object) => of({}));

function open(
  data: Partial<InvoiceItem>,
  stored: Observable<Partial<InvoiceItem>[]> = NEVER,
): InvoiceItemFormComponent {
  post.mockClear();
  const replies: Record<string, Observable<unknown>> = {
    '/invoices/getGuestInvoiceItems': stored,
    '/invoices/invoiceItemFromTemplate': of(room),
  };
  const query = (path: string) => replies[path] ?? NEVER;
  const user = { customerId: 1, timeZone: 'America/New_York' };
  TestBed.configureTestingModule({
    providers: [
      {
        provide: AppServerService,
        useValue: { post, update: post, query, blocking: <T>(request: T) => request, getURL: () => NEVER },
      },
      { provide: LoginService, useValue: { user, sessionStarted: NEVER, sessionEnded: NEVER } },
      { provide: NoticeService, useValue: { show: vi.fn() } },
      { provide: DialogStack, useValue: { show: () => Promise.resolve(true) } },
      { provide: DIALOG_PLACE, useValue: { data } },
    ],
  });
  return TestBed.runInInjectionContext(() => new InvoiceItemFormComponent());
}

/** Opens the dialog and saves it untouched. Gives the last request. */
async function saved(data: Partial<InvoiceItem>): Promise<[path: string, body: object]> {
  const dialog = open(data);
  expect(dialog.form.valid).toBe(true);
  await dialog.submitForm();
  return post.mock.lastCall!;
}

describe('invoice item dialog', () => {
  it('fills the next period of a schedule from its template, with the night at its border', async () => {
    const period = { startdate: '2031-01-01', enddate: '2031-01-31', invoiceenddate: '2031-02-15' };
    const opened = {
      ...period,
      autoTemplate: true,
      invoiceitemtemplateId: 3,
      customerguestinstanceId: 42,
      charges: [],
    };
    expect(await saved(opened)).toMatchObject([
      '/invoices/addInvoiceItem',
      {
        ...{ customerguestinstanceId: 42, invoiceItemTemplateId: 3, quantity: 31, price: 2480 },
        ...{ startdate: '2031-01-01T12:00:00.000Z', enddate: '2031-01-31T12:00:00.000Z' },
        charges: [{ chargename: 'Room', price: 2480, payeeId: 7 }],
      },
    ]);
  });

  it("keeps the moments of a scheduled item, whose days are those of the user's zone", async () => {
    const moments = { startDate: '2031-06-01T13:30:00Z', endDate: '2031-06-21T02:00:00Z' };
    expect(await saved({ ...room, ...moments, template: true, quantity: 19, price: 1520 })).toMatchObject([
      '/invoices/saveInvoiceItemSchedule',
      { ...moments, enddate: '2031-06-20T12:00:00.000Z' },
    ]);
  });

  it("shows what a colleague has changed since the list was loaded before it saves, and keeps the user's entries", async () => {
    const period = { startdate: '2031-01-01T12:00:00.000Z', enddate: '2031-01-05T12:00:00.000Z' };
    const charge = { chargeId: 5, chargename: 'Room', price: 320, tax: 0, payeeId: 7 };
    const ids = { invoiceitemId: 4, customerguestinstanceId: 42 };
    const listed = { ...room, ...period, ...ids, quantity: 4, price: 320, comment: 'Quiet', charges: [charge] };
    const newer = {
      ...listed,
      baseprice: 90,
      price: 360,
      payeeId: 8,
      charges: [{ ...charge, price: 360, payeeId: 9 }],
    };
    const dialog = open(listed, of([newer]));
    dialog.form.patchValue({ comment: 'Sea view' });
    expect(await dialog.submitForm()).toBe(false);
    expect(post).not.toHaveBeenCalled();
    expect(dialog.form.value).toMatchObject({ price: '360.00', payeeId: 8, comment: 'Sea view' });

    expect(await dialog.submitForm()).toBe('Invoice Item Updated');
    expect(post.mock.lastCall).toMatchObject([
      '/invoices/updateInvoiceItem',
      {
        baseprice: 90,
        price: 360,
        payeeId: 8,
        comment: 'Sea view',
        charges: [{ chargeId: 5, price: 360, payeeId: 9 }],
      },
    ]);
  });

  it('warns before it changes or deletes an item that a colleague has billed since the list was loaded', async () => {
    const charge = { chargeId: 5, chargename: 'Room', price: 320, tax: 0, payeeId: 7 };
    const listed = { ...room, invoiceitemId: 4, customerguestinstanceId: 42, quantity: 4, price: 320 };
    for (const act of ['submitForm', 'deleteInvoiceItem'] as const) {
      const newer = { ...listed, charges: [{ ...charge, invoiceId: 1084 }] };
      const dialog = open({ ...listed, charges: [charge] }, of([newer]));
      expect(dialog.isBilled()).toBe(false);
      await dialog[act]();
      expect(post).not.toHaveBeenCalled();
      expect(dialog.isBilled()).toBe(true);
      TestBed.resetTestingModule();
    }
  });

  it('saves an item that nobody else has changed at once', async () => {
    const listed = { ...room, invoiceitemId: 4, customerguestinstanceId: 42, quantity: 4, price: 320, charges: [] };
    const dialog = open(listed, of([{ ...listed, totalCount: 1 }]));
    expect(await dialog.submitForm()).toBe('Invoice Item Updated');
  });
});
