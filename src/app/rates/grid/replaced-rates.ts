import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { RateTemplateService } from '../rate-template.service';
import type { RateFilter, RatePage } from '../rate.model';

/** One unit's rate; without an id one that is about to be made. The days are "YYYY-MM-DD". */
export interface UnitRate {
  rateId?: number;
  unitId: number | undefined;
  companyId: number | null;
  startdate: string;
  enddate: string;
}

/** Each unit of the answer, with its rate if it has one. */
const unitRates = ({ allGroups = [] }: Partial<RatePage>): UnitRate[] =>
  allGroups.flatMap(({ group: { common, individual } }) =>
    individual.map(({ rateId, customertabletId }) => ({
      rateId,
      unitId: customertabletId,
      companyId: Number(common.companyId) || null,
      startdate: String(common.startdate).slice(0, 10),
      enddate: String(common.enddate).slice(0, 10),
    })),
  );

/** How many of the stored rates lie whole within `written` ones of the same unit and company: shortened, nothing of them is left. */
export function countReplaced(stored: UnitRate[], written: UnitRate[]): number {
  const moved = new Set(written.map(({ rateId }) => rateId));
  const ofUnit = Map.groupBy(written, ({ unitId }) => unitId);
  const isCovered = ({ unitId, companyId, startdate, enddate }: UnitRate) =>
    ofUnit
      .get(unitId)
      ?.some((rate) => rate.companyId === companyId && rate.startdate <= startdate && enddate <= rate.enddate);
  return stored.filter((old) => old.rateId && !moved.has(old.rateId) && isCovered(old)).length;
}

/** Whether rates may take the days of others. `written` says what comes of those that the filter finds, which are asked for now. */
export function injectMayReplace() {
  const dialogs = injectDialogs();
  const notices = inject(NoticeService);
  const rates = inject(RateTemplateService);
  return async (filter: RateFilter, written: (stored: UnitRate[]) => UnitRate[]): Promise<boolean> => {
    try {
      const stored = unitRates(await firstValueFrom(rates.groupRates({ ...filter, items: 10_000, offset: 0 })));
      const count = countReplaced(stored, written(stored));
      const what = count === 1 ? '1 rate lies' : `${count} rates lie`;
      const message = `${what} whole within these days, and would be deleted rather than shortened. Go on?`;
      return !count || (await dialogs.confirm({ title: 'Replace Rates', message }));
    } catch (failure) {
      notices.failed(failure);
      return false;
    }
  };
}
