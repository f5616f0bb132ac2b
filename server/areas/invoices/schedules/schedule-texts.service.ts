import { shownEnd } from '../../../../src/app/invoices/pricing/naming.model.ts';
import { shownDay, shownDays } from '../../../platform/days.ts';
import type { StoredItem } from '../invoices.service.ts';
import {
  type Books,
  chargedTwice,
  gapBefore,
  hasCharged,
  predecessorsOf,
  type Scheduled,
  waivedBefore,
} from './billed-days.service.ts';
import type { Period } from './periods.service.ts';

// What users read about the days that schedules charge. The rules are in `billed-days.service.ts`.

const shown = ({ startdate, enddate }: Period) => shownDays(startdate, enddate);

/** The name of a charge with its days. Many templates put them into the name already. */
export function nameWithDays(item: StoredItem): string {
  const { invoiceitemname, startdate } = item;
  const days = shownDays(startdate, shownEnd(item));
  return invoiceitemname.includes(days) ? invoiceitemname : `${invoiceitemname}, ${days}`;
}

/** Rule 3: after a correction, a link charges more days. */
export const nowCharged = <T extends Scheduled>({ what, nameOf }: Books<T>, link: T, days: Period): string =>
  `"${nameOf(link)}" now charges ${shown(days)}. If they are not owed, delete that ${what}, too.`;

const button = { charge: 'Add Charge', expense: 'Add a New Expense' };

/** Rule 5: a link was removed, and a newer one has charged the same days. */
export const chargedByBoth = <T extends Scheduled>(books: Books<T>, link: T): string[] =>
  chargedTwice(books, link).map(
    ({ link: newer, days }) =>
      `The removed schedule and "${books.nameOf(newer)}" have both charged ${shown(days)}. ` +
      `If these days are owed only once, delete or shorten the ${books.what}s that are not owed.`,
  );

/** The next charge of a link, if it isn't `finished`. */
interface Next<T> {
  /** Its first day. If it is missing, the notes don't name it. */
  startdate?: string;
  createOn: string;
  older?: T | undefined;
  isWaiting: boolean;
  finished: boolean;
  unchargedPast: Period | undefined;
}

/** The notes on a link in the list of schedules: how it begins, and which days it doesn't charge. */
export function notesOn<T extends Scheduled>(books: Books<T>, link: T, next: Next<T>, today: string): string {
  const { what, nameOf } = books;
  const { createOn, finished, unchargedPast } = next;
  const [waived, gap] = [waivedBefore(books, link), gapBefore(books, link)].map((all) => all.map(shown).join(', '));
  return [
    ...(hasCharged(books, link) ? [] : startNotes(books, link, next, Boolean(waived))),
    !finished && createOn < today && `The next ${what} is overdue.`,
    unchargedPast &&
      `The days from ${shownDay(unchargedPast.startdate)} to ${shownDay(unchargedPast.enddate)} are not charged, because ` +
        `"Create In Past" is off. If they are owed, press "${button[what]}".`,
    waived &&
      `These days are not charged, because staff had deleted or shortened their ${what}: ${waived}. ` +
        `If they are owed, press "${button[what]}" and apply the template "${nameOf(link)}".`,
    gap && `No schedule charges ${gap}. If these days are owed, press "${button[what]}".`,
  ]
    .filter(Boolean)
    .join(' ');
}

/** Notes on the first charge of a link that hasn't made any yet, or why it makes none. */
function startNotes<T extends Scheduled>(books: Books<T>, link: T, next: Next<T>, hasWaived: boolean) {
  const { what, nameOf } = books;
  const { startdate, createOn, older, isWaiting, finished } = next;
  const former = predecessorsOf(books, link);
  const isLeftOut = next.unchargedPast || [link, ...former].some(({ leftOut }) => leftOut.length);
  const isCharged = !hasWaived && !isLeftOut;
  const why = isCharged ? ': the days before are charged already' : '';
  const replaced = [...new Set(former.map(nameOf))].map((name) => `"${name}"`).join(', ');
  return [
    replaced && `In place of ${replaced}.`,
    startdate && startdate > books.runOf(link)!.whole.startdate && `It charges from ${shownDay(startdate)} on${why}.`,
    finished && isCharged && `All its days are charged already. If this is owed, too, press "${button[what]}".`,
    !finished &&
      older &&
      `"${nameOf(older)}" still runs, ${isWaiting ? 'so' : 'and'} the first ${what} is made on ${shownDay(createOn)}. ` +
        `If this schedule replaces it, remove "${nameOf(older)}" before that day.`,
  ];
}
