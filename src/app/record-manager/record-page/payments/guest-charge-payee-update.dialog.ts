/*
 * Hands selected unbilled charges of a record over to its new default payee, or to the guest if
 * there is none. The charges on offer are fixed when the dialog is created, each with its own
 * checkbox. `rows` then narrows them to those still unbilled in the service's current list, and
 * the template, "Select All" and the request all work on `rows`.
 */
import { Component, computed, inject } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { tap } from 'rxjs';

import type { InvoiceItem } from '../../../invoices/invoice-item.model';
import { InvoicesService } from '../../../invoices/invoices.service';
import { injectDialog } from '../../../shared/dialogs/dialog';
import { preset } from '../../../shared/forms/controls';
import { Editor } from '../../../shared/forms/editor';
import { formParts } from '../../../shared/forms/form-parts';
import { MoneyPipe } from '../../../shared/money/money.pipe';

/**
 * The input of the dialog. `invoiceItems` supplies the charges on offer, and the ids say who
 * receives them.
 */
interface PayeeChange {
  invoiceItems: InvoiceItem[];
  guestId: number | null;
  guestMasterId: number | null;
  /**
   * Null means that the record has no payee now, so the guest takes over the charges.
   */
  defaultpayeeId: number | null;
}

/** After the default payee of a record was changed, this dialog asks which unbilled charges the new payee takes over. */
@Component({
  selector: 'app-guest-charge-payee-update',
  imports: [formParts, MoneyPipe],
  template: `
    <app-dialog heading="Update Charge Payees" [subheading]="subheading">
      <form [formGroup]="form" [appForm]="editor">
        @for (row of rows(); track row.charge.chargeId) {
          <mat-checkbox [formControl]="row.selected">
            {{ row.charge.chargename }} <span>{{ row.charge.price | money }} · {{ row.charge.payeeName }}</span>
          </mat-checkbox>
        }
      </form>
      <app-save-bar label="Submit" [editor]="editor">
        <button matButton type="button" (click)="selectAll()">Select All</button>
      </app-save-bar>
    </app-dialog>
  `,
  styles: `
    form {
      gap: 0;
    }
    span {
      margin-inline-start: 0.25rem;
      color: var(--mat-sys-on-surface-variant);
    }
  `,
})
export class GuestChargePayeeUpdateComponent {
  readonly #service = inject(InvoicesService);
  readonly dialog = injectDialog<PayeeChange>();

  protected readonly subheading = this.dialog.data.defaultpayeeId
    ? 'The ticked charges go to the new payee.'
    : 'Without a payee, the ticked charges go to the guest.';
  /**
   * The controls are created once and kept here, outside `rows`, so ticks survive when the list is
   * reloaded.
   */
  readonly #offered = this.dialog.data.invoiceItems
    .flatMap(({ charges }) => charges)
    .filter(({ invoiceId }) => !invoiceId)
    .map((charge) => ({ charge, selected: preset(false) }));
  /** The charges of the newest list. Those that a colleague has invoiced or deleted meanwhile are removed. */
  protected readonly rows = computed(() => {
    const charges = this.#service.guestInvoiceItems.rows().flatMap((item) => item.charges);
    // Charges are matched by id, because a reloaded list may hold new objects for the same
    // charges. If 1, 2 and 3 were offered and 2 has an invoice by now, `rows` keeps 1 and 3.
    const unbilled = new Set(charges.filter(({ invoiceId }) => !invoiceId).map(({ chargeId }) => chargeId));
    return this.#offered.filter(({ charge }) => unbilled.has(charge.chargeId));
  });
  /**
   * The group also keeps the controls of charges that have dropped out of `rows`. Its value may
   * therefore include ticks that no longer count, which is why `submitForm` reads `rows` instead.
   */
  readonly form = new FormGroup(Object.fromEntries(this.#offered.map(({ selected }, index) => [index, selected])));
  readonly editor = new Editor({ form: this.form, save: () => this.submitForm(), saved: () => this.dialog.close() });

  selectAll(): void {
    for (const { selected } of this.rows()) selected.setValue(true);
  }

  /**
   * Exactly one receiver is named. With payee 8 the request has `userId` 8 and `guestId` null;
   * without a payee, `userId` is empty and `guestId` is the guest from the dialog data.
   */
  submitForm() {
    const { defaultpayeeId, guestId, guestMasterId } = this.dialog.data;
    const request = this.#service.updateChargePayees({
      charges: this.rows()
        .filter(({ selected }) => selected.value)
        .map(({ charge }) => ({ ...charge, selected: true })),
      userId: defaultpayeeId,
      guestId: defaultpayeeId ? null : guestId,
    });
    // A failure may mean that the list is out of date, so it is loaded again and `rows` can drop
    // what has changed. `tap` passes the error on, so the editor still receives it.
    return request.pipe(tap({ error: () => this.#service.getGuestInvoiceItems(guestId, guestMasterId) }));
  }
}
