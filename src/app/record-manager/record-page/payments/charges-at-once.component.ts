/*
 * Tells the user what a template and schedule would charge as soon as they are linked. An effect
 * requests this forecast whenever the chosen link, the current day or the record's charges change,
 * and a computed text turns the reply into one sentence. Without a link nothing is requested or
 * shown.
 */
import { Component, computed, effect, inject, input, untracked } from '@angular/core';

import { Clock } from '../../../core/current/clock';
import { LoadedList } from '../../../core/requests/loaded-list';
import { InvoicesService } from '../../../invoices/invoices.service';
import type { NewScheduledTemplate } from '../../../invoices/schedule.model';
import { shownDate } from '../../../shared/dates/shown-date.model';
import { LoadFailureComponent } from '../../../shared/lists/load-failure.component';
import { shownMoney } from '../../../shared/money/money.model';

/** Warns which charges a new billing schedule creates at once. */
@Component({
  selector: 'app-charges-at-once',
  imports: [LoadFailureComponent],
  template: `
    @if (link()) {
      <app-load-failure what="charges that this schedule makes" [lists]="[charges]" />
      @if (!charges.failure()) {
        <p role="status">{{ text() }}</p>
      }
    }
  `,
  styles: `
    :host {
      flex: 1 1 14rem;
    }
    p {
      margin: 0;
      font: var(--mat-sys-body-medium);
    }
  `,
})
export class ChargesAtOnceComponent {
  readonly #clock = inject(Clock);
  readonly #service = inject(InvoicesService);

  /** The chosen template and schedule. Undefined until both are chosen. */
  readonly link = input.required<NewScheduledTemplate | undefined>();

  protected readonly charges = new LoadedList((link: NewScheduledTemplate) => this.#service.getChargesAtOnce(link));
  /**
   * The order of the cases matters. With a count of 3, the text gives the 3 charges and appends
   * `err`, if any. With a count of 0, `err` replaces the whole text; otherwise `createdOn` decides
   * between naming the first charge's date and saying that there are none.
   */
  protected readonly text = computed(() => {
    const [reply] = this.charges.rows();
    if (this.charges.loading() || !reply) return 'Charges at once: …';
    const { err, count, startdate, enddate, price, createdOn } = reply;
    const what = `${shownDate(startdate)} to ${shownDate(enddate)}, ${shownMoney(price)}`;
    if (count) return `Charges at once: ${count}, ${what}. ${err ?? ''}`;
    if (err) return err;
    return createdOn
      ? `Charges at once: none. The first one comes on ${shownDate(createdOn)}: ${what}.`
      : 'This schedule makes no charges for this record.';
  });

  constructor() {
    effect(() => {
      const link = this.link();
      // The value isn't used. Reading it makes the effect run again when the day changes.
      this.#clock.today();
      // Existing charges reduce what is charged at once. So the amounts are loaded again when the list of charges changes.
      this.#service.guestInvoiceItems.rows();
      // Without `untracked`, signals read inside `clear` and `load` would become triggers of this
      // effect, and it could restart itself. Clearing comes first, so that the forecast for an
      // earlier choice isn't shown for the new one.
      untracked(() => {
        this.charges.clear();
        if (link) this.charges.load(link);
      });
    });
  }
}
