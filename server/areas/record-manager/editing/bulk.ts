import { endedStatuses, StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { todayOf } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field, read } from '../../../platform/fields.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import { announceChange } from '../../records/announce.service.ts';
import { contactOf, ownStays, stayInWords, stayRights, stays, type Stay } from '../../records/records.service.ts';
import { changeContact } from '../change-contact.service.ts';
import { changeStay } from './change-stay.service.ts';
import { leaveMaster, linkToMaster } from './groups.ts';
import { mergeStays } from './merge.ts';
import { labelFields, labelsOf, withLabels } from './sent-labels.ts';

const stay = field.record(ownStays);

/** 2 for a guest in the house, 1 for a future stay, 0 for an ended one. No stay can be merged into one of a lower rank. */
const rank = ({ statusFlag, departure }: Stay, today: string): number =>
  statusFlag === StayStatus.checkedIn ? 2 : endedStatuses.includes(statusFlag) || departure < today ? 0 : 1;

/** Reads the selected stays. The request holds either their ids or the whole rows of a list. */
const chosenStays = field
  .list(
    field
      .unread()
      .map((sent, asker) =>
        typeof sent === 'object'
          ? read(asker, { stay: stay.sentAs('customerguestinstanceId') }, sent, 'stay').stay
          : read(asker, stay, sent, 'stay'),
      )
      .like(2),
  )
  .map((chosen) => [...new Set(chosen)]);

const labelled = { guests: chosenStays, labels: labelFields.labels };

/** The actions for several selected stays: link them to a master, merge them, put labels on them. */
export function addBulkActions(server: Server): void {
  const { store } = server;
  /** Reads the stay again, because the step for an earlier stay may have changed it. */
  const now = ({ id }: Stay) => stays(store).get(id)!;

  const link = {
    /** Null removes the stays from their master. */
    master: stay.optional().ifSent().sentAs('masterGuestInstanceId'),
    chosen: chosenStays.sentAs('customerGuestInstanceIds'),
  };
  server.post('/guest/setMasterGuest', stayRights, link, (call) => {
    const { master, chosen } = call.sent;
    if (master === undefined) throw new Refusal(400, 'Choose the master first');
    if (master === null) {
      const left = chosen.flatMap((each) => leaveMaster(server, call, now(each)) ?? []);
      announceChange(server, [...new Set(left)], { by: call.user });
      return { result: 'Master removed' };
    }
    const linked = chosen.filter(({ id }) => id !== master.id);
    for (const each of linked) linkToMaster(server, call, now(each), master);
    announceChange(server, [master], { by: call.user });
    return { result: 'Master set' };
  });

  const merge = { target: stay.sentAs('masterGuestId'), chosen: chosenStays.sentAs('guestList') };
  server.post('/management/mergeGuestRecords', 'recordManager', merge, (call) => {
    const { target, chosen } = call.sent;
    const merged = chosen.filter(({ id }) => id !== target.id);
    const today = todayOf(store, target.customerId);
    const current = merged.find((each) => rank(each, today) > rank(target, today));
    if (current)
      throw new Refusal(
        400,
        `The stay of ${stayInWords(store, current)} is the current one. Merge the other stays into it`,
      );
    for (const each of merged) mergeStays(server, call, now(each), now(target));
    announceChange(server, [target, ...merged], { by: call.user });
    return { result: 'Guests merged' };
  });

  server.post('/tagging/addBulkTagsForGuests', 'recordManager', labelled, (call) => {
    for (const each of call.sent.guests) putLabels(server, call, now(each));
    return { result: 'Labels added' };
  });
}

/** Puts labels on a stay, or on its contact if they belong to people. */
function putLabels(server: Server, call: Call<typeof labelled>, stay: Stay): void {
  const { store, sent } = call;
  // A label without a value is a yes/no label: set it to "yes".
  const labels = new Map([...sent.labels].map(([tagId, value]) => [tagId, value ?? { tagId, valuebool: 1 }]));
  const contact = contactOf(store, stay);
  const [ofContact, ofStay] = [labelsOf(store, 'contact', labels), labelsOf(store, 'stay', labels)];
  if (ofContact.size) changeContact(server, call, contact, { labels: withLabels(call, contact.labels, ofContact) });
  if (ofStay.size) changeStay(server, call, stay, { labels: withLabels(call, stay.labels, ofStay) });
}
