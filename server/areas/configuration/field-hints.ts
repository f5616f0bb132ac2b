import type { FieldHints } from '../../../src/app/core/field-hints.model.ts';

/** What this server does with a setting, if that isn't obvious. The console shows the text beside the field. */
export const fieldHints: FieldHints = {
  checklistLabels: 'The label filter has no effect on checklists.',
  checklistNotification: 'It goes to the recipients of the message, but never to the guest.',
  companyLease: 'It is not used automatically. Choose it when you add a document to a stay.',
  companyTaxRate: 'Only placeholders in messages and documents use this.',
  departments: 'The operator of the service adds departments.',
  financialLabel: 'This fills in no fields. Enter days and price type at each stay.',
  guestApp: "This server has no guests' app, so guests don't see this.",
  importSource: 'Nothing is loaded from here. Import a workbook.',
  keyword: 'Only a message that consists of this word is answered.',
  orderCharge: 'This is charged at once. If it isn\'t delivered, the charge has to be deleted under "Payments".',
  otherProgram: "The program that uses this isn't part of this server.",
  rateLimits: 'Staff can also book stays outside of these limits.',
  rateTemplate: 'It is charged automatically only with a schedule.',
  roomUpgrade: 'This has no effect. The upgrades below are always offered.',
  serviceCharge:
    'With "Create Invoice Item", each order is charged to the payee of the stay, without taxes. ' +
    'An invoice item template with the name of the service adds taxes and accounts.',
  serviceInApp: "Only for orders in the guests' app.",
  serviceMessages: 'These messages and alerts are not sent.',
  storedOnly: 'This is stored, but has no effect.',
  surveyInApp: "Only for surveys in the guests' app.",
  taskCharge: 'No charge is made. Add it under the guest\'s "Payments".',
  userRole: 'What the user may do is set under "Permissions".',
};
