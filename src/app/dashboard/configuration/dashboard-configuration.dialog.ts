/*
 * Edits a copy of the user's dashboard configuration and saves only what the user changed. The
 * child editors write into the records of the copy and report each change, whereupon `touch` marks
 * the form as changed. Saving compares the copy with the texts taken at loading and lays the
 * differing records over the stored options. Afterwards the dashboard reloads and the dialog
 * closes with true.
 */
import { Component, computed, effect, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormGroup } from '@angular/forms';

import { bracketProblem } from '../../label-filter/label-filter.model';
import { type Label, LabelValueType, ModuleId } from '../../labels/label.model';
import { LabelsService } from '../../labels/labels.service';
import { injectDialog } from '../../shared/dialogs/dialog';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { byText } from '../../shared/lists/by-text';
import { runsOf } from '../../shared/lists/runs';
import type { DashboardConfigurationOption, OptionValue } from '../dashboard.model';
import { DashboardService } from '../dashboard.service';
import { ColorRulesComponent } from './color-rules.component';
import { DateOptionComponent } from './date-option.component';
import { LabelChipsComponent } from './label-chips.component';

/** Edits what the timeline shows to this user. The fields change a copy, which "Use" saves. */
@Component({
  selector: 'app-dashboard-configuration',
  imports: [ColorRulesComponent, DateOptionComponent, formParts, LabelChipsComponent],
  template: `
    <app-dialog size="full" heading="Dashboard Configuration">
      <app-load-failure what="configuration" [lists]="[dashboard.configuration]" />
      <app-load-failure what="labels" [lists]="[labels.custom]" />
      <form [formGroup]="form" [appForm]="editor">
        @for (run of runs(); track run) {
          @if (run[0]!.dashboardConfigurationType === 'date') {
            <p class="field-hint">
              When a unit is available or blocked: the labels that you choose here count only on your own dashboard.
              Everywhere else, only labels that are bound to a system field count.
            </p>
          }
          <div class="run" [class]="run[0]!.dashboardConfigurationType">
            @for (record of run; track record) {
              @switch (record.dashboardConfigurationType) {
                @case ('bool') {
                  @for (option of record.options; track option) {
                    <mat-checkbox [checked]="!!option.boolValue" (change)="option.boolValue = $event.checked; touch()">
                      {{ record.dashboardConfigurationName }}
                    </mat-checkbox>
                  }
                }
                @case ('list')
                @case ('date-list') {
                  <app-label-chips [record]="record" [labels]="offered().get(record)!" (changed)="touch()" />
                }
                @case ('date')
                @case ('date-color') {
                  <app-date-option [record]="record" [labels]="offered().get(record)!" (changed)="touch()" />
                }
                @case ('filter') {
                  <app-color-rules [record]="record" [labels]="offered().get(record)!" (changed)="touch()" />
                }
              }
            }
          </div>
        }
      </form>
      <app-save-bar label="Use" [editor]="editor" />
    </app-dialog>
  `,
  styles: `
    .run {
      display: grid;
      grid-template-columns: repeat(auto-fit, minmax(min(100%, 17rem), 1fr));
      align-items: start;
      gap: 0.875rem 1rem;
    }
    .field-hint {
      margin: 0;
    }
    .bool {
      grid-template-columns: repeat(auto-fit, minmax(12rem, 1fr));
      row-gap: 0;
      padding-bottom: 0.75rem;
      border-bottom: 1px solid var(--mat-sys-outline-variant);
    }
    .filter {
      grid-template-columns: minmax(0, 1fr);
      gap: 0.5rem;
    }
  `,
})
export class DashboardConfigurationComponent {
  readonly dialog = injectDialog<void, boolean>();
  protected readonly dashboard = inject(DashboardService);
  protected readonly labels = inject(LabelsService);

  /**
   * The child editors change these records in place, so the signal only notifies when a new copy
   * is set, not on each edit.
   */
  readonly #configOptions = signal<DashboardConfigurationOption[]>([]);
  /** The options as they were loaded, as JSON text, to find the user's changes. */
  #opened: string[] = [];
  /**
   * `requireSync` demands that the stream emits as soon as it is subscribed to. Otherwise
   * `toSignal` throws an error.
   */
  readonly #customerLabels = toSignal(this.labels.customerLabelsSub, { requireSync: true });

  /** Groups of neighbouring options of the same type. They share a line. */
  protected readonly runs = computed(() =>
    runsOf(this.#configOptions(), ({ dashboardConfigurationType }) => dashboardConfigurationType),
  );
  /**
   * The keys are the record objects themselves. The template looks them up with records from the
   * same signal, so it finds an entry for each one.
   */
  protected readonly offered = computed(
    () => new Map(this.#configOptions().map((record) => [record, labelsFor(record, this.#customerLabels())])),
  );

  /**
   * Declared without controls, because the edited values live in the copy. It carries the state
   * that `touch` sets.
   */
  protected readonly form = new FormGroup({});
  protected readonly editor = new Editor({
    form: this.form,
    // Nothing can be saved until the copy contains options.
    maySave: () => this.#configOptions().length > 0,
    // Gives the first problem found in any option of any record, or an empty text if there is
    // none.
    problem: () =>
      this.#configOptions()
        .flatMap(({ options }) => options.map(ruleProblem))
        .find(Boolean) ?? '',
    newest: () => this.dashboard.configuration.newest(),
    save: (_values, stored) => this.dashboard.saveDashboardConfig(this.#laidOver(stored!)),
    saved: () => {
      this.dashboard.reload();
      this.dialog.close(true);
    },
  });

  constructor() {
    this.labels.getCustomLabels();
    this.dashboard.getDashboardConfiguration();
    // The loaded options replace the copy only if the user has not changed anything yet. The comparison as text prevents
    // unnecessary rendering.
    const loaded = computed(() => JSON.stringify(this.dashboard.configuration.rows()));
    effect(() => {
      // Parsing creates new objects, so edits in place never reach the rows of the service. The
      // signal must be read before the check below. If the effect returned without reading it, it
      // would no longer follow later loads.
      const copy = JSON.parse(loaded()) as DashboardConfigurationOption[];
      if (!this.form.pristine) return;
      this.#configOptions.set(copy);
      // Taken before the user can edit the copy, so each text describes a record as it was loaded.
      this.#opened = copy.map((option) => JSON.stringify(option));
    });
  }

  protected touch(): void {
    // The edits happen outside the form's own controls, so it has to be told that it is dirty and
    // must validate again. Being dirty also stops the effect in the constructor from replacing the
    // copy.
    this.form.markAsDirty();
    this.form.updateValueAndValidity();
  }

  /**
   * Applies only the user's changes to the stored options, because the others may have been changed in another tab (optimistic
   * locking).
   */
  #laidOver(stored: DashboardConfigurationOption[]): DashboardConfigurationOption[] {
    // A record counts as changed if its text equals none of the loaded texts. An edit that is
    // undone doesn't count: a box loaded as true, cleared and ticked again, gives the same text.
    const changed = this.#configOptions().filter((option) => !this.#opened.includes(JSON.stringify(option)));
    const own = new Map(changed.map((option) => [option.propertyName, option]));
    // The stored list decides the order and which options exist. With stored options A, B and C
    // and a change to B, the result is the stored A, the user's B and the stored C. A changed
    // option that is no longer stored is left out.
    return stored.map((option) => own.get(option.propertyName) ?? option);
  }
}

/**
 * A bracket problem comes before a missing color. An option without labels needs no color, so the
 * empty rule that remains after removing the last one can be saved.
 */
const ruleProblem = ({ labels = [], colorValue }: OptionValue): string =>
  bracketProblem(labels) || (labels.length && !colorValue ? 'Choose a color for each label filter' : '');

/**
 * Selects the labels that one option may offer. The kind `date` always takes labels of units and
 * `date-color` always those of stays; the other kinds follow the `moduleId` of the record.
 */
function labelsFor(
  { dashboardConfigurationType: kind, moduleId }: DashboardConfigurationOption,
  all: Label[],
): Label[] {
  const isOfUnits = kind === 'date' || (kind !== 'date-color' && Number(moduleId) === ModuleId.room);
  // `filter` returns a new array, so sorting doesn't reorder the list that was passed in. The
  // second filter admits only date labels for the three kinds that start with `date`.
  return all
    .filter((label) => label.moduleId.includes(isOfUnits ? ModuleId.room : ModuleId.stay))
    .filter(({ tagValueTypeId }) => !kind.startsWith('date') || tagValueTypeId === LabelValueType.date)
    .sort(byText(({ tagName }) => tagName));
}
