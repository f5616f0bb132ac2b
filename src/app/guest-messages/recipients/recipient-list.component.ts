/*
 * Shows each recipient as a list item made of its lines and, unless `readonly` is set, a button to
 * remove it. The component holds no list of its own: a click only emits the item's index, and the
 * item disappears once the parent passes an array without it. The index refers to the array that
 * is currently shown.
 */
import { booleanAttribute, Component, input, output } from '@angular/core';

import { buttonParts } from '../../shared/page/button-parts';

/** The list of recipients of a message, each with their addresses. */
@Component({
  selector: 'app-recipient-list',
  imports: [buttonParts],
  host: { role: 'list', 'aria-live': 'polite' },
  template: `
    @for (lines of recipients(); track lines.join()) {
      <div role="listitem">
        <p>
          @for (line of lines; track $index) {
            <span>{{ line }} </span>
          }
        </p>
        @if (!readonly()) {
          <button type="button" matIconButton [attr.aria-label]="'Remove ' + lines[0]" (click)="remove.emit($index)">
            <mat-icon svgIcon="close" />
          </button>
        }
      </div>
    }
  `,
  styles: `
    :host {
      --mat-icon-button-state-layer-size: 1.75rem;
      --mat-icon-button-touch-target-size: 1.75rem;
      --mat-icon-button-icon-size: 1rem;

      display: flex;
      flex-wrap: wrap;
      gap: 0.375rem;
      max-height: 10rem;
      overflow: auto;
    }
    div {
      display: flex;
      align-items: center;
      border-radius: 0.5rem;
      background: var(--mat-sys-surface-container-high);
    }
    p {
      display: flex;
      flex-wrap: wrap;
      gap: 0 0.5rem;
      margin: 0.3125rem 0.625rem;
      overflow-wrap: anywhere;
    }
    span + span {
      color: var(--mat-sys-on-surface-variant);
    }
    button {
      margin-inline: -0.375rem 0.125rem;
    }
    mat-icon {
      width: 1rem;
      height: 1rem;
    }
  `,
})
export class RecipientListComponent {
  /**
   * The outer array has one entry for each recipient, the inner one that recipient's lines. The
   * first line also names the button for screen readers: `[['Ann', '555']]` gives one item with
   * two lines and the label "Remove Ann".
   */
  readonly recipients = input.required<string[][]>();
  /**
   * The transform lets a parent write the bare attribute `readonly` without a value.
   */
  readonly readonly = input(false, { transform: booleanAttribute });
  /** Emits the index of the recipient to remove. */
  readonly remove = output<number>();
}
