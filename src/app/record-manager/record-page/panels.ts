import type { Type } from '@angular/core';

import { RecordDataType } from '../../records/open-record.model';

export interface Panel {
  icon: string;
  /**
   * The part of the record that the panel shows first. If the panel's block is open, this part is requested together with the
   * record.
   */
  part?: RecordDataType;
  load: () => Promise<Type<unknown>>;
}

/**
 * The panels of the record page, by the names that the stored layout uses for them.
 *
 * To add a panel, add an entry here. The component has no inputs. It reads `record()` of `OpenRecordService` once, sends the
 * ids of that `RecordKey`, requests its parts with `getRecordData`, reads them from `activeRecord`, and ends its own requests
 * with `whileOpen()`. The page creates each panel anew for every record. A panel that is closed or moved stays alive, so it
 * reloads its own data whenever `activeRecordData` emits. A panel with a form calls `keepUnsaved`, so that the user is asked
 * before unsaved input is lost. The empty lines between the entries prevent merge conflicts.
 */
export const panels: Record<string, Panel | undefined> = {
  journey: {
    icon: 'timeline',
    part: RecordDataType.journey,
    load: () => import('./journey/record-journey.component').then((m) => m.RecordJourneyComponent),
  },

  details: {
    icon: 'badge',
    load: () => import('../details/record-details.component').then((m) => m.RecordDetailsComponent),
  },

  tasks: {
    icon: 'task_alt',
    part: RecordDataType.tasks,
    load: () => import('./tasks/record-tasks.component').then((m) => m.RecordTasksComponent),
  },

  options: {
    icon: 'sell',
    load: () => import('./options/record-deals.component').then((m) => m.RecordDealsComponent),
  },

  payments: {
    icon: 'payments',
    load: () => import('./payments/record-payments.component').then((m) => m.RecordPaymentsComponent),
  },

  background: {
    icon: 'verified_user',
    load: () => import('./background/record-background-check.component').then((m) => m.RecordBackgroundCheckComponent),
  },

  expenses: {
    icon: 'receipt_long',
    load: () => import('./record-expenses.component').then((m) => m.RecordExpensesComponent),
  },

  documents: {
    icon: 'draw',
    load: () => import('./documents/record-documents.component').then((m) => m.RecordDocumentsComponent),
  },
};
