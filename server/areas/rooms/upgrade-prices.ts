/*
 * Lets staff see and price the customer's own room upgrades over three routes. The list route
 * narrows the upgrades by loyalty status and by the room type they start from; one post sets the
 * price of a single upgrade, the other puts the same price on a whole list. All three answer with
 * what sentUpgrade makes of the stored record, so the caller gets names as well as ids.
 */
import { field, read } from '../../platform/fields.ts';
import type { Server } from '../../platform/server.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { ownUpgrades, sentUpgrade, upgrades } from './upgrades.service.ts';

/** The field for an id or one of these words. */
const idOr = <const Word extends string>(...words: Word[]) =>
  field
    .text(20)
    .map((text, asker) => words.find((word) => word === text) ?? read(asker, field.id(), text, 'filter'))
    .like('ALL')
    .or('ALL');

const price = field.number(0, 1e9).titled('Price');

/** The front desk can change the prices each day, but only administrators can change the upgrades themselves. */
const priceRights = ['recordManager', 'manage', 'admin'] as const;

const upgrade = field.record(ownUpgrades);

export function addUpgradePrices(server: Server): void {
  const { store } = server;
  const unlimited = unlimitedUsers(server);

  const filters = { loyaltyFilter: idOr('ALL', 'NONE'), roomTypeFilter: idOr('ALL') };
  server.get('/roomType/getRoomUpgradesByCustomer', priceRights, filters, (call) => {
    const { loyaltyFilter, roomTypeFilter } = call.sent;
    // An upgrade without a loyalty status counts as 'NONE': with loyaltyFilter 'NONE', one with
    // loyaltyId null stays and one with loyaltyId 3 goes.
    return ownUpgrades
      .list(call)
      .filter(({ fromId }) => roomTypeFilter === 'ALL' || roomTypeFilter === fromId)
      .filter(({ loyaltyId }) => loyaltyFilter === 'ALL' || loyaltyFilter === (loyaltyId ?? 'NONE'))
      .map((offer) => sentUpgrade(store, offer));
  });

  unlimited.post('/roomType/updateRoomUpgrade', priceRights, { linkId: upgrade, rate: price.optional() }, ({ sent }) =>
    sentUpgrade(store, upgrades(store).update(sent.linkId.id, { rate: sent.rate })),
  );

  const many = { upgrades: field.list(upgrade), rate: price };
  unlimited.post('/roomType/updateRoomUpgradesAll', priceRights, many, ({ sent }) =>
    sent.upgrades.map(({ id }) => sentUpgrade(store, upgrades(store).update(id, { rate: sent.rate }))),
  );
}
