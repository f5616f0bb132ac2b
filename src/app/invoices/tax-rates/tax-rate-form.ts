import { type AbstractControl, FormArray, FormGroup, Validators } from '@angular/forms';

import { askedWhile } from '../../shared/forms/asked-while';
import { optional, required } from '../../shared/forms/controls';
import { amountFormat } from '../../shared/money/amount-rules';
import type { TaxPlace, TaxRate } from '../invoice-item.model';
import { asPercent } from './tax-rate.model';

export function placeRow(place: Partial<TaxPlace> = {}) {
  const zip = optional();
  const city = optional(({ value }: AbstractControl<string | null>) =>
    value?.trim() || `${zip.value ?? ''}`.trim() ? null : { place: 'City or Zip is required' },
  );
  zip.valueChanges.subscribe(() => city.updateValueAndValidity());
  const row = new FormGroup({ city, state: required(), zip, countryId: optional<number>() });
  row.patchValue(place);
  return row;
}

/** A copy of the rate, with its percentage as people type it. */
export function taxRateForm(rate: Partial<TaxRate>) {
  const form = new FormGroup({
    taxratetypeId: required<number>(),
    taxratepercentage: required<number>(Validators.min(0), Validators.max(100)),
    taxratenightly: required<number>(Validators.min(0), amountFormat()),
    taxratedaily: required<number>(Validators.min(0), amountFormat()),
    taxableThreshold: optional<number>(Validators.pattern(/^\d+$/)),
    locations: new FormArray((rate.locations ?? []).map((place) => placeRow(place))),
    roomTypes: optional<number[]>(),
  });
  form.patchValue({
    ...rate,
    locations: [],
    roomTypes: rate.roomTypes ?? [],
    taxratepercentage: rate.taxratepercentage ? asPercent(rate.taxratepercentage) : null,
  });
  // A rate that came with two amounts shows both, so that one can be taken away.
  askedWhile(form, ({ taxratepercentage: percent, taxratenightly: nightly, taxratedaily: daily }) => ({
    taxratepercentage: percent || (!nightly && !daily),
    taxratenightly: nightly || (!percent && !daily),
    taxratedaily: daily || (!percent && !nightly),
  }));
  return form;
}
