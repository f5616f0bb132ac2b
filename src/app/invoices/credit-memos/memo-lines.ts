/*
 * Holds the lines of a credit memo as form rows and compares them with a stored memo. `entered`
 * and `stored` both pass through `asTexts`, so their results can be compared directly. `take`
 * relies on this to decide whether `open` has to rebuild the rows.
 */
import { FormArray, FormGroup } from '@angular/forms';

import { optional, required } from '../../shared/forms/controls';
import { asText, type Draft } from '../../shared/forms/draft';
import { amountFormat } from '../../shared/money/amount-rules';
import { product } from '../../shared/money/money.model';
import type { CreditMemo, CreditMemoLineItem } from './credit-memo.model';

const lineForm = () =>
  new FormGroup({
    creditmemolinitemId: optional<number>(),
    pandSId: optional<number>(),
    description: required(),
    quantity: required<number>(amountFormat(4)),
    classId: optional<number>(),
    baseamount: required<number | string>(amountFormat(4)),
  });

type Line = ReturnType<ReturnType<typeof lineForm>['getRawValue']>;

export const amountOf = ({ quantity, baseamount }: Line): number => product([quantity, baseamount]);

/**
 * `Number` gives '12.50' and 12.5 the same text, so another notation isn't a change. The line's
 * own id is left out of the comparison.
 */
const asTexts = (lines: Line[]) => ({
  lines: asText(
    lines.map((line) => [line.pandSId, line.description, line.quantity, line.classId, Number(line.baseamount)]),
  ),
});

/** The lines of a credit memo in its form. A new credit memo starts with one empty line. */
export class MemoLines implements Draft<CreditMemo> {
  readonly rows = new FormArray([lineForm()]);

  add(line?: CreditMemoLineItem): void {
    const row = lineForm();
    if (line) row.patchValue(line);
    this.rows.push(row);
  }

  remove(index: number): void {
    // `removeAt` doesn't mark the array as dirty, so without this line a removal wouldn't register
    // as the user's change.
    this.rows.markAsDirty();
    this.rows.removeAt(index);
  }

  entered() {
    return asTexts(this.rows.getRawValue());
  }

  stored({ lineitems = [] }: CreditMemo) {
    return asTexts(lineitems);
  }

  open(memo: CreditMemo | undefined): void {
    this.rows.clear();
    // Without a memo, the list `[undefined]` adds one empty row. A memo without line items adds
    // none.
    for (const line of memo ? (memo.lineitems ?? []) : [undefined]) this.add(line);
  }

  take(memo: CreditMemo, kept: ReadonlySet<string>): void {
    // Rows with equal texts stay, because rebuilding them would discard the state of their
    // controls.
    if (!kept.has('lines') && this.stored(memo).lines !== this.entered().lines) this.open(memo);
  }

  caption(name: string): string | undefined {
    return name === 'lines' ? 'the lines' : undefined;
  }
}
