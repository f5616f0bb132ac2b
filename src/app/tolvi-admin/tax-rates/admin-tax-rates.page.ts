/*
 * Finds the places for a chosen location and tax rate type, and sets one rate for all of them.
 * `search` must come first: it stores the matches, and `update` sends exactly those back with the
 * new rate. After a successful update the user either reviews the same location or walks on to the
 * next one, and both ways end in a new search. Failed updates leave the form as it was, so it can
 * be sent again.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormGroup, Validators } from '@angular/forms';
import { MatButtonToggleModule } from '@angular/material/button-toggle';
import { MatExpansionModule } from '@angular/material/expansion';
import type { DateTime } from 'luxon';

import { refusalText } from '../../core/notices/failure-text';
import { NoticeService } from '../../core/notices/notice.service';
import { today, utcMidnight } from '../../shared/dates/days';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { keepUnsaved } from '../../shared/dialogs/may-leave';
import { optional, preset } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { type TaxRateMatch, taxRateTypes } from '../tolvi-admin.model';
import { PlaceChoice } from './place-choice';
import type { PlacePath } from './place-walk';
import { TaxMatchesComponent } from './tax-matches.component';
import { TaxRatesAdminService } from './tax-rates-admin.service';

/**
 * An optional number from 0 to `most`, both included. An empty field is valid, because the `min`
 * and `max` validators ignore empty values.
 */
const amount = (most: number) => optional<number>(Validators.min(0), Validators.max(most));

/** Sets the same tax rate for all found places, and then continues with the next place. */
@Component({
  selector: 'app-admin-tax-rates',
  imports: [formParts, MatButtonToggleModule, MatExpansionModule, TaxMatchesComponent],
  templateUrl: './admin-tax-rates.page.html',
  styleUrl: './admin-tax-rates.page.scss',
})
export class AdminTaxRatesComponent {
  readonly #service = inject(TaxRatesAdminService);
  readonly #notices = inject(NoticeService);
  readonly #dialogs = injectDialogs();

  readonly types = taxRateTypes;
  readonly thresholds = [10, 29, 30, 89, 90, 120, 180, 182];

  readonly place = new PlaceChoice();
  readonly searchForm = new FormGroup({ taxratetypeId: preset(1) });
  readonly results = signal<{ searchedLocation: PlacePath; matches: TaxRateMatch[] } | undefined>(undefined);
  /**
   * Undefined until the first search, which differs from 0, where every found place has a rate.
   */
  readonly withoutRate = computed(() => this.results()?.matches.filter(({ taxrateId }) => !taxrateId).length);

  readonly taxRateDefinition = new FormGroup({
    taxratepercentage: amount(100),
    taxratenightly: amount(99_999),
    taxratedaily: amount(99_999),
    taxableThreshold: amount(36_500),
    startDate: preset<DateTime | null>(today().startOf('year'), Validators.required),
  });
  /**
   * `valueChanges` doesn't emit the initial value, so this is undefined until the field first
   * changes. The reset after an update emits too.
   */
  readonly threshold = toSignal(this.taxRateDefinition.controls.taxableThreshold.valueChanges);
  /** Why the last update failed. */
  readonly updateError = signal('');

  constructor() {
    // Resetting the form after an update also makes it pristine, so the question before leaving no
    // longer appears.
    keepUnsaved(() => this.taxRateDefinition.dirty);
  }

  search(): void {
    const searchedLocation = this.place.path;
    // The path holds only the chosen levels. For `['MA', 'Suffolk']`, city and zip become null,
    // since the request needs all four fields. An empty path leaves `state` undefined and ends the
    // search here.
    const [state, county = null, city = null, zip = null] = searchedLocation;
    if (!state) return void this.#notices.show('State and tax rate type are required');
    this.#service.getTaxRates({ ...this.searchForm.getRawValue(), state, county, city, zip }).subscribe({
      next: (matches) => this.results.set({ searchedLocation, matches }),
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }

  update(): void {
    this.updateError.set('');
    const { taxratepercentage: percent, startDate, ...rate } = this.taxRateDefinition.getRawValue();
    // The validators can't express that at least one of the three amounts is needed. Zero counts
    // as missing, so a rate of 0 percent alone is refused.
    if (this.taxRateDefinition.invalid || !(percent || rate.taxratenightly || rate.taxratedaily))
      return void this.#notices.show('Please fill out all required fields');
    // The form takes percent but the request takes a fraction: 6.25 becomes 0.0625. Rounding to 12
    // significant digits removes the tiny errors of binary division. An empty or zero percentage
    // is sent as null. `startDate` can't be null here, because the form is valid and the field is
    // required.
    this.#service
      .updateTaxRates({
        ...rate,
        ...this.searchForm.getRawValue(),
        taxLocationList: this.results()!.matches,
        taxratepercentage: percent ? Number((percent / 100).toPrecision(12)) : null,
        startDate: utcMidnight(startDate!),
      })
      .subscribe({
        // `#updated` is asynchronous and nobody awaits it, so its failures must be caught here.
        // The `error` callback below handles only the request.
        next: () => void this.#updated().catch((failure: unknown) => this.#notices.failed(failure)),
        error: (failure: unknown) => {
          this.updateError.set(refusalText('The tax rates were not updated.', failure));
          void this.#notices.showUntilSeen('Error updating tax rates');
        },
      });
  }

  async #updated(): Promise<void> {
    void this.#notices.show('Tax rates updated');
    // The threshold is read before the reset and handed to it, so it is kept for the next place
    // while the entered amounts are dropped.
    this.taxRateDefinition.reset({ taxableThreshold: this.taxRateDefinition.value.taxableThreshold });
    const walksOn = await this.#dialogs.confirm({
      title: 'Tax Rates Updated',
      message: 'Tax rates have been updated. Would you like to update the next location or review your changes?',
      buttons: [
        { label: 'Review', value: false },
        { label: 'Continue', value: true },
      ],
    });
    // The selection may have been emptied by now, and then there is no place to walk on from.
    if (walksOn && !this.place.path.length) return;
    // If there is no next place, or finding it fails, the updated place is shown with its new rates.
    const stay = (failure: unknown) => (this.#notices.failed(failure), true);
    // `walkOn` changes the selection before `search` reads it, so it must be awaited. "Review"
    // searches the same place, and "Continue" the next one. Only a result of false, after the last
    // place, leads to the notice instead.
    if (!walksOn || (await this.place.walkOn().catch(stay))) this.search();
    else void this.#notices.show('No more locations to update');
  }
}
