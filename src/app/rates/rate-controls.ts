/*
 * Builds the form controls for a rate's types, period, price and limits, each with its validation
 * rules.
 */
import { type ValidatorFn, Validators } from '@angular/forms';
import type { DateTime } from 'luxon';

import { optional, required } from '../shared/forms/controls';
import { feeRateType } from './rate.model';

/** Controls for rate type, price type and sub type. The sub type is required only if the rate type has sub types. */
export function typeControls(ratesubtypeId = required<number>()) {
  const ratetypeId = required<number>();
  ratesubtypeId.disable();
  // Runs only on a change, so the sub type has to start disabled. Any other type than the fee also
  // clears it, so no old sub type is kept.
  ratetypeId.valueChanges.subscribe((type) =>
    type === feeRateType ? ratesubtypeId.enable() : ratesubtypeId.reset({ value: null, disabled: true }),
  );
  return { ratetypeId, ratesubtypeId, pricetypeId: required<number>() };
}

export const timeFrameControls = () => ({ startdate: required<DateTime>(), enddate: required<DateTime>() });

/**
 * Null passes, so a limit can stay empty. 0 and 14 pass too, while -1 and 2.5 give the `days`
 * error.
 */
export const wholeDays: ValidatorFn = ({ value }) =>
  value === null || (Number.isInteger(value) && value >= 0) ? null : { days: 'Whole days' };

export const unitPrice = () => required<number>(Validators.min(0));

export const limitControls = () => ({
  minBookingWindow: optional<number>(wholeDays),
  maxBookingWindow: optional<number>(wholeDays),
  minStayLength: optional<number>(wholeDays),
  maxDownDays: optional<number>(wholeDays),
});
