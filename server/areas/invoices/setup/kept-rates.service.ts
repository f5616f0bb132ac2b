import type { AddressRecord } from '../../../../src/app/labels/label.model.ts';
import type { Store } from '../../../platform/store.ts';
import { type StoredTaxRate, taxRates } from './setup.service.ts';
import { appliesAt } from './tax-rates.ts';

type Figures = Pick<StoredTaxRate, 'taxratepercentage' | 'taxratenightly' | 'taxratedaily' | 'taxableThreshold'>;

/**
 * Updates a customer's tax rate after the operators have changed it, if the new rate applies to all places of that tax rate.
 */
export function followOperators(
  store: Store,
  typeId: number,
  figures: Figures,
  places: readonly AddressRecord[],
  changed: ReadonlySet<AddressRecord>,
): void {
  for (const rate of taxRates(store).by('keptByOperators', true)) {
    if (rate.expired || rate.taxratetypeId !== typeId) continue;
    const own = places.filter((place) => appliesAt(rate, place));
    if (own.length && own.every((place) => changed.has(place))) taxRates(store).update(rate.id, figures);
  }
}
