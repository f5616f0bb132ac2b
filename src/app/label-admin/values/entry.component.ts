import { booleanAttribute, Component, input, output } from '@angular/core';
import { MatIcon } from '@angular/material/icon';

import { MarkComponent } from '../../shared/page/mark.component';

/** A line in the list of `app-entry-panes`. */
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
  /** It stands in the form. */
  readonly current = input.required<boolean>();
  readonly inactive = input(false);
  /** It stands for an entry that is yet to be made. */
  readonly adds = input(false, { transform: booleanAttribute });
  readonly chosen = output();
}
