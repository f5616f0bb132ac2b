/*
 * Turns one invoice into pairs of label and value and renders them as a definition list. `facts`
 * adds one group of pairs for each system that has an id for the invoice, then the card. The
 * template loops over what is left, and renders nothing if no pair remains.
 */
import { Component, computed, input } from '@angular/core';

import { shownDate } from '../../shared/dates/shown-date.model';
import { shownMoney } from '../../shared/money/money.model';
import { type Invoice, InvoiceStatus } from '../invoice.model';

/** Shows the invoice's data from the accounting system and the payment gateways, and the payee's card. */
@Component({
  selector: 'app-sync-info',
  template: `
    @if (facts().length) {
      <dl>
        @for (fact of facts(); track fact[0]) {
          <div>
            <dt>{{ fact[0] }}</dt>
            <dd>{{ fact[1] }}</dd>
          </div>
        }
      </dl>
    }
  `,
  styles: `
    dl {
      display: flex;
      flex-wrap: wrap;
      gap: 0.5rem 1.5rem;
      margin: 0 0 1.25rem;
      overflow-wrap: anywhere;
    }
    dt {
      color: var(--mat-sys-on-surface-variant);
      font: var(--mat-sys-label-medium);
    }
    dd {
      margin: 0;
    }
  `,
})
export class SyncInfoComponent {
  readonly invoice = input.required<Invoice>();

  protected readonly facts = computed(() => {
    const invoice = this.invoice();
    // `syncInfo` can be missing. The empty object keeps the destructuring from throwing, and both
    // copies are then undefined, hence the `?.` below.
    const { sId2: books, sId3: gateway } = invoice.syncInfo ?? {};
    const showsCard = invoice.cctype && invoice.invoicestatusId !== InvoiceStatus.unbilled;
    // Spreading a falsy value adds nothing, so a group without its id disappears as a whole. The
    // filter then drops single gaps: with a `qb_invoiceId` but a null `qb_docNumber`, only "QB
    // Number" is missing. Labels must differ, since they are both object keys and the template's
    // track keys.
    return Object.entries({
      ...(invoice.qb_invoiceId && {
        'QB Invoice Id': invoice.qb_invoiceId,
        'QB Number': invoice.qb_docNumber,
        'QB Total': shownMoney(books?.totalAmt),
        'QB Synced': shownDate(books?.syncedOn, 'day', 'local'),
      }),
      ...(invoice.stripeinvoiceId && {
        'Stripe Invoice Id': invoice.stripeinvoiceId,
        'Stripe Total': shownMoney(gateway?.totalAmt),
        'Stripe Synced': shownDate(gateway?.syncedOn, 'day', 'local'),
        'Stripe Message': gateway?.stripeInvoiceMessage,
      }),
      ...(invoice.wn_uniqueREF && {
        'WorldNet Order': invoice.wn_orderId,
        'WorldNet Reference': invoice.wn_uniqueREF,
        'WorldNet Status': invoice.wn_status,
      }),
      ...(showsCard && { 'Card on File': `${invoice.cctype} ···· ${invoice.ccdigits}, expires ${invoice.ccexp}` }),
    }).filter(([, value]) => value);
  });
}
