import type {
  FinancialList,
  FinancialListItem,
  InvoiceItemTemplate,
} from '../../../../src/app/invoices/billing-setup.model.ts';
import type { TaxPlace, TaxRate } from '../../../../src/app/invoices/invoice-item.model.ts';
import { foreignKey, inField, inList } from '../../../platform/dependents.ts';
import { field } from '../../../platform/fields.ts';
import { Owned, type OwnedRecord } from '../../../platform/owned.ts';
import type { Collection, Store, Stored } from '../../../platform/store.ts';
import { holdsPlaceholders } from '../../labels/texts.service.ts';
import { invoiceItems } from '../invoices.service.ts';

export interface StoredTaxRate
  extends
    OwnedRecord,
    Pick<TaxRate, 'taxratetypeId' | 'taxratepercentage' | 'taxratenightly' | 'taxratedaily' | 'taxableThreshold'> {
  /** An empty list means everywhere. In the same way, empty `roomTypes` means all room types. */
  locations: TaxPlace[];
  roomTypes: number[];
  expired: boolean;
  /** True if the system's operators maintain this rate. A customer's change is sent to them for review. */
  keptByOperators?: boolean;
}

/** A request field for a tax rate's percentage, amount or limit. 0 counts as empty. */
export const taxFigure = (most: number, title: string) =>
  field
    .number(0, most)
    .optional()
    .map((value) => value || null)
    .titled(title);

export const taxRates = (store: Store) => store.collection<StoredTaxRate>('taxRates');
export const ownTaxRates = new Owned('tax rate', taxRates);

/** Registers a collection whose records refer to items of financial lists. Such items can't be deleted. */
export function bookedIn<T extends Stored & { financiallist?: number[] }>(
  collection: (store: Store) => Collection<T>,
): void {
  foreignKey('financial list item', collection, inList<T>('financiallist'), {
    refuse: 'This item is in use, so it can\'t be deleted. Set its status to "No" instead.',
  });
}

bookedIn(invoiceItems);

export type StoredTemplate = OwnedRecord & Omit<InvoiceItemTemplate, 'invoiceitemtemplateId'>;

export const itemTemplates = (store: Store) => store.collection<StoredTemplate>('invoiceItemTemplates');
export const ownItemTemplates = new Owned('invoice item template', itemTemplates);
holdsPlaceholders(itemTemplates, (template) => `the invoice item template "${template.invoiceitemtemplatename}"`);
foreignKey('contact', itemTemplates, inField('fixedpayeeId'), { refuse: 'This contact is the payee of a template' });
bookedIn(itemTemplates);
for (const label of ['pricelabelId', 'pricetypelabelId', 'payeelabelId', 'taxablelabelId'] as const)
  foreignKey('label value', itemTemplates, inField(label), { refuse: 'An invoice item template uses this label' });

/** Identified by `financiallisttypeId`. System lists have the same id for all customers. */
export type StoredFinancialList = OwnedRecord & Omit<FinancialList, 'data'>;
export const financialLists = (store: Store) => store.collection<StoredFinancialList>('financialLists');

export type StoredListItem = OwnedRecord & Omit<FinancialListItem, 'financiallistId'> & { financiallisttypeId: number };
export const financialListItems = (store: Store) => store.collection<StoredListItem>('financialListItems');
export const ownListItems = new Owned('financial list item', financialListItems);
