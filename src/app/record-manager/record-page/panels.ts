import type { Type } from '@angular/core';

import { RecordDataType } from '../../records/open-record.model';

export interface Panel {
  icon: string;
  /** What it shows first: while its block is open, this is asked for together with the record. */
  part?: RecordDataType;
  load: () => Promise<Type<unknown>>;
}

/**
 * The panels that the blocks of the record page show, by the type word of the stored layout.
 *
 * To add one, give it a line here. The component has no inputs: it takes `record()` of `OpenRecordService` once, sends
 * the ids of that `RecordKey`, asks for its parts with `getRecordData`, reads them from `activeRecord`, and ends its own
 * requests with `whileOpen()`. The page makes every panel anew for each record that is opened; a panel that is closed or moved
 * lives on, so what it loads itself it loads again whenever `activeRecordData` announces a change. One with a form calls
 * `keepUnsaved`, so that nobody leaves the record without being asked. The empty lines let two changed panels merge.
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
