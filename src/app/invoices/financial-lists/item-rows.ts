import { FormArray, type FormControl, FormGroup } from '@angular/forms';

import { preset, required } from '../../shared/forms/controls';
import type { Draft, Texts } from '../../shared/forms/draft';
import type { FinancialListFormData } from '../billing-setup.model';
import { type Branch, itemTree } from './item-tree';

export type ItemRow = FormGroup<{
  name: FormControl<string | null>;
  fullName: FormControl<string | null>;
  active: FormControl<string>;
  parent: FormControl<number>;
  financiallistId: FormControl<number>;
  listItems: FormArray<ItemRow>;
}>;

export function itemRow(item?: Branch): ItemRow {
  const row: ItemRow = new FormGroup({
    name: required(),
    fullName: required(),
    active: preset(String(Number(item?.active ?? 1))),
    parent: preset(item?.parentfinanciallistId ?? 0),
    financiallistId: preset(item?.financiallistId ?? 0),
    listItems: new FormArray(item?.children.map(itemRow) ?? []),
  });
  row.patchValue({ name: item?.listitemname ?? null, fullName: item?.listitemfullname ?? null });
  return row;
}

const typed = ['name', 'fullName', 'active'] as const;
const rowsOf = (list: FinancialListFormData | undefined) =>
  itemTree(list?.listItems ?? [], ({ level }) => level === 0).map(itemRow);
const flat = (rows: ItemRow[]): ItemRow[] => rows.flatMap((row) => [row, ...flat(row.controls.listItems.controls)]);
const idOf = (row: ItemRow) => row.controls.financiallistId.value;

/** The form's texts by field, to find out what the user has changed. A new item counts once it has a name. */
const textsOf = (rows: ItemRow[]): Texts =>
  Object.fromEntries(
    flat(rows).flatMap((row, index) =>
      idOf(row)
        ? typed.map((name) => [`item ${idOf(row)} ${name}`, row.controls[name].value ?? ''])
        : [[`item new ${index}`, row.controls.name.value ?? '']],
    ),
  ) as Texts;

/** The tree of items in the form of a financial list, as the `Editor` reads and writes it. */
export const itemsDraft = (top: FormArray<ItemRow>): Draft<FinancialListFormData> => ({
  entered: () => textsOf(top.controls),
  stored: (list) => textsOf(rowsOf(list)),
  open(list) {
    const rows = rowsOf(list);
    top.clear();
    top.push(rows.length ? rows : [itemRow()]);
  },
  take(list, kept) {
    const newer = textsOf(rowsOf(list));
    for (const row of flat(top.controls).filter(idOf)) {
      const key = (name: string) => `item ${idOf(row)} ${name}`;
      // If a colleague has deleted the item meanwhile, this save creates it again as a new item.
      if (newer[key('name')] === undefined) row.controls.financiallistId.setValue(0);
      else for (const name of typed) if (!kept.has(key(name))) row.controls[name].setValue(newer[key(name)]!);
    }
  },
  caption: (name) => (name.startsWith('item ') ? 'an item' : undefined),
});
