import { PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import type { TaxRate } from '../../../../src/app/invoices/invoice-item.model.ts';
import { withTaxes } from '../../../../src/app/invoices/pricing/taxes.model.ts';
import { minus, share, sum } from '../../../../src/app/shared/money/money.model.ts';
import { dayIn, zoneOf } from '../../../platform/days.ts';
import type { Store } from '../../../platform/store.ts';
import {
  charges,
  invoiceItems,
  itemOf,
  stayIdOf,
  type StoredCharge,
  type StoredInvoice,
  type StoredItem,
} from '../invoices.service.ts';
import { isDeposit } from '../rate-types.service.ts';

/**
 * Money that is given back for good isn't owed any more. It comes out of the deposits; of what is more than those, each
 * record on the invoice gets its part, which leaves the price and the taxes of each rate type alike.
 */
export function takeOff(store: Store, invoice: StoredInvoice, amount: number, at = new Date().toISOString()): void {
  const alike = Map.groupBy(charges(store).by('invoiceId', invoice.id), (charge) => {
    const item = itemOf(store, charge);
    return [recordKey(item), item.ratetypeId].join();
  });
  const lines = [...alike.values()].map((own) => {
    const taxes = Map.groupBy(
      own.flatMap(({ taxrates }) => taxrates),
      ({ taxrateId }) => taxrateId,
    );
    return {
      item: itemOf(store, own[0]!),
      rates: [...taxes.values()].map(([rate]) => rate!),
      amounts: [
        sum(own.map(({ price }) => price)),
        ...[...taxes.values()].map((all) => sum(all.map(({ tax }) => tax))),
      ],
    };
  });
  const totalOf = ({ amounts }: (typeof lines)[number]) => sum(amounts);
  const deposits = lines.filter(({ item }) => isDeposit(item));
  const others = lines.filter(({ item }) => !isDeposit(item));
  const held = Math.min(amount, Math.max(0, sum(deposits.map(totalOf))));
  for (const [part, from] of [[held, deposits] as const, [minus(amount, held), others] as const]) {
    const parts = share(-part, from.map(totalOf));
    for (const [index, { item, rates, amounts }] of from.entries()) {
      if (!parts[index]) continue;
      const [price, ...taxes] = share(parts[index], amounts);
      const taxrates = rates.map((rate, place) => ({ ...rate, tax: taxes[place]! }));
      addCharge(store, invoice, 'Refunded', { price: price!, taxrates, invoiceId: invoice.id, at }, item);
    }
  }
}

const recordKey = (item: StoredItem): string => [stayIdOf(item), item.contactId].join();

/** The first item of an invoice that bills one record; nothing where it bills several. */
function modelOf(store: Store, invoice: StoredInvoice): StoredItem | undefined {
  const items = charges(store)
    .by('invoiceId', invoice.id)
    .map((charge) => itemOf(store, charge));
  return new Set(items.map(recordKey)).size === 1 ? items[0] : undefined;
}

/**
 * An item with one charge: unbilled, unless it goes on an invoice. It is for the record that the invoice bills, or where
 * that bills several, for its payee.
 */
export function addCharge(
  store: Store,
  from: StoredInvoice,
  invoiceitemname: string,
  charge: { price: number; taxrates?: TaxRate[]; invoiceId?: number; at?: string },
  model = modelOf(store, from),
): void {
  const { customerId, payeeId } = from;
  const { price, taxrates = [], invoiceId = null, at = new Date().toISOString() } = charge;
  const day = dayIn(zoneOf(store, customerId), at);
  const item = invoiceItems(store).insert({
    customerId,
    payeeId,
    stayId: model?.stayId ?? null,
    contactId: model ? model.contactId : payeeId,
    assignedguestinstanceId: model?.assignedguestinstanceId ?? null,
    ratetypeId: model?.ratetypeId ?? 1,
    invoiceitemname,
    pricetypeId: PriceType.full,
    baseprice: price,
    quantity: 1,
    price,
    startdate: day,
    enddate: day,
    invoicestartdate: null,
    invoiceenddate: null,
    taxable: taxrates.length > 0,
    taxratetypeIds: taxrates.map(({ taxratetypeId }) => taxratetypeId),
    taxableThreshold: null,
    financiallist: [],
    comment: null,
    invoiceitemtemplateId: null,
    invoiceitemscheduleId: null,
    createdDate: at,
  });
  const entry: Omit<StoredCharge, 'id' | 'tax'> = {
    customerId,
    payeeId,
    invoiceitemId: item.id,
    invoiceId,
    chargename: 'Refund',
    comment: null,
    price,
    taxrates,
    ...(invoiceId && { addedOn: at }),
  };
  charges(store).insert(withTaxes(entry, taxrates));
}
