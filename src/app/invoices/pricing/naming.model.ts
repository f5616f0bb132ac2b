import { shownDate, shownPeriod } from '../../shared/dates/shown-date.model.ts';
import { PriceType } from '../billing-setup.model.ts';
import type { InvoiceItem, Priced } from '../invoice-item.model';
import { dayNumber, hasBorderNight, noonOf } from './pricing.model.ts';

// How people read the dates of an item: in its name, in lists and messages, and on invoices.

type Dated = Omit<Priced, 'price'>;

/**
 * The end date that people read ("YYYY-MM-DD"). Nights end on the morning after the last one. If the item continues in another
 * one, its `enddate` is the last night, so the next day is shown.
 */
export function shownEnd(item: Dated): string {
  if (!item.enddate) return '';
  const isLastNight = item.pricetypeId === PriceType.nightly && hasBorderNight(item);
  return (isLastNight ? noonOf(dayNumber(item.enddate) + 1) : item.enddate).slice(0, 10);
}

/** "Mar 3 – Mar 7, 2026" */
export const itemPeriod = (item: Dated): string => shownPeriod(item.startdate, shownEnd(item));

/** Fills an item's dates into the name or the comment of its template. */
export const filledFor = (text: string, item: Dated): string =>
  text
    .replaceAll('[invoiceitem.startdate]', shownDate(item.startdate))
    .replaceAll('[invoiceitem.enddate]', shownDate(shownEnd(item)));

/** The reverse of `filledFor`: replaces the item's dates in a text by placeholders. The last night counts as its end, too. */
export function unfilled(text: string, item: Dated): string {
  const start = shownDate(item.startdate);
  const ends = [item.enddate, shownEnd(item)].map((day) => shownDate(day));
  return text.replace(/\d\d\/\d\d\/\d{4}/g, (day, place: number) => {
    // If the item ends on the day on which it starts, the first date in the text is the start.
    if (day === start && (!ends.includes(day) || place === text.indexOf(day))) return '[invoiceitem.startdate]';
    return ends.includes(day) ? '[invoiceitem.enddate]' : day;
  });
}

type Named = Priced & Pick<InvoiceItem, 'invoiceitemname' | 'comment'> & { charges: { chargename: string }[] };

/** After an item's dates have changed, replaces the dates of the `former` period in its name and comments. */
export function namedAnew<T extends Named>(item: T, former: Priced): T {
  const anew = (text: string) => filledFor(unfilled(text, former), item);
  return {
    ...item,
    invoiceitemname: anew(item.invoiceitemname),
    comment: item.comment && anew(item.comment),
    charges: item.charges.map((charge) => ({ ...charge, chargename: anew(charge.chargename) })),
  };
}
