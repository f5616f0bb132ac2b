import { shownEnd } from '../../../../src/app/invoices/pricing/naming.model.ts';
import { shownDay, shownDays } from '../../../platform/days.ts';
import type { StoredItem } from '../invoices.service.ts';
import type { Period } from './periods.service.ts';

// What users read about the days that schedules charge. The rules are in `billed-days.service.ts`.

type What = 'charge' | 'expense';
const shown = ({ startdate, enddate }: Period) => shownDays(startdate, enddate);

/** The name of a charge with its days. Many templates put them into the name already. */
export function nameWithDays(item: StoredItem): string {
  const { invoiceitemname, startdate } = item;
  const days = shownDays(startdate, shownEnd(item));
  return invoiceitemname.includes(days) ? invoiceitemname : `${invoiceitemname}, ${days}`;
}

/** Rule 3: after a correction, the schedule with this template charges more days. */
export const nowCharged = (template: string, days: Period, what: What): string =>
  `"${template}" now charges ${shown(days)}. If they are not owed, delete that ${what}, too.`;

const button = { charge: 'Add Charge', expense: 'Add a New Expense' };

/** Nobody charges these days: the former schedule was removed before, and the new one begins later. */
export const unchargedDays = (all: Period[], what: What): string | undefined =>
  all.length
    ? `No schedule charges ${all.map(shown).join(', ')}. If these days are owed, press "${button[what]}".`
    : undefined;

/** Rule 3: the schedule with this template leaves out what staff had waived. */
export function waivedDays(template: string, all: Period[], what: What): string | undefined {
  if (!all.length) return undefined;
  return (
    `These days are not charged, because staff had deleted or shortened their ${what}: ${all.map(shown).join(', ')}. ` +
    `If they are owed, press "${button[what]}" and apply the template "${template}".`
  );
}

/** Rule 3: a new schedule leaves out the days of the removed ones with these templates. */
export const inPlaceOf = (templates: string[]): string =>
  `In place of ${[...new Set(templates)].map((name) => `"${name}"`).join(', ')}.`;

/** Rule 5: the older schedule with this template still runs. If the new one waits for it, its first charge comes a day later. */
export const stillRuns = (
  template: string,
  { createOn, isWaiting }: { createOn: string; isWaiting: boolean },
  what: What,
): string =>
  `"${template}" still runs, ${isWaiting ? 'so' : 'and'} the first ${what} is made on ${shownDay(createOn)}. ` +
  `If this schedule replaces it, remove "${template}" before that day.`;

/** Rule 5: a schedule was removed, and the newer one with this template has charged the same days. */
export const chargedByBoth = (template: string, days: Period, what: What): string =>
  `The removed schedule and "${template}" have both charged ${shown(days)}. ` +
  `If these days are owed only once, delete or shorten the ${what}s that are not owed.`;
