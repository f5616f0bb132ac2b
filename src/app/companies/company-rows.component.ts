import { Component, computed, input } from '@angular/core';
import type { FormControl } from '@angular/forms';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';

import { selectParts } from '../shared/forms/select-parts';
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
  imports: [CompanySelectComponent, MatButton, MatIcon, MatIconButton, selectParts],
  template: `
    @for (row of rows(); track identityOf(row)) {
      <div class="field-row">
        <mat-form-field class="short">
          <mat-label>Include/Exclude</mat-label>
          <mat-select [value]="row.negation" (valueChange)="change(row, { negation: $event })">
            <mat-option [value]="0">Include</mat-option>
            <mat-option [value]="1">Exclude</mat-option>
          </mat-select>
        </mat-form-field>
        <app-company-select
          [offersNew]="false"
          [selectedId]="row.companyId"
          (companySelected)="change(row, { companyId: $event?.companyId ?? null })"
        />
        <button matIconButton type="button" aria-label="Remove company" (click)="remove(row)">
          <mat-icon svgIcon="delete" />
        </button>
      </div>
    }
    <button matButton type="button" (click)="add()"><mat-icon svgIcon="add" />Add Company</button>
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
  readonly #identities = new WeakMap<CompanyRow, CompanyRow>();
  protected readonly rows = computed(() => (this.#events(), this.control().value));

  /** A changed row is another object, but keeps its identity: so it is not drawn anew. */
  protected identityOf(row: CompanyRow): CompanyRow {
    return this.#identities.get(row) ?? row;
  }

  protected add(): void {
    this.#set([...this.rows(), { negation: 0, companyId: null }]);
  }

  protected change(row: CompanyRow, change: Partial<CompanyRow>): void {
    const identity = this.identityOf(row);
    const changed = (before: CompanyRow) => {
      const after = { ...before, ...change };
      this.#identities.set(after, identity);
      return after;
    };
    this.#set(this.rows().map((other) => (this.identityOf(other) === identity ? changed(other) : other)));
  }

  protected remove(row: CompanyRow): void {
    this.#set(this.rows().filter((other) => this.identityOf(other) !== this.identityOf(row)));
  }

  #set(rows: CompanyRow[]): void {
    this.control().markAsDirty();
    this.control().setValue(rows);
  }
}
