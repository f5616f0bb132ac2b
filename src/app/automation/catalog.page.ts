/*
 * Lets the user choose a template, narrowed by component types if wanted, and opens the rule
 * editor with it. Both lists are requested on creation. The loaded types preset one control of the
 * form, while the user's own choice of types goes into a signal that narrows the templates. The
 * options and the details of the chosen template are computed from these signals and follow each
 * change.
 */
import { Component, computed, effect, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormGroup } from '@angular/forms';
import { Router } from '@angular/router';

import { LoadedList, withRows } from '../core/requests/loaded-list';
import { required } from '../shared/forms/controls';
import { formParts } from '../shared/forms/form-parts';
import { WorkflowEngineService } from './workflow-engine.service';

/** The catalog of templates from which users create new rules. */
@Component({
  selector: 'app-workflowengine-catalog',
  imports: [formParts],
  template: `
    <app-page heading="Catalog" [loading]="templates.loading()">
      <app-load-failure what="component types" [lists]="[types]" />
      <form class="sections" [formGroup]="form" (ngSubmit)="create()">
        <section>
          <p>A template is a ready rule. You only choose your labels, messages and tasks.</p>
          <div class="field-row">
            @if (types.rows().length) {
              <app-select-field
                multiple
                class="wide"
                label="Please select component types"
                optionValue="componenttypeId"
                optionText="componenttypename"
                [control]="form.controls.types"
                [options]="types.rows()"
                [errors]="{ required: 'Choose at least one' }"
                (chosen)="narrowedTo.set(form.controls.types.value ?? [])"
              />
            }
            <app-select-field
              class="wide"
              label="Please select a template"
              optionValue="transactionworkflowId"
              optionText="transactionworkflowname"
              [control]="form.controls.template"
              [options]="shown"
              [errors]="{ required: 'Choose a template' }"
            />
          </div>
          @if (chosen(); as template) {
            <div class="chosen">
              <b>{{ template.transactionworkflowname }}</b>
              <div>{{ template.description }}</div>
              <ol>
                @for (action of template.actions; track $index) {
                  <li>{{ action.workflowactionname }}</li>
                }
              </ol>
            </div>
          }
          <button matButton="filled" [disabled]="form.invalid">Create New Rule</button>
        </section>
      </form>
    </app-page>
  `,
  styles: `
    form {
      max-width: 40rem;
    }
    p {
      margin: 0.25rem 0 1.25rem;
      color: var(--mat-sys-on-surface-variant);
    }
    .chosen {
      margin-bottom: 0.875rem;
      padding: 0.625rem 1rem;
      border-radius: 0.5rem;
      background: var(--mat-sys-surface-container-low);
    }
    ol {
      margin: 0.25rem 0 0;
      padding-inline-start: 1.25rem;
    }
  `,
})
export class WorkflowEngineCatalogComponent {
  readonly #engine = inject(WorkflowEngineService);
  readonly #router = inject(Router);

  protected readonly types = new LoadedList(() => this.#engine.getComponentType());
  protected readonly templates = new LoadedList(() => this.#engine.getTemplateRules());
  protected readonly form = new FormGroup({ types: required<number[]>(), template: required<number>() });

  /** The chosen component types. Undefined until the user chooses: then templates without a type are shown too. */
  protected readonly narrowedTo = signal<number[] | undefined>(undefined);
  protected readonly shown = withRows(
    this.templates,
    computed(() => {
      // The componentType of a template is a text of ids separated by commas, so the chosen
      // numbers are compared as texts. With 2 and 5 chosen, "5,9" stays and "12" goes, because
      // whole entries are compared. An empty choice, unlike undefined, hides every template.
      const ids = this.narrowedTo()?.map(String);
      return this.templates
        .rows()
        .filter(({ componentType }) => !ids || componentType?.split(',').some((id) => ids.includes(id)));
    }),
  );
  /**
   * valueChanges doesn't emit the initial value, so this stays undefined until the control
   * changes.
   */
  readonly #chosenId = toSignal(this.form.controls.template.valueChanges);
  /**
   * Searches all templates and not only the shown ones, so narrowing the types doesn't by itself
   * remove the details.
   */
  protected readonly chosen = computed(() =>
    this.templates.rows().find((template) => template.transactionworkflowId === this.#chosenId()),
  );

  constructor() {
    this.types.load();
    this.templates.load();
    // Runs again when the type rows change and preselects all of them. Without rows the control is
    // disabled: a disabled control doesn't count for the form's validity, so a rule can be created
    // even if the types are missing. narrowedTo isn't set here, which keeps templates without a
    // type visible.
    effect(() => {
      const value = this.types.rows().map(({ componenttypeId }) => componenttypeId);
      this.form.controls.types.reset({ value, disabled: !value.length });
    });
  }

  /**
   * The id becomes the last part of the URL, e.g. rule/new/12, where the editor's route reads it
   * as templateId.
   */
  protected create(): void {
    if (this.form.valid) void this.#router.navigate(['/main/automation/rule/new', this.form.value.template]);
  }
}
