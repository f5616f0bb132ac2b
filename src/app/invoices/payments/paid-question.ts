import type { ConfirmDialogData } from '../../shared/dialogs/confirm-dialog.component';
import { shownMoney } from '../../shared/money/money.model';
import { type Invoice, takesPayments } from '../invoice.model';
import { invoiceTotals } from '../pricing/totals.model';

/**
 * Before a save after which a partly paid invoice, as given, is a paid one: nobody would ask for the rest any more, and a
 * lost zero is all it takes. Nothing where something stays open.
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
