/*
 * Holds the texts and answers of the dialogs that the invoice page opens before it changes
 * something. Questions that depend on data are functions, the others plain objects. Where buttons
 * are listed, the `value` of the chosen one is what the page acts on.
 */
import { shownDate } from '../../shared/dates/shown-date.model';
import { inWords } from '../../shared/lists/in-words';
import type { Charge } from '../invoice-item.model';
import type { SentInvoiceMessage } from '../invoice.model';

/**
 * Null is falsy, so the page's checks treat it as a refusal.
 */
const cancel = { label: 'Cancel', value: null };

/** The confirmation questions of the invoice page. */
export const questions = {
  // The default also applies when the caller found no name and passes undefined. One charge gives
  // "1 charge is", three give "3 charges are".
  addAll(others: Charge[], payee = 'the selected payee') {
    const names = inWords(others.map(({ payeeName }) => payeeName || 'other payees'));
    const [what, verb] = others.length === 1 ? ['1 charge', 'is'] : [`${others.length} charges`, 'are'];
    return {
      title: 'Add All',
      message: `${what} ${verb} to be paid by ${names}. Put all on the invoice of ${payee}?`,
    };
  },
  removeCharge: { title: 'Remove Charge', message: 'Are you sure you want to remove this charge from the invoice?' },
  sendAgain({ userName, messageSentOn }: SentInvoiceMessage) {
    // Formatted in UTC because the message below says "UTC" after it.
    const moment = shownDate(messageSentOn, 'moment', 'utc');
    return {
      title: 'Already Sent',
      message: `${userName || 'Somebody'} sent this invoice on ${moment} UTC. Send it again?`,
    };
  },
  sendUpdate: {
    title: 'Send Update',
    message: 'This invoice was sent through Stripe. The payee will be updated with the new amount.',
    buttons: [cancel, { label: 'Continue', value: true }],
  },
  void: {
    title: 'Void Invoice',
    message: 'Send message to invoice payee informing them the invoice is voided?',
    buttons: [cancel, { label: 'No', value: 'no' }, { label: 'Yes', value: 'yes' }],
  },
  delete: {
    title: 'Delete Invoice',
    message: [
      'Are you sure you want to delete this invoice?',
      '"Invoice Only" keeps the charges. You can put them on another invoice, or an invoice schedule does so.',
      '"Invoice and Charges" deletes the charges too. Schedules that still run don\'t make them again.',
    ].join('\n'),
    buttons: [cancel, { label: 'Invoice Only', value: true }, { label: 'Invoice and Charges', value: 'full' }] as {
      label: string;
      /**
       * The page compares with 'full' to delete the charges too; `true` deletes the invoice alone.
       */
      value: true | 'full' | null;
    }[],
  },
  reactivate: {
    title: 'Change Invoice Status',
    message: 'Are you want to change invoice status from Void to Unbilled?',
    buttons: [cancel, { label: 'Yes', value: true }],
  },
};
