import { Component, output } from '@angular/core';
import { MatButton } from '@angular/material/button';

/** Stands above a filtered list and names the filter, so that nobody takes the filtered rows for all rows. */
@Component({
  selector: 'app-filter-bar',
  imports: [MatButton],
  template: `
    <span><ng-content /></span>
    <button matButton (click)="cleared.emit()">Clear filter</button>
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: 0.5rem;
      margin-bottom: 0.5rem;
      padding: 0.125rem 0 0.125rem 0.75rem;
      border-radius: 0.5rem;
      background: var(--mat-sys-secondary-container);
      color: var(--mat-sys-on-secondary-container);
    }
    span {
      flex: 1;
      min-width: 0;
      overflow-wrap: anywhere;
    }
    button {
      flex: none;
    }
  `,
})
export class FilterBarComponent {
  readonly cleared = output();
}
