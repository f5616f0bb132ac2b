/*
 * Pairs the kind of bulk action with the selected stays.
 */
import type { StayRecord } from '../../records/record.model';

export type BulkActionType = 'tasks' | 'message' | 'labels' | 'merge' | 'master';

export interface BulkAction {
  type: BulkActionType;
  guests: StayRecord[];
}
