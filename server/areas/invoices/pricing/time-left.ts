import { calculateInvoiceItem, isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { taxedFor } from '../../../../src/app/invoices/pricing/taxes.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { product } from '../../../../src/app/shared/money/money.model.ts';
import type { Store } from '../../../platform/store.ts';
import type { Stay } from '../../records/records.service.ts';
import { itemOf, stayFor, type StoredItem, type StoredShare } from '../invoices.service.ts';
import { openEnd, spanOf, spanOfStay } from '../schedules/periods.service.ts';
import { withLastNight } from './tax-rates.ts';

/** The price and taxes of a share for the days that its stay still has. Undefined if it has lost all of them. */
export function forTimeLeft(store: Store, share: StoredShare): Pick<StoredShare, 'price' | 'taxrates'> | undefined {
  const item = itemOf(store, share);
  const stay = stayFor(store, item);
  const left = stay ? itemWithin(item, stay) : item;
  if (!left || left === item) return left && share;
  const price = product([share.price, left.price], { per: item.price });
  return taxedFor({ price, locationrates: share.taxrates }, withLastNight(left, stay!));
}

/**
 * The part of an item within its stay. Nothing is left for a cancelled stay. Fees are owed completely, except for fees of a
 * period that the stay has lost.
 */
export function itemWithin(item: StoredItem, stay: Stay): StoredItem | undefined {
  if (!isByTime(item) && (!item.period || item.period.enddate === openEnd)) return item;
  if (stay.statusFlag === StayStatus.cancelled) return undefined;
  const [own, has] = [spanOf(item, item.period), spanOfStay(stay, item)];
  const firstDay = own.firstDay > has.firstDay ? own.firstDay : has.firstDay;
  if (firstDay >= own.nextStart || firstDay >= has.nextStart) return undefined;
  const isCut = has.nextStart < own.nextStart;
  if (!isByTime(item) || (firstDay === own.firstDay && !isCut)) return item;
  const end = isCut && { enddate: stay.departure, invoiceenddate: stay.departure };
  return calculateInvoiceItem({ ...item, startdate: firstDay, ...end });
}
