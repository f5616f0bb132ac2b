import { parsedJson } from '../../core/stored-values.model';
import type { RateFilter } from '../rate.model';

/** The filter belongs to the browser, not to the user. */
const key = 'rateFilterSettings';

/** Undefined if the text isn't a valid filter. */
export function parsedFilter(text: string | null): RateFilter | undefined {
  const filter = parsedJson(text);
  return filter && typeof filter === 'object' ? (filter as RateFilter) : undefined;
}

export const storedFilter = (): RateFilter | undefined => parsedFilter(localStorage.getItem(key));
export const storeFilter = (filter: RateFilter): void => localStorage.setItem(key, JSON.stringify(filter));
export const forgetFilter = (): void => localStorage.removeItem(key);
