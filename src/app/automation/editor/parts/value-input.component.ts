/*
 * Chooses an input by the value type of a field or label and connects it to the control that the
 * parent passes in. The subject leads to a type, the type to a kind, and the kind to one case of
 * the template. The lookups of the rule's form supply the types and list entries. In return, they
 * receive the names of picked users, contacts and companies, because the control itself doesn't
 * provide a name to display.
 */
import { booleanAttribute, Component, computed, effect, inject, input, viewChild } from '@angular/core';
import type { FormControl } from '@angular/forms';

import { CompanySelectComponent } from '../../../companies/company-select.component';
import { ContactFieldComponent } from '../../../records/contact-field/contact-field.component';
import { formParts } from '../../../shared/forms/form-parts';
import type { Picker } from '../../../shared/pickers/picker';
import { UserSelectComponent } from '../../../shared/pickers/user-select.component';
import { valueKind } from '../../rule-needs.model';
import { RuleForm } from '../form/rule-form';
import type { Subject } from '../form/rule-lookups';

/** An input that fits the type of a field or label. Conditions compare with its value, and actions write it. */
@Component({
  selector: 'app-rule-value',
  imports: [CompanySelectComponent, ContactFieldComponent, formParts, UserSelectComponent],
  template: `
    @switch (kind()) {
      @case ('bool') {
        <mat-checkbox [formControl]="control()" [indeterminate]="answer() === null">
          <span class="cdk-visually-hidden">{{ label() }}:</span>
          {{ answer() === null ? 'Yes or no?' : answer() ? 'Yes' : 'No' }}
        </mat-checkbox>
      }
      @case ('string') {
        <app-text-field [label]="label()" [control]="control()" />
      }
      @case ('number') {
        <app-text-field type="amount" [label]="label()" [control]="control()" />
      }
      @case ('list') {
        <app-select-field
          optionValue="id"
          optionText="value"
          [label]="label()"
          [control]="control()"
          [options]="list()"
          [madeIn]="subject().labelId ? 'add the values of the label under Administration, Labels' : ''"
        />
      }
      @case ('date') {
        <app-date-field [label]="label()" [control]="control()" />
      }
      @case ('userId') {
        <app-user-select #picker [active]="sets()" [formControl]="control()" [tag]="tag()" />
      }
      @case ('contact') {
        <app-contact-field #picker [formControl]="control()" [tag]="tag()" />
      }
      @case ('company') {
        <app-company-select #picker [formControl]="control()" [tag]="tag()" />
      }
    }
  `,
  styles: `
    mat-checkbox {
      display: block;
      align-content: center;
      min-height: var(--mat-form-field-container-height);
    }
  `,
})
export class ValueInputComponent {
  readonly #form = inject(RuleForm);

  readonly label = input.required<string>();
  readonly control = input.required<FormControl>();
  readonly subject = input.required<Subject>();
  /** True if an action writes the value, false if a condition compares with it. */
  readonly sets = input(false, { transform: booleanAttribute });

  /**
   * The type of a standard field comes before that of a label. A kind without a case in the
   * template shows no input.
   */
  protected readonly kind = computed(() => valueKind(this.#form.lookups.valueType(this.subject())));
  /**
   * Evaluated only when the template shows a list, because computed signals are lazy. For a
   * standard field, the first evaluation also starts loading its entries.
   */
  protected readonly list = computed(() => this.#form.lookups.listValues(this.subject()));
  protected readonly tag = computed(() => ({ tagName: this.label() }));
  /**
   * The comma expression reads changes() only to be notified, since the control's value is no
   * signal. Null stays distinct from false: it shows "Yes or no?" and an indeterminate box, while
   * false shows "No".
   */
  protected readonly answer = computed((): unknown => (this.#form.changes(), this.control().value));
  /**
   * Three cases share this template name, which works because only one case is rendered at a time.
   * For the other kinds it is undefined.
   */
  private readonly picker = viewChild<Picker<unknown>>('picker');

  constructor() {
    // Runs again when the picker, its choice or the kind changes.
    effect(() => {
      const [chosen] = this.picker()?.chosen() ?? [];
      // Clearing a picker leaves earlier names in place, as other parts of the rule may use the
      // same entry.
      if (!chosen) return;
      // The kind is part of the key because a user and a company can have the same id.
      const key = `${this.kind()} ${chosen.id}`;
      // A new object is needed for readers of the signal to notice the change. update() doesn't
      // make the effect depend on pickedNames, so writing here doesn't start it again.
      this.#form.lookups.pickedNames.update((names) => ({ ...names, [key]: chosen.text }));
    });
  }
}
