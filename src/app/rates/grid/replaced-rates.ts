import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { AppServerService } from '../../core/requests/app-server.service';
import { shownDate } from '../../shared/dates/shown-date.model';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { RateTemplateService } from '../rate-template.service';
import type { OverlapMode, Rate, RateFilter, RatePage } from '../rate.model';

/** The rate of one unit. Without an id, it is a new rate. Days are "YYYY-MM-DD". */
export interface UnitRate {
  rateId?: number;
  unitId: number | undefined;
  companyId: number | null;
  startdate: string;
  enddate: string;
}

export type TimeFrame = Pick<Rate, 'startdate' | 'enddate'>;

/** The period from the earliest to the latest day, as "YYYY-MM-DD". */
export function spanOf(timeFrames: readonly TimeFrame[]): { startdate: string; enddate: string } {
  const days = timeFrames.flatMap(({ startdate, enddate }) => [startdate, enddate]);
  const sorted = days.flatMap((day) => day?.slice(0, 10) ?? []).sort();
  return { startdate: sorted[0] ?? '', enddate: sorted.at(-1) ?? '' };
}

/** All units in the reply, each with its rate if it has one. */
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

/**
 * Counts the stored rates that new or changed rates replace completely, because their whole period lies within a `written` rate
 * for the same unit and company. Other overlapping rates are only shortened.
 */
export function countReplaced(stored: UnitRate[], written: UnitRate[]): number {
  const moved = new Set(written.map(({ rateId }) => rateId));
  const ofUnit = Map.groupBy(written, ({ unitId }) => unitId);
  const isCovered = ({ unitId, companyId, startdate, enddate }: UnitRate) =>
    ofUnit
      .get(unitId)
      ?.some((rate) => rate.companyId === companyId && rate.startdate <= startdate && enddate <= rate.enddate);
  return stored.filter((old) => old.rateId && !moved.has(old.rateId) && isCovered(old)).length;
}

/** Describes the days on which a unit will have no rate, because a stored rate was shortened. */
export function daysLost(stored: UnitRate[], written: UnitRate[]): string {
  const ids = new Map(stored.map((rate) => [rate.rateId, rate]));
  const moved = written.flatMap((rate) => (rate.rateId ? { old: ids.get(rate.rateId)!, rate } : []));
  const first = moved.find(({ old, rate }) => old.startdate < rate.startdate)?.rate.startdate;
  const last = moved.find(({ old, rate }) => old.enddate > rate.enddate)?.rate.enddate;
  return [first && `before ${shownDate(first, 'longDay')}`, last && `after ${shownDate(last, 'longDay')}`]
    .filter(Boolean)
    .join(' and ');
}

/** Asks before a save replaces other rates completely, or leaves days without a rate. */
export function injectReplaceQuestion() {
  const dialogs = injectDialogs();
  return async (stored: UnitRate[], written: UnitRate[], mode: OverlapMode): Promise<boolean> => {
    const count = mode === 'shorten' ? countReplaced(stored, written) : 0;
    const what = count === 1 ? '1 rate lies' : `${count} rates lie`;
    const lost = daysLost(stored, written);
    const texts = [
      ...(count ? [`${what} completely within these days. They would be deleted, not shortened.`] : []),
      ...(lost
        ? [`The chosen rates would no longer hold ${lost}. Scheduled rent stops where no other rate holds.`]
        : []),
    ];
    const title = lost ? 'Remove Prices' : 'Replace Rates';
    return !texts.length || dialogs.confirm({ title, message: [...texts, 'Go on?'].join(' ') });
  };
}

/** The same question for rates that must be loaded first. `written` calculates the changed rates from the loaded ones. */
export function injectMayReplace() {
  const appServer = inject(AppServerService);
  const mayReplace = injectReplaceQuestion();
  const notices = inject(NoticeService);
  const rates = inject(RateTemplateService);
  return async (
    filter: RateFilter,
    written: (stored: UnitRate[]) => UnitRate[],
    mode: OverlapMode = 'shorten',
  ): Promise<boolean> => {
    try {
      const found = appServer.blocking(rates.groupRates({ ...filter, items: 10_000, offset: 0 }));
      const stored = unitRates(await firstValueFrom(found));
      return await mayReplace(stored, written(stored), mode);
    } catch (failure) {
      notices.failed(failure);
      return false;
    }
  };
}
