/*
 * Loads the invoice items of the open record and runs the actions that start from them: editing
 * items, selecting charges, starting an invoice and asking about charges that no longer fit the
 * stay. The rows live in `InvoicesService`; the sorted list, the selection and the pending
 * question are computed from them. A confirmed edit therefore only calls `reload`, and the rest
 * follows. Effects raise the question, load the hints after the list, and close the form for
 * adding charges once nothing is selected.
 */
import { Component, computed, effect, inject, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';

import { LoadedList, withRows } from '../../../core/requests/loaded-list';
import { newInvoiceItem } from '../../../invoices/charges/new-item';
import type { Charge, InvoiceCorrection, InvoiceItem } from '../../../invoices/invoice-item.model';
import { type HandOver, InvoicesService } from '../../../invoices/invoices.service';
import type { BilledRecord } from '../../../invoices/schedule.model';
import { OpenRecordService } from '../../../records/open-record.service';
import { SaveResultsService } from '../../../records/save-results.service';
import { injectDialogs, lazyDialog } from '../../../shared/dialogs/dialogs';
import { ListStateComponent } from '../../../shared/lists/list-state.component';
import { LoadFailureComponent } from '../../../shared/lists/load-failure.component';
import { Ticks } from '../../../shared/lists/ticks';
import { shownMoney } from '../../../shared/money/money.model';
import { buttonParts } from '../../../shared/page/button-parts';
import { InvoiceItemScheduleLinkComponent } from './invoice-item-schedule-link.component';
import { LinkChargesComponent } from './link-charges.component';
import { PaymentSettingsComponent } from './payment-settings.component';
import { RecordItemComponent } from './record-item.component';

const valueTimelinePopup = lazyDialog(() => import('../../../rates/timeline/value-timeline-popup.dialog'));
const invoiceItemFormDialog = lazyDialog(() => import('../../../invoice-item-form/invoice-item-form.dialog'));

/** The panel for the billing of the open record: the payee and terms, the charges, and adding charges to invoices. */
@Component({
  selector: 'app-record-payments',
  imports: [
    buttonParts,
    InvoiceItemScheduleLinkComponent,
    LinkChargesComponent,
    ListStateComponent,
    LoadFailureComponent,
    PaymentSettingsComponent,
    RecordItemComponent,
  ],
  templateUrl: './record-payments.component.html',
  styleUrl: './record-payments.component.scss',
})
export class RecordPaymentsComponent {
  readonly #dialogs = injectDialogs();
  readonly #openRecord = inject(OpenRecordService);
  readonly #router = inject(Router);
  readonly #results = inject(SaveResultsService);
  readonly #service = inject(InvoicesService);
  /**
   * Read once, so a record must be open when the panel is created. Later requests keep using this
   * record, and `reload` compares it with the one open by then.
   */
  readonly #record = this.#openRecord.record()!;

  readonly idObj: BilledRecord = {
    customerguestinstanceId: this.#record.stayId,
    guestmasterId: this.#record.contactId,
  };
  /**
   * Highest id first: 12, 40, 31 becomes 40, 31, 12. `toSorted` returns a copy, so the order of
   * the shared rows stays untouched.
   */
  readonly invoiceItems = computed(() =>
    this.#service.guestInvoiceItems.rows().toSorted((a, b) => b.invoiceitemId! - a.invoiceitemId!),
  );
  protected readonly list = withRows(this.#service.guestInvoiceItems, this.invoiceItems);

  /** Prices and charges of the stay that no schedule covers. */
  protected readonly hints = new LoadedList((stayId: number) => this.#service.getBillingHints(stayId));

  /**
   * Charges are identified by id, because each reload brings new objects for the same charges.
   */
  protected readonly ticks = new Ticks<Charge>(({ chargeId }) => chargeId);
  /** The selected charges, from the newest list. Those that were invoiced meanwhile are no longer selected. */
  readonly selectedCharges = computed(() =>
    this.invoiceItems().flatMap(({ charges, invoiceitemname }) =>
      charges
        .filter((charge) => !charge.invoiceId && this.ticks.has(charge))
        .map((charge) => ({ invoiceitemname, ...charge })),
    ),
  );
  readonly addChargesToInvoiceFormActive = signal(false);
  /** A charge that doesn't fit its changed stay yet. */
  readonly #outdated = computed(() => this.invoiceItems().find(({ outdatedBy }) => outdatedBy));
  /** Changes when there is something new to ask. */
  readonly #question = computed(() => `${this.#outdated()?.outdatedBy} ${this.#outdated()?.staysAsItIs}`);

  constructor() {
    // The list is shared, so rows of a record shown earlier are dropped before the first load.
    this.#service.guestInvoiceItems.clear();
    // `takeUntilDestroyed` without an argument needs an injection context, so this subscription
    // has to stay in the constructor.
    this.#openRecord.activeRecordData.pipe(takeUntilDestroyed()).subscribe(() => this.reload());
    // The question is a string, so a reload that yields the same text doesn't ask the user again.
    // `untracked` keeps the items themselves from triggering the effect. With nothing outdated,
    // `#offerUpdates` returns at once.
    effect(() => (this.#question(), untracked(() => this.#offerUpdates())));
    effect(() => {
      const isLoaded = !this.list.loading() && !this.list.failure();
      if (isLoaded) this.#loadHints();
    });
    // Charges that get an invoice drop out of the selection, so the form also closes after the
    // last one has been added and the list has been reloaded.
    effect(() => this.selectedCharges().length || untracked(() => this.addChargesToInvoiceFormActive.set(false)));
  }

  reload(): void {
    if (this.#openRecord.record() === this.#record)
      this.#service.getGuestInvoiceItems(this.#record.stayId, this.#record.contactId);
  }

  /**
   * A contact without a stay has no hints to load.
   */
  #loadHints(): void {
    if (this.#record.stayId) this.hints.load(this.#record.stayId);
  }

  #offerUpdates(): void {
    const transactionId = this.#outdated()?.outdatedBy;
    if (!transactionId) return;
    // A guest may pay for several stays. The user is asked about the changes of one stay after the other.
    const outdated = this.invoiceItems().filter(({ outdatedBy }) => outdatedBy === transactionId);
    // An item that stays as it is comes first. If items A and B are outdated by the same
    // transaction and only B has `staysAsItIs`, the user is told about B, and the method returns
    // without offering the charge updates.
    const [open] = outdated.filter(({ staysAsItIs }) => staysAsItIs);
    if (open) {
      // Without a correction the message gets no button data.
      const correction = open.correction && this.#correct(open.correction);
      return void this.#results.tellOpenPrice(this.#record, transactionId, open.staysAsItIs!, correction);
    }
    const chargeUpdates = outdated.flatMap(({ charges }) => charges);
    void this.#results.offerChargeUpdates(this.#record, { transactionId, chargeUpdates });
  }

  /** The button that corrects invoices with days that the stay has lost. */
  #correct({ amount, shorten }: InvoiceCorrection) {
    // If the item to shorten is in the list, the button opens it with the dates to correct. If it
    // isn't, or if `shorten` is missing, the button offers a credit of the amount instead.
    const item = this.invoiceItems().find(({ invoiceitemId }) => invoiceitemId === shorten?.invoiceitemId);
    if (!item) return { label: `Credit ${shownMoney(amount)}`, creditAmount: amount };
    return {
      label: 'Correct the Charge',
      // Going through `editInvoiceItem` means that a confirmed correction reloads the list as
      // well.
      correctCharge: () => this.editInvoiceItem({ ...item, correctDates: shorten }),
    };
  }

  /** Edits the rates of the stay. The next charges of the schedules and the hints may depend on them. */
  async setRates(schedules: InvoiceItemScheduleLinkComponent): Promise<void> {
    const context = { customerguestinstanceId: this.#record.stayId };
    // A falsy result ends here, so closing the dialog without a change causes no requests.
    if (!(await this.#dialogs.open(valueTimelinePopup, context))) return;
    schedules.refreshScheduledTemplates();
    this.#loadHints();
  }

  addInvoiceItem(payeeId: number | null): Promise<void> {
    const { stayId: customerguestinstanceId, contactId: guestMasterId } = this.#record;
    // The new item is spread first, so that the ids of this record and the given payee replace its
    // own values.
    return this.editInvoiceItem({ ...newInvoiceItem(), customerguestinstanceId, guestMasterId, payeeId });
  }

  /**
   * Takes `template` out and passes a copy of the remaining fields to the dialog. The list is
   * reloaded only if the dialog returns a truthy result.
   */
  async editInvoiceItem({ template: _template, ...item }: InvoiceItem): Promise<void> {
    if (await this.#dialogs.open(invoiceItemFormDialog, item)) this.reload();
  }

  addChargesToInvoiceToggleForm(): void {
    this.addChargesToInvoiceFormActive.update((isActive) => !isActive);
  }

  startInvoice(): void {
    const { manualSendOnly, autochargeCC } = this.#openRecord.activeRecord.data;
    void this.routeToInvoice('new', {
      savedCharges: this.selectedCharges(),
      guestManualSendOnly: Number(manualSendOnly) === 1,
      guestAutochargeCC: Number(autochargeCC) === 1,
    });
  }

  async routeToInvoice(invoiceId: number | 'new', more: HandOver = {}): Promise<void> {
    // The record to return to. It is spread last below, so `more` can't replace it.
    const back = { returnGuestId: this.#record.id, returnGuestType: this.#openRecord.activeRecordType! };
    // Set before navigating, because the target page is created before the promise of `navigate`
    // resolves. If the navigation fails, it is emptied again, so that a later visit to an invoice
    // doesn't pick up these charges.
    this.#service.handOver = { ...more, ...back };
    // The navigation can fail, because the user may cancel it to keep unsaved input in another panel.
    if (!(await this.#router.navigate(['/main/invoices', invoiceId]))) this.#service.handOver = {};
  }
}
