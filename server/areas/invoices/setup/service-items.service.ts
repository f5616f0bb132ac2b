import { FinancialListType } from '../../../../src/app/invoices/billing-setup.model.ts';
import type { SearchOption } from '../../../../src/app/invoices/invoice-item.model.ts';
import type { Asker } from '../../../platform/owned.ts';
import { rateTypes } from '../../core/rate-types.service.ts';
import type { StoredItem } from '../invoices.service.ts';
import { ownListItems } from './setup.service.ts';

/** Rate types and products have separate ids. In the common list, the ids of rate types begin after this number. */
const rateTypesAfter = 1_000_000_000;

/** The services by which items can be searched: all rate types, and the products of the accounting system. */
export const serviceItems = (asker: Asker): SearchOption[] => [
  ...rateTypes.map(({ ratetypeId, ratetypename }) => ({ value: rateTypesAfter + ratetypeId, label: ratetypename })),
  ...ownListItems
    .by(asker, 'financiallisttypeId', FinancialListType.productsAndServices)
    .map(({ id, listitemname }) => ({ value: id, label: `${listitemname} (product)` })),
];

export const isForService = ({ ratetypeId, financiallist }: StoredItem, serviceItemId: number): boolean =>
  ratetypeId === serviceItemId - rateTypesAfter || financiallist.includes(serviceItemId);
