import { type AbstractControl, FormGroup, Validators } from '@angular/forms';

import { askedWhile } from '../../shared/forms/asked-while';
import { optional, required } from '../../shared/forms/controls';
import { RowList } from '../../shared/forms/row-list';
import { amountFormat } from '../../shared/money/amount-rules';
import type { TaxRate } from '../invoice-item.model';
import { asPercent } from './tax-rate.model';

function placeRow() {
  const zip = optional();
  const city = optional(({ value }: AbstractControl<string | null>) =>
    value?.trim() || `${zip.value ?? ''}`.trim() ? null : { place: 'City or Zip is required' },
  );
  zip.valueChanges.subscribe(() => city.updateValueAndValidity());
  return new FormGroup({ city, state: required(), zip, countryId: optional<number>() });
}

/** The rate as its form holds it: with the percentage that people type. */
export const rateValues = ({ taxratepercentage: factor, locations = [], ...rate }: TaxRate) => ({
  ...rate,
  taxratepercentage: factor ? asPercent(factor) : null,
  locations: locations.map(({ city, state, zip, countryId = null }) => ({ city, state, zip, countryId })),
});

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
  // A rate that came with two amounts shows both, so that one can be taken away.
  askedWhile(form, ({ taxratepercentage: percent, taxratenightly: nightly, taxratedaily: daily }) => ({
    taxratepercentage: percent || (!nightly && !daily),
    taxratenightly: nightly || (!percent && !daily),
    taxratedaily: daily || (!percent && !nightly),
  }));
  return form;
}
