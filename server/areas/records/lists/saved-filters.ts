/*
 * Stores the named filters of the lists and hands them out again, and supplies the choices from
 * which a stay filter is built. A filter is kept as the request body in which it was sent, less
 * the fields that `withoutSender` drops, and goes back as JSON text. Listing and saving both go
 * through `reachable`, which decides whose filters a user gets to see; updating has its own rule
 * for finding the filter.
 */
import type { BuildingTreeNode } from '../../../../src/app/records/filter-meta.model.ts';
import { recordAddresses } from '../../../../src/app/records/record-addresses.model.ts';
import { optionalNumber, text } from '../../../platform/read.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { RequestCall, Server } from '../../../platform/server.ts';
import type { Store, Stored } from '../../../platform/store.ts';
import { buildings } from '../../labels/labels.service.ts';
import { instanceTypes, loyaltyStatuses } from '../choices.ts';

interface SavedFilter extends Stored {
  customerId: number;
  userId: number;
  /** Stay filters are everybody's; those of other lists are their user's own. */
  type: number;
  name: string;
  filter: Record<string, unknown>;
}

/**
 * The type of stay filters, which is also assumed when a request names no type.
 */
const stayFilter = 1;
const savedFilters = (store: Store) => store.collection<SavedFilter>('savedFilters');

export function addSavedFilters(server: Server): void {
  const { store } = server;

  server.get('/guestFilter/getGMFilterMetaData', 'everyone', ({ customer }) => ({
    buildingTags: buildingTree(store, customer.id),
    loyalty: loyaltyStatuses,
    instanceTypes,
    customers: [],
  }));

  server.post(recordAddresses.savedFilters, 'everyone', (call) => {
    const id = optionalNumber(call.body['lnksavedguestfilterId'], 'lnksavedguestfilterId');
    // Without an id, or with 0, the whole list is returned; with one, at most that filter. An id
    // of another type or another user's own list finds nothing.
    return reachable(store, call, typeOf(call))
      .filter((saved) => !id || saved.id === id)
      .sort((one, other) => one.name.localeCompare(other.name))
      .map((saved) => ({
        lnksavedguestfilterId: saved.id,
        savedguestfiltername: saved.name,
        savedguestfilterobject: JSON.stringify(saved.filter),
      }));
  });

  server.post('/guestFilter/saveGuestFilter', 'everyone', (call) => {
    const { name, filter } = readFilter(call);
    const type = typeOf(call);
    // A name has to be unique among the filters the user can reach: for stay filters across the
    // whole customer, for other lists just among the user's own of that type. Two users may thus
    // each have an "Arrivals" filter for such a list.
    if (reachable(store, call, type).some((saved) => saved.name === name))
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

  server.post('/guestFilter/updateGuestFilter', 'everyone', (call) => {
    const { name, filter } = readFilter(call);
    const id = optionalNumber(call.body['lnksavedguestfilterId'], 'lnksavedguestfilterId');
    // Filters of other lists are named by their name alone: that never means a stay filter.
    const saved = savedFilters(store)
      .by('customerId', call.customer.id)
      .find((one) => {
        // With an id, nothing but a stay filter of this customer can match, whoever saved it. The
        // id of another list's filter ends in the 404 below.
        if (id) return one.id === id && one.type === stayFilter;
        return one.name === name && one.type !== stayFilter && one.userId === call.user.id;
      });
    if (!saved) throw new Refusal(404, 'There is no such filter');
    savedFilters(store).update(saved.id, { name, filter });
    return { lnksavedguestfilterId: saved.id };
  });
}

const typeOf = ({ body }: RequestCall): number =>
  optionalNumber(body['savedfiltertypeId'], 'savedfiltertypeId') ?? stayFilter;

/**
 * The rule for who sees what: stay filters of the customer are shared, and filters of any other
 * type also need the same user.
 */
function reachable(store: Store, { customer, user }: RequestCall, type: number): SavedFilter[] {
  return savedFilters(store)
    .by('customerId', customer.id)
    .filter((saved) => saved.type === type && (type === stayFilter || saved.userId === user.id));
}

/**
 * The name is trimmed so that " VIP " and "VIP" count as the same in the comparisons above.
 */
const readFilter = ({ body }: RequestCall) => ({
  name: text(body['FilterName'], 'FilterName', 100).trim(),
  filter: withoutSender(body),
});

/**
 * Takes three fields out by naming them and returns a copy of the rest, so the body itself is
 * unchanged. `FilterName` isn't among the three and stays in the stored filter.
 */
const withoutSender = ({
  userId: _user,
  customerId: _customer,
  savedfiltertypeId: _type,
  ...filter
}: RequestCall['body']) => filter;

/** The active buildings as a tree. One whose parent is inactive stands at the top. */
function buildingTree(store: Store, customerId: number): BuildingTreeNode[] {
  const active = buildings(store, customerId).filter((building) => building.active);
  const ids = new Set(active.map(({ id }) => id));
  // Collects the buildings directly under `parent` and calls itself for each of them. A parent
  // that isn't in `ids` is treated as null: if building 7 has the inactive parent 3, it is found
  // by `below(null)` and stands at the top.
  const below = (parent: number | null): BuildingTreeNode[] =>
    active
      .filter(
        ({ parenttagvalueId }) => (parenttagvalueId && ids.has(parenttagvalueId) ? parenttagvalueId : null) === parent,
      )
      .map(({ id, valuename }) => ({ label: valuename, data: id, children: below(id) }));
  return below(null);
}
