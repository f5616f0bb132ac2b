/*
 * Reads the stored filter for credit memos and counts the conditions in a filter, where a date
 * type counts only together with its first date.
 */
import { readStored } from '../../core/stored-input/preferences';
import type { CreditMemoFilter } from './credit-memo.model';

export const filterKey = 'creditMemoFilterOptions';

export async function readMemoFilter(): Promise<CreditMemoFilter> {
  const stored = await readStored<CreditMemoFilter>(filterKey);
  // Stored text, numbers or arrays don't fit the filter type, so they give an empty filter.
  return typeof stored === 'object' && !Array.isArray(stored) ? stored : {};
}

/** The number of active conditions in the filter. */
export const criteriaCount = (filter: CreditMemoFilter): number =>
  [
    filter.cmpayeeId,
    filter.cmcompanyId,
    filter.cmstatusId,
    filter.createdatetype && filter.cmcreateddate1,
    filter.fullycrediteddatetype && filter.cmfullycrediteddate1,
  ].filter(Boolean).length;
