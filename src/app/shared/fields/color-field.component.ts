/*
 * Shows a form control's colour as a swatch, with the browser's own colour input lying transparent
 * on top of it. The control holds the only copy of the colour: its events refresh the signals that
 * the template reads, and both the picker and the remove button write back through `take`. While
 * there is no colour, or the control is disabled, the remove button is hidden but keeps its space.
 */
import { Component, computed, input } from '@angular/core';
import type { FormControl } from '@angular/forms';

import { buttonParts } from '../page/button-parts';
import { controlEvents, controlValue } from './field';

/** A swatch that opens the device's colour picker. Its control holds a text like "#2563ae", or null for no colour. */
@Component({
  selector: 'app-color-field',
  imports: [buttonParts],
  template: `
    <label>
      <span class="swatch" [class.none]="!color()" [style.background-color]="color()">
        <input
          #picker
          type="color"
          [attr.aria-label]="name() || label()"
          [value]="picked()"
          [disabled]="disabled()"
          (input)="take(picker.value)"
        />
      </span>
      {{ label() }}
    </label>
    <button
      matIconButton
      type="button"
      title="No color"
      [attr.aria-label]="'Remove ' + (name() || label())"
      [style.visibility]="color() && !disabled() ? null : 'hidden'"
      (click)="take(null); picker.focus()"
    >
      <mat-icon svgIcon="format_color_reset" />
    </button>
  `,
  styles: `
    :host,
    label {
      display: flex;
      align-items: center;
      gap: 0.5rem;
    }
    :host {
      min-height: 2.5rem;
    }
    .swatch {
      display: flex;
      border: 1px solid var(--mat-sys-outline);
      border-radius: 0.375rem;

      &.none {
        background: linear-gradient(to top right, transparent 48%, var(--mat-sys-outline) 0 52%, transparent 0);
      }
      &:has(:focus-visible) {
        outline: 2px solid var(--mat-sys-primary);
        outline-offset: 2px;
      }
    }
    input {
      width: 2rem;
      height: 2rem;
      opacity: 0;
      cursor: pointer;
    }
  `,
})
export class ColorFieldComponent {
  readonly label = input('');
  /** The name for screen readers if there is no visible label. */
  readonly name = input('');
  readonly control = input.required<FormControl<string | null>>();

  readonly #events = controlEvents(this.control);
  protected readonly color = controlValue(this.control);
  /**
   * `disabled` is a plain property of the control, not a signal. Reading the events first makes
   * this run again when the control is disabled or enabled.
   */
  protected readonly disabled = computed(() => (this.#events(), this.control().disabled));
  /** The browser's colour picker needs six digits, so "#abc" becomes "#aabbcc". */
  protected readonly picked = computed(() => (this.color() ?? '#fff').replace(/^#(\w)(\w)(\w)$/, '#$1$1$2$2$3$3'));

  /**
   * Null removes the colour. The template then moves the focus to the picker, because the button
   * that was clicked gets hidden.
   */
  protected take(color: string | null): void {
    // `setValue` alone leaves a control pristine. Marked first, it is already dirty when listeners
    // hear of the new value.
    this.control().markAsDirty();
    this.control().setValue(color);
  }
}
