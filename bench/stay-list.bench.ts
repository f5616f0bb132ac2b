/*
 * Times the requests of the guest list on a test server with 100,000 stays, then how long a typed
 * query holds up other work, and last the memory in use. The server runs in this same process,
 * which is why the event loop and the memory can be measured from here. The store is filled before
 * the first request, and the server closes after the last figure.
 */
import { monitorEventLoopDelay } from 'node:perf_hooks';

import type { RecordView } from '../src/app/record-views/record-view.model.ts';
import { labels } from '../server/areas/labels/labels.service.ts';
import { contacts, stays } from '../server/areas/records/records.service.ts';
import { startTestServer } from '../server/test-client.ts';
import { median, report, timeOf, timeServerSteps } from './bench.ts';

const count = 100_000;

const { server, as, close } = await startTestServer();
const { store } = server;
const { call } = as('admin@demo.test');

/**
 * Changes only the year and keeps the rest of the text: 2031-05-20 and 3 give 2028-05-20.
 */
const yearsBefore = (day: string, years: number) => `${Number(day.slice(0, 4)) - years}${day.slice(4)}`;

/** A property with many years of data: copies of the sample guests and stays. Nine out of ten are past stays. */
store.transaction(() => {
  const [guests, booked] = [contacts(store).by('customerId', 1), stays(store).by('customerId', 1)];
  // Makes 50,000 guests. The number after the name is different for each but not in order: index
  // 13 gives 102,947 % 100,000 = 2947.
  const copies = Array.from({ length: count / 2 }, (_, index) => {
    const guest = guests[index % guests.length]!;
    return contacts(store).insert({ ...guest, id: undefined, lastName: `${guest.lastName} ${(index * 7919) % count}` });
  });
  // Starts from the stays already there, so the store ends with 100,000 in total.
  for (let index = stays(store).size; index < count; index++) {
    const stay = booked[index % booked.length]!;
    const single = { masterId: null, guestinstancetypeId: 1, confirmationNumber: `HR${100_000 + index}` } as const;
    // A remainder of 0 keeps the days and the status of the sample. Index 23 gives a past stay
    // three years earlier.
    const years = index % 10;
    const past = years
      ? { statusFlag: 4, arrival: yearsBefore(stay.arrival, years), departure: yearsBefore(stay.departure, years) }
      : {};
    // Later parts win over earlier ones, so the copied stay has to come first.
    stays(store).insert({ ...stay, ...single, ...past, id: undefined, contactId: copies[index % copies.length]!.id });
  }
});

const views = (await call<RecordView[]>('/configuration/getRecordViewByUserId')).data;
/**
 * The view has to exist under this name, or taking the id from it fails.
 */
const { customerrecordviewId } = views.find(({ recordViewName }) => recordViewName === 'All Guests')!;
const parking = labels(store).by('tagName', 'Parking')[0]!;
/**
 * The pages count from 0 here, so page 9 is the tenth. A text is a path to call as it is, and an
 * object is the body for the guest list.
 */
const requests: [name: string, request: object | string][] = [
  ['first page of a view', { customerrecordviewId }],
  ['page 10 of a view, by arrival', { customerrecordviewId, page: 9, orderBy: 'arrival', orderType: 'DESC' }],
  ['all stays by room', { orderBy: 'locationNumber' }],
  ['search by name in all stays', { nameSearch: 'an', orderBy: 'firstName' }],
  [
    'filtered by label, building and days',
    {
      labels: [{ tagId: parking.id, tagValueTypeId: parking.tagValueTypeId }],
      buildingFilter: [1],
      arriveType: 'after',
      arriveDate: '2020-01-01',
    },
  ],
  ['search of a stay picker', '/guest/search/1/an?anytime=true'],
  ['alerts of a view', { customerrecordviewId, alertCount: true }],
];
for (const [name, request] of requests) {
  timeServerSteps();
  report(
    `100,000 stays, ${name}`,
    await timeOf(() => (typeof request === 'string' ? call(request) : call('/guest/getGuests', request))),
    'ms',
    50,
  );
}

const typedQuery = (datasql: string) => call('/workflowengine/executeworkflowconfigurationsql', { datasql });
const waits: number[] = [];
for (let round = 0; round < 5; round++) {
  // A new monitor in each round keeps the longest delay of one query out of the next. It samples
  // every millisecond.
  const delays = monitorEventLoopDelay({ resolution: 1 });
  delays.enable();
  const { error } = await typedQuery('SELECT count(*) FROM stays JOIN contacts ON contacts.id = contactId');
  delays.disable();
  // A failed query would end early and give a short wait that means nothing, so the run stops
  // here.
  if (error) throw new Error(error);
  // The monitor counts in nanoseconds: 12,000,000 become 12 ms.
  waits.push(delays.max / 1e6);
}
report('100,000 stays, longest wait of others during a typed query', median(waits), 'ms', 50);
// This is the memory of the whole process in bytes, turned into megabytes, so it includes the
// benchmark's own data.
report('memory of the server with 100,000 stays', process.memoryUsage().rss / 1e6, 'MB');
await close();
