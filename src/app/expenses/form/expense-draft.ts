/*
 * Holds the form of an expense and its lines, and converts between stored records and form values.
 * When an expense is opened, `open` builds one row per line and remembers the line it came from.
 * When it is saved, `journal` lays the changed values over the stored expense and over those
 * remembered lines, and calculates the totals again. For comparisons, all lines are reduced to one
 * text, so that they count as a single field.
 */
import { FormArray, FormGroup, Validators } from '@angular/forms';
import { DateTime } from 'luxon';

import { pickedDay, utcMidnight } from '../../shared/dates/days';
import { optional, required } from '../../shared/forms/controls';
import { asText, type Draft } from '../../shared/forms/draft';
import { changes } from '../../shared/forms/sent-values';
import { amountFormat } from '../../shared/money/amount-rules';
import { type Amount, sum } from '../../shared/money/money.model';
import { asKind, EntryStatus, type ExpenseJournal, type JournalLineItem, kindOf, targetIds } from '../expense.model';
import { targetControls } from './expense-target.component';

/**
 * Creates new controls at each call, since rows must not share them. The control names must equal
 * the field names of a line, because values are matched by name in both directions.
 */
const lineForm = () =>
  new FormGroup({
    ...targetControls(Validators.required),
    startDate: optional<DateTime>(),
    endDate: optional<DateTime>(),
    entryDetails: required(),
    ratetypeId: required<number>(),
    amount: required<number | string>(amountFormat(4)),
    tax: optional<number>(amountFormat(4)),
    journalEntryNote: optional(),
    financiallist: optional<number[]>(),
  });

type LineForm = ReturnType<typeof lineForm>;

/**
 * Tax is added to the amount: an amount of 100 with a tax of 7.5 gives 107.5.
 */
export const lineTotal = ({ amount, tax }: { amount?: Amount; tax?: Amount }): number => sum([amount, tax]);

/** A record's values as the form stores them. */
function held(record: object, names: string[]): Record<string, unknown> {
  const value = (name: string) => (record as Record<string, unknown>)[name] ?? null;
  // Dates are recognised by the ending `Date`, with a capital D. `dueDate` is converted, but a
  // name such as `nextexpensedate` would keep its raw value.
  const entries = names.map((name) => [name, /Date$/.test(name) ? pickedDay(value(name) as string) : value(name)]);
  return Object.fromEntries(entries) as Record<string, unknown>;
}

/** The record with the values that the user has changed. */
function edited<T extends object>(record: T, values: object): T {
  // The record is converted to form values before the comparison. Otherwise a date would look
  // changed merely because the form stores it differently.
  const changed = Object.entries(changes(values, held(record, Object.keys(values))));
  const sent = changed.map(([name, value]) => [name, DateTime.isDateTime(value) ? utcMidnight(value) : value]);
  return { ...record, ...(Object.fromEntries(sent) as Partial<T>) };
}

const lineNames = Object.keys(lineForm().controls);
/**
 * Writes the values in the fixed order of `lineNames`, so equal lines give equal texts. A line
 * that is added, removed or moved changes the text.
 */
const asTexts = (lines: Record<string, unknown>[]) => ({
  lines: JSON.stringify(lines.map((line) => lineNames.map((name) => asText(line[name])))),
});

/** An expense that is being edited, in the short form or the full form. The `Editor` uses it for the lines. */
export class ExpenseDraft implements Draft<ExpenseJournal> {
  /** The original line for each form row. Fields that the form doesn't show are sent back unchanged. */
  readonly #origins = new WeakMap<LineForm, JournalLineItem>();

  readonly lines = new FormArray<LineForm>([]);
  readonly form = new FormGroup({
    ...targetControls(Validators.required),
    vendorId: required<number>(),
    vendorcontactId: optional<number>(),
    paymentmethodId: optional<number>(),
    dueDate: optional<DateTime>(),
    paymentDate: optional<DateTime>(),
    entryStatusId: required<number>(),
    entryComment: optional(),
    lineItems: this.lines,
  });
  /**
   * The lines are left out because `open` builds their rows. This field reads `form`, so it must
   * stay below it.
   */
  readonly #names = Object.keys(this.form.controls).filter((name) => name !== 'lineItems');

  /** The options that the form passes to its `Editor`. */
  readonly options = {
    form: this.form,
    drafts: [this],
    derived: ['lineItems'],
    isNew: (journal: ExpenseJournal) => !journal.journalId,
    values: (journal: ExpenseJournal) => held(journal, this.#names),
    captions: () => ({ vendorId: 'Vendor', vendorcontactId: 'Vendor Contact' }),
  };

  constructor() {
    // The lines belong to records inside the expense's record. If the user changes that record, the lines follow.
    for (const name of ['moduleId', ...targetIds.map(([, id]) => id)] as const) {
      const control = this.form.controls[name];
      control.valueChanges.subscribe(() => {
        // Input by the user marks a control as dirty before it emits. Values that are filled in by
        // code don't, so opening an expense leaves the lines' own targets alone.
        if (control.dirty) for (const line of this.lines.controls) line.patchValue(this.target());
      });
    }
  }

  /** The record to which the whole expense belongs. */
  target() {
    // `value` would omit the kind, which is disabled for a stored expense. It would also be out of
    // date while a control's `valueChanges` is running, which is when the constructor's
    // subscription calls this method.
    const values = this.form.getRawValue();
    return asKind(values, values.moduleId);
  }

  total(): number {
    return sum(this.lines.getRawValue().map(lineTotal));
  }

  addJournalEntry(): void {
    this.#add({ ...this.target(), financiallist: [], index: this.lines.length });
    // Neither `push` nor `removeAt` marks the array as dirty, so adding and removing a line must
    // do it themselves.
    this.lines.markAsDirty();
  }

  removeJournalEntry(index: number): void {
    this.lines.markAsDirty();
    this.lines.removeAt(index);
  }

  /** Adjusts the status after the payment date has changed. */
  updateStatus(): void {
    const { paymentDate, entryStatusId } = this.form.controls;
    // Replaces whatever status was chosen before: with a payment date the expense is paid, and
    // without one it is open again.
    entryStatusId.setValue(paymentDate.value ? EntryStatus.paid : EntryStatus.open);
  }

  /** The whole expense as a request sends it. */
  journal(stored: ExpenseJournal): ExpenseJournal {
    const { lineItems, ...values } = this.form.getRawValue();
    const lines = this.lines.controls.map((line, index): JournalLineItem => {
      // The raw values and the controls have the same order, so one index serves both. An empty
      // tablet id, or 0, is sent as null.
      const entered = { ...lineItems[index]!, customerTabletid: lineItems[index]!.customerTabletid || null };
      // `#add` is the only place that creates rows, and it registers an origin for each, so the
      // lookup finds one. The new total comes last, to replace the stored one.
      return { ...edited(this.#origins.get(line)!, entered), lineTotalAmount: lineTotal(entered) };
    });
    // Later parts win: the target, the total and the lines replace what the stored expense
    // contains. Two lines of 100 plus 7 and 50 plus 0 give a `totalAmt` of 157.
    return { ...edited(stored, values), ...this.target(), expensetypeId: 1, totalAmt: this.total(), lineItems: lines };
  }

  entered() {
    return asTexts(this.lines.getRawValue());
  }

  stored({ lineItems }: ExpenseJournal) {
    // Uses `held` like the rows do, so that dates and missing fields give the same text here as in
    // `entered`.
    return asTexts(lineItems.map((line) => held(line, lineNames)));
  }

  open(journal: ExpenseJournal | undefined): void {
    this.lines.clear();
    for (const line of journal?.lineItems ?? []) this.#add(line);
    const kind = this.form.controls.moduleId;
    // The kind of a stored expense can't be changed. `reset` makes the control pristine before it
    // emits, so the lines don't follow. A new expense needs `enable`, because an earlier one may
    // have disabled the control.
    if (journal?.journalId) kind.reset({ value: kindOf(journal), disabled: true });
    else kind.enable();
  }

  take(journal: ExpenseJournal, kept: ReadonlySet<string>): void {
    // Lines that the user is editing stay as they are. Equal lines aren't rebuilt either, because
    // `open` would replace all row controls.
    if (!kept.has('lines') && this.stored(journal).lines !== this.entered().lines) this.open(journal);
  }

  caption(name: string): string | undefined {
    return name === 'lines' ? 'the lines' : undefined;
  }

  #add(line: JournalLineItem): void {
    const row = lineForm();
    row.patchValue(held(line, lineNames));
    this.#origins.set(row, line);
    this.lines.push(row);
  }
}
