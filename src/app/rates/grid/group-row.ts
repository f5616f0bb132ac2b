import { FormGroup, Validators } from '@angular/forms';

import { dayText, pickedDay } from '../../shared/dates/days';
import { optional } from '../../shared/forms/controls';
import { timeFrameControls } from '../rate-controls';
import type { Rate, RateGroup } from '../rate.model';

/** A group of the grid with the fields of its row. */
export function groupRow({ group: { common, individual } }: RateGroup) {
  const days = new FormGroup(timeFrameControls());
  const price = optional<number>(Validators.min(0));
  days.setValue({ startdate: pickedDay(common.startdate), enddate: pickedDay(common.enddate) });
  price.setValue(common.price ?? null);
  // Units that differ in price keep theirs for as long as the field stays empty.
  if (price.value !== null) price.addValidators(Validators.required);
  const hasRates = common.rateIds.length > 0;
  if (!hasRates) for (const control of [days, price]) control.disable();
  return {
    /** Stays the same when the group is loaded again. */
    key: `${common.building.tagvalueId} ${common.rateIds[0]}`,
    ...{ common, individual, days, price, hasRates },
    priceSpan: price.value === null ? spanOf(individual) : '',
  };
}

export type GroupRow = ReturnType<typeof groupRow>;

export const enteredGroup = ({ common, days, price }: GroupRow): Rate => ({
  ...common,
  startdate: dayText(days.value.startdate!),
  enddate: dayText(days.value.enddate!),
  price: price.value ?? undefined,
});

function spanOf(rates: Rate[]): string {
  const prices = rates.flatMap(({ price }) => price ?? []);
  return prices.length ? `$${Math.min(...prices)} – $${Math.max(...prices)}` : '';
}
