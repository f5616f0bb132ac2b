/*
 * Connects the expense functions to the server: metadata and search are registered here directly,
 * while journals, templates and schedules register their own routes, and sample data is offered as
 * a separate function.
 */
import type { Area } from '../../platform/area.ts';
import { metaFor } from './choices.ts';
import { expenseQuery, findExpenses } from './finding.ts';
import { addJournals } from './journals.ts';
import { addSampleExpenses } from './sample.ts';
import { addSchedules } from './schedules.ts';
import { addTemplates } from './templates.ts';

export const expensesArea: Area = {
  name: 'expenses',
  setUp(server) {
    server.post('/accountPayable/getJournalMeta', 'invoices', metaFor);
    server.post('/accountPayable/getExpenses', 'invoices', expenseQuery, findExpenses);
    addJournals(server);
    addTemplates(server);
    addSchedules(server);
  },
  sample: addSampleExpenses,
};
