import { signal } from '@angular/core';
import { FormControl, type FormGroup, Validators } from '@angular/forms';
import { DateTime } from 'luxon';

import { isOn } from '../core/stored-values.model';
import { type Label, LabelValueType, ValueOperator } from '../labels/label.model';
import { choicesOf } from '../labels/label-values';
import { pickedDay, filterNoon } from '../shared/dates/days';
import { type LabelFilterRow, neededValues, offeredOperators, type ValueField } from './label-filter.model';

type Field =
  ValueField | 'connectorId' | 'numberOpenBrackets' | 'negation' | 'tagId' | 'valueOperatorId' | 'numberCloseBrackets';

/** A control of a row, with its name in the surrounding form. */
export interface RowControl {
  field: Field;
  name: string;
  placeholder: string;
  control: FormControl<unknown>;
}

/** What the editor of the filter provides to each row. */
interface Surroundings {
  labels: () => Label[];
  moduleId: () => number;
  /** The surrounding form, to which the controls are added. */
  form: FormGroup | null;
  nameSuffix: string;
}

const prefixes: Partial<Record<Field, string>> = {
  connectorId: 'connector',
  numberOpenBrackets: 'openBracket',
  valueOperatorId: 'valueOperator',
  numberCloseBrackets: 'closeBrackets',
};
const textPrefixes: Record<number, string> = {
  [LabelValueType.email]: 'valueemail',
  [LabelValueType.phone]: 'valuephone',
};
const optional: Field[] = ['numberOpenBrackets', 'negation', 'numberCloseBrackets', 'valuecontact', 'valuecompany'];

/**
 * The controls of one row of a label filter. They write their values into the row. Controls are added and removed when the
 * label or the operator changes.
 */
export class FilterRowForm {
  readonly #around: Surroundings;
  readonly #index: number;
  readonly row: LabelFilterRow;

  readonly connector: RowControl;
  readonly openBrackets: RowControl;
  readonly negation: RowControl;
  readonly label: RowControl;
  readonly operator: RowControl;
  readonly closeBrackets: RowControl;
  readonly operators = signal(offeredOperators({}));
  readonly values = signal<RowControl[]>([]);
  /** The row's label. A list contains only active choices and the chosen one. */
  readonly tag = signal<Label | undefined>(undefined);

  constructor(row: LabelFilterRow, index: number, around: Surroundings) {
    this.row = row;
    this.#index = index;
    this.#around = around;
    this.connector = this.#control('connectorId', 'Operator');
    this.openBrackets = this.#control('numberOpenBrackets', 'Open Bracket');
    this.negation = this.#control('negation', 'Negation');
    this.label = this.#control('tagId', 'Label');
    this.operator = this.#control('valueOperatorId', 'Operator');
    this.closeBrackets = this.#control('numberCloseBrackets', 'Close Bracket');
    // The first row has no "And" or "Or", because there is no row before it.
    if (index === 0) this.connector.control.disable({ emitEvent: false });
    for (const control of this.#fixed) this.#join(control);
    this.bind();
  }

  /** Adds the label's data to the row, if the labels are loaded. */
  bind(): void {
    const { row } = this;
    const label = this.#around.labels().find(({ tagId }) => Number(tagId) === Number(row.tagId));
    if (label) {
      row.tag = label.values ? { ...label, values: choicesOf(label, row.valuelist) } : label;
      row.tagValueTypeId = label.tagValueTypeId;
      row.moduleId = this.#around.moduleId();
      row.isguestinstance = label.isguestinstance;
    }
    if (isOn(row.emptycheck)) row.valueOperatorId = ValueOperator.empty;
    this.#arrange();
  }

  /** Removes the row's controls from the form. */
  leave(): void {
    for (const control of [...this.#fixed, this.operator, ...this.values()]) this.#part(control);
  }

  #chooseLabel(): void {
    this.bind();
    // A choice from the former label's list isn't valid for the new label.
    const choice = this.values().find(({ field }) => field === 'valuelist');
    if (choice && !this.row.tag?.values?.some(({ tagvalueId }) => tagvalueId === this.row.valuelist))
      choice.control.reset();
  }

  get #fixed(): RowControl[] {
    return [this.connector, this.openBrackets, this.negation, this.label, this.closeBrackets];
  }

  #arrange(): void {
    const { row } = this;
    const operators = offeredOperators(row);
    // An operator that the new label doesn't offer is removed. Otherwise it would still apply, although the user can't see it.
    if (row.tag && !operators.some(({ id }) => id === row.valueOperatorId)) delete row.valueOperatorId;
    this.operators.set(operators);
    this.operator.control.setValue(row.valueOperatorId ?? null, { emitEvent: false });
    if (operators.length) this.#join(this.operator);
    else this.#part(this.operator);

    const before = this.values();
    const needed = operators.length ? neededValues(row) : [];
    const between = row.valueOperatorId === ValueOperator.between;
    const now = needed.map((field) => {
      const placeholder =
        { valueint: between ? 'Min Value' : 'Value', valueintmax: 'Max Value' }[field as string] ?? 'Value';
      const present = before.find(({ name }) => name === this.#name(field));
      return present ? { ...present, placeholder } : this.#control(field, placeholder);
    });
    for (const joined of before) if (!now.some(({ control }) => control === joined.control)) this.#part(joined);
    for (const control of now) this.#join(control);
    this.values.set(now);
    this.tag.set(row.tag);
  }

  #control(field: Field, placeholder: string): RowControl {
    const isDay = field === 'valuedate' || field === 'valuedatemax';
    const stored = this.row[field] ?? null;
    const control = new FormControl<unknown>(isDay ? pickedDay(stored as string | null) : stored, {
      validators: optional.includes(field) ? [] : [Validators.required],
    });
    control.valueChanges.subscribe((value) => {
      Object.assign(this.row, { [field]: DateTime.isDateTime(value) ? filterNoon(value) : value });
      if (field === 'tagId') this.#chooseLabel();
      if (field === 'valueOperatorId') {
        delete this.row.emptycheck;
        this.#arrange();
      }
    });
    return { field, name: this.#name(field), placeholder, control };
  }

  #name(field: Field): string {
    const text = field === 'valuestring' ? textPrefixes[this.row.tagValueTypeId ?? 0] : undefined;
    return `${text ?? prefixes[field] ?? field}_${this.#index}${this.#around.nameSuffix}`;
  }

  #join({ name, control }: RowControl): void {
    if (this.#around.form?.controls[name] !== control) this.#around.form?.addControl(name, control);
  }

  #part({ name, control }: RowControl): void {
    if (this.#around.form?.controls[name] === control) this.#around.form.removeControl(name);
  }
}
