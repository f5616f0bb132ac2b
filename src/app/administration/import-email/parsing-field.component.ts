/*
 * Edits one row of an e-mail template, with controls that depend on each other. The chosen field
 * decides whether the parser is a typed pattern or a value from a list, and the handler decides
 * which fields are offered. Signals derived from the row's current values drive the template, and
 * an effect gives the parser control the matching validator. The form group itself is created
 * outside the component and passed in.
 */
import { Component, computed, effect, input, untracked } from '@angular/core';
import { FormGroup, type ValidatorFn, Validators } from '@angular/forms';

import { titleCase } from '../../records/record-form/record-labels';
import { controlValue } from '../../shared/fields/field';
import { notBlank, preset } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import {
  type ImportEmailMappableField,
  type ImportEmailSpecialHandler,
  isFollowUp,
  isListField,
  isMappable,
  patternOf,
  specialHandlers,
} from './import-email.model';

/**
 * Creates a new group for each row. The check of the parser is missing here, because it depends on
 * the mapped field and is added by the component.
 */
export const parsingFieldForm = () =>
  new FormGroup({
    parserName: preset('', Validators.required, notBlank),
    parser: preset('', Validators.required),
    specialHandler: preset<ImportEmailSpecialHandler>(''),
    mappedField: preset('', Validators.required),
  });

/** A row of an e-mail template: the text to search for, and the field that receives it. The host adds buttons as content. */
@Component({
  selector: 'app-parsing-field',
  imports: [formParts],
  host: { class: 'field-row', role: 'group' },
  template: `
    @let controls = row().controls;
    <app-text-field label="Parser Name" [control]="controls.parserName" />
    @if (listValues(); as values) {
      <app-select-field label="List Value" [control]="controls.parser" [options]="values" />
    } @else {
      <app-text-field
        label="Parser Regex"
        [control]="controls.parser"
        [errors]="{ pattern: 'Not a valid regular expression' }"
      />
    }
    <app-select-field label="Special Handler" [control]="controls.specialHandler" [options]="handlers" />
    <app-select-field label="Mapped Field" [control]="controls.mappedField" [options]="offered()" [hint]="hint()" />
    <ng-content />
  `,
})
export class ParsingFieldComponent {
  readonly row = input.required<ReturnType<typeof parsingFieldForm>>();
  readonly fields = input.required<ImportEmailMappableField[]>();

  readonly #entered = controlValue(this.row);
  readonly #handler = computed(() => this.#entered().specialHandler);
  /**
   * The control holds the id as text, so the field's number is converted before comparing.
   * Undefined while nothing is chosen.
   */
  readonly #mapped = computed(() =>
    this.fields().find(({ interfacefieldId }) => String(interfacefieldId) === this.#entered().mappedField),
  );

  protected readonly handlers = specialHandlers;
  /**
   * Handlers whose value starts with "followup" get the hint, because for them the field serves to
   * find a record.
   */
  protected readonly hint = computed(() =>
    isFollowUp(this.#handler()) ? 'An earlier record is found by this field.' : '',
  );
  /** Contains the chosen field even if the handler doesn't support it, so that users see what will be saved. */
  protected readonly offered = computed(() =>
    this.fields()
      .filter((field) => isMappable(field, this.#handler()) || field === this.#mapped())
      .map(({ interfacefieldId, fieldname, tagId }) => ({
        value: String(interfacefieldId),
        text: `${titleCase(fieldname)} (${tagId ? 'Additional' : 'Standard'})`,
      })),
  );
  /**
   * Undefined makes the template show the text field for a pattern. A list field without values
   * gives an empty array instead, which still shows the select field.
   */
  protected readonly listValues = computed(() =>
    isListField(this.#mapped())
      ? (this.#mapped()!.values ?? []).map(({ tagvalueId, valuename }) => ({
          value: String(tagvalueId),
          text: valuename,
        }))
      : undefined,
  );

  constructor() {
    // After a change to another kind of field, a typed pattern is kept, but it isn't a valid choice for a list field.
    effect(() => {
      // Both signals are read here, outside untracked, so that the effect runs again when the row
      // or the list values change.
      const [{ parser }, values] = [this.row().controls, this.listValues()];
      const fits: ValidatorFn = ({ value }) => {
        // A pattern such as "Room (\d+)" left over from another field isn't among the values, so
        // it is reported like a missing choice.
        if (values) return values.some((candidate) => candidate.value === value) ? null : { required: true };
        return patternOf(value as string) ? null : { pattern: true };
      };
      // Updating the control notifies its listeners. Signals that they read must not become
      // dependencies of this effect.
      untracked(() => {
        // This replaces the control's validators, so the required check has to be listed again. An
        // empty text would pass as a valid pattern.
        parser.setValidators([Validators.required, fits]);
        // Setting validators doesn't check the current value, so the old state would remain until
        // the next input.
        parser.updateValueAndValidity();
      });
    });
  }
}
