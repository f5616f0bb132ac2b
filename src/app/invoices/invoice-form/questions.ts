const cancel = { label: 'Cancel', value: null };

/** What the invoice page asks before it acts. */
export const questions = {
  removeCharge: { title: 'Remove Charge', message: 'Are you sure you want to remove this charge from the invoice?' },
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
    message: 'Are you sure you want to delete this invoice?',
    buttons: [cancel, { label: 'Invoice Only', value: true }, { label: 'Invoice and Charges', value: 'full' }] as {
      label: string;
      value: true | 'full' | null;
    }[],
  },
  reactivate: {
    title: 'Change Invoice Status',
    message: 'Are you want to change invoice status from Void to Unbilled?',
    buttons: [cancel, { label: 'Yes', value: true }],
  },
};
