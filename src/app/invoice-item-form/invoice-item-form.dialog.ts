/*
 * Backs the dialog in which one invoice item, or the schedule of a recurring one, is entered,
 * priced, saved or deleted. Data flows one way: the form's values are laid over the opened item in
 * `#entered`, `rates` finds the tax rates for that, and `item` adds taxes and sums to give what
 * `submitForm` sends. `#made` holds template values without a field, and `#opened` lays them over
 * the stored row, so both feed back into `#entered`. Applying a template therefore writes to
 * `#made` and to the form, and the signals recalculate the rest. Before a save, the `Editor` asks
 * `#problem` and `#mayBeSaved`, which waits for rates still loading.
 */
import {
  Component,
  computed,
  DestroyRef,
  effect,
  inject,
  Injector,
  signal,
  type Signal,
  untracked,
} from '@angular/core';
import { takeUntilDestroyed, toObservable, toSignal } from '@angular/core/rxjs-interop';
import { FormGroup } from '@angular/forms';
import { DateTime } from 'luxon';
import { firstValueFrom, from, map, type Observable, skip, tap } from 'rxjs';

import { NoticeService } from '../core/notices/notice.service';
import { type ListSource, LoadedList } from '../core/requests/loaded-list';
import { LoginService } from '../core/session/login.service';
import { PayeeType, PriceType } from '../invoices/billing-setup.model';
import { FinancialFormControlComponent } from '../invoices/financial-lists/financial-form-control.component';
import { FinancialListsService } from '../invoices/financial-lists/financial-lists.service';
import type { InvoiceItem } from '../invoices/invoice-item.model';
import { InvoicesService } from '../invoices/invoices.service';
import { namedAnew } from '../invoices/pricing/naming.model';
import { hasBorderNight, isByTime, pricingProblem } from '../invoices/pricing/pricing.model';
import {
  keepsTaxes,
  ratesOfCharges,
  splitAtThresholds,
  updateChargeTax,
  withSums,
} from '../invoices/pricing/taxes.model';
import { ContactFieldComponent } from '../records/contact-field/contact-field.component';
import { pickedDay, today, zonedMoment, zonedParts } from '../shared/dates/days';
import { startToday } from '../shared/dates/passing-days';
import { injectDialog } from '../shared/dialogs/dialog';
import { injectDialogs } from '../shared/dialogs/dialogs';
import { optional, preset } from '../shared/forms/controls';
import { Editor } from '../shared/forms/editor';
import { formParts } from '../shared/forms/form-parts';
import { ChargeRates } from './charge-rates';
import { InvoiceChargeFormComponent } from './invoice-charge-form.component';
import { InvoiceItemAssigneeComponent } from './invoice-item-assignee.component';
import { ItemDraft } from './item-draft';
import { enteredItem, filledForm, formValues } from './item-form';
import { ItemRules } from './item-rules';
import { ItemSaver } from './item-saver';

/**
 * The dialog for an invoice item and its charges. It edits a copy, and closes with true after the item was saved or deleted.
 */
@Component({
  selector: 'app-invoice-item-form',
  imports: [
    ContactFieldComponent,
    FinancialFormControlComponent,
    formParts,
    InvoiceChargeFormComponent,
    InvoiceItemAssigneeComponent,
  ],
  templateUrl: './invoice-item-form.dialog.html',
  styles: `
    .template {
      padding-top: 0.375rem;
    }
    .caution {
      margin: 0;
      padding: 0.625rem 0.875rem;
      border-radius: 0.5rem;
      color: var(--warning);
      background: var(--warning-container);
    }
    section > .field-row > mat-slide-toggle {
      flex: none;
    }
    [aria-busy='true'] app-invoice-charge-form {
      cursor: progress;
    }
  `,
})
export class InvoiceItemFormComponent {
  readonly #destroyed = inject(DestroyRef);
  readonly #dialogs = injectDialogs();
  readonly #injector = inject(Injector);
  readonly #notices = inject(NoticeService);
  /**
   * An empty time zone of the user falls back to `local`, the zone of the browser.
   */
  readonly #zone = inject(LoginService).user.timeZone || 'local';
  readonly #saver = new ItemSaver();
  readonly service = inject(InvoicesService);
  readonly financialLists = inject(FinancialListsService);
  readonly dialog = injectDialog<Partial<InvoiceItem>, true>();

  readonly heading = this.dialog.data.template
    ? 'Scheduled Invoice Item'
    : `${this.dialog.data.invoiceitemId ? 'Edit' : 'New'} Invoice Item`;
  readonly payee = { tagName: 'Payee*', tagId: 'payee' };
  readonly earliest = DateTime.utc(2000);
  readonly latest = DateTime.utc(2099, 12, 31);
  readonly priceTypes = this.service.choices('priceTypes');
  readonly taxRateTypes = this.service.choices('taxRateTypes');
  readonly rateTypes = this.service.choices('rateTypes');

  readonly form = filledForm(this.dialog.data);
  /**
   * Kept apart from `form`, whose values `enteredItem` copies into the item. Only schedules use
   * these times, and `submitForm` joins them with the dates.
   */
  readonly times = new FormGroup({ startTime: preset('00:00'), endTime: preset('00:00') });
  /**
   * `#opened` is passed as a function because it is initialized further down and itself reads
   * `editor`.
   */
  readonly #rules: ItemRules = new ItemRules(this.form, () => this.#opened());
  readonly #draft = new ItemDraft(this.form, this.#rules);
  readonly editor = new Editor({
    ...this.#draft.options,
    form: this.form,
    // A function, as the `Editor` may ask for the row at any time. New items and schedules have
    // none.
    row: () => this.#listed(),
    // `untracked`, because a reloaded list must not restart the form.
    load: () => this.#listed() && untracked(() => this.service.newestInvoiceItem(this.dialog.data)),
    problem: (): string => this.#problem(),
    // Answers true at once in the plain case. Only pending rates or an invoiced charge need the
    // asynchronous check.
    prepare: (): boolean | Promise<boolean> => !(this.rates.pending() || this.isBilled()) || this.#mayBeSaved(),
    save: () => this.submitForm(),
    saved: (notice: string) => this.#closeWith(notice),
  });
  /** Values from the applied template that have no field in the form. */
  readonly #made = signal<Partial<InvoiceItem>>({});
  /** All values of the item that have no field in the form. */
  readonly #opened: Signal<Partial<InvoiceItem>> = computed(() => ({
    ...(this.editor.stored() ?? this.dialog.data),
    ...this.#made(),
  }));
  /**
   * One charge on an invoice is enough to make the whole item count as billed.
   */
  readonly isBilled = computed(() => Boolean(this.#opened().charges?.some(({ invoiceId }) => invoiceId)));
  /**
   * Reading `editor.events()` makes this signal depend on the form, which isn't a signal itself.
   * Without it, typing wouldn't recalculate the item, and its taxes and price would go stale.
   */
  readonly #entered = computed((): InvoiceItem => (this.editor.events(), enteredItem(this.form, this.#opened())));
  readonly rates = new ChargeRates(this.#entered);
  /** The item as a save would send it. */
  readonly item = computed((): InvoiceItem => {
    const [item, stored] = [this.#entered(), this.editor.stored()];
    // `kept` holds the stored charges if their taxes still apply to the edited item. It is
    // undefined for a new item, so all its charges get freshly loaded rates.
    const kept = stored && keepsTaxes(stored, item) ? stored.charges : undefined;
    const charges = item.charges.map((charge) => {
      // With kept taxes, a stored charge 7 at 50 that is still at 50 is passed on untouched. If
      // its price becomes 60, its tax is recalculated, but from the rates of the stored charges
      // instead of the loaded ones.
      if (kept?.some((old) => old.chargeId === charge.chargeId && old.price === charge.price)) return charge;
      const locationrates = kept ? ratesOfCharges(kept) : this.rates.of(charge);
      return updateChargeTax({ ...charge, locationrates }, item);
    });
    // Sums come last, because they must include the taxes just calculated for the charges.
    return withSums({ ...item, charges }, this.taxRateTypes.rows());
  });
  readonly isByTime = computed(() => isByTime(this.#entered()));
  readonly endHint = computed(() => {
    // The end date means different days: with a border night it is itself the last night,
    // otherwise the morning after. Other price types get no hint.
    const item = this.#entered();
    if (item.pricetypeId !== PriceType.nightly) return '';
    return hasBorderNight(item) ? 'The last night' : 'The morning after the last night';
  });
  readonly taxHint = computed(() => {
    const { customerguestinstanceId, assignedguestinstanceId } = this.#entered();
    return customerguestinstanceId || assignedguestinstanceId ? '' : 'Taxes follow the address of the Assigned Record';
  });

  /**
   * This choice and `financialPayee` are outside `form`, so picking a template doesn't change the
   * item until `apply` runs.
   */
  readonly fromTemplateId = optional<number>();
  readonly financialPayee = optional<number>();
  readonly #templateId = toSignal(this.fromTemplateId.valueChanges);
  readonly #financialPayeeId = toSignal(this.financialPayee.valueChanges);
  readonly #template = computed(() =>
    this.service.invoiceItemTemplates
      .rows()
      .find(({ invoiceitemtemplateId }) => invoiceitemtemplateId === this.#templateId()),
  );
  readonly needsFinancialPayee = computed(() => this.#template()?.payeetypeId === PayeeType.financial);
  /**
   * Used for its truthiness: a template must be chosen, and also a payee if the template is for a
   * financial payee.
   */
  readonly canApply = computed(() => this.#template() && (!this.needsFinancialPayee() || this.#financialPayeeId()));
  /** The stay whose payees are offered if the template needs a payee. The user may choose it after the template. */
  readonly #stayId = computed(() => {
    // The customer's stay takes precedence over the assigned record, and null means that there is
    // no stay to load payees for.
    const { customerguestinstanceId, assignedguestinstanceId } = this.#entered();
    return customerguestinstanceId ?? assignedguestinstanceId ?? null;
  });
  readonly #payees = new LoadedList((stayId: number, ratetypeId: number) =>
    this.service.updateFinancialPayees(stayId, ratetypeId).pipe(
      tap(({ length }) => length || void this.#notices.show('No payees available', '')),
      map((payees) =>
        payees.map(({ payeeId, firstName, lastName }) => ({ value: payeeId, text: `${firstName} ${lastName}` })),
      ),
    ),
  );
  /** The payees of the stay, and a payee who was chosen earlier. */
  readonly payees: ListSource<{ value: number; text: string }> = {
    rows: () => {
      const [offered, { payeeId }] = [this.#payees.rows(), this.#entered()];
      // The current payee is added only if the loaded list lacks it. For example, payee 5 with
      // offered payees 8 and 9 gives three rows, so the field can still show its value.
      if (!payeeId || offered.some(({ value }) => value === payeeId)) return offered;
      return [{ value: payeeId, text: 'The payee below' }, ...offered];
    },
    // Without a stay no payees are requested, so the field must not appear to be loading.
    loading: () => Boolean(this.#stayId()) && this.#payees.loading(),
    failure: () => this.#payees.failure(),
    retry: () => this.#payees.retry(),
  };

  constructor() {
    const { data } = this.dialog;
    this.service.metadata.loadOnce();
    this.service.getInvoiceItemTemplates();
    this.financialLists.getFinancialListWithData();

    if (data.template) this.#showSchedule(data);
    if (data.autoTemplate) this.invoiceItemFromTemplate(data.invoiceitemtemplateId!);
    if (data.correctDates) this.#enterDates(data.correctDates);

    // A computed, so that the effect below reruns only when the answer flips. The notice thus
    // doesn't reappear with each keystroke while a payee is missing.
    const lacksPayee = computed(
      () => this.#entered().taxable && this.#entered().charges.some(({ payeeId }) => !payeeId),
    );
    effect(() => lacksPayee() && void this.#notices.show('Payee must be set'));
    // Only a change of the stay may rerun this effect. `updateFinancialPayees` also reads the
    // template, which `untracked` keeps from becoming a dependency.
    effect(() => (this.#stayId(), untracked(() => this.updateFinancialPayees())));
    // `toObservable` first emits the value it starts with. `skip(1)` drops it, so that opening the
    // dialog doesn't request the template again.
    toObservable(computed(() => this.#entered().assignedguestinstanceId))
      .pipe(skip(1))
      .subscribe(() => this.#followAssignedRecord());
    // The payee for the template follows the item's payee until the user picks another. `setValue`
    // leaves the control pristine, so following goes on, and a `reset` starts it again.
    this.form.controls.payeeId.valueChanges
      .pipe(takeUntilDestroyed())
      .subscribe((payeeId) => this.financialPayee.pristine && this.financialPayee.setValue(payeeId));
  }

  updateFinancialPayees(): void {
    const stayId = this.#stayId();
    // Resetting also makes the control pristine again. The list is cleared before loading so that
    // payees of the previous stay can't be chosen.
    this.financialPayee.reset(this.form.controls.payeeId.value);
    this.#payees.clear();
    if (stayId && this.needsFinancialPayee()) this.#payees.load(stayId, this.#template()!.ratetypeId);
  }

  apply(): void {
    // `patchValue` doesn't mark controls or the form as dirty, so the applied template is marked
    // as a change here. A template must be chosen before this is called.
    this.form.markAsDirty();
    this.invoiceItemFromTemplate(this.#templateId()!);
  }

  invoiceItemFromTemplate(invoiceitemtemplateId: number): void {
    const { customerguestinstanceId, guestMasterId: guestmasterId } = this.#entered();
    const financialPayeeId = (this.needsFinancialPayee() && this.financialPayee.value) || undefined;
    // The template's end date is dropped, because `#takeFirstPeriod` fills in the end.
    this.#takeTemplate({ invoiceitemtemplateId, financialPayeeId }, ({ startdate, enddate: _end, ...made }) => {
      const kept = { customerguestinstanceId, guestmasterId, invoiceItemTemplateId: invoiceitemtemplateId };
      // Set before the rules run, because they read `#opened`, which includes `#made`. `kept`
      // comes last so that the item's own customer and guest win over the response. Its template
      // id is what `#followAssignedRecord` looks for later.
      this.#made.set({ ...made, ...kept });
      this.form.patchValue({ ...formValues(made), quantity: 1 });
      this.#takeFirstPeriod(startdate);
      this.#rules.reprice();
      this.#rules.takePatterns();
      this.#rules.fillPatterns();
      // Clears the choice once it is applied. Otherwise `#problem` would keep asking for the
      // template to be applied.
      this.fromTemplateId.reset();
      this.financialPayee.reset();
    });
  }

  /**
   * The user may choose the assigned record after the template. Then its arrival, its guest and its rate count, except for what
   * the user has entered.
   */
  #followAssignedRecord(): void {
    const { invoiceItemTemplateId: invoiceitemtemplateId } = this.#made();
    if (!invoiceitemtemplateId) return;
    this.#takeTemplate({ invoiceitemtemplateId }, ({ startdate, payeeId, pricetypeId, baseprice }) => {
      const { controls } = this.form;
      // The price fields count as a group: if the user has touched just one, for example the
      // quantity, neither the price type nor the base price is overwritten.
      const priceFields = [controls.pricetypeId, controls.baseprice, controls.quantity, controls.price];
      const isPriced = priceFields.some(({ dirty }) => dirty);
      // The price type may come from a label of the record.
      this.#made.update((made) => ({ ...made, pricetypeId }));
      this.form.patchValue({ ...(payeeId && { payeeId }), ...(!isPriced && formValues({ pricetypeId, baseprice })) });
      this.#takeFirstPeriod(startdate);
    });
  }

  /**
   * Requests the item that a template would give for the current stay and guest, then passes it to
   * `take`. Both callers run it outside or after injection, so the `DestroyRef` is passed
   * explicitly, and a response after closing is ignored.
   */
  #takeTemplate(
    chosen: { invoiceitemtemplateId: number; financialPayeeId?: number },
    take: (made: Partial<InvoiceItem>) => void,
  ): void {
    const { customerguestinstanceId, assignedguestinstanceId, guestMasterId: guestmasterId } = this.#entered();
    this.service
      .invoiceItemFromTemplate({ customerguestinstanceId, assignedguestinstanceId, guestmasterId, ...chosen })
      .pipe(takeUntilDestroyed(this.#destroyed))
      .subscribe({
        next: ({ payeeId, ...made }) => {
          const { value, dirty } = this.form.controls.payeeId;
          // Keeps a payee that the user has entered, unless the user has chosen one for the template.
          const isKept = dirty && value && !chosen.financialPayeeId;
          // If the user entered payee 5 and the template gives 9, `take` gets 5, but 9 if a payee
          // was chosen for the template. Without a payee in the response the property is left out,
          // so patching the form keeps its value.
          take({ ...made, ...(payeeId && { payeeId: isKept ? value : payeeId }) });
        },
        error: (failure: unknown) => this.#notices.failed(failure || 'Error getting template'),
      });
  }

  async #mayBeSaved(): Promise<boolean> {
    // `item` must be read after this wait, because its taxes depend on the loaded rates. If they
    // failed to load, the save is refused.
    await this.rates.settled();
    return !this.rates.failure() && this.#saver.mayClose(this.item());
  }

  /** Emits the notice of success, or false if the dialog must stay open. */
  submitForm(): Observable<string | false> {
    const item = this.item();
    if (item.template) {
      // A schedule is sent with exact moments instead of mere days. An empty time counts as
      // midnight in the user's zone. Both dates must be filled in by now.
      const [{ startdate, enddate }, { startTime, endTime }] = [this.form.getRawValue(), this.times.getRawValue()];
      const startDate = zonedMoment(startdate!, startTime || '00:00', this.#zone);
      const endDate = zonedMoment(enddate!, endTime || '00:00', this.#zone);
      return this.service
        .saveInvoiceItemSchedule({ ...item, startDate, endDate })
        .pipe(map(() => 'Invoice Item Schedule Saved'));
    }
    // A stored item is updated as one. A new one may be split at tax thresholds into several
    // items, each of which needs its own name and sums, since those of the whole no longer fit.
    if (item.invoiceitemId) return this.#saver.update(item);
    const slices = splitAtThresholds(item).map((slice) => withSums(namedAnew(slice, item), this.taxRateTypes.rows()));
    return from(this.#saver.add(slices));
  }

  async deleteInvoiceItem(): Promise<void> {
    const question = { title: 'Delete Invoice Item', message: 'Are you sure you want to delete this invoice item?' };
    if (!(await this.#dialogs.confirm(question))) return;
    // Taken before the refresh, to compare what the user saw with what is stored now.
    const seen = this.editor.stored()!;
    try {
      await this.editor.refresh();
      const newest = this.editor.stored()!;
      // `stored` builds a new object on each call, so the contents are compared as text. The
      // price, its dates, the invoices and the split among payees count, but not, for instance, a
      // new comment on the item.
      if (JSON.stringify(this.#draft.stored(newest)) !== JSON.stringify(this.#draft.stored(seen)))
        return void this.#notices.show('Somebody else has just changed this item. Please check it and try again.');
      await firstValueFrom(this.service.deleteInvoiceItem(this.item()));
      this.#closeWith('Invoice Item Deleted');
    } catch (failure) {
      this.#notices.failed(failure);
    }
  }

  /** The list row from which the dialog was opened. Undefined for a new item. */
  #listed(): InvoiceItem | undefined {
    const { data } = this.dialog;
    return data.invoiceitemId && !data.template ? (data as InvoiceItem) : undefined;
  }

  #closeWith(notice: string): void {
    void this.#notices.show(notice);
    this.dialog.close(true);
  }

  #problem(): string {
    // The first match wins, and an empty string means no problem. An unapplied template is
    // reported only if the form is otherwise valid and the item isn't billed yet. For an invalid
    // form no text is given, and the pricing isn't checked.
    if (this.rates.failure()) return "The taxes couldn't be loaded";
    if (this.#template() && !this.isBilled() && !this.form.invalid)
      return 'Apply the chosen template, or choose "None"';
    return this.form.invalid ? '' : pricingProblem(this.#entered());
  }

  /** Unless the user has entered dates, a new item starts on `firstDay` or today, and is for one unit of its price. */
  #takeFirstPeriod(firstDay: string | null | undefined): void {
    const { startdate, enddate } = this.form.controls;
    // A day may be replaced if it is empty, or if neither the user nor the opener of the dialog
    // supplied it. So a day from an earlier template gives way to that of the next. For the end,
    // too, a start date given by the opener counts.
    const isFree = (day: typeof startdate) => !day.value || !(day.dirty || this.dialog.data.startdate);
    // The start is settled before the end is filled in.
    if (isFree(startdate)) startToday(startdate, { from: pickedDay(firstDay) ?? today(), injector: this.#injector });
    if (isFree(enddate)) this.#rules.fillEnd();
  }

  /** Enters dates as soon as the item is shown. They count as the user's change. */
  #enterDates({ startdate, enddate, invoiceenddate }: NonNullable<InvoiceItem['correctDates']>): void {
    // Waits until the `Editor` has a stored item, then destroys itself so that the dates are
    // entered just once and later edits aren't overwritten.
    const isShown = effect(() => {
      if (!this.editor.stored()) return;
      isShown.destroy();
      untracked(() => {
        // The form has no field for `invoiceenddate`, so it goes through `#made` to `enteredItem`,
        // which may replace it with the entered end date.
        this.#made.set({ invoiceenddate });
        this.form.markAsDirty();
        this.form.patchValue({ startdate: pickedDay(startdate), enddate: pickedDay(enddate) });
      });
    });
  }

  #showSchedule(item: Partial<InvoiceItem>): void {
    // Splits each moment into day and time in the same zone in which `submitForm` joins them
    // again, so an unchanged schedule keeps its moments. Days that the item already has in
    // `startdate` or `enddate` take precedence.
    const [startdate, startTime] = zonedParts(item.startDate, this.#zone);
    const [enddate, endTime] = zonedParts(item.endDate, this.#zone);
    this.form.patchValue({ ...(!item.startdate && { startdate }), ...(!item.enddate && { enddate }) });
    this.times.setValue({ startTime, endTime });
  }
}
