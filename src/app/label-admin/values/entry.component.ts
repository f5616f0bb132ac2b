import { booleanAttribute, Component, input, output } from '@angular/core';
import { MatIcon } from '@angular/material/icon';

import { MarkComponent } from '../../shared/page/mark.component';

/** An entry in the list of `app-entry-panes`. */
@Component({
  selector: 'app-entry',
  imports: [MarkComponent, MatIcon],
  template: `
    <button
      type="button"
      [class.new]="adds()"
      [class.faded]="inactive()"
      [attr.aria-current]="current()"
      (click)="chosen.emit()"
    >
      @if (adds()) {
        <mat-icon svgIcon="add" aria-hidden="true" />
      }
      <span>{{ name() }}</span>
      @if (inactive()) {
        <app-mark icon="visibility_off" text="Inactive" />
      }
    </button>
  `,
  styleUrl: './entry.component.scss',
})
export class EntryComponent {
  readonly name = input.required<string>();
  /** Whether the form of this entry is open. */
  readonly current = input.required<boolean>();
  readonly inactive = input(false);
  /** Whether this line adds a new entry. */
  readonly adds = input(false, { transform: booleanAttribute });
  readonly chosen = output();
}
