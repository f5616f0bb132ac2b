/*
 * Measures four bulk actions on 500 of 20,000 stays, sent as requests to a test server without a
 * browser. The actions run one after the other on the same store and the same chosen stays, so
 * each one meets the changes of those before it.
 */
import type { StayRecord } from '../src/app/records/record.model.ts';
import { addToJourney } from '../server/areas/journey/journey.service.ts';
import { labels } from '../server/areas/labels/labels.service.ts';
import { storedMessages } from '../server/areas/guest-messages/stored-messages.service.ts';
import { stays } from '../server/areas/records/records.service.ts';
import { startTestServer } from '../server/test-client.ts';
import { report } from './bench.ts';

const [inStore, ticked] = [20_000, 500];

const { server, as, close } = await startTestServer();
const { store } = server;
const { call } = as('admin@demo.test');

const singles = stays(store).filter(
  ({ customerId, guestinstancetypeId }) => customerId === 1 && guestinstancetypeId === 1,
);
const ids = store.transaction(() =>
  Array.from({ length: inStore }, (_, index) => {
    // Goes through the samples in turn, so the copies are as varied as the samples are. Each copy
    // also gets an entry in its journey.
    const { id } = stays(store).insert({ ...singles[index % singles.length]!, id: undefined });
    addToJourney(server, 'stay', id, { customerId: 1, type: 'log', details: { subject: 'Late arrival' } });
    return id;
  }),
);
/**
 * Takes 501 ids: the first is the master and the other 500 are the chosen stays. So the master is
 * never among the stays that are merged into it.
 */
const [master, ...chosen] = ids.slice(0, ticked + 1);

// The console sends the complete rows of its list.
const [row] = (await call<{ guestInfo: StayRecord[] }>('/guest/getGuests', {})).data.guestInfo;
/**
 * All guests repeat the first row of the list and differ only in their id. This gives the request
 * its full size without reading 500 rows.
 */
const guests = chosen.map((customerguestinstanceId) => ({ ...row, customerguestinstanceId }));
const tagId = labels(store).by('tagName', 'Parking')[0]!.id;
const message = storedMessages(store).by('customerId', 1)[0]!;

/**
 * The merge stays last, because the other actions need the chosen stays as separate records.
 */
const actions: [name: string, path: string, request: object][] = [
  ['a label', '/tagging/addBulkTagsForGuests', { guests, labels: [{ tagId, tagvalue: null }] }],
  [
    'a message',
    '/guestMessages/pushMessageToSelectedGuests/',
    { CustomerMessageId: message.id, setRecipients: guests },
  ],
  ['a master', '/guest/setMasterGuest', { masterGuestInstanceId: master, customerGuestInstanceIds: chosen }],
  ['a merge', '/management/mergeGuestRecords/', { masterGuestId: master, guestList: chosen }],
];
for (const [name, path, request] of actions) {
  const started = performance.now();
  const { error } = await call(path, request);
  // A refused request would be quick and look like a good result, so an error ends the run
  // instead.
  if (error) throw new Error(error);
  report(`${name} for 500 of 20,000 stays`, performance.now() - started, 'ms', 1000);
}
await close();
