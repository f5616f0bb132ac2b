import { product } from '../../shared/money/money.model.ts';
import type { TaxPlace, TaxRate } from '../invoice-item.model';

export const ratesPerPage = 500;

export interface TaxRateSearch {
  search: string;
  /** With the expired ones. */
  expired: boolean;
  /** From 0. */
  page: number;
}

export interface TaxAddress {
  city?: string | null;
  zip?: string | null;
  country?: number | null;
  state?: string | null;
}

/* People read and type percent; what is stored, and what charges are multiplied by, is the factor. */
export const asPercent = (factor: number): number => product([factor, 100], { digits: 6 });
export const asFactor = (percent: number): number => product([percent], { per: 100, digits: 8 });

/** "4%", "$1.5/night" */
export function rateText({ taxratepercentage, taxratenightly, taxratedaily }: TaxRate): string {
  if (taxratepercentage) return `${asPercent(taxratepercentage)}%`;
  if (taxratenightly) return `$${taxratenightly}/night`;
  return taxratedaily ? `$${taxratedaily}/day` : '';
}

/** "City - $1.5/night" */
export const rateTitle = (rate: TaxRate): string => `${rate.taxrateTypeName} - ${rateText(rate)}`;

export const placeText = ({ city, state, zip }: TaxPlace): string =>
  `${city ? `${city}, ` : ''}${state ?? ''} ${zip ?? ''}`.trim();

type Compared = Pick<TaxRate, 'taxratetypeId' | 'locations' | 'roomTypes' | 'expired'> & { taxrateId?: number | null };

export const alreadyDefined = 'This tax rate is already defined';

/** Whether another rate in force has its kind and one of its places, and like it no room types or one of the same. */
export function isDefined(rate: Compared, others: readonly Compared[]): boolean {
  const own = new Set(keysOf(rate));
  return others.some(
    (other) => !other.expired && other.taxrateId !== rate.taxrateId && keysOf(other).some((key) => own.has(key)),
  );
}

function keysOf({ taxratetypeId, locations, roomTypes }: Compared): string[] {
  // As an address finds its rates: "new york" beside "New York" would tax every charge twice.
  const plain = (text: string | null) => `${text ?? ''}`.trim().toLowerCase();
  return (locations ?? []).flatMap(({ city, state, zip }) =>
    (roomTypes?.length ? roomTypes : ['']).map((type) =>
      [taxratetypeId, ...[city, state, zip].map(plain), type].join('|'),
    ),
  );
}
