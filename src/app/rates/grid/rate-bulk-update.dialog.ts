/*
 * Offers one form whose rows are saved independently, all for the rate ids passed in when the
 * dialog opens. Each save method builds a request from its own controls and hands it to #save,
 * which sends it and marks just those controls as unchanged once it succeeds. Moving the period
 * takes an extra step: the rates are first checked for overlaps, and the request goes out only if
 * that check allows it. The periods live in a signal, because a successful move replaces them for
 * the text beside the price and for the next check.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { type AbstractControl, FormGroup } from '@angular/forms';
import type { DateTime } from 'luxon';
import type { Observable } from 'rxjs';

import { withRows } from '../../core/requests/loaded-list';
import { dayText } from '../../shared/dates/days';
import { shownPeriod } from '../../shared/dates/shown-date.model';
import { injectDialog } from '../../shared/dialogs/dialog';
import { followedControls } from '../../shared/forms/asked-while';
import { optional, preset } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { inWords } from '../../shared/lists/in-words';
import { DiscountService } from '../discount.service';
import { limitControls } from '../rate-controls';
import { RateTemplateService } from '../rate-template.service';
import { type OverlapMode, overlapModes, type RateFilter, type RateLimit, rateLimits } from '../rate.model';
import { injectRateChange } from './rate-changes';
import { injectMayReplace, spanOf, type TimeFrame, type UnitRate } from './replaced-rates';

/** Changes many rates at once. Each row of the dialog changes one value and has its own "Save" button. */
@Component({
  selector: 'app-rate-bulk-update',
  imports: [formParts],
  templateUrl: './rate-bulk-update.dialog.html',
  styles: `
    .row {
      display: grid;
      grid-template-columns: minmax(0, 1fr) auto;
      align-items: start;
      gap: 0.875rem 0.75rem;
      padding-block: 0.4375rem;
    }
    .row > .field-row.field-row {
      margin: 0;
    }
    .row > button {
      margin-top: calc((var(--mat-form-field-container-height) - 2rem) / 2);
    }

    /* On a phone, two date fields need the whole width. */
    @media (width < 30rem) {
      .row > .field-row {
        display: contents;
      }
      .field-row > app-date-range-field {
        grid-column: 1 / -1;
        max-width: none;
      }
    }
  `,
})
export class RateBulkUpdateDialog {
  readonly #change = injectRateChange();
  readonly #mayReplace = injectMayReplace();
  readonly #rate = inject(RateTemplateService);
  readonly #templates = inject(DiscountService).templateList;
  readonly dialog = injectDialog<{ selectedRateIds: number[]; timeFrames: TimeFrame[]; filter: RateFilter }>();
  readonly #rateIds = this.dialog.data.selectedRateIds;
  /**
   * Taken once from the grid's filter and sent with the limits and the time frame. The discount
   * and price requests carry only the rate ids.
   */
  readonly #types = {
    ratetypeId: this.dialog.data.filter.ratetypeId,
    pricetypeId: this.dialog.data.filter.pricetypeId,
  };

  /**
   * The discount control can hold an empty string besides a number, because that is the value of
   * the "None" option in discounts. saveDiscount treats it like null.
   */
  readonly form = new FormGroup({
    discounttemplateId: optional<number | ''>(),
    ...limitControls(),
    startdate: optional<DateTime>(),
    enddate: optional<DateTime>(),
    mode: preset<OverlapMode>('noOverlap'),
    price: optional<number>(),
  });
  protected readonly controls = followedControls(this.form);
  protected readonly count = `${this.#rateIds.length} ${this.#rateIds.length === 1 ? 'rate is' : 'rates are'} selected`;
  /**
   * Starts with the periods of the ticked groups. It is a signal so that priceDays is computed
   * again after saveTimeFrame has replaced them.
   */
  readonly #timeFrames = signal(this.dialog.data.timeFrames);
  protected readonly priceDays = computed(() => {
    const periods = this.#timeFrames().map(({ startdate, enddate }) => shownPeriod(startdate, enddate));
    return `Holds on all days of these rates: ${inWords(periods)}`;
  });
  protected readonly limits = rateLimits;
  protected readonly modes = overlapModes;
  protected readonly discounts = withRows(
    this.#templates,
    computed(() => [
      { value: '', text: 'None' },
      ...this.#templates
        .rows()
        .map((template) => ({ value: template.discounttemplateId, text: template.discountemplatename })),
    ]),
  );

  constructor() {
    this.#templates.load();
  }

  protected saveDiscount(): void {
    const control = this.form.controls.discounttemplateId;
    const body = { rateIds: this.#rateIds, discounttemplateId: control.value };
    // A template id leads to adding the discount. The empty string of "None" and null are both
    // falsy, so they lead to deleting it.
    if (control.value) void this.#save(this.#rate.addDiscountToRate(body), [control], 'Discount Template Added');
    else void this.#save(this.#rate.deleteDiscountFromRate(body), [control], 'Discount Template Deleted');
  }

  protected saveLimit({ name, sentAs }: RateLimit): void {
    const control = this.form.controls[name];
    // The name of the control and the name of the request field can differ, so the limit supplies
    // both: name finds the control, and sentAs becomes the key in the body.
    void this.#save(
      this.#rate.updateMinMaxDayDown({ rateIds: this.#rateIds, ...this.#types, [sentAs]: control.value }),
      [control],
    );
  }

  protected async saveTimeFrame(): Promise<void> {
    const { startdate, enddate, mode } = this.form.controls;
    // Both dates must be filled in before this runs, since the exclamation marks check nothing at
    // run time.
    const days = { startdate: dayText(startdate.value!), enddate: dayText(enddate.value!) };
    // The filter covers both the old and the new days, to find the chosen rates and those that they would overlap.
    const filter = { ...this.dialog.data.filter, ...spanOf([...this.#timeFrames(), days]) };
    // Shows how the chosen rates would look after the move. With rates 4 and 9 selected and 4, 5
    // and 9 stored, it returns copies of 4 and 9 with the new days and leaves out 5. The days are
    // spread last so that they win over the stored ones.
    const moved = (stored: UnitRate[]) =>
      stored.filter(({ rateId }) => this.#rateIds.includes(rateId!)).map((rate) => ({ ...rate, ...days }));
    // This has to be awaited before the request is built and sent. If the answer is no, nothing is
    // saved and the input stays in the form.
    if (!(await this.#mayReplace(filter, moved, mode.value))) return;
    const request = this.#rate.updateRate({ rateIds: this.#rateIds, ...this.#types, ...days, mode: mode.value });
    // After the move all selected rates share one period, so two earlier periods become a single
    // entry. The next move then measures its span from the new days instead of the outdated ones.
    if (await this.#save(request, [startdate, enddate, mode])) this.#timeFrames.set([days]);
  }

  protected savePrice(): void {
    const { price } = this.form.controls;
    void this.#save(this.#rate.updatePrice({ rateIds: this.#rateIds, price: price.value }), [price]);
  }

  /** After saving, resets the controls, so that the dialog closes without a question about unsaved changes. */
  async #save(request: Observable<unknown>, controls: AbstractControl[], notice = 'Rates Updated'): Promise<boolean> {
    // A failed request gives false here instead of a rejected promise, which is why the callers
    // that don't wait for the result need no error handling.
    const isSaved = await this.#change(request, notice);
    // Only the controls of the saved row are passed in, so input in other rows still counts as
    // changed.
    if (isSaved) for (const control of controls) control.markAsPristine();
    return isSaved;
  }
}
