import { shownDate } from '../../shared/dates/shown-date.model.ts';
import type { InvoiceItem, Priced } from '../invoice-item.model';

type Named = Priced & Pick<InvoiceItem, 'invoiceitemname' | 'comment'> & { charges: { chargename: string }[] };

/** After an item's dates have changed, replaces the first and last day of the `former` period in its name and comments. */
export function namedAnew<T extends Named>(item: T, former: Priced): T {
  const days = new Map(
    (['startdate', 'enddate'] as const).map((end) => [shownDate(former[end]), shownDate(item[end])]),
  );
  const anew = (text: string) => text.replace(/\d\d\/\d\d\/\d{4}/g, (day) => days.get(day) ?? day);
  return {
    ...item,
    invoiceitemname: anew(item.invoiceitemname),
    comment: item.comment && anew(item.comment),
    charges: item.charges.map((charge) => ({ ...charge, chargename: anew(charge.chargename) })),
  };
}
