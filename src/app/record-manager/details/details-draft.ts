import { computed, signal } from '@angular/core';

import type { LabelValue } from '../../labels/label.model';
import type { ActiveRecord } from '../../records/open-record.model';
import type { RecordLabelValue } from '../../records/record-form/label-entries';
import { formValues, type RecordField, recordForm, type RecordValues, sameValue } from '../../records/record-form/record-form';
import { changedFields, changedLabels, newerLabels, newerValues } from './newer-version';

/** What staff have entered in the details of one open record, beside what is stored. */
export class DetailsDraft {
  readonly form = recordForm();
  readonly stored = signal<RecordValues | undefined>(undefined);
  readonly filled = computed(() => this.stored() !== undefined);
  /** Fields that somebody else has saved while the user was changing them here. */
  readonly clashes = signal<RecordField[]>([]);

  /** What the value editor starts from, and what it has handed on since. */
  readonly objLabels = signal<LabelValue[]>([]);
  additionalFieldValues: RecordLabelValue[] | undefined;
  availableLabels: number[] = [];
  #storedLabels: LabelValue[] = [];

  get labels(): RecordLabelValue[] {
    return this.additionalFieldValues ?? this.objLabels();
  }

  /** Another version of the record: the first one, the one that was saved here, or somebody else's. */
  take({ data, additionalFields = [] }: ActiveRecord): void {
    if (!Object.keys(data).length) return;
    const newer = formValues(data);
    const entered = this.form.getRawValue();
    const { taken, clashes } = newerValues(this.stored() ?? entered, entered, newer);
    this.form.patchValue(taken);
    this.stored.set(newer);
    this.clashes.update((before) => [...new Set([...before, ...clashes])].filter((name) => !sameValue(entered[name], newer[name])));

    this.objLabels.set(newerLabels(this.#storedLabels, this.labels, additionalFields, this.availableLabels));
    this.#storedLabels = additionalFields;
  }

  isChanged(): boolean {
    const stored = this.stored();
    return (
      stored !== undefined &&
      (changedFields(stored, this.form.getRawValue()).length > 0 ||
        changedLabels(this.#storedLabels, this.labels, this.availableLabels).length > 0)
    );
  }

  /** Gives up the user's own entries where somebody else has saved others. */
  takeStored(): void {
    const stored = this.stored()!;
    this.form.patchValue(Object.fromEntries(this.clashes().map((name) => [name, stored[name]])));
    this.clashes.set([]);
  }

  saved(values: RecordValues, labels: RecordLabelValue[]): void {
    this.stored.set(values);
    this.#storedLabels = labels;
    this.clashes.set([]);
  }
}
