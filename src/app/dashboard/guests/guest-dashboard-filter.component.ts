/*
 * Lets the user choose the first day, order, labels and buildings of the guest view. The form
 * starts with the conditions that GuestViewService holds, while its date follows the parent's
 * input. Submitting passes the conditions to the service, which stores them and loads the rows,
 * and then tells the parent the day so that the address can follow.
 */
import { Component, effect, inject, input, output } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormGroup } from '@angular/forms';
import { MatExpansionModule } from '@angular/material/expansion';
import type { DateTime } from 'luxon';

import { TranslationService } from '../../core/translation.service';
import { LabelFilterComponent } from '../../label-filter/label-filter.component';
import { ModuleId } from '../../labels/label.model';
import { LabelsService } from '../../labels/labels.service';
import { BuildingFilterComponent } from '../../records/filters/building-filter.component';
import { localMidnight, today } from '../../shared/dates/days';
import { optional, preset } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { defaultPeriod } from '../dashboard.model';
import { GuestViewService } from './guest-view.service';

/** The filter of the guest view. A new order applies from the next load on, the other conditions when the user submits them. */
@Component({
  selector: 'app-guest-dashboard-filter',
  imports: [BuildingFilterComponent, formParts, LabelFilterComponent, MatExpansionModule],
  template: `
    <div class="panels">
      <mat-expansion-panel>
        <mat-expansion-panel-header>
          <mat-panel-title>Filter {{ translate.items['guestAlt'] || 'Guest' }}s</mat-panel-title>
        </mat-expansion-panel-header>
        <ng-template matExpansionPanelContent>
          <form autocomplete="off" [formGroup]="form" (ngSubmit)="getDashboardInfo()">
            <div class="field-row">
              <app-date-field coming label="Start Date" [control]="form.controls.startDate" />
              <app-select-field label="Sort" [control]="form.controls.sort" [options]="sorts" (chosen)="keepSort()" />
            </div>
            <app-load-failure what="labels" [lists]="[labels.custom]" />
            <label-filter [labelFilter]="guestLabels" [tags]="labelList()" />
            <app-building-filter forRooms [formControl]="form.controls.buildingFilter" />
            <button matButton="filled">Submit</button>
          </form>
        </ng-template>
      </mat-expansion-panel>
    </div>
  `,
  styles: `
    .panels {
      max-width: none;
    }
    form {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: 0.5rem;
      padding-top: 0.5rem;
    }
    button {
      justify-self: start;
    }
  `,
})
export class GuestDashboardFilterComponent {
  readonly #view = inject(GuestViewService);
  /**
   * Read once, at creation. The page creates this component only after the stored filter is
   * restored and a start date is set, so the form begins with the restored conditions.
   */
  readonly #held = this.#view.guestViewFilter();
  protected readonly translate = inject(TranslationService);

  readonly start = input.required<DateTime>();
  /** Emits the submitted first day. */
  readonly moved = output<DateTime>();

  protected readonly sorts = [
    { value: 'firstName', text: 'First Name' },
    { value: 'lastName', text: 'Last Name' },
  ];
  /**
   * The same object that the held filter contains, not a copy.
   */
  protected readonly guestLabels = this.#held.guestLabels;
  protected readonly labels = inject(LabelsService);
  protected readonly labelList = toSignal(this.labels.filteredLabelsObservable(ModuleId.stay, -1), {
    initialValue: [],
  });
  /**
   * The date stays empty until the effect below runs. The default filter has no buildingFilter,
   * hence the fallback to an empty list.
   */
  protected readonly form = new FormGroup({
    startDate: optional<DateTime>(),
    sort: preset(this.#held.filter.sort),
    buildingFilter: preset(this.#held.buildingFilter ?? []),
  });

  constructor() {
    // The component stays alive while the page steps through the weeks, so the date must follow
    // each new start. This overwrites a date that was entered but not submitted.
    effect(() => this.form.controls.startDate.setValue(this.start()));
  }

  protected keepSort(): void {
    const sort = this.form.controls.sort.value;
    // Only the sort changes and nothing is loaded or stored yet. The page reads this filter at its
    // next load, so stepping to another week already uses the new order.
    this.#view.guestViewFilter.update((held) => ({ ...held, filter: { ...held.filter, sort } }));
  }

  protected getDashboardInfo(): void {
    if (this.form.controls.startDate.invalid) return;
    const { sort, buildingFilter, ...entered } = this.form.getRawValue();
    // An empty date falls back to today.
    const start = entered.startDate ?? today();
    const startDate = new Date(localMidnight(start)).toISOString();
    const endDate = localMidnight(start.plus({ days: defaultPeriod }));
    // The copy separates the request from the object that the label filter goes on using.
    const labels = structuredClone(this.guestLabels.labels);
    // If the day is unchanged, the address stays the same and the page doesn't load again, so this
    // call is what applies the other conditions.
    this.#view.get({ startDate, endDate, filter: { sort, startDate }, labels, buildingFilter });
    this.moved.emit(start);
  }
}
