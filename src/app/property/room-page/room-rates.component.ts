/*
 * Edits the rates of a room as one form value, which the timeline displays and changes. The editor
 * loads the rates into the form and saves them as a whole list, and after a save it loads them
 * again. What is unfinished in the timeline is asked from the timeline itself, both for the editor
 * and before leaving.
 */
import { Component, inject, input, viewChild } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { map, of } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { basedOn } from '../../core/requests/version.model';
import { InvoicesService } from '../../invoices/invoices.service';
import type { Rate } from '../../rates/rate.model';
import { ValueTimelineComponent } from '../../rates/timeline/value-timeline.component';
import { keepUnsaved } from '../../shared/dialogs/may-leave';
import { preset } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';

/** The prices of a room over time. */
@Component({
  selector: 'app-room-rates',
  imports: [formParts, ValueTimelineComponent],
  template: `
    <form [formGroup]="form" [appForm]="editor">
      <app-value-timeline roomRates [formControl]="form.controls.rates" />
      <app-save-bar [editor]="editor" />
    </form>
  `,
  // Not fixed at the bottom of the column, where it would look like the "Save" button of the whole room.
  styles: 'form > app-save-bar { position: static; }',
})
export class RoomRatesComponent {
  readonly #invoices = inject(InvoicesService);
  readonly #notices = inject(NoticeService);
  /**
   * Undefined until the view has been created, hence the `?.` wherever it is read.
   */
  private readonly timeline = viewChild(ValueTimelineComponent);

  readonly roomId = input.required<number>();

  protected readonly form = new FormGroup({ rates: preset<Rate[]>([]) });
  protected readonly editor = new Editor({
    form: this.form,
    captions: () => ({ rates: 'Rates' }),
    // `roomId` is read only when the editor calls this, since a required input has no value yet
    // while the fields are set up. An answer that is not an array counts as no rates.
    load: () =>
      this.#invoices
        .getRates({ customertabletId: this.roomId() })
        .pipe(map((rates) => ({ rates: Array.isArray(rates) ? rates : [] }))),
    unfinished: () => this.timeline()?.unfinished(),
    // An empty list is not sent. The user gets a notice instead, and the result is `false`.
    save: ({ rates }, stored) => {
      if (rates.length)
        return this.#invoices.saveRates(basedOn(stored?.rates, { customertabletId: this.roomId(), rates }));
      void this.#notices.show('No rates defined');
      return of(false);
    },
    saved: () => this.#saved(),
  });

  constructor() {
    // Before the timeline exists, `undefined` becomes `false`, so nothing counts as unfinished.
    keepUnsaved(() => Boolean(this.timeline()?.unfinished()));
  }

  #saved(): void {
    void this.#notices.show('Rate for Room Saved');
    void this.editor.refresh();
  }
}
