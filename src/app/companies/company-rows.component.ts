/*
 * Edits a list of rows, each with a company and a choice between including and excluding it. The
 * parent creates the list with `companyRows`, fills it with rows converted by `companyRow`, and
 * passes it in. Buttons in the template add rows to that same list and remove them from it, so the
 * parent reads the result from its own object.
 */
import { Component, input } from '@angular/core';
import { FormGroup } from '@angular/forms';

import { preset, required } from '../shared/forms/controls';
import { formParts } from '../shared/forms/form-parts';
import { RowList } from '../shared/forms/row-list';
import { CompanySelectComponent } from './company-select.component';

/** Creates the form control for `app-company-rows`. */
export const companyRows = () =>
  new RowList(() => new FormGroup({ negation: preset(0), companyId: required<number>() }));

/** Converts a stored row to that control's format. */
export const companyRow = ({ negation, companyId }: { negation: number; companyId: number | null }) => ({
  negation,
  companyId,
});

/** Chooses companies whose stays are included or excluded, e.g. in a filter. */
@Component({
  selector: 'app-company-rows',
  imports: [CompanySelectComponent, formParts],
  template: `
    @for (row of list().rows(); track row) {
      <div class="field-row" role="group" [attr.aria-label]="'Company ' + ($index + 1)">
        <app-select-field
          class="short"
          label="Include/Exclude"
          [control]="row.controls.negation"
          [options]="negations"
        />
        <app-company-select required [offersNew]="false" [formControl]="row.controls.companyId" />
        <button class="beside" matIconButton type="button" aria-label="Remove company" (click)="list().remove(row)">
          <mat-icon svgIcon="delete" />
        </button>
      </div>
    }
    <button matButton type="button" (click)="list().add()"><mat-icon svgIcon="add" />Add Company</button>
  `,
  styles: `
    :host {
      display: block;
    }
  `,
})
export class CompanyRowsComponent {
  /**
   * The template tracks rows by the row object, not by index or company, so a row keeps its
   * elements when its company changes or an earlier row is removed.
   */
  readonly list = input.required<ReturnType<typeof companyRows>>();

  /**
   * The values match `negation` in the rows. A new row starts with 0, so it includes its company
   * until the user changes that.
   */
  protected readonly negations = [
    { value: 0, text: 'Include' },
    { value: 1, text: 'Exclude' },
  ];
}
