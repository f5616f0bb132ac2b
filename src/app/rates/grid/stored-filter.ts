import { parsedJson } from '../../core/stored-values.model';
import type { RateFilter } from '../rate.model';

/** One for a browser, whoever signs in. */
const key = 'rateFilterSettings';

/** Nothing where the text is no filter. */
export function parsedFilter(text: string | null): RateFilter | undefined {
  const filter = parsedJson(text);
  return filter && typeof filter === 'object' ? (filter as RateFilter) : undefined;
}

export const storedFilter = (): RateFilter | undefined => parsedFilter(localStorage.getItem(key));
export const storeFilter = (filter: RateFilter): void => localStorage.setItem(key, JSON.stringify(filter));
export const forgetFilter = (): void => localStorage.removeItem(key);
