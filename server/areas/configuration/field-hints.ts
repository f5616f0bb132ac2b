import type { FieldHints } from '../../../src/app/core/field-hints.model.ts';

/** Settings that this server only stores. The console shows each sentence beside its field. */
export const fieldHints: FieldHints = {
  companyLease: 'Choose it yourself when you add a document to a stay.',
  departments: 'The operator of the service adds departments.',
  financialLabel: 'Enter days and price type at each stay. This fills in nothing.',
  importSource: 'Nothing is loaded from here. Import a workbook.',
  rateLimits: 'Staff can book any stay, whatever stands here.',
  serviceMessages: 'These messages and alerts are not sent.',
  surveyInApp: "Only for surveys in the guests' app.",
  taskCharge: 'No charge is made. Add it under the guest\'s "Payments".',
};
