import type { StayRecord } from '../record.model';

/** The options of the dialog for a new record. */
export interface NewRecordDialogData {
  /** The new contact is returned to the caller and not opened. */
  isDialog?: boolean;
  /** Creates a child stay, or a lead. The new stay is returned to the caller. */
  isChild?: boolean;
  /** Creates a contact instead of a stay, unless `isChild` is set. */
  isContactForm?: boolean;
  isNewLead?: boolean;
  parentId?: number;
  parentName?: string;
  /** The parent stay. The new stay starts with its dates. */
  parent?: Pick<StayRecord, 'SessionStartDate' | 'SessionEndDate'>;
}

/** The result of the dialog if `isChild` is set. `res` contains the new stay. */
export interface NewStayResult {
  refresh: true;
  res: unknown;
}
