import { may } from '../../../../src/app/core/session/rights.model.ts';
import type { BuildingTreeNode } from '../../../../src/app/records/filters/filter-meta.model.ts';
import { recordAddresses } from '../../../../src/app/records/record-addresses.model.ts';
import { foreignKey } from '../../../platform/dependents.ts';
import { demand } from '../../../platform/endpoint.ts';
import { field, read } from '../../../platform/fields.ts';
import { compareNames } from '../../../platform/lists.ts';
import { Owned } from '../../../platform/owned.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store, Stored } from '../../../platform/store.ts';
import { buildings } from '../../labels/labels.service.ts';
import { ownLoyaltyStatuses } from '../../loyalty/loyalty.service.ts';
import { companyLimit } from '../../record-views/record-view.service.ts';
import { instanceTypes } from '../../records/choices.service.ts';
import { stayRights } from '../../records/records.service.ts';

interface SavedFilter extends Stored {
  customerId: number;
  userId: number;
  /** The kind of list. Stay filters are shared with colleagues; all others belong to their user. */
  type: number;
  name: string;
  filter: Record<string, unknown>;
}

const stayFilter = 1;
const savedFilters = (store: Store) => store.collection<SavedFilter>('savedFilters');

// A filter by a deleted label is removed too. Without the label it would find everybody.
foreignKey(
  'label value',
  savedFilters,
  {
    holders: (filters, id) =>
      filters.filter(({ filter }) => labelRows(filter).some(({ tagId }) => Number(tagId) === id)),
    repoint: () => ({}),
  },
  { refuse: ({ name }) => `The saved filter "${name}" uses this label. Change it first, or make the label inactive` },
);

/** The label rows of a filter. Some lists store them in `labels`, others one level deeper. */
function labelRows({ labels }: SavedFilter['filter']): { tagId?: number }[] {
  const rows = Array.isArray(labels) ? labels : (Object(labels) as { labels?: unknown }).labels;
  return Array.isArray(rows) ? rows.map((row) => Object(row) as object) : [];
}

/** Users who are limited to a company see only their own stay filters, because others may name foreign guests and companies. */
const ownFilters = new Owned('filter', savedFilters, {
  reach: (asker) => {
    const { user } = asker;
    const [seesStays, shares] = [may(user, stayRights), !companyLimit(asker)];
    return ({ type, userId }) =>
      type === stayFilter ? seesStays && (shares || userId === user.id) : userId === user.id;
  },
});

const head = {
  id: field.id().optional().sentAs('lnksavedguestfilterId'),
  type: field.id().or(stayFilter).sentAs('savedfiltertypeId'),
};

const withoutSender = ({
  userId: _user,
  customerId: _customer,
  savedfiltertypeId: _type,
  asOf: _count,
  ...filter
}: SavedFilter['filter']) => filter;

/** The filter is stored exactly as sent, because only its list knows the fields. */
const sentFilter = field
  .keptAsSent()
  .map((sent, asker) => ({
    ...read(asker, { ...head, name: field.text(100).sentAs('FilterName') }, sent),
    filter: withoutSender(sent),
  }))
  .like({ FilterName: 'a', lnksavedguestfilterId: 1, savedfiltertypeId: 1 });

export function addSavedFilters(server: Server): void {
  const { store } = server;

  server.get('/guestFilter/getGMFilterMetaData', 'everyone', (call) => ({
    buildingTags: buildingTree(store, call.customer.id),
    loyalty: ownLoyaltyStatuses
      .list(call)
      .map(({ id, description }) => ({ loyaltyStatusId: id, loyaltyStatusDescription: description })),
    instanceTypes,
    customers: [],
  }));

  server.post(recordAddresses.savedFilters, 'everyone', head, (call) =>
    ownFilters
      .by(call, 'type', call.sent.type)
      .filter(({ id }) => !call.sent.id || id === call.sent.id)
      .sort((a, b) => compareNames(a.name, b.name))
      .map((saved) => ({
        lnksavedguestfilterId: saved.id,
        savedguestfiltername: saved.name,
        savedguestfilterobject: JSON.stringify(saved.filter),
      })),
  );

  server.post('/guestFilter/saveGuestFilter', 'everyone', sentFilter, (call) => {
    const { name, type, filter } = call.sent;
    if (type === stayFilter) demand(call.user, stayRights);
    if (ownFilters.by(call, 'type', type).some((saved) => saved.name === name))
      throw new Refusal(400, 'Filter Name already exists');
    const saved = savedFilters(store).insert({
      customerId: call.customer.id,
      userId: call.user.id,
      type,
      name,
      filter,
    });
    return { lnksavedguestfilterId: saved.id };
  });

  server.post('/guestFilter/updateGuestFilter', 'everyone', sentFilter, (call) => {
    const { id, name, filter } = call.sent;
    // Filters of other lists are updated by name, without an id. So a name never finds a stay filter.
    const saved = id
      ? ownFilters.find(call, id)
      : ownFilters.by(call, 'name', name).find(({ type }) => type !== stayFilter);
    if (!saved) throw new Refusal(404, 'There is no such filter');
    savedFilters(store).update(saved.id, { name, filter });
    return { lnksavedguestfilterId: saved.id };
  });
}

/** The active buildings as a tree. A building with an inactive parent is at the top level. */
function buildingTree(store: Store, customerId: number): BuildingTreeNode[] {
  const active = buildings(store, customerId).filter((building) => building.active);
  const ids = new Set(active.map(({ id }) => id));
  const below = (parent: number | null): BuildingTreeNode[] =>
    active
      .filter(
        ({ parenttagvalueId }) => (parenttagvalueId && ids.has(parenttagvalueId) ? parenttagvalueId : null) === parent,
      )
      .map(({ id, valuename }) => ({ label: valuename, data: id, children: below(id) }));
  return below(null);
}
