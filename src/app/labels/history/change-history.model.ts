/** A changed field of a record. */
export interface TransactionFieldChange {
  fieldname: string;
  /** HTML. Dates have the format "DD-MM-YYYY". */
  oldvalue: string | null;
  newvalue: string | null;
  /** The type of the value (`LabelValueType`). 8 is a date. */
  tagvaluetypeId: number | null;
}

/** A change of a record, which can contain several fields. */
export interface TransactionHistoryEntry {
  transactionId: number;
  /** 1: created, 2: updated. */
  actionId: 1 | 2;
  user: string | null;
  createdDate: string;
  /** 1: the change has triggered an automation rule. */
  rule: 0 | 1;
  transactionworkflowname: string | null;
  workflowactionname: string | null;
  details: TransactionFieldChange[];
}

/** The record whose history is requested. Exactly one of the ids is set. */
export interface TransactionInfoRequest {
  customerguestinstanceId?: number;
  companyId?: number;
  maintenanceId?: number;
  customertabletId?: number;
  invoiceId?: number;
  buildingId?: number;
  dealId?: number;
}
