/*
 * Edits a copy of the building list's filter and hands the result back when the dialog closes. The
 * copy is split: the form holds the buildings, the address and the checkbox, while the labels stay
 * in the filter signal and are edited by the label filter. Searching joins both parts again
 * without sending a request; the caller runs the search.
 */
import { Component, inject, signal } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { MatExpansionModule } from '@angular/material/expansion';
import { of } from 'rxjs';

import type { BuildingSearchFilter } from '../../buildings/building.model';
import { BuildingService } from '../../buildings/building.service';
import { addressControls } from '../../companies/address-controls';
import { ManagementAddressFormComponent } from '../../companies/address-form.component';
import { LabelFilterComponent } from '../../label-filter/label-filter.component';
import { bracketProblem } from '../../label-filter/label-filter.model';
import { BuildingFilterComponent } from '../../records/filters/building-filter.component';
import { injectDialog } from '../../shared/dialogs/dialog';
import { type ControlsOf, preset } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { filledIn } from '../../shared/forms/sent-values';
import { emptyBuildingFilter } from './building-filter';

type Filter = Required<BuildingSearchFilter>;

/** The filter of the building list. It edits a copy, and closes with it. */
@Component({
  selector: 'app-building-structure-filter',
  imports: [
    BuildingFilterComponent,
    formParts,
    LabelFilterComponent,
    ManagementAddressFormComponent,
    MatExpansionModule,
  ],
  template: `
    <app-dialog filter heading="Filter Buildings" size="large">
      <form [formGroup]="form" [appForm]="editor">
        @if (service.buildingLabel.additionalInfo?.length) {
          <label-filter
            [moduleTypeId]="7"
            [labelFilter]="filter().labels"
            [tags]="service.buildingLabel.additionalInfo!"
          />
        }
        <mat-checkbox [formControl]="form.controls.onlyShowBuildings">Only show Buildings</mat-checkbox>
        <app-building-filter [formControl]="form.controls.buildings" />
        <div class="panels">
          <mat-expansion-panel>
            <mat-expansion-panel-header><mat-panel-title>Address</mat-panel-title></mat-expansion-panel-header>
            <ng-template matExpansionPanelContent>
              <div formGroupName="address"><management-address-form [countries]="service.countries" /></div>
            </ng-template>
          </mat-expansion-panel>
        </div>
      </form>
      <app-save-bar label="Search" [editor]="editor">
        <button matButton class="warn" type="button" (click)="reset()">Reset</button>
      </app-save-bar>
    </app-dialog>
  `,
  styles: 'management-address-form { padding-top: 0.375rem; }',
})
export class BuildingStructureFilterComponent {
  readonly dialog = injectDialog<Filter, Filter>();
  protected readonly service = inject(BuildingService);

  /**
   * A deep copy, because the label filter is handed the nested labels object. With a shallow copy,
   * a change in there would reach the caller's filter even if the dialog is cancelled.
   */
  protected readonly filter = signal(structuredClone(this.dialog.data));
  /**
   * Name and active have no control here; they travel through the dialog in the filter signal. The
   * satisfies clause lets the compiler check the controls against the filter's type.
   */
  protected readonly form = new FormGroup({
    onlyShowBuildings: preset(false),
    buildings: preset<number[]>([]),
    address: new FormGroup(addressControls()),
  } satisfies ControlsOf<Filter>);
  protected readonly editor = new Editor({
    form: this.form,
    // Brackets are checked on the labels in the signal, since the form knows nothing of them.
    problem: () => bracketProblem(this.filter().labels.labels ?? []),
    // The spread comes first and supplies name, active and labels; the form's values then replace
    // their older counterparts. The address goes through filledIn before it is returned.
    save: ({ onlyShowBuildings, buildings, address }) =>
      of<Filter>({ ...this.filter(), onlyShowBuildings, buildings, address: filledIn(address) }),
    saved: (filter) => this.dialog.close(filter),
  });

  constructor() {
    this.service.refreshBuildingInfo();
    // The form ignores the filter's keys that have no control. A control whose value is missing,
    // as with an address of {}, returns to its default.
    this.form.reset(this.filter());
  }

  /**
   * The signal must be set first, because the form is then filled from it. The dialog stays open,
   * so the list keeps its old filter until the user searches.
   */
  protected reset(): void {
    this.filter.set(emptyBuildingFilter());
    this.form.reset(this.filter());
  }
}
