import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import type { AbstractControl } from '@angular/forms';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';

import { controlEvents } from '../../shared/forms/field';
import { keepUnsaved } from '../../shared/forms/unsaved-input';

/** Saves one cell of the grid. It stands out while that holds something else than what is stored. */
@Component({
  selector: 'app-confirm-button',
  imports: [MatIcon, MatIconButton],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <button
      matIconButton
      type="button"
      [class.due]="isDue()"
      [attr.aria-label]="label()"
      (click)="confirmed.emit(); $event.stopPropagation()"
    >
      <mat-icon svgIcon="check" />
    </button>
  `,
  styles: `
    :host {
      display: flex;
    }
    button.due {
      border-radius: 0.25rem;
      background: var(--mat-sys-primary);
      color: var(--mat-sys-on-primary);
    }
  `,
})
export class ConfirmButtonComponent {
  readonly label = input.required<string>();
  readonly control = input.required<AbstractControl>();
  readonly confirmed = output();

  readonly #events = controlEvents(this.control);
  protected readonly isDue = computed(() => (this.#events(), this.control().dirty));

  constructor() {
    keepUnsaved(this.isDue);
  }
}
