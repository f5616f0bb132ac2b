/*
 * Presents an amount as read-only text and opens a popup, loaded on demand, for the rates behind
 * it. The amount comes in through `value` and is copied into a form control; changed rates go out
 * through `updated`. The field shows a new amount only once the host passes one in.
 */
import { Component, effect, inject, input, output } from '@angular/core';

import { LoginService } from '../core/session/login.service';
import type { Rate } from '../rates/rate.model';
import { injectDialogs, lazyDialog } from '../shared/dialogs/dialogs';
import { TextFieldComponent } from '../shared/fields/text-field.component';
import { optional } from '../shared/forms/controls';
import { buttonParts } from '../shared/page/button-parts';
import type { ValuedLabel } from './label.model';

const valueTimelinePopup = lazyDialog(() => import('../rates/timeline/value-timeline-popup.dialog'));

/** Shows the amount of a financial label, with a button to edit its rates. Only stored stays have rates. */
@Component({
  selector: 'app-financial-label',
  imports: [buttonParts, TextFieldComponent],
  template: `
    <app-text-field
      readonly
      [label]="label().tagName"
      [control]="control"
      [hint]="label().customerguestinstanceId ? '' : 'Save the stay first. Then you can set its rates.'"
    >
      @if (maySee) {
        <button
          fieldEnd
          matIconButton
          type="button"
          [attr.aria-label]="'Financials of ' + label().tagName"
          [disabled]="!label().customerguestinstanceId"
          (click)="open()"
        >
          <mat-icon svgIcon="request_quote" />
        </button>
      }
    </app-text-field>
  `,
})
export class FinancialLabelComponent {
  readonly #dialogs = injectDialogs();
  /**
   * Asked once, at creation. Without this right the button isn't rendered, whereas a stay that
   * isn't stored merely disables it.
   */
  protected readonly maySee = inject(LoginService).may('invoices');

  readonly label = input.required<ValuedLabel>();
  readonly value = input<string | null>();
  readonly updated = output<Rate[]>();

  protected readonly control = optional();

  constructor() {
    effect(() => this.control.setValue(this.value() ?? null));
  }

  protected async open(): Promise<void> {
    const rates = await this.#dialogs.open(valueTimelinePopup, {
      ...this.label(),
    });
    // A popup closed without a result emits nothing. An empty list is truthy, so it would still
    // reach the host.
    if (rates) this.updated.emit(rates);
  }
}
