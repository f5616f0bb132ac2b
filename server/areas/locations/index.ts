/*
 * Lists a customer's locations and saves new or changed ones. Both endpoints accept an optional
 * locationId, which arrives in the handler as the stored location. Without it, the first returns
 * the whole list and the second inserts. Each reply passes through listed, which renames the id
 * for the console.
 */
import type { LocationRecord } from '../../../src/app/administration/locations/location.model.ts';
import type { Area } from '../../platform/area.ts';
import { field } from '../../platform/fields.ts';
import { addressFields } from '../core/countries.service.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { type Location, locations, ownLocations } from './locations.service.ts';
import { addSampleLocations } from './sample.ts';

const location = field.record(ownLocations).optional().sentAs('locationId');
const savedLocation = {
  location,
  locationName: field.text(200).optional(),
  address: field.group(addressFields).optional(),
};

const listed = ({ id, ...rest }: Location): LocationRecord => ({ locationId: id, ...rest });

export const locationsArea: Area = {
  name: 'locations',
  setUp(server) {
    const { store } = server;
    server.get('/locations/getLocations', 'everyone', { location }, (call) =>
      (call.sent.location ? [call.sent.location] : ownLocations.list(call)).map(listed),
    );
    unlimitedUsers(server).post('/locations/saveLocation', 'admin', savedLocation, ({ sent, customer }) => {
      // The location is taken out so that it isn't stored inside itself. An update leaves
      // customerId alone; only an insert sets it.
      const { location, ...form } = sent;
      return listed(
        location
          ? locations(store).update(location.id, form)
          : locations(store).insert({ ...form, customerId: customer.id }),
      );
    });
  },
  sample: addSampleLocations,
};
