/** The fields and groups of fields beside which a server can explain what it does with them. */
export type HintedField =
  | 'companyLease'
  | 'departments'
  | 'financialLabel'
  | 'importSource'
  | 'keyword'
  | 'orderCharge'
  | 'rateLimits'
  | 'serviceCharge'
  | 'serviceMessages'
  | 'surveyInApp'
  | 'surveyNotification'
  | 'taskCharge';

export type FieldHints = Partial<Record<HintedField, string>>;
