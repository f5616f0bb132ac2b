/*
 * Joins the endpoints for rooms, room types, upgrades and rate code exclusions into one area,
 * together with the sample rooms. The second area has no endpoints and exists only for its sample
 * data, so that it can be filled separately from the first.
 */
import type { Area } from '../../platform/area.ts';
import { addExclusions } from './exclusions.ts';
import { addRoomEndpoints } from './room-endpoints.ts';
import { addRoomTypes } from './room-types.ts';
import { addSampleDetails } from './sample-details.ts';
import { addSampleRooms } from './sample.ts';
import { addUpgradeOffers } from './upgrade-offers.ts';
import { addUpgradePrices } from './upgrade-prices.ts';

export const roomsArea: Area = {
  name: 'rooms',
  setUp(server) {
    addRoomEndpoints(server);
    addRoomTypes(server);
    addUpgradeOffers(server);
    addUpgradePrices(server);
    addExclusions(server);
  },
  sample: addSampleRooms,
};

/** Sample data of rooms that needs the sample data of other areas. */
export const roomDetailsArea: Area = { name: 'room details', setUp: () => undefined, sample: addSampleDetails };
