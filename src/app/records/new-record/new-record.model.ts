import type { StayRecord } from '../record.model';

/** What callers tell the new-record dialog. */
export interface NewRecordDialogData {
  /** A created contact is handed back to the caller, not opened. */
  isDialog?: boolean;
  /** A stay below a parent, or a lead; the created stay is handed back to the caller. */
  isChild?: boolean;
  /** Creates a contact, unless `isChild` is set. */
  isContactForm?: boolean;
  isNewLead?: boolean;
  parentId?: number;
  parentName?: string;
  /** Whose days it begins with. */
  parent?: Pick<StayRecord, 'SessionStartDate' | 'SessionEndDate'>;
}

/** With `isChild`, the dialog closes with this; `res` names the new stay. */
export interface NewStayResult {
  refresh: true;
  res: unknown;
}
