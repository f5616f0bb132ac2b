/*
 * Serves the menu of a customer's guest app to administrators and saves changes to its groups and
 * order. Groups are records of their own in the store, while the pages form one ordered array in
 * the guest app, each pointing to a group by id. A page's place in that array is its order, so
 * sorting means rewriting the array through changeGuestApp.
 */
import type { NavMenuItem } from '../../../src/app/administration/configuration/configuration.model.ts';
import { field } from '../../platform/fields.ts';
import type { Server } from '../../platform/server.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { changeGuestApp, guestAppOf, navGroups, navPages, ownNavGroups } from './guest-app.ts';

const navGroupTitle = field.text(60).titled('Title');
const group = field.record(ownNavGroups).sentAs('navGroupId');
const sortData = field.list({
  key: field.oneOf(navPages.map(({ key }) => key)),
  groupd: field.idOf(ownNavGroups).optional(),
});

export function addNavigation(server: Server): void {
  const { store } = server;
  const unlimited = unlimitedUsers(server);
  server.get('/concierge/getCustomerNav', 'admin', (call): NavMenuItem[] =>
    guestAppOf(call).nav.map(({ key, navGroupId, iconLabel }, order) => ({ key, navGroupId, iconLabel, order })),
  );
  server.get('/navGroups/get', 'admin', (call) => ({
    result: ownNavGroups.list(call).map(({ id, navGroupTitle }) => ({ navGroupId: id, navGroupTitle })),
  }));
  unlimited.post('/navGroups/add', 'admin', { navGroupTitle }, ({ sent, customer }) => ({
    insertId: navGroups(store).insert({ ...sent, customerId: customer.id }).id,
  }));
  unlimited.post('/navGroups/update', 'admin', { group, navGroupTitle }, ({ sent: { group, ...title } }) => ({
    navGroupId: navGroups(store).update(group.id, title).id,
  }));

  // Sorts only the sent entries, within the places that they had. All other entries keep their places.
  unlimited.post('/configuration/saveSortedNav', 'admin', { sortData }, (call) => {
    const { nav } = guestAppOf(call);
    // A Map keeps a repeated key at its first place but with its last group.
    const groupOf = new Map(call.sent.sortData.map(({ key, groupd }) => [key, groupd]));
    const sorted = [...groupOf].map(([key, navGroupId]) => ({
      ...nav.find((entry) => entry.key === key)!,
      navGroupId,
    }));
    // Each place whose page was sent takes the next sorted entry. With pages a, b, c, d and c, a
    // sent, places 0 and 2 are refilled and the result is c, b, a, d.
    return changeGuestApp(call, { nav: nav.map((entry) => (groupOf.has(entry.key) ? sorted.shift()! : entry)) });
  });
}
