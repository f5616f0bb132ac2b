/*
 * Lets the user pick a task label and, for types that take one, a value, and emits both to the
 * parent. The chosen id drives everything: it selects the label row, the row decides whether a
 * value field appears, and a new choice empties the value. Nothing is stored here. The task form
 * checks the emitted entry and resets `choice` once it accepts it, so a refused entry stays in the
 * fields.
 */
import { booleanAttribute, Component, computed, inject, input, linkedSignal, output } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';

import { CompanyService } from '../../companies/company.service';
import { UsersService } from '../../core/users.service';
import { injectLabels } from '../../labels/inject-labels';
import { LabelFieldComponent } from '../../labels/label-field.component';
import { type Label, type LabelValue, LabelValueType as type } from '../../labels/label.model';
import { shownDate } from '../../shared/dates/shown-date.model';
import { keepUnsaved } from '../../shared/dialogs/may-leave';
import { optional } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { heldValue, isField, isOfTasks } from '../task-labels';
import { personName } from '../task-texts';
import type { TaskLabelEntry } from '../task.model';

/**
 * For these types no value field is shown, so `lacksValue` stays false and the button works even
 * when `needsValue` is set.
 */
const withoutInput: number[] = [type.yesNo, type.contact, type.image, type.document];

/** The fields to add a label with a value to a task. */
@Component({
  selector: 'app-label-adder',
  imports: [formParts, LabelFieldComponent],
  host: { class: 'field-row' },
  template: `
    <app-select-field
      none="--"
      label="Label"
      optionValue="tagId"
      optionText="tagName"
      [control]="choice"
      [options]="labels"
    />
    @for (label of asked(); track label.tagId) {
      <app-label-field [label]="label" [value]="value()" (changed)="value.set($event)" />
    }
    <div>
      <button type="button" matButton="tonal" [disabled]="!chosen() || (needsValue() && lacksValue())" (click)="add()">
        Add Label
      </button>
    </div>
  `,
  styles: `
    div {
      flex: none;
      align-content: center;
      min-height: var(--mat-form-field-container-height);
    }
  `,
})
export class LabelAdderComponent {
  readonly #companies = inject(CompanyService);
  readonly #users = inject(UsersService);

  /** Whether the label can only be added with a value. */
  readonly needsValue = input(false, { transform: booleanAttribute });
  readonly added = output<TaskLabelEntry>();

  readonly choice = optional<number>();
  protected readonly labels = injectLabels((label) => isOfTasks(label) && !isField(label));
  readonly #chosenId = toSignal(this.choice.valueChanges);
  readonly chosen = computed(() => this.labels.rows().find(({ tagId }) => tagId === this.#chosenId()));
  /**
   * Goes back to undefined whenever another label is chosen, so a value entered for one label is
   * not added with the next.
   */
  protected readonly value = linkedSignal<unknown, LabelValue | undefined>({
    source: this.#chosenId,
    computation: () => undefined,
  });
  /** The label whose value is asked for, as a list with at most one entry. With `@for`, each label gets a new field. */
  protected readonly asked = computed((): Label[] => {
    // The copy renames the label only as the caption of the field. `add` emits the chosen label
    // itself, with its real name.
    const label = this.chosen();
    return label && !withoutInput.includes(label.tagValueTypeId) ? [{ ...label, tagName: 'Value' }] : [];
  });
  /**
   * True only while a value field is shown and `heldValue` finds nothing in it.
   */
  protected readonly lacksValue = computed(() => this.asked().some((label) => heldValue(label, this.value()) === null));

  constructor() {
    this.#users.get();
    // A label that is chosen but not yet added counts as unsaved input.
    keepUnsaved(() => Boolean(this.chosen()));
  }

  protected add(): void {
    // The button is disabled while no label is chosen, so there is one here. The value can still
    // be null if `needsValue` is not set.
    const tag = this.chosen()!;
    const value = heldValue(tag, this.value());
    this.added.emit({ tag, value, valuename: this.#inWords(tag, value) });
  }

  /**
   * Finds the text to show for a value. Users and companies are looked up by id in their loaded
   * lists, and other types except dates among the label's own values. Without a match there the
   * result is undefined, and the task form shows the raw value instead.
   */
  #inWords({ tagValueTypeId, values }: Label, value: unknown): string | undefined {
    if (tagValueTypeId === type.date) return shownDate(value as string);
    if (tagValueTypeId === type.user) return personName(this.#users.users.find(({ userId }) => userId === value) ?? {});
    if (tagValueTypeId !== type.company) return values?.find(({ tagvalueId }) => tagvalueId === value)?.valuename;
    return this.#companies.companyList.rows().find(({ companyId }) => companyId === value)?.companyname;
  }
}
