import { type Label, type LabelValue, ModuleId, type ValuedLabel, valueFieldOf } from '../labels/label.model';
import type { TaskLabelEntry } from './task.model';

/** A field of the form, as against a label that is put on. */
export const isField = ({ updateGuestDisplay }: { updateGuestDisplay?: number }): boolean =>
  Number(updateGuestDisplay) === 1;

export const isOfTasks = ({ moduleId }: Label): boolean => moduleId.includes(ModuleId.task);

export const heldValue = ({ tagValueTypeId }: Label, value: Omit<LabelValue, 'tagId'> | undefined) =>
  value?.[valueFieldOf(tagValueTypeId)] ?? null;

/** What the editor of the customer's fields has handed on, as a task's `additionalFields`. */
export const fieldEntries = (labels: ValuedLabel[] | undefined): TaskLabelEntry[] | undefined =>
  labels?.map((tag) => ({ tag, value: heldValue(tag, tag) }));
