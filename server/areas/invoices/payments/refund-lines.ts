import { PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import type { TaxRate } from '../../../../src/app/invoices/invoice-item.model.ts';
import { withTaxes } from '../../../../src/app/invoices/pricing/taxes.model.ts';
import { share, sum } from '../../../../src/app/shared/money/money.model.ts';
import { todayOf } from '../../../platform/days.ts';
import type { Store } from '../../../platform/store.ts';
import { charges, invoiceItems, itemOf, type StoredCharge, type StoredInvoice } from '../invoices.service.ts';

/** Money that is given back for good isn't owed any more: it leaves the invoice's price and each of its taxes alike. */
export function takeOff(store: Store, invoice: StoredInvoice, amount: number): void {
  const taxes = Map.groupBy(
    charges(store)
      .by('invoiceId', invoice.id)
      .flatMap(({ taxrates }) => taxrates),
    ({ taxrateId }) => taxrateId,
  );
  const [price, ...parts] = share(-amount, [
    invoice.price,
    ...[...taxes.values()].map((rates) => sum(rates.map(({ tax }) => tax))),
  ]);
  const taxrates = [...taxes.values()].map(([rate], index) => ({ ...rate!, tax: parts[index]! }));
  addCharge(store, invoice, 'Refunded', { price: price!, taxrates, invoiceId: invoice.id });
}

/** An item for the record of the invoice's first charge, with one charge: unbilled, unless it goes on an invoice. */
export function addCharge(
  store: Store,
  from: StoredInvoice,
  invoiceitemname: string,
  charge: { price: number; taxrates?: TaxRate[]; invoiceId?: number },
): void {
  const { customerId, payeeId } = from;
  const { price, taxrates = [], invoiceId = null } = charge;
  const [first] = charges(store).by('invoiceId', from.id);
  const model = first && itemOf(store, first);
  const day = todayOf(store, customerId);
  const item = invoiceItems(store).insert({
    ...{ customerId, payeeId, stayId: model?.stayId ?? null, contactId: model ? model.contactId : payeeId },
    ...{ assignedguestinstanceId: model?.assignedguestinstanceId ?? null, ratetypeId: model?.ratetypeId ?? 1 },
    ...{ invoiceitemname, pricetypeId: PriceType.full, baseprice: price, quantity: 1, price },
    ...{ startdate: day, enddate: day, invoicestartdate: null, invoiceenddate: null },
    ...{ taxable: taxrates.length > 0, taxratetypeIds: taxrates.map(({ taxratetypeId }) => taxratetypeId) },
    ...{ taxableThreshold: null, financiallist: [], comment: null },
    ...{ invoiceitemtemplateId: null, invoiceitemscheduleId: null, createdDate: new Date().toISOString() },
  });
  const entry: Omit<StoredCharge, 'id' | 'tax'> = {
    ...{ customerId, payeeId, invoiceitemId: item.id, invoiceId },
    ...{ chargename: 'Refund', comment: null, price, taxrates },
  };
  charges(store).insert(withTaxes(entry, taxrates));
}
