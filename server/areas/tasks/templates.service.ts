/*
 * Stores the templates from which tasks are made, one record per template, and builds on that
 * collection both the access by customer and the lookup of a customer's default template. The
 * lookup takes the first template that is marked as default and active, so a deactivated default
 * counts as none and the caller gets undefined.
 */
import type { TaskSchedule } from '../../../src/app/tasks/task.model.ts';
import { foreignKey } from '../../platform/dependents.ts';
import { Owned, type OwnedRecord } from '../../platform/owned.ts';
import type { Store } from '../../platform/store.ts';
import { inPeople, type Person } from './tasks.service.ts';

export interface StoredTaskTemplate extends OwnedRecord {
  templatename: string;
  taskname: string;
  colorvalue: string | null;
  tasktemplatelinktypeId: number;
  defaultTaskTemplate: 0 | 1;
  privacyflag: 0 | 1;
  departmentId: number;
  /** An entry without a user and a label stands for the user who creates the task. */
  people: Person[];
  tasksurveyId: number | null;
  dueAfter: number | null;
  dueAfterTypeId: number | null;
  dueAfterDynamicId: number | null;
  reminderBefore: number | null;
  reminderBeforeTypeId: number | null;
  reminderBeforeDynamicId: number | null;
  createinvoiceitem: 0 | 1;
  schedule: TaskSchedule | null;
  active: 0 | 1;
  position: number;
}

export const taskTemplates = (store: Store) => store.collection<StoredTaskTemplate>('taskTemplates');
// Registered when the module loads. People entries can point to a label value, so removing that
// value clears the reference and keeps the template.
foreignKey('label value', taskTemplates, inPeople(), 'set null');
export const ownTaskTemplates = new Owned('task template', taskTemplates, { name: ({ templatename }) => templatename });

/** The template for message reminders that don't name another one. */
export const defaultTaskTemplate = (store: Store, customerId: number): StoredTaskTemplate | undefined =>
  taskTemplates(store)
    .by('customerId', customerId)
    .find((template) => template.defaultTaskTemplate && template.active);
