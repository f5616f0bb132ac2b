/*
 * Builds the form for a tax rate and the values to fill it with. The amount is a percentage, a sum
 * per night or a sum per day, and the three values together decide which of their fields are asked
 * for. Places are rows with their own controls, in which city and zip are checked as a pair.
 */
import { type AbstractControl, FormGroup, Validators } from '@angular/forms';

import { askedWhile } from '../../shared/forms/asked-while';
import { optional, required } from '../../shared/forms/controls';
import { RowList } from '../../shared/forms/row-list';
import { amountFormat } from '../../shared/money/amount-rules';
import type { TaxRate } from '../invoice-item.model';
import { asPercent } from './tax-rate.model';

function placeRow() {
  const zip = optional();
  // The validator reads the other control, so zip has to be created first. Blanks count as empty:
  // a city of spaces passes with zip 10001 and fails without one. The template string lets trim
  // work on a zip that is a number.
  const city = optional(({ value }: AbstractControl<string | null>) =>
    value?.trim() || `${zip.value ?? ''}`.trim() ? null : { place: 'City or Zip is required' },
  );
  // Angular revalidates a changed control and its parents, but not its siblings. Without this, the
  // city would keep its error after a zip is entered.
  zip.valueChanges.subscribe(() => city.updateValueAndValidity());
  return new FormGroup({ city, state: required(), zip, countryId: optional<number>() });
}

/** Converts a tax rate to the form's values. The form shows percent instead of the stored factor. */
export const rateValues = ({ taxratepercentage: factor, locations = [], ...rate }: TaxRate) => ({
  ...rate,
  taxratepercentage: factor ? asPercent(factor) : null,
  locations: locations.map(({ city, state, zip, countryId = null }) => ({ city, state, zip, countryId })),
});

/**
 * While all three amounts are empty, all three fields are asked for. With 6 percent alone, the
 * nightly and daily fields aren't. An amount of 0 counts as empty here.
 */
export function taxRateForm() {
  const form = new FormGroup({
    taxratetypeId: required<number>(),
    taxratepercentage: required<number>(Validators.min(0), Validators.max(100)),
    taxratenightly: required<number>(Validators.min(0), amountFormat()),
    taxratedaily: required<number>(Validators.min(0), amountFormat()),
    taxableThreshold: optional<number>(Validators.pattern(/^\d+$/)),
    locations: new RowList(placeRow),
    roomTypes: optional<number[]>(),
  });
  // A stored rate with two amounts shows both fields, so that the user can delete one of them.
  askedWhile(form, ({ taxratepercentage: percent, taxratenightly: nightly, taxratedaily: daily }) => ({
    taxratepercentage: percent || (!nightly && !daily),
    taxratenightly: nightly || (!percent && !daily),
    taxratedaily: daily || (!percent && !nightly),
  }));
  return form;
}
