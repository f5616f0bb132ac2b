import { type Label, type LabelValue, ModuleId, type ValuedLabel, valueFieldOf } from '../labels/label.model';
import type { TaskLabelEntry } from './task.model';

/** Whether a label is a field of the task form. Other labels are added to single tasks. */
export const isField = ({ updateGuestDisplay }: { updateGuestDisplay?: number }): boolean =>
  Number(updateGuestDisplay) === 1;

export const isOfTasks = ({ moduleId }: Label): boolean => moduleId.includes(ModuleId.task);

export const heldValue = ({ tagValueTypeId }: Label, value: Omit<LabelValue, 'tagId'> | undefined) =>
  value?.[valueFieldOf(tagValueTypeId)] ?? null;

/** Converts values of the label fields into the `additionalFields` of a task. */
export const fieldEntries = (labels: ValuedLabel[] | undefined): TaskLabelEntry[] | undefined =>
  labels?.map((tag) => ({ tag, value: heldValue(tag, tag) }));
