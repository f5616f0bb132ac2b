import { type FormControl, FormGroup, Validators } from '@angular/forms';

import { dayText, pickedDay } from '../../shared/dates/days';
import { optional } from '../../shared/forms/controls';
import { changes } from '../../shared/forms/sent-values';
import { timeFrameControls } from '../rate-controls';
import type { Rate, RateGroup } from '../rate.model';
import { keepTyped } from './rate-changes';

/** Stays the same when the group is loaded again. */
export const groupKey = ({ building, rateIds }: RateGroup['group']['common']): string =>
  `${building.tagvalueId} ${rateIds[0]}`;

/** A group of the grid with the fields of its row. It is given the row that it replaces. */
export function groupRow({ group: { common, individual } }: RateGroup, before?: GroupRow) {
  const days = new FormGroup(timeFrameControls());
  const price = optional<number>(Validators.min(0));
  days.setValue({ startdate: pickedDay(common.startdate), enddate: pickedDay(common.enddate) });
  price.setValue(common.price ?? null);
  // Units that differ in price keep theirs for as long as the field stays empty.
  if (price.value !== null) price.addValidators(Validators.required);
  const hasRates = common.rateIds.length > 0;
  if (!hasRates) for (const control of [days, price]) control.disable();
  for (const name of ['startdate', 'enddate'] as const) keepTyped(days.controls[name], before?.days.controls[name]);
  keepTyped(price, before?.price);
  return {
    key: groupKey(common),
    common,
    individual,
    days,
    price,
    hasRates,
    priceSpan: price.value === null ? spanOf(individual) : '',
  };
}

export interface GroupRow {
  key: string;
  common: RateGroup['group']['common'];
  individual: Rate[];
  days: FormGroup<ReturnType<typeof timeFrameControls>>;
  price: FormControl<number | null>;
  hasRates: boolean;
  priceSpan: string;
}

/** What its field says otherwise than the group, to be laid over it. */
export function enteredIn({ common, days, price }: GroupRow, field: 'days' | 'price'): Rate {
  if (field === 'price') return { price: price.value ?? undefined };
  const before = { startdate: pickedDay(common.startdate), enddate: pickedDay(common.enddate) };
  const changed = Object.entries(changes(days.getRawValue(), before));
  return Object.fromEntries(changed.map(([name, day]) => [name, dayText(day)])) as Rate;
}

function spanOf(rates: Rate[]): string {
  const prices = rates.flatMap(({ price }) => price ?? []);
  return prices.length ? `$${Math.min(...prices)} – $${Math.max(...prices)}` : '';
}
