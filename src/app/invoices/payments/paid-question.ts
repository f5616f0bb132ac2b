import type { ConfirmDialogData } from '../../shared/dialogs/confirm-dialog.component';
import { shownMoney } from '../../shared/money/money.model';
import { type Invoice, takesPayments } from '../invoice.model';
import { invoiceTotals } from '../pricing/totals.model';

/**
 * The question before a save that would turn a partly paid invoice into a paid one, e.g. because of a missing zero in a price.
 * Nobody would ask for the rest afterwards. Undefined if an amount stays open.
 */
export function paidQuestion(invoice: Invoice): ConfirmDialogData | undefined {
  const { full, paid } = invoiceTotals(invoice);
  if (!takesPayments(invoice.invoicestatusId) || paid <= 0 || full > paid) return undefined;
  return {
    title: 'Invoice Paid in Full',
    message: [
      `Invoice ${invoice.invoiceId} now costs ${shownMoney(full)}, and ${shownMoney(paid)} has been paid. The invoice will count as paid in full.`,
      'Do you want to save it?',
    ].join('\n'),
  };
}
