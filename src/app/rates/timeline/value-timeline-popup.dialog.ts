/*
 * Loads the rates for the context in the dialog data, lets the timeline edit them as one form
 * control, and saves the whole list at once. The same dialog data selects the rates to load, goes
 * along with the save, and gives the defaults for new rates.
 */
import { Component, inject, viewChild } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { map } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { basedOn } from '../../core/requests/version.model';
import { InvoicesService } from '../../invoices/invoices.service';
import { injectDialog } from '../../shared/dialogs/dialog';
import { preset } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import type { Rate, RateContext } from '../rate.model';
import { ValueTimelineComponent } from './value-timeline.component';

/** Edits the rates of a stay, or of one financial label. Closes with the saved rates. */
@Component({
  selector: 'app-value-timeline-popup',
  imports: [formParts, ValueTimelineComponent],
  template: `
    <app-dialog heading="Financials" size="large">
      <form [formGroup]="form" [appForm]="editor">
        <app-value-timeline
          [formControl]="form.controls.rates"
          [customerguestinstanceId]="dialog.data.customerguestinstanceId"
          [defaultRate]="dialog.data"
        />
      </form>
      <app-save-bar [editor]="editor" />
    </app-dialog>
  `,
})
export class ValueTimelinePopupComponent {
  readonly #invoices = inject(InvoicesService);
  readonly #notices = inject(NoticeService);
  readonly dialog = injectDialog<RateContext, Rate[]>();
  /**
   * Angular can't fill a view query on a `#` field, hence `private`. It is undefined until the
   * view exists.
   */
  private readonly timeline = viewChild(ValueTimelineComponent);

  readonly form = new FormGroup({ rates: preset<Rate[]>([]) });
  /**
   * Has to come after `form`, which is read at once, while the callbacks run later.
   */
  readonly editor = new Editor({
    form: this.form,
    captions: () => ({ rates: 'these rates' }),
    load: () => this.#invoices.getRates(this.dialog.data).pipe(map((rates) => ({ rates: rates ?? [] }))),
    unfinished: () => this.timeline()?.unfinished(),
    // The stored rates go along as the base of the change. The answer is dropped, so the dialog
    // closes with the rates as they were sent.
    save: ({ rates }, stored) =>
      this.#invoices.saveRates(basedOn(stored?.rates, { ...this.dialog.data, rates })).pipe(map(() => rates)),
    saved: (rates) => {
      void this.#notices.show('Guest Rates Saved');
      this.dialog.close(rates);
    },
  });
}
