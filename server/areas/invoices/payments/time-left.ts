import { calculateInvoiceItem, isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { taxedFor } from '../../../../src/app/invoices/pricing/taxes.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { product } from '../../../../src/app/shared/money/money.model.ts';
import type { Store } from '../../../platform/store.ts';
import type { Stay } from '../../records/records.service.ts';
import { itemOf, stayFor, type StoredCharge, type StoredItem } from '../invoices.service.ts';
import { withLastNight } from '../items/tax-rates.ts';
import { openEnd, spanOf, spanOfStay } from '../schedules/periods.service.ts';

/** What a charge comes to for the time that its stay still has, taxed as it was; nothing where none of its time is left. */
export function forTimeLeft(store: Store, charge: StoredCharge): Pick<StoredCharge, 'price' | 'taxrates'> | undefined {
  const item = itemOf(store, charge);
  const stay = stayFor(store, item);
  const left = stay ? itemWithin(item, stay) : item;
  if (!left || left === item) return left && charge;
  const price = product([charge.price, left.price], { per: item.price });
  return taxedFor({ price, locationrates: charge.taxrates }, withLastNight(left, stay!));
}

/**
 * The part of an item that lies in its stay, of which a cancelled one has nothing left. A fee is owed whole, but for one of a
 * period that the stay has lost.
 */
function itemWithin(item: StoredItem, stay: Stay): StoredItem | undefined {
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
