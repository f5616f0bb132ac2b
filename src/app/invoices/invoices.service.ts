import { Location } from '@angular/common';
import { inject, Injectable, signal } from '@angular/core';
import { NavigationStart, Router } from '@angular/router';
import { BehaviorSubject, finalize, first, map, type Observable, of, switchMap, tap } from 'rxjs';

import type { PaymentTerm } from '../companies/company.model';
import { NoticeService } from '../core/notices/notice.service';
import { AppServerService } from '../core/requests/app-server.service';
import { type ListSource, LoadedList, withRows } from '../core/requests/loaded-list';
import { versionOf } from '../core/requests/version.model';
import type { NavigationInfo } from '../core/routing/navigation-info';
import { LoginService } from '../core/session/login.service';
import type { Rate, RateContext } from '../rates/rate.model';
import { roundCurrency, sum } from '../shared/money/money.model';
import { defaultMetadata, type InvoiceItemTemplate, type InvoiceMetadata } from './billing-setup.model';
import type {
  Charge,
  ChargeFilter,
  InvoiceItem,
  PayeeOption,
  SavedItem,
  SearchOption,
  TaxedPeriod,
  TaxRate,
} from './invoice-item.model';
import type { BulkInvoice, Invoice, InvoiceFilter, InvoiceRow, InvoiceStatusEntry, OfInvoice } from './invoice.model';
import type {
  BilledRecord,
  ChargesAtOnce,
  DefaultPayee,
  InvoiceItemSchedule,
  NewScheduledTemplate,
  ScheduledTemplate,
} from './schedule.model';

/** Data that a record's page passes to the invoice page. It also names the record to which the user returns. */
export interface HandOver {
  savedCharges?: Charge[];
  returnGuestId?: number;
  /** "contact", or the customer's word for a stay. */
  returnGuestType?: string;
  guestManualSendOnly?: boolean;
  guestAutochargeCC?: boolean;
}

/** Requests for invoices, their items and charges, templates and schedules. The folder `pricing` calculates the prices. */
@Injectable({ providedIn: 'root' })
export class InvoicesService {
  readonly #appServer = inject(AppServerService);
  readonly #location = inject(Location);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly #router = inject(Router);

  /** The lists for the select fields of forms. The server sends them all in a single row. Use `choices` to read them. */
  readonly metadata = new LoadedList(() =>
    this.#appServer
      .getURL<InvoiceMetadata>(`/invoices/getInvoiceItemTemplateScheduleMetadata?customerId=${this.#customerId}`)
      .pipe(map((reply) => [reply])),
  );

  readonly invoiceList = new LoadedList((filter: InvoiceFilter & { page?: number }) =>
    this.#ask<InvoiceRow[]>('getCustomerInvoices', filter),
  );
  readonly itemList = new LoadedList((filter: ChargeFilter, everyPage: boolean) => this.#items(filter, everyPage));
  readonly guestInvoiceItems = new LoadedList((record: BilledRecord) =>
    this.#ask<InvoiceItem[]>('getGuestInvoiceItems', record),
  );
  readonly invoiceStatuses = new LoadedList(() => this.#ask<InvoiceStatusEntry[]>('getInvoiceStatuses'));
  readonly invoiceItemTemplates = new LoadedList(() => this.#ask<InvoiceItemTemplate[]>('getInvoiceItemTemplates'));
  readonly invoiceItemSchedules = new LoadedList(() => this.#ask<InvoiceItemSchedule[]>('getInvoiceItemSchedules'));
  readonly termList = new LoadedList(() => this.#ask<PaymentTerm[]>('getPaymentTerms'));

  readonly invoiceItems = this.itemList.stream;
  /** The invoices that the last `addBulkInvoices` has created. */
  readonly bulkInvoices = new BehaviorSubject<BulkInvoice[]>([]);

  readonly saving = signal(false);
  /** Set it before you open the invoice page, which removes it. */
  handOver: HandOver = {};

  constructor() {
    this.#login.sessionStarted.subscribe(() => this.getInvoiceItemTemplateScheduleMetadata());
    this.#login.sessionEnded.subscribe(() => {
      this.bulkInvoices.next([]);
      this.handOver = {};
    });
    if (this.#customerId) this.getInvoiceItemTemplateScheduleMetadata();
  }

  getInvoiceItemTemplateScheduleMetadata(): void {
    this.metadata.load();
  }

  /** One list of the metadata with its loading state, for a select field. */
  choices<Name extends keyof InvoiceMetadata>(name: Name): ListSource<InvoiceMetadata[Name][number]> {
    return withRows<InvoiceMetadata[Name][number]>(
      this.metadata,
      () => this.metadata.rows()[0]?.[name] ?? defaultMetadata[name],
    );
  }

  getInvoiceStatuses(): void {
    this.invoiceStatuses.load();
  }

  /** Without an id, loads the list of all templates. With an id, requests one template, in a list that may be empty. */
  getInvoiceItemTemplates(): void;
  getInvoiceItemTemplates(id: number | string): Observable<InvoiceItemTemplate[]>;
  getInvoiceItemTemplates(invoiceitemtemplateId?: number | string): unknown {
    if (invoiceitemtemplateId === undefined) return this.invoiceItemTemplates.load();
    return this.#ask('getInvoiceItemTemplates', { invoiceitemtemplateId });
  }

  saveInvoiceItemTemplate(template: Partial<InvoiceItemTemplate>): Observable<{ invoiceitemtemplateId: number }> {
    return this.#save('saveInvoiceItemTemplate', template, template.invoiceitemtemplateId);
  }

  /** Without an argument, loads the list of all schedules. With an id, requests one schedule; with a record, its schedules. */
  getInvoiceItemSchedules(): void;
  getInvoiceItemSchedules(
    of: number | string | { customerguestinstanceId: number | null; guestMasterId: number | null },
  ): Observable<InvoiceItemSchedule[]>;
  getInvoiceItemSchedules(of?: number | string | object): unknown {
    if (of === undefined) return this.invoiceItemSchedules.load();
    return this.#ask('getInvoiceItemSchedules', typeof of === 'object' ? of : { invoiceitemscheduleId: of });
  }

  getPaymentTerms(): void {
    this.termList.load();
  }

  /** @public Not used by any page. */
  getPayees(): Observable<PayeeOption[]> {
    return this.#ask('getPayees');
  }

  /** @public Not used by any page. */
  searchGuests(text: string): Observable<SearchOption[]> {
    return this.#ask('searchGuests', { text });
  }

  searchServiceItems(text: string): Observable<SearchOption[]> {
    return this.#ask('searchServiceItems', { text });
  }

  /** Loads one page of invoices, or all invoices if no page is given. */
  getCustomerInvoices(filter: InvoiceFilter & { page?: number } = {}): void {
    this.invoiceList.load(filter);
  }

  getInvoice(invoiceId: number): Observable<Invoice> {
    return this.#ask('getInvoice', { invoiceId });
  }

  addInvoice(invoice: Invoice): Observable<OfInvoice> {
    return this.#saving(this.#send('addInvoice/', invoice));
  }

  updateInvoice(invoice: Invoice): Observable<unknown> {
    return this.#saving(this.#update('updateInvoice', invoice, versionOf(invoice)));
  }

  /** Updates an invoice in the background. */
  updateBeside(invoice: Invoice): Observable<unknown> {
    return this.#updateBeside('updateInvoice', invoice);
  }

  previewInvoice<Preview>(
    request: OfInvoice & { customerMessageId: number; payeeId: number | null; voidInvoice?: true },
  ): Observable<Preview> {
    return this.#appServer.blocking(this.#ask('previewInvoice', request));
  }

  voidInvoice(request: OfInvoice): Observable<unknown> {
    return this.#update('voidInvoice', request, undefined);
  }

  voidToUnbilled(request: OfInvoice): Observable<unknown> {
    return this.#update('voidToUnbilled', request, undefined);
  }

  deleteInvoice(request: OfInvoice & { deleteCharges?: true }): Observable<unknown> {
    return this.#update('deleteInvoice', request, undefined);
  }

  getQBAccess(): Observable<{ key: string; value: unknown }[]> {
    return this.#ask('getQBAccess');
  }

  /** Creates one invoice per payee. The listed charges show their new invoice immediately. */
  addBulkInvoices(charges: Charge[]): Observable<BulkInvoice[]> {
    return this.#send<BulkInvoice[]>('addBulkInvoices', { charges }).pipe(
      tap((made) => {
        const billed = new Map(
          made.flatMap(({ invoiceId, chargeIds }) => chargeIds?.map((id) => [id, invoiceId]) ?? []),
        );
        const marked = (charge: Charge) => ({ ...charge, invoiceId: billed.get(charge.chargeId!) ?? charge.invoiceId });
        this.itemList.set(this.itemList.rows().map((item) => ({ ...item, charges: item.charges.map(marked) })));
        this.bulkInvoices.next(made);
        const count = made.length === 1 ? '1 invoice' : `${made.length} invoices`;
        const skipped = made.every(({ chargeIds }) => chargeIds) ? charges.length - billed.size : 0;
        const leftOut = skipped === 1 ? '1 charge was left out: it' : `${skipped} charges were left out: each`;
        const reasons = 'is on an invoice already, has an open price, or its payee has a credit';
        void this.#notices.show(`${count} created` + (skipped ? `. ${leftOut} ${reasons}` : ''));
      }),
    );
  }

  /** Leaves the invoice page. Returns to the record from which the user came, or else opens `address`. */
  leaveInvoice({ returnGuestId, returnGuestType }: HandOver, address: (string | number)[]): void {
    const router = this.#router;
    const kind = returnGuestType === 'contact' ? 'contact' : 'child';
    const record = returnGuestId && returnGuestType && ['/main/records', kind, returnGuestId];
    // Dialogs with the results of the change may still open on the next page.
    const info: NavigationInfo = { redirectedFrom: router.url };
    const open = (more?: NavigationInfo) =>
      void router.navigate(record || address, { replaceUrl: true, info: { ...info, ...more } });
    // If the user is leaving the page already, `Leaving` goes on with that.
    if (!record || router.currentNavigation()) return open();
    // The record is the previous page in the browser's history. "Back" would close the dialogs, so `open` replaces it when the
    // browser has gone back.
    router.events.pipe(first((event) => event instanceof NavigationStart)).subscribe(() => open({ isByUser: true }));
    this.#location.back();
  }

  /** Loads one page of invoice items, or with `everyPage` all of them. */
  getCustomerInvoiceItems(filter: ChargeFilter = {}, everyPage = false): void {
    this.itemList.load(filter, everyPage);
  }

  /** Requests the items of all pages. The loaded list stays unchanged. */
  everyInvoiceItem(filter: ChargeFilter): Observable<InvoiceItem[]> {
    return this.#appServer.blocking(this.#items(filter, true));
  }

  /** @public Finds an item in the loaded list. Not used by any page. */
  findCustomerInvoiceItem(id: number): InvoiceItem | undefined {
    return this.itemList.rows().find(({ invoiceitemId }) => invoiceitemId === id);
  }

  /** Loads the items of a stay or a contact. Exactly one of the two ids is set. */
  getGuestInvoiceItems(customerguestinstanceId: number | null, guestmasterId: number | null): void {
    this.guestInvoiceItems.load({ customerguestinstanceId, guestmasterId });
  }

  /** Requests the newest version of an item. Items without a record are read from the list of all items. */
  newestInvoiceItem(item: Partial<InvoiceItem>): Observable<InvoiceItem | undefined> {
    const { invoiceitemId, customerguestinstanceId: stayId = null, guestMasterId = null } = item;
    const record = { customerguestinstanceId: stayId, guestmasterId: stayId ? null : guestMasterId };
    const find = (rows: InvoiceItem[]) => rows.find((row) => Number(row.invoiceitemId) === Number(invoiceitemId));
    const list = find(this.guestInvoiceItems.rows()) ? this.guestInvoiceItems : this.itemList;
    const items = stayId || guestMasterId ? this.#ask<InvoiceItem[]>('getGuestInvoiceItems', record) : list.newest();
    return items.pipe(map(find));
  }

  getGuestDefaultPayee(customerguestinstanceId: number | null, guestmasterId: number | null): Observable<DefaultPayee> {
    return this.#ask('getGuestDefaultPayee', { customerguestinstanceId, guestmasterId });
  }

  /** Saves the default payee in the background. Subscribe only if the reply leads to a question. */
  saveGuestDefaultPayee(
    value: DefaultPayee & { customerguestinstanceId: number | null; guestMasterId: number | null },
    isAwaited: boolean,
  ): Observable<unknown> {
    const operation = 'saveGuestDefaultPayee';
    return isAwaited ? this.#update(operation, value, versionOf(value)) : this.#updateBeside(operation, value);
  }

  /** Sends no id of the signed-in user, because `userId` means the new payee in this request. */
  updateChargePayees(request: {
    charges: Charge[];
    userId: number | null;
    guestId: number | null;
  }): Observable<unknown> {
    return this.#appServer.update(
      '/invoices/updateChargePayees',
      { ...request, customerId: this.#customerId },
      undefined,
      true,
    );
  }

  getScheduledTemplates({ guestmasterId, customerguestinstanceId }: BilledRecord): Observable<ScheduledTemplate[]> {
    const record = guestmasterId
      ? `guestmasterId=${guestmasterId}`
      : `customerguestinstanceId=${customerguestinstanceId}`;
    const query = guestmasterId || customerguestinstanceId ? `?${record}&customerId=${this.#customerId}` : '';
    return this.#appServer.getURL(`/invoices/getScheduledTemplates${query}`);
  }

  /** Links a template and a schedule to a record. With `unlink`, it removes the link. */
  linkTemplateSchedule(
    value: NewScheduledTemplate | { unlink: true; lnkinvoiceiteminvoiceitemscheduleId: number },
  ): Observable<unknown> {
    return this.#save('linkTemplateSchedule', value, 'unlink' in value);
  }

  /** Previews what a new schedule would charge immediately. The list has one row. */
  getChargesAtOnce(link: NewScheduledTemplate): Observable<ChargesAtOnce[]> {
    return this.#ask<ChargesAtOnce>('getChargesAtOnce', link).pipe(map((reply) => [reply]));
  }

  /** Requests what staff have to charge or invoice by hand for a stay, in sentences. */
  getBillingHints(customerguestinstanceId: number): Observable<string[]> {
    return this.#ask('getBillingHints', { customerguestinstanceId });
  }

  /**
   * Creates the next charge of a schedule. It sends the first day of the period that the user has seen, so the server can't
   * bill a different period by mistake.
   */
  invoiceItemFromScheduledTemplate(
    lnkinvoiceiteminvoiceitemscheduleId: number,
    nextinvoicedate?: string,
  ): Observable<SavedItem> {
    return this.#send('invoiceItemFromScheduledTemplate', { lnkinvoiceiteminvoiceitemscheduleId, nextinvoicedate });
  }

  saveCharge(charge: Charge): Observable<unknown> {
    return this.#update('saveCharge', charge, undefined);
  }

  /** @public Saves all charges of an item. Not used by any page. */
  saveCharges({ price, charges }: Pick<InvoiceItem, 'price' | 'charges'>): void {
    if (roundCurrency(sum(charges.map((charge) => charge.price))) !== Number(price)) {
      void this.#notices.show('The sum of charges must match the Invoice Item amount');
      return;
    }
    const failed = (failure: unknown) => this.#notices.failed(failure);
    this.#appServer.post('/invoices/saveCharges/', charges, true).subscribe({ error: failed });
  }

  addInvoiceItem(item: InvoiceItem): Observable<SavedItem> {
    return this.#send('addInvoiceItem', item);
  }

  updateInvoiceItem(item: InvoiceItem): Observable<SavedItem> {
    return this.#update('updateInvoiceItem', item, versionOf(item));
  }

  deleteInvoiceItem(item: InvoiceItem): Observable<unknown> {
    return this.#update('deleteInvoiceItem', item, undefined);
  }

  /** Saves a financial schedule, or an invoice item that will be created later. */
  saveInvoiceItemSchedule(
    value: Partial<InvoiceItemSchedule> | InvoiceItem,
    id?: number,
  ): Observable<{ invoiceitemscheduleId?: number }> {
    return this.#save('saveInvoiceItemSchedule', value, id);
  }

  invoiceItemFromTemplate(
    request: Pick<InvoiceItem, 'customerguestinstanceId' | 'assignedguestinstanceId' | 'guestmasterId'> & {
      invoiceitemtemplateId: number;
      financialPayeeId?: number;
    },
  ): Observable<Partial<InvoiceItem>> {
    return this.#appServer.blocking(this.#ask('invoiceItemFromTemplate', request));
  }

  updateFinancialPayees(customerguestinstanceId: number | null, ratetypeId: number): Observable<PayeeOption[]> {
    return this.#ask<PayeeOption[]>('updateFinancialPayees', { customerguestinstanceId, ratetypeId }).pipe(
      map((reply) => (Array.isArray(reply) ? reply : [])),
    );
  }

  getRates(context: RateContext): Observable<Rate[] | null> {
    return this.#ask('getRates', context);
  }

  /** Replaces all rates of the record or room with the given list. */
  saveRates(request: RateContext & { rates: Rate[] }): Observable<unknown> {
    return this.#update('saveRates', request, versionOf(request));
  }

  getTaxratesForGuest(request: TaxedPeriod): Observable<TaxRate[]> {
    return this.#ask('getTaxratesForGuest', request);
  }

  get #customerId(): number | undefined {
    return this.#login.user.customerId;
  }

  #ask<T>(operation: string, body: object = {}): Observable<T> {
    return this.#appServer.query(`/invoices/${operation}`, { ...body, customerId: this.#customerId });
  }

  #updateBeside(operation: string, body: object): Observable<unknown> {
    return this.#appServer.updateBeside(
      `/invoices/${operation}`,
      { ...body, customerId: this.#customerId },
      versionOf(body),
    );
  }

  #items(filter: ChargeFilter, everyPage: boolean): Observable<InvoiceItem[]> {
    return this.#ask<InvoiceItem[]>('getCustomerInvoiceItems', filter).pipe(
      switchMap((items) => {
        const { page = 1, perPage = 0, totalCount = 0 } = items[0] ?? {};
        if (!everyPage || page * perPage >= totalCount) return of(items);
        const others = this.#items({ ...filter, page: page + 1 }, everyPage);
        return others.pipe(map((more) => [...items, ...more]));
      }),
    );
  }

  #send<T>(operation: string, body: object): Observable<T> {
    return this.#appServer.post(`/invoices/${operation}`, { ...body, customerId: this.#customerId });
  }

  #save<T>(operation: string, body: object, id: unknown): Observable<T> {
    return this.#appServer.save(
      `/invoices/${operation}`,
      { ...body, customerId: this.#customerId },
      id,
      versionOf(body),
    );
  }

  #update<T>(operation: string, body: object, version: number | undefined): Observable<T> {
    return this.#appServer.update(`/invoices/${operation}`, { ...body, customerId: this.#customerId }, version);
  }

  #saving<T>(request: Observable<T>): Observable<T> {
    this.saving.set(true);
    return request.pipe(finalize(() => this.saving.set(false)));
  }
}
