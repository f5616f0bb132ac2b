import { Component, computed, effect, inject, input, output, signal } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { firstValueFrom } from 'rxjs';

import { NoticeService } from '../../../core/notices/notice.service';
import { withRows } from '../../../core/requests/loaded-list';
import type { Charge } from '../../../invoices/invoice-item.model';
import { InvoiceStatus } from '../../../invoices/invoice.model';
import { InvoicesService } from '../../../invoices/invoices.service';
import { keepUnsaved } from '../../../shared/dialogs/may-leave';
import { required } from '../../../shared/forms/controls';
import { formParts } from '../../../shared/forms/form-parts';
import { shownMoney } from '../../../shared/money/money.model';

/** Adds the selected charges to an unbilled invoice of their payee, or starts a new invoice. */
@Component({
  selector: 'app-link-charges',
  imports: [formParts],
  template: `
    <h3>Link Charges to Invoice</h3>
    <form class="field-row" [formGroup]="form" (submit)="addChargesToInvoice()">
      <app-select-field
        label="Invoice"
        hint="Add selected charges to this Invoice"
        [control]="form.controls.invoiceToAddCharges"
        [options]="choices"
      />
      <button matButton="filled" [disabled]="form.invalid || isSending()">Add</button>
    </form>
  `,
  styles: `
    :host {
      box-sizing: border-box;
      width: min(26rem, 100%);
      padding: 0.75rem;
      border-radius: 0.75rem;
      background: var(--mat-sys-surface-container-lowest);
      box-shadow: var(--mat-sys-level3);
    }
    h3 {
      margin: 0 0 0.875rem;
      font: var(--mat-sys-title-small);
    }
    .field-row > button {
      flex: none;
    }
  `,
})
export class LinkChargesComponent {
  readonly #notices = inject(NoticeService);
  readonly #service = inject(InvoicesService);

  readonly charges = input.required<Charge[]>();
  readonly newInvoice = output();
  /** `tried` emits after every attempt, because some charges may have been added. `linked` emits only if all were added. */
  readonly tried = output();
  readonly linked = output();

  readonly form = new FormGroup({ invoiceToAddCharges: required<number | 'new'>() });
  protected readonly isSending = signal(false);
  /**
   * The unbilled invoices of the charges' payee. The list of invoices is shared, so it contains the rows of another page until
   * it is loaded.
   */
  readonly openInvoices = computed(() =>
    (this.#service.invoiceList.loading() ? [] : this.#service.invoiceList.rows()).filter(
      ({ invoicestatusId, payeeId }) =>
        invoicestatusId === InvoiceStatus.unbilled && this.charges().every((charge) => charge.payeeId === payeeId),
    ),
  );
  protected readonly choices = withRows(
    this.#service.invoiceList,
    computed(() => [
      { value: 'new', text: 'New Invoice' },
      ...this.openInvoices().map(({ invoiceId, name, total }) => ({
        value: invoiceId,
        text: `${name} (${shownMoney(total)})`,
      })),
    ]),
  );

  constructor() {
    keepUnsaved(() => typeof this.form.value.invoiceToAddCharges === 'number');
    this.#service.getCustomerInvoices({ invoicestatusId: InvoiceStatus.unbilled });
    // If the user selects a charge of another payee, the chosen invoice is no longer offered, so it is cleared.
    effect(() => {
      const chosen = this.form.controls.invoiceToAddCharges;
      if (!this.choices.rows().some(({ value }) => value === chosen.value)) chosen.reset();
    });
  }

  async addChargesToInvoice(): Promise<void> {
    const invoiceId = this.form.value.invoiceToAddCharges;
    if (!invoiceId || this.isSending()) return;
    if (invoiceId === 'new') return this.newInvoice.emit();
    this.isSending.set(true);
    const replies = await Promise.allSettled(
      this.charges().map((charge) =>
        firstValueFrom(this.#service.saveCharge({ ...charge, invoiceId, setChargeToInvoice: true })),
      ),
    );
    this.isSending.set(false);
    const refused = replies.find((reply) => reply.status === 'rejected');
    if (refused) {
      this.#notices.failed(refused.reason);
      // The error may mean that a colleague has sent or deleted the invoice.
      this.#service.invoiceList.renew();
    } else void this.#notices.show('Charges Added to Invoice');
    this.tried.emit();
    if (!refused) this.linked.emit();
  }
}
