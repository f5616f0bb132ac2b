/*
 * Reads labels and their values for tasks. `taskLabel` finds the label from the sent `tagId`, and
 * `taskLabelValue` checks that it is meant for tasks before it reads the value.
 */
import { type LabelValue, LabelValueType, ModuleId } from '../../../src/app/labels/label.model.ts';
import { field } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import { ownLabels, type StoredLabel } from '../labels/labels.service.ts';
import { readLabelValue } from '../records/label-values.service.ts';

export const taskLabel = field.record(ownLabels).sentAs('tagId');

/** Reads a value for a task label. Adding a yes/no label means "yes". */
export function taskLabelValue(asker: Asker, label: StoredLabel, sent: unknown): LabelValue {
  if (!label.moduleId.includes(ModuleId.task)) throw new Refusal(400, `"${label.tagName}" is no label for tasks`);
  // Whatever was sent for a yes/no label is ignored, even a 0.
  const value = label.tagValueTypeId === LabelValueType.yesNo ? 1 : sent;
  // If no value comes back, the label is still kept, with its id alone.
  return readLabelValue(asker, label.id, value) ?? { tagId: label.id };
}
