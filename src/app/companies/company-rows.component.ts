import { Component, computed, input } from '@angular/core';
import type { FormControl } from '@angular/forms';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatSelectModule } from '@angular/material/select';

import { CompanySelectComponent } from './company-select.component';
import { controlEvents } from '../shared/forms/field';

export interface CompanyRow {
  /** 0 include, 1 exclude. */
  negation: number;
  companyId: number | null;
}

/** The companies whose stays something is limited to, or leaves out. */
@Component({
  selector: 'app-company-rows',
  imports: [CompanySelectComponent, MatButton, MatIcon, MatIconButton, MatSelectModule],
  template: `
    @for (row of rows(); track $index) {
      <div class="field-row">
        <mat-form-field class="short">
          <mat-label>Include/Exclude</mat-label>
          <mat-select [value]="row.negation" (valueChange)="change($index, { negation: $event })">
            <mat-option [value]="0">Include</mat-option>
            <mat-option [value]="1">Exclude</mat-option>
          </mat-select>
        </mat-form-field>
        <app-company-select
          [offersNew]="false"
          [selectedId]="row.companyId"
          (companySelected)="change($index, { companyId: $event?.companyId ?? null })"
        />
        <button matIconButton type="button" aria-label="Remove company" (click)="set(rows().toSpliced($index, 1))">
          <mat-icon svgIcon="delete" />
        </button>
      </div>
    }
    <button matButton type="button" (click)="set([...rows(), { negation: 0, companyId: null }])">
      <mat-icon svgIcon="add" />Add Company
    </button>
  `,
  styles: `
    :host {
      display: block;
    }
    .field-row > button {
      flex: none;
    }
  `,
})
export class CompanyRowsComponent {
  readonly control = input.required<FormControl<CompanyRow[]>>();

  readonly #events = controlEvents(this.control);
  protected readonly rows = computed(() => (this.#events(), this.control().value));

  protected change(place: number, change: Partial<CompanyRow>): void {
    this.set(this.rows().map((row, index) => (index === place ? { ...row, ...change } : row)));
  }

  protected set(rows: CompanyRow[]): void {
    this.control().markAsDirty();
    this.control().setValue(rows);
  }
}
