/*
 * Fills the store with demo data for the dashboard: coordinates of some streets, one configuration
 * for each of two demo users, and a few views. It looks up users and labels but doesn't create
 * them, so both must be in the store before the call. The same choices go into the configurations
 * and the views.
 */
import type { ShowRooms } from '../../../src/app/dashboard/dashboard.model.ts';
import { users } from '../../platform/accounts.ts';
import type { Server } from '../../platform/server.ts';
import { labels } from '../labels/labels.service.ts';
import { configurations } from './configuration.ts';
import { addressKey, places } from './places.ts';
import { views } from './views.ts';

const streets: [street: string, lat: number, long: number][] = [
  ['1 Harbour Walk', 40.7029, -74.0112],
  ['3 Harbour Walk', 40.7034, -74.0098],
  ['5 Harbour Walk', 40.7041, -74.0081],
  ['220 West 31st Street', 40.7495, -73.9935],
  ['222 West 31st Street', 40.7497, -73.9938],
];

const sampleViews: [name: string, showRooms: ShowRooms][] = [
  ['Whole house', 'all'],
  ['Arrivals', 'arrivingWithin'],
  ['Free to sell', 'vacant'],
];

export function addSampleDashboard({ store }: Server): void {
  const customerId = 1;
  for (const [streetAddress1, lat, long] of streets)
    places(store).insert({ address: addressKey({ streetAddress1, city: 'New York' }), lat, long });

  // Turns label names into the ids that choices hold. A name without a label throws here, because
  // the first match is read unchecked.
  const chosen = (...names: string[]) => names.map((name) => ({ listValue: labels(store).by('tagName', name)[0]!.id }));
  const choices = {
    roomLabels: chosen('Building'),
    guestLabels: chosen('Purpose of Stay', 'Booking Source'),
    guestEvents: chosen('Deposit Due'),
  };
  const [admin, manager] = ['admin@demo.test', 'manager@demo.test'].map(
    (name) => users(store).by('username', name)[0]!.id,
  );
  for (const userId of [admin!, manager!]) configurations(store).insert({ customerId, userId, choices });
  for (const [name, showRooms] of sampleViews) {
    // In `findUnits`, status 1 keeps units whose building is active or that somebody is in, and
    // sort 1 orders by building name.
    const filter = { filter: { showRooms, buildingStatus: [1], sort: 1 } };
    views(store).insert({
      customerId,
      userId: showRooms === 'all' ? admin! : manager!,
      name,
      readOnly: 1,
      choices,
      filter,
    });
  }
}
