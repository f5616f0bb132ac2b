import { product } from '../../shared/money/money.model.ts';
import type { TaxPlace, TaxRate } from '../invoice-item.model';

export const ratesPerPage = 500;

export interface TaxRateSearch {
  search: string;
  /** Also find expired tax rates. */
  expired: boolean;
  /** The number of the page, beginning with 0. */
  page: number;
}

export interface TaxAddress {
  city?: string | null;
  zip?: string | null;
  country?: number | null;
  state?: string | null;
}

/* Forms and lists show percent (6%). Storage and calculations use the factor (0.06). */
export const asPercent = (factor: number): number => product([factor, 100], { digits: 6 });
export const asFactor = (percent: number): number => product([percent], { per: 100, digits: 8 });

/** Examples: "4%", "$1.5/night" */
export function rateText({ taxratepercentage, taxratenightly, taxratedaily }: TaxRate): string {
  if (taxratepercentage) return `${asPercent(taxratepercentage)}%`;
  if (taxratenightly) return `$${taxratenightly}/night`;
  return taxratedaily ? `$${taxratedaily}/day` : '';
}

/** Example: "City - $1.5/night" */
export const rateTitle = (rate: TaxRate): string => `${rate.taxrateTypeName} - ${rateText(rate)}`;

export const placeText = ({ city, state, zip }: TaxPlace): string =>
  `${city ? `${city}, ` : ''}${state ?? ''} ${zip ?? ''}`.trim();

type Compared = Pick<TaxRate, 'taxratetypeId' | 'locations' | 'roomTypes' | 'expired'> & { taxrateId?: number | null };

export const alreadyDefined = 'This tax rate is already defined';

/**
 * Whether a valid rate of the same tax type already exists for one of these places, with the same room type or also without
 * any.
 */
export function isDefined(rate: Compared, others: readonly Compared[]): boolean {
  const own = new Set(keysOf(rate));
  return others.some(
    (other) => !other.expired && other.taxrateId !== rate.taxrateId && keysOf(other).some((key) => own.has(key)),
  );
}

function keysOf({ taxratetypeId, locations, roomTypes }: Compared): string[] {
  // Upper and lower case don't matter, as in the search by address. Otherwise "new york" and "New York" would both tax a
  // charge.
  const plain = (text: string | null) => `${text ?? ''}`.trim().toLowerCase();
  return (locations ?? []).flatMap(({ city, state, zip }) =>
    (roomTypes?.length ? roomTypes : ['']).map((type) =>
      [taxratetypeId, ...[city, state, zip].map(plain), type].join('|'),
    ),
  );
}
