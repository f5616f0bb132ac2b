import { inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { map } from 'rxjs';

import type { ListSource } from '../core/loaded-list';
import { isSet, type Label, type LabelValue, ModuleId, type ValuedLabel, valueFieldOf } from '../labels/label.model';
import { LabelsService } from '../labels/labels.service';
import type { TaskLabelEntry } from './task.model';

/** The customer's active labels that pass the test, by name. */
export function injectLabels(test: (label: Label) => boolean): ListSource<Label> {
  const labels = inject(LabelsService);
  labels.getCustomLabels();
  const passing = () =>
    labels.obj.custom
      .filter((label) => isSet(label.active) && test(label))
      .sort((one, other) => one.tagName.localeCompare(other.tagName));
  const rows = toSignal(labels.customerLabelsSub.pipe(map(passing)), { requireSync: true });
  return {
    rows,
    loading: () => false,
    failure: () => (rows().length ? '' : labels.failure()),
    retry: () => labels.reloadCustomLabels(),
  };
}

/** A field of the form, as against a label that is put on. */
export const isField = ({ updateGuestDisplay }: { updateGuestDisplay?: number }): boolean =>
  Number(updateGuestDisplay) === 1;

export const isOfTasks = ({ moduleId }: Label): boolean => moduleId.includes(ModuleId.task);

export const heldValue = ({ tagValueTypeId }: Label, value: Omit<LabelValue, 'tagId'> | undefined) =>
  value?.[valueFieldOf(tagValueTypeId)] ?? null;

/** What the editor of the customer's fields has handed on, as a task's `additionalFields`. */
export const fieldEntries = (labels: ValuedLabel[] | undefined): TaskLabelEntry[] | undefined =>
  labels?.map((tag) => ({ tag, value: heldValue(tag, tag) }));
