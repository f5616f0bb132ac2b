import { computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { FormGroup } from '@angular/forms';
import type { DateTime } from 'luxon';
import { map, of, tap } from 'rxjs';

import { LoadedList } from '../../core/requests/loaded-list';
import { pickedDay, utcNoon } from '../../shared/dates/days';
import { keepUnsaved } from '../../shared/dialogs/may-leave';
import { optional } from '../../shared/forms/controls';
import type { Charge, InvoiceItem } from '../invoice-item.model';
import { type Invoice, InvoiceStatus } from '../invoice.model';
import { InvoicesService } from '../invoices.service';
import { invoiceTotals } from '../pricing/totals.model';
import { linked } from './add-charges.component';

const blank = (): Invoice => ({
  invoiceId: 0,
  payeeId: 0,
  createdDate: new Date().toISOString(),
  charges: [],
  guestAutochargeCC: false,
  guestManualSendOnly: false,
  guestInvoiceMessageId: 0,
});

/** The invoice on the invoice page: the stored version together with the user's unsaved changes. */
export class InvoiceDraft {
  readonly #service = inject(InvoicesService);

  readonly loaded = new LoadedList((invoiceId: number) =>
    !invoiceId
      ? of([blank()])
      : this.#service.getInvoice(invoiceId).pipe(
          tap((invoice) => this.#show(invoice)),
          map((invoice) => [invoice]),
        ),
  );
  readonly stored = computed(() => this.loaded.rows()[0] ?? blank());
  readonly status = computed(() => this.stored().invoicestatusId ?? 0);

  readonly form = new FormGroup({ payeeId: optional<number>(), duedate: optional<DateTime>() });
  readonly #events = toSignal(this.form.events);
  /** Charges that the user has added, but not saved. */
  readonly #added = signal<Charge[]>([]);
  #changedItemId = 0;

  /** The invoice as a save would send it. */
  readonly invoice = computed(() => (this.#events(), this.over(this.stored())));
  readonly totals = computed(() => invoiceTotals(this.invoice()));
  readonly isChanged = computed(() => (this.#events(), this.form.dirty || this.#added().length > 0));
  #isLeft = false;

  constructor() {
    keepUnsaved(() => !this.#isLeft && this.isChanged());
    this.#service.invoiceItems.pipe(takeUntilDestroyed()).subscribe((items) => this.#follow(items));
  }

  /** Applies the user's unsaved changes to a stored invoice. */
  over(stored: Invoice): Invoice {
    const { payeeId, duedate } = this.form.controls;
    return {
      ...stored,
      payeeId: payeeId.value ?? 0,
      duedate: duedate.value && duedate.dirty ? utcNoon(duedate.value) : stored.duedate,
      charges: [...stored.charges, ...this.#added()],
    };
  }

  /** Opens a stored invoice, or a new invoice with the given charges. Earlier unsaved changes are dropped. */
  open(invoiceId: number, charges: Charge[]): void {
    this.loaded.clear();
    this.form.reset();
    this.#isLeft = false;
    this.#added.set([]);
    this.loaded.load(invoiceId);
    if (invoiceId) return;
    this.findPayee(charges);
    this.add(charges.map((charge) => ({ ...charge, lnkedInvoice: true })));
  }

  /**
   * If no payee is selected, selects the one who pays for all charges: these, and those on the invoice. Returns false if there
   * is none.
   */
  findPayee(charges: Charge[]): boolean {
    const { payeeId } = this.form.controls;
    const [payee = null, ...others] = new Set([...this.invoice().charges, ...charges].map((charge) => charge.payeeId));
    // Text that the user has typed, but that fits no contact, makes the field invalid. It isn't replaced.
    if (!payeeId.value && !payeeId.invalid && !others.length) payeeId.setValue(payee);
    return Boolean(payeeId.value) && !payeeId.invalid;
  }

  /** Loads the stored invoice again and keeps unsaved changes. */
  reload(): void {
    this.loaded.retry();
  }

  /** Call it after saving or deleting, so that leaving the page doesn't ask about unsaved changes. */
  leave(): void {
    this.#isLeft = true;
  }

  add(charges: Charge[]): void {
    const there = new Set(this.invoice().charges.map(({ chargeId }) => chargeId));
    this.#added.update((added) => [...added, ...charges.filter(({ chargeId }) => !there.has(chargeId))]);
  }

  remove({ chargeId }: Charge): void {
    const isOther = (charge: Charge) => charge.chargeId !== chargeId;
    this.#added.update((added) => added.filter(isOther));
    this.loaded.set([{ ...this.stored(), charges: this.stored().charges.filter(isOther) }]);
  }

  /** After an item was saved or deleted, the next loaded list replaces the item's added charges, or removes them. */
  itemChanged(invoiceitemId: number): void {
    this.#changedItemId = invoiceitemId;
    this.reload();
  }

  #follow(items: InvoiceItem[]): void {
    const listed = new Map(
      items.flatMap((item) => item.charges.map((charge) => [charge.chargeId, linked(charge, item)])),
    );
    const changedItemId = this.#changedItemId;
    this.#changedItemId = 0;
    this.#added.update((added) =>
      added.flatMap((charge) => {
        const newer = listed.get(charge.chargeId);
        if (newer) return newer.invoiceId ? charge : newer;
        return charge.invoiceitemId === changedItemId ? [] : charge;
      }),
    );
  }

  #show(invoice: Invoice): void {
    const { payeeId, duedate } = this.form.controls;
    const saved = new Set(invoice.charges.map(({ chargeId }) => chargeId));
    this.#added.update((added) => added.filter(({ chargeId }) => !saved.has(chargeId)));
    payeeId.reset({ value: invoice.payeeId, disabled: true });
    const isAtGateway = invoice.stripeinvoiceId || invoice.wn_uniqueREF;
    const status = invoice.invoicestatusId;
    const disabled = status === InvoiceStatus.void || Boolean(isAtGateway && status !== InvoiceStatus.unbilled);
    if (disabled || duedate.pristine) duedate.reset({ value: pickedDay(invoice.duedate), disabled });
  }
}
