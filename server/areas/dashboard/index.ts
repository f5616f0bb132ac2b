/*
 * Registers the dashboard's endpoints on the server and hands most of the work to the neighbouring
 * modules: rows, remembered filters and configuration. What stays here is the status legend, the
 * lookup of a single message and the group of a stay. Each handler gets the validated request as
 * `call.sent`, and `call` itself also serves as the asker, whose rights and store the other
 * functions use.
 */
import type { LegendStatus, MasterGuestInfo } from '../../../src/app/dashboard/dashboard.model.ts';
import { endedStatuses } from '../../../src/app/records/stay-status.model.ts';
import type { Area } from '../../platform/area.ts';
import { demand } from '../../platform/endpoint.ts';
import { field } from '../../platform/fields.ts';
import { compareNames } from '../../platform/lists.ts';
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import { ownEntries, subjectOf } from '../journey/journey.service.ts';
import { entriesOf } from '../journey/timeline.service.ts';
import { contactOf, ownStays, personName, stays, stayStatuses, type Stay } from '../records/records.service.ts';
import { noRoom, rooms } from '../rooms/rooms.service.ts';
import { choicesIn, choicesOf, configurationField, saveChoices, sentConfiguration } from './configuration.ts';
import { guestRows } from './guest-rows.ts';
import { statusColors } from './items.ts';
import { lastFilter, rememberFilter } from './kept-filters.ts';
import { guestRequest, roomRequest } from './requests.ts';
import { roomRows } from './room-rows.ts';
import { addSampleDashboard } from './sample.ts';
import { addViews } from './views.ts';

/** The dashboard shows all rooms and guests on a time axis. */
export const dashboardArea: Area = {
  name: 'dashboard',
  setUp(server) {
    server.post('/dashboard/getDashboard', 'dashboard', roomRequest, (call) => {
      // `call.sent` carries both the validated fields and `asSent`, the filter as it came in. The
      // first builds the rows, the second is stored.
      rememberFilter(call, call.sent);
      return roomRows(call, call.sent);
    });
    server.post('/dashboard/getDashboardGuests', 'dashboard', guestRequest, guestRows);
    server.post('/dashboard/getLastDashboardFilter', 'dashboard', {}, lastFilter);

    // The `!` relies on `statusColors` having a colour for each entry of `stayStatuses`, so a new
    // status needs one there too.
    server.get('/dashboard/getGuestStatuses', 'dashboard', (): LegendStatus[] =>
      stayStatuses.map(({ statusflag, statusFlagDesc }) => ({
        statusFlagDesc,
        colordashboard: statusColors[statusflag]!,
      })),
    );

    server.post('/dashboard/getDashboardConfiguration', 'dashboard', {}, (call) => sentConfiguration(choicesOf(call)));
    server.post('/dashboard/saveDashboardConfiguration', 'dashboard', { configuration: configurationField }, (call) => {
      saveChoices(call, choicesIn(call.sent.configuration));
      return { status: 'saved' };
    });
    addViews(server);

    server.post('/dashboard/getDashboardMessageInfo', 'dashboard', { id: field.record(ownEntries) }, (call) => {
      demand(call.user, 'recordJourney');
      const { id, subject } = call.sent.id;
      // The entry is looked up again in the timeline of its subject, so a message that the
      // timeline doesn't contain is answered with 404 even though its id was accepted.
      const entry = entriesOf(server, call, subjectOf(subject)).find((entry) => entry.id === id);
      if (!entry) throw new Refusal(404, "This message doesn't exist any more");
      return entry;
    });

    const master = { stay: field.record(ownStays).sentAs('customerGuestInstanceId') };
    server.post('/dashboard/getMasterGuestInfo', 'dashboard', master, (call) => groupOf(call, call.sent.stay));
  },
  sample: addSampleDashboard,
};

/** The group of a stay, and the stays that can join it: single stays at the same time. A child stay can't get children. */
function groupOf(asker: Asker, master: Stay): MasterGuestInfo {
  const { store } = asker;
  // Drops stays that the asker may not reach before any name is read, then sorts by the finished
  // label, not by the id.
  const listed = (found: readonly Stay[]) =>
    found
      .filter(ownStays.reachedBy(asker))
      .map((stay) => {
        // A stay without a room looks up id 0. If no room is found, or it is the `noRoom`
        // placeholder, the label is the guest's name alone, without a dash.
        const room = rooms(store).get(stay.roomId ?? 0)?.LocationNumber;
        const parts = [personName(contactOf(store, stay)), room !== noRoom && room];
        return { value: stay.id, label: parts.filter(Boolean).join(' - ') };
      })
      .sort((a, b) => compareNames(a.label, b.label));
  // Both comparisons are strict, so stays that only touch don't overlap. With a master from the
  // 10th to the 14th, a stay that arrives on the 14th can't join, but one that arrives on the 13th
  // can.
  const canJoin = (stay: Stay) =>
    stay.arrival < master.departure &&
    master.arrival < stay.departure &&
    stay.id !== master.id &&
    stay.guestinstancetypeId === 1 &&
    !endedStatuses.includes(stay.statusFlag);
  return {
    children: listed(stays(store).by('masterId', master.id)),
    search: master.masterId ? [] : listed(stays(store).by('customerId', master.customerId).filter(canJoin)),
  };
}
