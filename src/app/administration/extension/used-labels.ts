import { FormGroup } from '@angular/forms';

import { isOn } from '../../core/stored-values.model';
import type { LabelValue } from '../../labels/label.model';
import { preset } from '../../shared/forms/controls';
import { asText, type Draft, type Texts } from '../../shared/forms/draft';
import { RowList } from '../../shared/forms/row-list';
import {
  type ExtensionLabel,
  type ExtensionLabels,
  type ExtensionSelectorOption,
  offeredSelectors,
  withAlternatives,
} from './extension-config.model';

export interface ExtensionConfig {
  labels: ExtensionLabels;
  options: ExtensionSelectorOption[];
  defaults: { room?: LabelValue[] };
}

const labelRow = () =>
  new FormGroup({
    label: preset<ExtensionLabel | null>(null),
    extensionActive: preset(false),
    selectorList: preset<string[]>([]),
  });

export type LabelRow = ReturnType<typeof labelRow>;
type Row = ReturnType<LabelRow['getRawValue']>;

const idOf = ({ label }: Row) => label!.tagId;
const orderOf = (rows: Row[]) => rows.map(idOf).join();
const used = (rows: Row[]) => rows.filter(({ extensionActive }) => extensionActive);

/** The labels of one kind in the form. Each label is a field of its own, so two people can change different labels. */
export class UsedLabels implements Draft<ExtensionConfig> {
  readonly #kind: keyof ExtensionLabels;
  /** The order before the user moved a row. */
  #order = '';

  readonly list = new RowList(labelRow);

  constructor(kind: keyof ExtensionLabels) {
    this.#kind = kind;
  }

  entered(): Texts {
    const rows = this.list.getRawValue();
    const order = orderOf(rows);
    return { ...this.#texts(rows), [`${this.#kind} order`]: order === this.#order ? '' : order };
  }

  stored(config: ExtensionConfig): Texts {
    return this.#texts(this.#rowsOf(config));
  }

  open(config: ExtensionConfig | undefined): void {
    this.#show(config ? this.#rowsOf(config) : []);
  }

  take(config: ExtensionConfig, kept: ReadonlySet<string>): void {
    const shown = this.list.getRawValue();
    const rows = this.#rowsOf(config);
    const newer = rows.map(
      (row) => (kept.has(this.#name(row)) && shown.find((candidate) => idOf(candidate) === idOf(row))) || row,
    );
    // The server lists used labels first. This alone must not move rows on the page.
    const keepsOrder = kept.has(`${this.#kind} order`) || orderOf(used(newer)) === orderOf(used(shown));
    const places = shown.map(idOf);
    const place = (row: Row) => places.indexOf(idOf(row)) + 1 || places.length + 1;
    this.#show(keepsOrder ? newer.toSorted((a, b) => place(a) - place(b)) : newer);
  }

  caption(name: string): string | undefined {
    return this.list.getRawValue().find((row) => this.#name(row) === name)?.label?.tagName;
  }

  /** The selected labels as a save request sends them. */
  selected(options: ExtensionSelectorOption[]): ExtensionLabel[] {
    return used(this.list.getRawValue()).map(({ label, extensionActive, selectorList: chosen }, tagOrder) => {
      const selectorList = withAlternatives(chosen, options);
      return { ...label!, extensionActive, tagOrder, selectorList, selector: selectorList.join(',') };
    });
  }

  /** A row shows only the first selector of each type. If it is deselected, its alternatives are removed too. */
  #rowsOf({ labels, options }: ExtensionConfig): Row[] {
    return (labels[this.#kind] ?? []).map((label) => {
      const chosen = withAlternatives(label.selectorList ?? [], options);
      const selectorList = offeredSelectors(options)
        .map(({ selector }) => selector)
        .filter((selector) => chosen.includes(selector));
      return { label, extensionActive: isOn(label.extensionActive), selectorList };
    });
  }

  #show(rows: Row[]): void {
    this.#order = orderOf(rows);
    this.list.reset(rows);
  }

  #texts(rows: Row[]): Texts {
    return Object.fromEntries(
      rows.map((row) => [this.#name(row), asText([row.extensionActive, row.selectorList.toSorted()])]),
    );
  }

  #name(row: Row): string {
    return `${this.#kind} ${idOf(row)}`;
  }
}
