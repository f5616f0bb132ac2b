/** The fields and groups of fields beside which a server can explain what it does with them. */
export type HintedField =
  | 'checklistNotification'
  | 'checklistLabels'
  | 'companyLease'
  | 'companyTaxRate'
  | 'departments'
  | 'financialLabel'
  | 'guestApp'
  | 'importSource'
  | 'keyword'
  | 'orderCharge'
  | 'otherProgram'
  | 'rateLimits'
  | 'rateSchedule'
  | 'rateTemplate'
  | 'roomUpgrade'
  | 'serviceCharge'
  | 'serviceInApp'
  | 'serviceMessages'
  | 'storedOnly'
  | 'surveyInApp'
  | 'taskCharge'
  | 'userRole';

export type FieldHints = Partial<Record<HintedField, string>>;
