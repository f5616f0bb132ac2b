import { inject, Injectable, signal } from '@angular/core';
import { Router } from '@angular/router';
import { BehaviorSubject, finalize, map, type Observable, tap } from 'rxjs';

import type { PaymentTerm } from '../companies/company.model';
import { AppServerService } from '../core/app-server.service';
import { CallBlockRegistry } from '../core/call-block-registry';
import { type ListSource, LoadedList, withRows } from '../core/loaded-list';
import { LoginService } from '../core/login.service';
import { NoticeService } from '../core/notices/notice.service';
import type { Rate, RateContext } from '../rates/rate.model';
import {
  defaultMetadata,
  type FinancialList,
  type FinancialListFormData,
  type FinancialListItem,
  FinancialListType,
  type InvoiceItemTemplate,
  type InvoiceMetadata,
  type SavedFinancialList,
} from './billing-setup.model';
import type { CreditMemo, CreditMemoFilter, CreditMemoStatusEntry } from './credit-memos/credit-memo.model';
import type {
  Charge,
  ChargeFilter,
  InvoiceItem,
  PayeeOption,
  SavedItem,
  SearchOption,
  TaxRate,
} from './invoice-item.model';
import type {
  BulkInvoice,
  Invoice,
  InvoiceFilter,
  InvoiceRow,
  InvoiceStatusEntry,
  PaymentMethodEntry,
} from './invoice.model';
import type { PostDateFilter, PostDateRecord } from './ledger/post-date.model';
import type { PaymentRequest, PaymentReset, RefundRequest } from './payments/payment.model';
import type { BilledRecord, DefaultPayee, InvoiceItemSchedule, ScheduledTemplate } from './schedule.model';

/** What a record's page gives to the invoice page, and the way back. */
export interface HandOver {
  savedCharges?: Charge[];
  returnGuestId?: number;
  /** "contact", or the customer's word for a stay. */
  returnGuestType?: string;
  guestManualSendOnly?: boolean;
  guestAutochargeCC?: boolean;
}

type OfInvoice = Pick<Invoice, 'invoiceId'>;

/** Invoices, their items and charges, and what they are made of. The arithmetic is in `pricing/`. */
@Injectable({ providedIn: 'root' })
export class InvoicesService {
  readonly #appServer = inject(AppServerService);
  readonly #callBlocks = inject(CallBlockRegistry);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly #router = inject(Router);

  readonly invoiceItemScheduleFrequencies = new BehaviorSubject(defaultMetadata.invoiceItemScheduleFrequencies);
  readonly invoiceItemScheduleFrequencyTypes = new BehaviorSubject(defaultMetadata.invoiceItemScheduleFrequencyTypes);
  readonly invoiceItemScheduleConfig = new BehaviorSubject(defaultMetadata.invoiceItemScheduleConfig);
  readonly payeeTypes = new BehaviorSubject(defaultMetadata.payeeTypes);
  readonly priceTypes = new BehaviorSubject(defaultMetadata.priceTypes);
  readonly taxRateTypes = new BehaviorSubject(defaultMetadata.taxRateTypes);
  readonly rateTypes = new BehaviorSubject(defaultMetadata.rateTypes);
  readonly subRateTypes = new BehaviorSubject(defaultMetadata.subRateTypes);
  /** Fills the eight above, and tells whether that failed. */
  readonly metadata = new LoadedList(() =>
    this.#appServer
      .getURL<InvoiceMetadata>(`/invoices/getInvoiceItemTemplateScheduleMetadata?customerId=${this.#customerId}`)
      .pipe(map((reply) => [reply])),
  );

  readonly invoiceList = new LoadedList((filter: object) => this.#ask<InvoiceRow[]>('getCustomerInvoices', filter));
  readonly itemList = new LoadedList((filter: object) => this.#ask<InvoiceItem[]>('getCustomerInvoiceItems', filter));
  readonly guestItemList = new LoadedList((ids: object) => this.#ask<InvoiceItem[]>('getGuestInvoiceItems', ids));
  readonly statusList = new LoadedList(() => this.#ask<InvoiceStatusEntry[]>('getInvoiceStatuses'));
  readonly templateList = new LoadedList(() => this.#ask<InvoiceItemTemplate[]>('getInvoiceItemTemplates'));
  readonly scheduleList = new LoadedList(() => this.#ask<InvoiceItemSchedule[]>('getInvoiceItemSchedules'));
  readonly termList = new LoadedList(() => this.#ask<PaymentTerm[]>('getPaymentTerms'));
  readonly accountingLists = new LoadedList(() => this.#askFinancial<FinancialList[]>('getFinancialListWithData'));
  readonly listsWithoutItems = new LoadedList(() => this.#askFinancial<FinancialList[]>('getfinanciallist'));
  readonly activeListItems = new LoadedList((financiallisttypeId: number) =>
    this.#askFinancial<FinancialListItem[]>('getFinancialListDetails', { financiallisttypeId }),
  );

  readonly invoices = this.invoiceList.stream;
  readonly invoiceItems = this.itemList.stream;
  readonly guestInvoiceItems = this.guestItemList.stream;
  readonly invoiceStatuses = this.statusList.stream;
  readonly invoiceItemTemplates = this.templateList.stream;
  readonly invoiceItemSchedules = this.scheduleList.stream;
  readonly paymentTerms = this.termList.stream;
  readonly financialListWithData = this.accountingLists.stream;
  readonly financialLists = this.listsWithoutItems.stream;
  readonly activeFinancialList = this.activeListItems.stream;
  readonly systemFinancialListTypeId: readonly number[] = Object.values(FinancialListType);
  /** What the last `addBulkInvoices` has made. */
  readonly bulkInvoices = new BehaviorSubject<BulkInvoice[]>([]);

  readonly saving = signal(false);
  /** Set it, then open the invoice page: that takes it, once. */
  handOver: HandOver = {};

  constructor() {
    this.metadata.stream.subscribe(([sent]) => {
      for (const name of Object.keys(defaultMetadata) as (keyof InvoiceMetadata)[])
        this[name].next((sent?.[name] ?? defaultMetadata[name]) as never);
    });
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

  /** One list of the metadata, for a field that says so when it didn't come. */
  choices<Name extends keyof InvoiceMetadata>(name: Name): ListSource<InvoiceMetadata[Name][number]> {
    return withRows<InvoiceMetadata[Name][number]>(
      this.metadata,
      () => this.metadata.rows()[0]?.[name] ?? defaultMetadata[name],
    );
  }

  getInvoiceStatuses(): void {
    this.statusList.load();
  }

  /** Loads all; with an id it gives a request for a list of that one, or of none. */
  getInvoiceItemTemplates(): void;
  getInvoiceItemTemplates(id: number | string): Observable<InvoiceItemTemplate[]>;
  getInvoiceItemTemplates(invoiceitemtemplateId?: number | string): unknown {
    if (invoiceitemtemplateId === undefined) return this.templateList.load();
    return this.#ask('getInvoiceItemTemplates', { invoiceitemtemplateId });
  }

  saveInvoiceItemTemplate(template: object): Observable<{ invoiceitemtemplateId: number }> {
    return this.#send('saveInvoiceItemTemplate', template);
  }

  /** Loads all; with an id it gives a request for a list of that one, or of none. */
  getInvoiceItemSchedules(): void;
  getInvoiceItemSchedules(id: number | string): Observable<InvoiceItemSchedule[]>;
  getInvoiceItemSchedules(invoiceitemscheduleId?: number | string): unknown {
    if (invoiceitemscheduleId === undefined) return this.scheduleList.load();
    return this.#ask('getInvoiceItemSchedules', { invoiceitemscheduleId });
  }

  getPaymentTerms(): void {
    this.termList.load();
  }

  /** Once for a sign-in; who changes a list clears the flag. */
  getFinancialListWithData(): void {
    if (this.#callBlocks._invoice.getListWithDataCalled) return this.accountingLists.loadOnce();
    this.#callBlocks._invoice.getListWithDataCalled = true;
    this.accountingLists.load();
  }

  getFinancialLists(): void {
    this.listsWithoutItems.load();
  }

  getFinancialListDetails(financiallisttypeId: number): void {
    this.activeListItems.load(financiallisttypeId);
  }

  resetFinancialListDetails(): void {
    this.activeListItems.clear();
  }

  getListFormData(financiallisttypeId: number): Observable<FinancialListFormData> {
    return this.#askFinancial('getListFormData', { financiallisttypeId });
  }

  saveCustomFinancialList(list: SavedFinancialList): Observable<{ financiallisttypeId?: number }> {
    return this.#changeLists('saveCustomFinancialList', list);
  }

  deleteFinancialListItem(item: { financiallistId: number; financiallisttypeId: number }): Observable<unknown> {
    return this.#changeLists('deleteFinancialListItem', item);
  }

  addSystemLists(typeIds: number[]): Observable<unknown> {
    return this.#changeLists('addSystemLists', { typeIds });
  }

  refreshAllLists(lists: FinancialList[]): Observable<unknown> {
    return this.#changeLists('refreshAllLists', { lists });
  }

  refreshCOAListObserver(): Observable<unknown> {
    return this.#changeLists('refreshCOAList');
  }

  refreshProductAndServicesistObserver(): Observable<unknown> {
    return this.#changeLists('refreshProductAndServicesList');
  }

  refreshClassesListObserver(): Observable<unknown> {
    return this.#changeLists('refreshClassesList');
  }

  getRecordsForPostDate(filter: PostDateFilter): Observable<PostDateRecord[]> {
    return this.#askFinancial('getRecordsForPostDate', filter);
  }

  /** `postDate` is "YYYY-MM-DD". */
  updatePostDateRecords({ records, postDate }: { records: PostDateRecord[]; postDate: string }): Observable<unknown> {
    return this.#appServer.post('/financial/updatePostDateRecords', {
      records: records.map(({ type, recordId }) => ({ type, recordId })),
      postDate,
      customerId: this.#customerId,
    });
  }

  getPaymentMethod(): Observable<PaymentMethodEntry[]> {
    return this.#ask('getPaymentMethod');
  }

  searchServiceItems(text: string): Observable<SearchOption[]> {
    return this.#ask('searchServiceItems', { text });
  }

  /** Without a page, all of them. */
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
    return this.#saving(this.#send('updateInvoice', invoice));
  }

  previewInvoice<Preview>(
    request: OfInvoice & { customerMessageId: number; payeeId: number | null; voidInvoice?: true },
  ): Observable<Preview> {
    return this.#send('previewInvoice', request);
  }

  voidInvoice(request: OfInvoice): Observable<unknown> {
    return this.#send('voidInvoice', request);
  }

  voidToUnbilled(request: OfInvoice): Observable<unknown> {
    return this.#send('voidToUnbilled', request);
  }

  deleteInvoice(request: OfInvoice & { deleteCharges?: true }): Observable<unknown> {
    return this.#send('deleteInvoice', request);
  }

  /** A payment that the gateway or a rule turns down comes back as `errMessage`. */
  payCharges(request: PaymentRequest): Observable<{ errMessage?: string }> {
    return this.#send('payCharges', request);
  }

  /** Charges all that remains to the payee's stored card or bank account. */
  chargePreAuthCc(request: OfInvoice & { chargeBankAcFlag: boolean }): Observable<{ message?: string }> {
    return this.#send('chargePreAuthCc/', request);
  }

  setAutoChargeFlag(request: OfInvoice & { flagValue: boolean }): Observable<unknown> {
    return this.#send('setAutoChargeFlag', request);
  }

  resetPaymentAmount(request: PaymentReset): Observable<{ result: string }> {
    return this.#send('resetPaymentAmount', request);
  }

  refundPayment(request: RefundRequest): Observable<{ result: string }> {
    return this.#send('refundPayment', request);
  }

  wnRefundPayment(request: RefundRequest): Observable<{ result: string }> {
    return this.#send('wnRefundPayment', request);
  }

  getQBAccess(): Observable<{ key: string; value: unknown }[]> {
    return this.#ask('getQBAccess');
  }

  getQBPayment(request: OfInvoice): Observable<string> {
    return this.#send('getQBPayment', request);
  }

  /** The total of each is what it can still pay. */
  getCreditmemoforpayee(
    invoiceId: number,
  ): Observable<Pick<CreditMemo, 'creditmemoId' | 'totalamount' | 'description'>[]> {
    return this.#ask('getCreditmemoforpayee', { invoiceId });
  }

  getCreditMemoListServices(filter: CreditMemoFilter): Observable<CreditMemo[]> {
    return this.#ask('getCreditMemoListServices', filter);
  }

  getCreditMemoStatus(): Observable<CreditMemoStatusEntry[]> {
    return this.#ask('getCreditMemoStatus');
  }

  getCreditMemoDetails(creditmemoId: number | string): Observable<CreditMemo[]> {
    return this.#ask('getCreditMemoDetails', { creditmemoId });
  }

  getCreditMemoClases(): Observable<{ listItems?: FinancialListItem[] }> {
    return this.#ask('getCreditMemoClases');
  }

  getCreditMemoProductServices(): Observable<{ listItems?: FinancialListItem[] }> {
    return this.#ask('getCreditMemoProductServices');
  }

  /** A refusal of the accounting system may come as the reply's `error`. */
  createCreditMemo(value: object): Observable<{ result?: { creditmemoId: number }; error?: unknown }> {
    return this.#send('createCreditMemo', value);
  }

  updateCreditMemo(value: object): Observable<{ error?: unknown }> {
    return this.#send('updateCreditMemo', value);
  }

  /** One invoice for each payee. The listed charges that went on one show it at once. */
  addBulkInvoices(charges: Charge[]): Observable<BulkInvoice[]> {
    return this.#send<BulkInvoice[]>('addBulkInvoices', { charges }).pipe(
      tap((made) => {
        const billed = new Map(
          made.flatMap(({ invoiceId, chargeIds }) => chargeIds?.map((id) => [id, invoiceId]) ?? []),
        );
        const marked = (charge: Charge) => ({ ...charge, invoiceId: billed.get(charge.chargeId!) ?? charge.invoiceId });
        this.itemList.set(this.itemList.rows().map((item) => ({ ...item, charges: item.charges.map(marked) })));
        this.bulkInvoices.next(made);
        if (billed.size < charges.length) this.itemList.retry();
        const count = made.length === 1 ? '1 invoice' : `${made.length} invoices`;
        const skipped = made.every(({ chargeIds }) => chargeIds) ? charges.length - billed.size : 0;
        void this.#notices.show(
          `${count} created` + (skipped ? `. ${skipped} of the charges had been invoiced already` : ''),
        );
      }),
    );
  }

  /** After the invoice page's work is done: back to the record that led there, or else to `address`. */
  leaveInvoice({ returnGuestId, returnGuestType }: HandOver, address: (string | number)[]): void {
    const kind = returnGuestType === 'contact' ? 'contact' : 'child';
    const next = returnGuestId && returnGuestType ? ['/main/records', kind, returnGuestId] : address;
    void this.#router.navigate(next, { replaceUrl: true });
  }

  getCustomerInvoiceItems(filter: ChargeFilter = {}): void {
    this.itemList.load(filter);
  }

  /** Exactly one of the two is set. */
  getGuestInvoiceItems(customerguestinstanceId: number | null, guestmasterId: number | null): void {
    this.guestItemList.load({ customerguestinstanceId, guestmasterId });
  }

  getGuestDefaultPayee(customerguestinstanceId: number | null, guestmasterId: number | null): Observable<DefaultPayee> {
    return this.#ask('getGuestDefaultPayee', { customerguestinstanceId, guestmasterId });
  }

  saveGuestDefaultPayee(
    value: DefaultPayee & { customerguestinstanceId: number | null; guestMasterId: number | null },
  ): Observable<unknown> {
    return this.#send('saveGuestDefaultPayee', value);
  }

  /** Sent as it is: here `userId` is the new payee, not who is signed in. */
  updateChargePayees(request: {
    charges: Charge[];
    userId: number | null;
    guestId: number | null;
  }): Observable<unknown> {
    return this.#appServer.post('/invoices/updateChargePayees', { ...request, customerId: this.#customerId }, true);
  }

  getScheduledTemplates({ guestmasterId, customerguestinstanceId }: BilledRecord): Observable<ScheduledTemplate[]> {
    const record = guestmasterId
      ? `guestmasterId=${guestmasterId}`
      : `customerguestinstanceId=${customerguestinstanceId}`;
    const query = guestmasterId || customerguestinstanceId ? `?${record}&customerId=${this.#customerId}` : '';
    return this.#appServer.getURL(`/invoices/getScheduledTemplates${query}`);
  }

  linkTemplateSchedule(value: object): Observable<unknown> {
    return this.#send('linkTemplateSchedule', value);
  }

  /** Given the day on which the user saw the next period start, the local server bills no other. */
  invoiceItemFromScheduledTemplate(
    lnkinvoiceiteminvoiceitemscheduleId: number,
    nextinvoicedate?: string,
  ): Observable<SavedItem> {
    return this.#send('invoiceItemFromScheduledTemplate', { lnkinvoiceiteminvoiceitemscheduleId, nextinvoicedate });
  }

  saveCharge(charge: Charge): Observable<unknown> {
    return this.#send('saveCharge', charge);
  }

  addInvoiceItem(item: InvoiceItem): Observable<SavedItem> {
    return this.#send('addInvoiceItem', item);
  }

  updateInvoiceItem(item: InvoiceItem): Observable<SavedItem> {
    return this.#send('updateInvoiceItem', item);
  }

  deleteInvoiceItem(item: InvoiceItem): Observable<unknown> {
    return this.#send('deleteInvoiceItem', item);
  }

  /** A financial schedule, or an item that is to be made later. */
  saveInvoiceItemSchedule(value: object): Observable<{ invoiceitemscheduleId?: number }> {
    return this.#send('saveInvoiceItemSchedule', value);
  }

  invoiceItemFromTemplate(request: object): Observable<Partial<InvoiceItem>> {
    return this.#send('invoiceItemFromTemplate', request);
  }

  updateFinancialPayees(customerguestinstanceId: number | null, ratetypeId: number): Observable<PayeeOption[]> {
    return this.#ask<PayeeOption[]>('updateFinancialPayees', { customerguestinstanceId, ratetypeId }).pipe(
      map((reply) => (Array.isArray(reply) ? reply : [])),
    );
  }

  getRates(context: RateContext): Observable<Rate[] | null> {
    return this.#ask('getRates', context);
  }

  /** The list takes the place of all rates of the context. */
  saveRates(request: RateContext & { rates: Rate[] }): Observable<unknown> {
    return this.#send('saveRates', request);
  }

  getTaxratesForGuest(request: object): Observable<TaxRate[]> {
    return this.#ask('getTaxratesForGuest', request);
  }

  get #customerId(): number | undefined {
    return this.#login.user.customerId;
  }

  #ask<T>(operation: string, body: object = {}): Observable<T> {
    return this.#appServer.query(`/invoices/${operation}`, { ...body, customerId: this.#customerId });
  }

  #send<T>(operation: string, body: object): Observable<T> {
    return this.#appServer.post(`/invoices/${operation}`, { ...body, customerId: this.#customerId });
  }

  #askFinancial<T>(operation: string, body: object = {}): Observable<T> {
    return this.#appServer.query(`/financial/${operation}`, { ...body, customerId: this.#customerId });
  }

  /** The next form that offers the lists' items asks for them again. */
  #changeLists<T>(operation: string, body: object = {}): Observable<T> {
    return this.#appServer
      .post<T>(`/financial/${operation}`, { ...body, customerId: this.#customerId })
      .pipe(finalize(() => (this.#callBlocks._invoice.getListWithDataCalled = false)));
  }

  #saving<T>(request: Observable<T>): Observable<T> {
    this.saving.set(true);
    return request.pipe(finalize(() => this.saving.set(false)));
  }
}
