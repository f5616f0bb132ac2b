/*
 * Keeps a simulated copy of an accounting system's lists in the store. A list starts as a
 * read-only record without items, and `syncList` fills it from the fixed `books`. Each item is
 * found by its full name within one customer and list type, so repeated runs update items instead
 * of adding them again.
 */
import {
  FinancialListType,
  systemListNames,
  type FinancialListItem,
} from '../../../../src/app/invoices/billing-setup.model.ts';
import type { Store } from '../../../platform/store.ts';
import { financialListItems, financialLists, type StoredFinancialList } from './setup.service.ts';

const account = (accounttypename: string, accountsubtypename: string, classificationname: string) => ({
  accounttypename,
  accountsubtypename,
  classificationname,
});
/**
 * Four entries share this object. `syncList` spreads it into a new item for each of them.
 */
const income = account('Income', 'Service Income', 'Revenue');

/** Simulates the lists of the accounting system, by full name. In "parent:child", the colon marks a sub-item. */
const books: Record<number, Record<string, Partial<FinancialListItem>>> = {
  [FinancialListType.accounts]: {
    Income: income,
    'Income:Room Revenue': income,
    'Income:Parking Revenue': income,
    'Income:Service Fees': income,
    'Deposits Held': account('Liability', 'Trust Account', 'Liability'),
    Repairs: account('Expense', 'Maintenance', 'Expense'),
  },
  [FinancialListType.productsAndServices]: {
    Lodging: { refAccounts: ['Room Revenue'] },
    Parking: { refAccounts: ['Parking Revenue'] },
    Cleaning: { refAccounts: ['Service Fees', 'Repairs'] },
    Deposit: { refAccounts: ['Deposits Held'] },
    Utilities: {},
  },
  [FinancialListType.classes]: { 'Harbour Campus': {}, Midtown: {} },
};

/** Adds a list of the accounting system. It is empty until it is synchronised. */
export const addSystemList = (store: Store, customerId: number, financiallisttypeId: number): StoredFinancialList =>
  financialLists(store).insert({
    customerId,
    financiallisttypeId,
    readonly: 1,
    qbsync: 1,
    financiallisttypename: systemListNames[financiallisttypeId]!,
    financiallisttypedesc: 'From the accounting system',
  });

/** Synchronises a list. Items keep their ids, because other records refer to them. */
export function syncList(store: Store, { customerId, financiallisttypeId }: StoredFinancialList): void {
  const items = financialListItems(store);
  const idOf = (fullName: string) =>
    items
      .by('listitemfullname', fullName)
      .find((item) => item.customerId === customerId && item.financiallisttypeId === financiallisttypeId)?.id;
  // A parent has to stand before its sub-items in `books`. On a first run, `idOf` finds only what
  // earlier rounds have inserted.
  for (const [listitemfullname, details] of Object.entries(books[financiallisttypeId]!)) {
    const path = listitemfullname.split(':');
    // "Income:Room Revenue" gets the name "Room Revenue" and the id of "Income" as parent.
    // "Repairs" has no colon, so its parent is null.
    const item = {
      ...details,
      customerId,
      financiallisttypeId,
      listitemfullname,
      active: 1,
      listitemname: path.at(-1)!,
      parentfinanciallistId: idOf(path.slice(0, -1).join(':')) ?? null,
    };
    // Looked up by full name, because two parents may have sub-items with the same last part.
    const id = idOf(listitemfullname);
    if (id) items.update(id, item);
    else items.insert(item);
  }
}
