/*
 * Offers a save button for a single form control and marks it as unsaved while the control is
 * dirty. It only emits `confirmed`; the saving itself is up to the parent.
 */
import { Component, computed, input, output } from '@angular/core';
import type { AbstractControl } from '@angular/forms';

import { controlEvents } from '../../shared/forms/field';
import { OwnSaveComponent } from '../../shared/forms/own-save.component';

/** Saves one cell of the grid. */
@Component({
  selector: 'app-confirm-button',
  imports: [OwnSaveComponent],
  template: `<app-own-save icon="check" [label]="label()" [unsaved]="isDue()" (save)="confirmed.emit()" />`,
})
export class ConfirmButtonComponent {
  readonly label = input.required<string>();
  readonly control = input.required<AbstractControl>();
  readonly confirmed = output();

  readonly #events = controlEvents(this.control);
  /**
   * `dirty` is not a signal, so the events are read first to have this computed again when the
   * control reports a change. The comma operator drops their value.
   */
  protected readonly isDue = computed(() => (this.#events(), this.control().dirty));
}
