/*
 * Serves the financial lists of a customer: reading them, editing the customer's own, and adding
 * or refreshing those of the accounting system. The type id decides which kind a list is, and with
 * it whether it can be edited here. Items are stored flat with the id of their parent; `saveList`
 * receives them nested, and `itemsOf` returns them flat again, in tree order with a level. Reading
 * takes the right for invoices, while changes are registered through `unlimitedUsers`.
 */
import { isOn } from '../../../../src/app/core/stored-values.model.ts';
import { FinancialListType, type FinancialListItem } from '../../../../src/app/invoices/billing-setup.model.ts';
import { releaseDependents } from '../../../platform/dependents.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field, type Field } from '../../../platform/fields.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import { unlimitedUsers } from '../../record-views/record-view.service.ts';
import { financialListItems, financialLists, ownListItems, type StoredFinancialList } from './setup.service.ts';
import { addSystemList, syncList } from './system-lists.ts';

const systemIds = Object.values(FinancialListType);
/**
 * Ids from here on belong to custom lists. If the largest system id were 3, the first custom list
 * would get 4.
 */
const firstOwnId = Math.max(...systemIds) + 1;
const deepest = 50;

/**
 * An item as the form sends it, with its sub-items inside. Without an id it is a new one.
 */
interface SentItem {
  financiallistId: number | null;
  parent: number | null;
  name: string;
  fullName: string;
  active: number;
  listItems: SentItem[];
}

/**
 * Builds the fields for all levels in advance, so it needs a limit to come to an end.
 * `itemsField(50)` contains `itemsField(49)` and so on down to `itemsField(1)`, which accepts no
 * sub-items. The first call has to come after `noItems` is defined.
 */
const itemsField = (levelsLeft: number): Field<SentItem[]> =>
  field.list({
    financiallistId: field.id().optional().like(0),
    parent: field.id().optional(),
    name: field.text(200).titled('Name'),
    fullName: field.text(500).titled('Full Name'),
    active: field.flag(),
    listItems: (levelsLeft > 1 ? itemsField(levelsLeft - 1) : noItems).like([]),
  });
const noItems = field
  .list(field.unread())
  .must(`at most ${deepest} levels deep`, (items) => !items.length)
  .map((): SentItem[] => []);

const typeId = field.id().like(firstOwnId).sentAs('financiallisttypeId');
const saving = {
  typeId: typeId.optional(),
  listName: field.text(200).titled('List Name'),
  listItems: itemsField(deepest),
};
const deleting = { typeId, item: field.record(ownListItems).sentAs('financiallistId') };

export function addFinancialLists(server: Server): void {
  const unlimited = unlimitedUsers(server);
  server.post('/financial/getfinanciallist', 'invoices', listsOf);
  // Filters after the tree is flattened, so an active sub-item stays in the data even if its
  // parent is inactive.
  server.post('/financial/getFinancialListWithData', 'invoices', (call) =>
    listsOf(call).map((list) => ({ ...list, data: itemsOf(call, list).filter(({ active }) => active) })),
  );
  server.post('/financial/getFinancialListDetails', 'invoices', { typeId }, (call) =>
    itemsOf(call, getList(call, call.sent.typeId)),
  );
  server.post('/financial/getListFormData', 'invoices', { typeId }, (call) => {
    const listDetails = getCustomList(call, call.sent.typeId);
    return { listDetails, listItems: itemsOf(call, listDetails) };
  });

  unlimited.post('/financial/saveCustomFinancialList', 'invoices', saving, saveList);
  unlimited.post('/financial/deleteFinancialListItem', 'invoices', deleting, deleteItem);

  const typeIds = field.list(field.oneOf(systemIds), 3);
  unlimited.post('/financial/addSystemLists', 'invoices', { typeIds }, (call) => {
    demandBooks(call);
    // Lists that the customer already has are passed over.
    for (const id of call.sent.typeIds) if (!findList(call, id)) addSystemList(call.store, call.customer.id, id);
    return listsOf(call);
  });

  // Refreshing doesn't create a list: `getList` refuses with 404 if it hasn't been added before.
  const sync = (call: Call, ids: number[]) => {
    demandBooks(call);
    for (const id of ids) syncList(call.store, getList(call, id));
    return listsOf(call);
  };
  const lists = field.list({ financiallisttypeId: field.oneOf(systemIds) }, 3);
  unlimited.post('/financial/refreshAllLists', 'invoices', { lists }, (call) =>
    sync(
      call,
      call.sent.lists.map((list) => list.financiallisttypeId),
    ),
  );
  unlimited.post('/financial/refreshCOAList', 'invoices', (call) => sync(call, [FinancialListType.accounts]));
  unlimited.post('/financial/refreshProductAndServicesList', 'invoices', (call) =>
    sync(call, [FinancialListType.productsAndServices]),
  );
  unlimited.post('/financial/refreshClassesList', 'invoices', (call) => sync(call, [FinancialListType.classes]));
}

const listsOf = ({ store, customer }: Call) => [...financialLists(store).by('customerId', customer.id)];
/**
 * Type ids are unique only within a customer, so the search has to start from the customer's
 * lists.
 */
const findList = (call: Call, id: number) => listsOf(call).find((list) => list.financiallisttypeId === id);

function getList(call: Call, id: number): StoredFinancialList {
  const list = findList(call, id);
  if (!list) throw new Refusal(404, "This financial list doesn't exist");
  return list;
}

/**
 * Checks the id first, so a system list is refused with 400 even if the customer doesn't have it.
 */
function getCustomList(call: Call, id: number): StoredFinancialList {
  if (id < firstOwnId) throw new Refusal(400, 'This list comes from the accounting system. Change it there.');
  return getList(call, id);
}

function demandBooks(call: Call): void {
  if (!isOn(call.customer.config['QB_ACCESS'])) throw new Refusal(409, 'QuickBooks is not connected');
}

/** The items of a list. Each is followed by its sub-items. */
function itemsOf(call: Call, { financiallisttypeId }: StoredFinancialList): FinancialListItem[] {
  // Items without a parent are grouped under 0, where `below` starts. For A, B under A, and C, the
  // result is A at level 0, B at level 1, C at level 0. An item whose parent isn't in the list is
  // never reached and is left out.
  const byParent = Map.groupBy(
    ownListItems.by(call, 'financiallisttypeId', financiallisttypeId),
    (item) => item.parentfinanciallistId ?? 0,
  );
  const below = (parent: number, level: number): FinancialListItem[] =>
    (byParent.get(parent) ?? []).flatMap(({ id, ...item }) => [
      { ...item, level, financiallistId: id },
      ...below(id, level + 1),
    ]);
  return below(0, 0);
}

/** Adds and changes items. Items that are missing in the request stay, because a colleague may just have added them. */
function saveList(call: Call<typeof saving>) {
  const { store, sent, customer } = call;
  const named = { customerId: customer.id, financiallisttypename: sent.listName };
  // One more than the highest id in use, but at least `firstOwnId`. With a first own id of 4,
  // lists 1, 2 and 6 give 7, and lists 1 and 2 give 4.
  const nextId = Math.max(firstOwnId, ...listsOf(call).map((list) => list.financiallisttypeId + 1));
  const { financiallisttypeId } = sent.typeId
    ? financialLists(store).update(getCustomList(call, sent.typeId).id, named)
    : financialLists(store).insert({ ...named, financiallisttypeId: nextId, readonly: 0, qbsync: 0 });

  const saved = new Set<number>();
  // Stores an item before its sub-items, because they need its id, and a new item has none until
  // it is inserted. `above` holds the ids from the top item down to the direct parent.
  const save = (items: SentItem[], above: number[]): void => {
    for (const { financiallistId: id, parent, name, fullName, active, listItems } of items) {
      // Items in a circle would hang below no top item and disappear from `itemsOf`. The ids in
      // `above` are in `saved` too, so this check has to precede the next one for its message to
      // appear.
      if (id && (id === parent || above.includes(id))) throw new Refusal(400, `"${name}" can't stand below itself`);
      if (id && saved.has(id)) throw new Refusal(400, `"${name}" is in the list twice`);
      // An id that isn't found gives undefined here and is refused as well.
      if (id && ownListItems.find(call, id)?.financiallisttypeId !== financiallisttypeId)
        throw new Refusal(400, `"${name}" doesn't belong to this list`);
      // The parent comes from the nesting. The `parent` that was sent is only compared with the
      // item's own id.
      const item = {
        listitemname: name,
        listitemfullname: fullName,
        active,
        parentfinanciallistId: above.at(-1) ?? null,
      };
      const stored = id
        ? financialListItems(store).update(id, item)
        : financialListItems(store).insert({ ...item, customerId: customer.id, financiallisttypeId });
      saved.add(stored.id);
      save(listItems, [...above, stored.id]);
    }
  };
  save(sent.listItems, []);
  return { financiallisttypeId };
}

function deleteItem(call: Call<typeof deleting>) {
  const { store, sent } = call;
  const { id, financiallisttypeId } = sent.item;
  // The list and the item are sent separately. As the list must be a custom one and the item must
  // be in it, items of system lists can't be deleted here.
  if (getCustomList(call, sent.typeId).financiallisttypeId !== financiallisttypeId)
    throw new Refusal(400, "This item doesn't belong to this list");
  // Sub-items left behind would point to a missing parent and no longer be listed.
  if (financialListItems(store).by('parentfinanciallistId', id).length)
    throw new Refusal(409, 'Delete the sub-items of this item first');
  releaseDependents(store, 'financial list item', id);
  financialListItems(store).remove(id);
  return { financiallistId: id };
}
