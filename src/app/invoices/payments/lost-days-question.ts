import type { ConfirmDialogData } from '../../shared/dialogs/confirm-dialog.component';
import type { InvoiceHead } from '../invoice.model';

/** The question before the whole open amount is paid. Undefined unless the invoice bills days that a stay has lost. */
export function lostDaysQuestion({ lostDays }: Pick<InvoiceHead, 'lostDays'>): ConfirmDialogData | undefined {
  if (!lostDays) return undefined;
  return {
    title: 'Full Payment',
    message: [
      lostDays,
      'To correct the invoice first, open "Payments" on the guest\'s page.',
      'Do you want to enter the full payment?',
    ].join('\n'),
  };
}
