import { PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import type { LabelValue } from '../../../../src/app/labels/label.model.ts';
import { round } from '../../../../src/app/shared/money/money.model.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Store } from '../../../platform/store.ts';
import { priceTypes } from '../../core/rate-types.service.ts';
import { labels, listValues } from '../../labels/labels.service.ts';
import type { StoredRate } from '../../rates/rates.service.ts';
import type { StoredTemplate } from './setup.service.ts';

type Source = Pick<StoredTemplate, 'priceFrom' | 'price' | 'pricelabelId' | 'pricetypeId' | 'pricetypelabelId'>;
type ValueOf = (tagId: number | null | undefined) => LabelValue | undefined;

/**
 * What a template for charges or expenses costs: the given rate, or the price in the template. That one and its type can come from
 * labels, whose values `valueOf` finds for a record. Refuses if the label is empty.
 */
export const priceOfTemplate = (
  store: Store,
  template: Source,
  valueOf: ValueOf,
  rate?: Pick<StoredRate, 'price' | 'pricetypeId'>,
): { baseprice: number; pricetypeId: number } =>
  rate
    ? { baseprice: rate.price, pricetypeId: rate.pricetypeId }
    : {
        baseprice: basePrice(store, template, valueOf),
        pricetypeId: priceTypeOf(store, template, valueOf),
      };

function basePrice(store: Store, { priceFrom, price, pricelabelId }: Source, valueOf: ValueOf): number {
  if (priceFrom !== 'label') return price ?? 0;
  const value = valueOf(pricelabelId)?.valueint;
  if (typeof value === 'number') return round(value);
  throw new Refusal(400, `The price comes from "${labels(store).get(pricelabelId!)?.tagName}", which is empty`);
}

/** A list label names the price type, e.g. "Monthly". */
function priceTypeOf(store: Store, { pricetypeId, pricetypelabelId }: Source, valueOf: ValueOf): number {
  const name = listValues(store).get(valueOf(pricetypelabelId)?.valuelist ?? 0)?.valuename;
  const labelled = priceTypes.find(({ pricetypename }) => pricetypename === name);
  return labelled?.pricetypeId ?? pricetypeId ?? PriceType.full;
}
