import { computed, signal } from '@angular/core';

import type { LabelValue } from '../../labels/label.model';
import { changedLabels, newerLabels } from '../../labels/label-values';
import type { ActiveRecord } from '../../records/open-record.model';
import type { RecordLabelValue } from '../../records/record-form/label-entries';
import { formValues, recordForm, type RecordValues } from '../../records/record-form/record-form';
import { changedFields, labelName, newerValues, versionText } from './newer-version';

/** What staff have entered in the details of one open record, beside what is stored. */
export class DetailsDraft {
  readonly form = recordForm();
  readonly stored = signal<RecordValues | undefined>(undefined);
  readonly filled = computed(() => this.stored() !== undefined);
  /**
   * The fields and labels that somebody else has saved while the user was changing them here, with the server's values from
   * before. Handed back in a save, these let it say what it replaces.
   */
  readonly clashes = signal<Record<string, unknown>>({});

  /** What the value editor starts from, and what it has handed on since. */
  readonly objLabels = signal<LabelValue[]>([]);
  additionalFieldValues: RecordLabelValue[] | undefined;
  availableLabels: number[] = [];
  #storedLabels: LabelValue[] = [];
  #asLoaded: Record<string, unknown> = {};

  get labels(): RecordLabelValue[] {
    return this.additionalFieldValues ?? this.objLabels();
  }

  /** Another version of the record: the first one, the one that was saved here, or somebody else's. */
  take({ data, additionalFields = [] }: ActiveRecord): void {
    if (!Object.keys(data).length) return;
    const newer = formValues(data);
    const before = this.stored() ?? this.form.getRawValue();
    this.form.patchValue(newerValues(before, this.form.getRawValue(), newer));
    const labels = newerLabels(this.#storedLabels, this.labels, additionalFields, this.availableLabels);
    this.#findClashes(
      versionText(before, this.#storedLabels),
      versionText(this.form.getRawValue(), labels),
      versionText(newer, additionalFields),
    );

    this.stored.set(newer);
    this.objLabels.set(labels);
    this.#storedLabels = additionalFields;
    this.#asLoaded = data.asLoaded ?? {};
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
    const clashes = this.clashes();
    const isClashing = ({ tagId }: LabelValue) => labelName(tagId) in clashes;
    this.form.patchValue(Object.fromEntries(Object.entries(this.stored()!).filter(([name]) => name in clashes)));
    this.objLabels.set([
      ...this.labels.filter((label) => !isClashing(label)),
      ...this.#storedLabels.filter(isClashing),
    ]);
    this.clashes.set({});
  }

  saved(values: RecordValues, labels: RecordLabelValue[]): void {
    this.stored.set(values);
    this.#storedLabels = labels;
    this.clashes.set({});
  }

  /** What still differs from the newer version is the user's own entry. */
  #findClashes(stored: Record<string, string>, entered: Record<string, string>, newer: Record<string, string>): void {
    const known = this.clashes();
    const before = { ...this.#asLoaded, ...known };
    const names = Object.keys({ ...stored, ...entered, ...newer }).filter(
      (name) => entered[name] !== newer[name] && (name in known || stored[name] !== newer[name]),
    );
    this.clashes.set(Object.fromEntries(names.map((name) => [name, before[name] ?? null])));
  }
}
