/** One changed field of a record. */
export interface TransactionFieldChange {
  fieldname: string;
  /** HTML; dates as "DD-MM-YYYY". */
  oldvalue: string | null;
  newvalue: string | null;
  /** The `LabelValueType`; 8 marks a date. */
  tagvaluetypeId: number | null;
}

/** One change of a record, as its history shows it. */
export interface TransactionHistoryEntry {
  transactionId: number;
  /** 1 created, 2 updated */
  actionId: 1 | 2;
  user: string | null;
  createdDate: string;
  /** 1: an automation rule was started by it. */
  rule: 0 | 1;
  transactionworkflowname: string | null;
  workflowactionname: string | null;
  details: TransactionFieldChange[];
}

/** Names the record whose history is asked for: one of them. */
export interface TransactionInfoRequest {
  customerguestinstanceId?: number;
  companyId?: number;
  maintenanceId?: number;
  customertabletId?: number;
  invoiceId?: number;
  buildingId?: number;
  dealId?: number;
}
