/*
 * Fills the store with 5,000 rooms in 300 houses below 10 quarters, then measures the filter on
 * the server and the list in the browser. The direct requests to the server borrow the
 * authorization of a request that the page itself sends, so the page has to open first. Typing and
 * scrolling then use the list on that page.
 */
import { addBuilding } from '../server/areas/buildings/buildings.service.ts';
import { buildingLabel, labels } from '../server/areas/labels/labels.service.ts';
import { insertRoom } from '../server/areas/rooms/saving.service.ts';
import { asUser, lateFrames, median, report, timeOf } from './bench.ts';

const [roomCount, buildingCount] = [5000, 300];

await asUser('admin@demo.test', async (page, server) => {
  const { store } = server.local;
  const floor = labels(store).by('tagName', 'Floor')[0]!.id;
  const quarters = store.transaction(() => {
    const tagId = buildingLabel(store, 1)!.id;
    const tops = Array.from({ length: 10 }, (_none, n) => addBuilding(store, 1, { valuename: `Quarter ${n}` }).id);
    // Deals the houses out to the quarters in turn, 30 to each: house 13 goes below quarter 3.
    const houses = Array.from({ length: buildingCount }, (_none, n) =>
      addBuilding(store, 1, { valuename: `House ${n}`, parenttagvalueId: tops[n % tops.length] }),
    );
    // Each room gets a house and a floor from 0 to 8: room 305 lies in house 5 on floor 8.
    for (let n = 0; n < roomCount; n++) {
      const held = [
        { tagId, valuelist: houses[n % houses.length]!.id },
        { tagId: floor, valueint: n % 9 },
      ];
      insertRoom(store, 1, { LocationNumber: `R${n}`, LocationDescription: 'Studio', roomTypeId: 1, labels: held });
    }
    return tops;
  });

  // Starts listening before the page opens, or the request could pass unseen. It is awaited only
  // later, because nothing sends it before the page opens.
  const asked = page.waitForRequest('**/roomType/getRooms');
  await page.goto('/main/administration/rooms');
  const headers = { authorization: (await asked).headers()['authorization']!, 'content-type': 'application/json' };
  const rows = [{ tagId: floor, tagValueTypeId: 3, valueOperatorId: 1, valueint: 2 }];
  // Names the last five quarters, which hold half of the houses. The rooms carry only the id of
  // their house, so they fit a quarter only through its parent link.
  const body = JSON.stringify({ buildingFilter: quarters.slice(5), labels: rows, TabletStatus: 1 });
  // Reading the JSON belongs to the measured time, so it covers the whole answer and not just its
  // start.
  const filter = async () =>
    (await fetch(`${server.address}/roomType/getRooms`, { method: 'POST', headers, body })).json();
  report(
    `${roomCount} rooms in ${buildingCount} buildings, filtered by buildings and a label`,
    await timeOf(filter),
    'ms',
    50,
  );

  const list = page.locator('cdk-virtual-scroll-viewport');
  await list.waitFor();
  const times: number[] = [];
  // The texts narrow and widen the list in turn. The last one is empty, so that the scrolling
  // below starts with all rooms.
  for (const text of ['R1', 'R', 'R23', '', 'R4', '7', '']) {
    // This function runs in the page, so it can use only its arguments and what the browser
    // offers.
    const type = (field: HTMLInputElement, value: string) =>
      new Promise<number>((resolve) => {
        const started = performance.now();
        field.value = value;
        field.dispatchEvent(new Event('input'));
        // The second callback runs in the frame after the change, when the first frame has been
        // drawn.
        requestAnimationFrame(() => requestAnimationFrame(() => resolve(performance.now() - started)));
      });
    times.push(await page.getByLabel('Filter Rooms').evaluate(type, text));
  }
  report(`from a key to the rooms that fit, of ${roomCount}`, median(times), 'ms', 50);
  report(`frames over 16 ms, ${roomCount} rooms`, await lateFrames(list, 60), '%', 5);
});
