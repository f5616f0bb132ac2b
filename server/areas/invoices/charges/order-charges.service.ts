import { fold } from '../../../../src/app/core/fold.model.ts';
import { PayeeType, PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import { systemCall } from '../../../platform/house.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { rateTypes } from '../../core/rate-types.service.ts';
import { onOrdered } from '../../guest-services/ordering.service.ts';
import type { ServiceItem } from '../../guest-services/services.service.ts';
import { journeyEntries, subjectOf } from '../../journey/journey.service.ts';
import { tellStaff } from '../../journey/open-points.service.ts';
import { invoiceItems } from '../invoices.service.ts';
import { itemTemplates, type StoredTemplate } from '../setup/setup.service.ts';
import { addChargeFromTemplate } from './charge-from-template.ts';

/** Creates a charge for each order of a service that has "Create Invoice Item". The stay's payee pays. */
export function chargeOrders(server: Server): void {
  const { store } = server;
  onOrdered(server, ({ record, item, value, entry }) => {
    if (!item.createinvoiceitem) return;
    const name = item.ServiceName;
    if (item.ServiceValue === null) {
      const text =
        `"${name}" has no fixed price, so the order was not charged. ` +
        'Somebody who may see the charges has to add one under "Payments".';
      tellAboutCharge(server, entry.id, text);
    } else if (value) {
      // The user who orders may not have the right to invoices, so the property itself creates the charge.
      const call = systemCall(store, item.customerId);
      const { invoiceitemId } = addChargeFromTemplate(server, call, templateFor(store, item, value), record);
      journeyEntries(store).update(entry.id, { invoiceitemId });
    }
  });
}

/**
 * The template for the charge of a service. A template with the service's name defines taxes and accounts. Otherwise the charge
 * is a fee without taxes.
 */
function templateFor(store: Store, { customerId, ServiceName: name }: ServiceItem, price: number): StoredTemplate {
  const named = itemTemplates(store)
    .by('customerId', customerId)
    .find((template) => fold(template.invoiceitemtemplatename) === fold(name));
  const { ratetypeId } = rateTypes.find(({ ratetypename }) => ratetypename === 'Fee')!;
  return {
    ...(named ?? { id: 0, customerId, invoiceitemtemplatename: name, ratetypeId }),
    invoiceitemname: name,
    priceFrom: 'fixed',
    price,
    pricetypeId: PriceType.full,
    pricetypelabelId: null,
    payeetypeId: PayeeType.financial,
  };
}

/** Tells staff that a charge stays after the task for its order was cancelled, because the guest may still owe it. */
export function tellStillCharged(server: Server, orderId: number): void {
  const { store } = server;
  const item = invoiceItems(store).get(journeyEntries(store).get(orderId)?.invoiceitemId ?? 0);
  const text =
    `The task for "${item?.invoiceitemname}" was cancelled, but the order is still charged. ` +
    'If the guest doesn\'t owe it, somebody who may see the charges has to delete it under "Payments".';
  if (item) tellAboutCharge(server, orderId, text);
}

function tellAboutCharge(server: Server, orderId: number, text: string): void {
  const [kind, id] = subjectOf(journeyEntries(server.store).get(orderId)!.subject);
  if (kind !== 'room') tellStaff(server, kind, id, { about: `charge of order ${orderId}`, text });
}
