import { FinancialListType } from '../../../../src/app/invoices/billing-setup.model.ts';
import type { SearchOption } from '../../../../src/app/invoices/invoice-item.model.ts';
import type { Asker } from '../../../platform/owned.ts';
import type { StoredItem } from '../invoices.service.ts';
import { rateTypes } from '../rate-types.service.ts';
import { ownListItems } from './setup.service.ts';

/** Rate types and products are numbered apart: as service items, the rate types come after all products. */
const rateTypesAfter = 1_000_000_000;

/** What an item can be for: a rate type, which each has, or a product of the books. */
export const serviceItems = (asker: Asker): SearchOption[] => [
  ...rateTypes.map(({ ratetypeId, ratetypename }) => ({ value: rateTypesAfter + ratetypeId, label: ratetypename })),
  ...ownListItems
    .by(asker, 'financiallisttypeId', FinancialListType.productsAndServices)
    .map(({ id, listitemname }) => ({ value: id, label: `${listitemname} (product)` })),
];

export const isForService = ({ ratetypeId, financiallist }: StoredItem, serviceItemId: number): boolean =>
  ratetypeId === serviceItemId - rateTypesAfter || financiallist.includes(serviceItemId);
