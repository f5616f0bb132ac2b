import { PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import { isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { latest } from '../../../platform/days.ts';
import type { Books, Scheduled } from './billed-days.service.ts';

/*
 * Which links are for the same thing
 *
 * They have the same template, or the same rate type and similar prices: either that of the last charge, which staff may have reduced,
 * or that of the template. So the next rent replaces the rent, and an extra bed doesn't.
 *
 * This is decided when a schedule is added or removed, when a charge by hand is saved (see `by-hand.ts`), and when two stays are
 * merged. It is stored in the link, so a price or a template that changes later doesn't change which days are charged.
 */

export interface Price {
  baseprice: number;
  pricetypeId: number;
}

const isMonthly = ({ pricetypeId }: Price) => pricetypeId === PriceType.monthly || pricetypeId === PriceType.per30Days;

/** NaN for fees. */
const priceADay = (price: Price): number => (isByTime(price) ? price.baseprice / (isMonthly(price) ? 30 : 1) : NaN);

/** Whether the higher price a day is at most `most` times the lower one. Fees can't be compared: true. */
export function isSimilar(a: Price, b: Price, most: number): boolean {
  const ratio = priceADay(a) / priceADay(b);
  // A discount has a negative price. It never stands for the days of a charge.
  return !(ratio < 0 || Math.max(ratio, 1 / ratio) > most);
}

/**
 * The limit for `isSimilar` between two schedules. A month often costs much less than its nights would cost, but hardly ever much
 * more: nights for less than half of the month's price are something else, like an extra bed.
 */
function limitBetween(a: Price, b: Price): number {
  if (isMonthly(a) === isMonthly(b)) return 4;
  const [month, night] = isMonthly(a) ? [a, b] : [b, a];
  return priceADay(night) / priceADay(month) < 1 ? 2 : 10;
}

/** Whether two links are for the same thing. */
export function areForSameThing<T extends Scheduled>(books: Books<T>, link: T, other: T): boolean {
  const [its, others] = [books.termsOf(link), books.termsOf(other)];
  if (its.onceOn && others.onceOn && its.onceOn !== others.onceOn) return false;
  if (its.templateId === others.templateId) return true;
  if (its.type !== others.type) return false;
  const day = latest(link.linkedOn, other.linkedOn);
  const [prices, otherPrices] = [books.pricesOf(link, day), books.pricesOf(other, day)];
  const isLike = (a: Price) => (b: Price) => isSimilar(a, b, limitBetween(a, b));
  return !prices.length || !otherPrices.length || prices.some((price) => otherPrices.some(isLike(price)));
}

/** Finds the links and the charges by hand that are for the same thing as this link. */
export const findAlike = <T extends Scheduled>(books: Books<T>, link: T) => ({
  replaces: [books.removed, books.links]
    .flatMap((links) => books.ofRecord(links))
    .filter((other) => other.id !== link.id && areForSameThing(books, other, link))
    .map(({ id }) => id),
  byHand: books.findByHand(link),
});

/** The fields of a new link, until `decided` fills them. */
export const undecided = { leftOut: [], waived: [], replaces: [], byHand: [] };

/** Runs the merge of two stays. Each link that is left also gets what is for the same thing in the other stay. */
export function joinLinks<T extends Scheduled>(merged: Books<T>, target: Books<T>, merge: () => void): void {
  const own = new Map(
    [merged, target].flatMap((books) => books.ofRecord(books.links).map((link) => [link.id, findAlike(books, link)])),
  );
  merge();
  for (const link of target.ofRecord(target.links)) {
    const [before, now] = [own.get(link.id), findAlike(target, link)];
    const joinedIds = (field: 'replaces' | 'byHand') => {
      const ofOther = now[field].filter((id) => !before?.[field].includes(id));
      return [...new Set([...link[field], ...ofOther])];
    };
    const changes: Partial<Scheduled> = { replaces: joinedIds('replaces'), byHand: joinedIds('byHand') };
    target.links.update(link.id, changes as Partial<T>);
  }
}
