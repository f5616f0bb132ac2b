import type {
  FinancialList,
  FinancialListItem,
  InvoiceItemTemplate,
} from '../../../../src/app/invoices/billing-setup.model.ts';
import type { TaxPlace, TaxRate } from '../../../../src/app/invoices/invoice-item.model.ts';
import { hangsOn, inField } from '../../../platform/dependents.ts';
import { Owned, type OwnedRecord } from '../../../platform/owned.ts';
import type { Store } from '../../../platform/store.ts';

export interface StoredTaxRate
  extends
    OwnedRecord,
    Pick<TaxRate, 'taxratetypeId' | 'taxratepercentage' | 'taxratenightly' | 'taxratedaily' | 'taxableThreshold'> {
  /** None is everywhere; so with the room types. */
  locations: TaxPlace[];
  roomTypes: number[];
  expired: boolean;
}

export const taxRates = (store: Store) => store.collection<StoredTaxRate>('taxRates');

export type StoredTemplate = OwnedRecord & Omit<InvoiceItemTemplate, 'invoiceitemtemplateId'>;

export const itemTemplates = (store: Store) => store.collection<StoredTemplate>('invoiceItemTemplates');
export const ownItemTemplates = new Owned('invoice item template', itemTemplates);
hangsOn('contact', itemTemplates, inField('fixedpayeeId'), { refuse: 'This contact is the payee of a template' });
for (const label of ['pricelabelId', 'pricetypelabelId', 'payeelabelId', 'taxablelabelId'] as const)
  hangsOn('label value', itemTemplates, inField(label), { refuse: 'An invoice item template uses this label' });

/** Known by `financiallisttypeId`, which is the same for the system lists of all customers. */
export type StoredFinancialList = OwnedRecord & Omit<FinancialList, 'data'>;
export const financialLists = (store: Store) => store.collection<StoredFinancialList>('financialLists');

export type StoredListItem = OwnedRecord & Omit<FinancialListItem, 'financiallistId'> & { financiallisttypeId: number };
export const financialListItems = (store: Store) => store.collection<StoredListItem>('financialListItems');
export const ownListItems = new Owned('financial list item', financialListItems);
