/*
 * Lists, saves and deletes options for the caller's customer. A save goes through readOption,
 * which merges the request with the stored option, then through the store, the history and the
 * announcement, and returns to the client through sentOption, which swaps the stored names for
 * those of the client. An option id is checked against the customer by ownOption, and a stay or
 * contact id is looked up for that customer by ownerOf. All data lives in the store, so nothing is
 * kept here between calls.
 */
import { recordAddresses } from '../../../src/app/records/record-addresses.model.ts';
import type { Deal } from '../../../src/app/records/open-record.model.ts';
import { list, optionalDay, optionalNumber, optionalText, record, wholeNumber } from '../../platform/read.ts';
import { labelValues } from '../labels/label-values.service.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { RequestCall, Server } from '../../platform/server.ts';
import type { Draft, Store } from '../../platform/store.ts';
import type { Area } from '../../platform/area.ts';
import { fieldChanges, labelChanges, writeHistory, type HistoryField } from '../history/history.service.ts';
import { rooms, roomTypes } from '../rooms/rooms.service.ts';
import { announceChange } from '../records/announce.service.ts';
import { leaseRateTypes, options, optionStatuses, type Option } from './options.service.ts';
import { findContact, findStay } from '../records/records.service.ts';
import { addSampleOptions } from './sample.ts';

/** Rooms offered to a stay or a contact. */
export const optionsArea: Area = { name: 'options', setUp: addOptions, sample: addSampleOptions };

function addOptions(server: Server): void {
  const { store } = server;
  const allowed = ['recordDeals', 'dashboard'] as const;
  server.get('/deals/getLeaseRateTypes', 'everyone', () => leaseRateTypes);
  server.post(recordAddresses.optionStatuses, 'everyone', () => optionStatuses);

  // A request that names neither a stay nor a contact gets an empty list, whereas a save without
  // either is refused. A dealId that is missing or 0 means no filter.
  server.post('/deals/getDeals', allowed, (call) => {
    const only = optionalNumber(call.body['dealId'], 'dealId');
    const { stayId, contactId } = ownerOf(store, call, call.body);
    const own = stayId
      ? options(store).by('stayId', stayId)
      : contactId
        ? options(store).by('contactId', contactId)
        : [];
    // The id breaks ties, so the order stays stable: ids 7, 5 and 3 with dealIndex 0, 0 and 2 come
    // out as 5, 7, 3.
    return own
      .filter(({ id }) => !only || id === only)
      .sort((one, other) => one.dealIndex - other.dealIndex || one.id - other.id)
      .map((option) => sentOption(store, option));
  });

  server.post('/deals/saveDeal', allowed, (call) => {
    const id = optionalNumber(call.body['dealId'], 'dealId');
    // A missing dealId, or 0, makes a new option. Any other id has to pass ownOption first, so an
    // unknown or foreign one ends in a 404 before anything is written.
    const before = id ? ownOption(store, call, id) : undefined;
    const draft = readOption(store, call, before);
    const option = before ? options(store).update(before.id, draft) : options(store).insert(draft);
    // The history needs both states, which is why the option is fetched ahead of the write. For a
    // new one, `before` is undefined, and the last argument of writeHistory tells it so.
    const changes = [
      ...fieldChanges(historyFields(store), before, option),
      ...labelChanges(store, before?.labels, option.labels),
    ];
    writeHistory(store, call, 'option', option.id, changes, !before);
    const { stayId, contactId } = option;
    announceChange(server, call.customer.id, [stayId ? { guestId: stayId } : { guestMasterId: contactId }], {
      by: call.user,
    });
    return sentOption(store, option);
  });

  // Whole deals may be sent, as the client got them, but just the dealId of each is read.
  server.post(recordAddresses.deleteOptions, allowed, (call) => {
    for (const deal of list(call.body['deals'], 'deals')) {
      options(store).remove(ownOption(store, call, wholeNumber(record(deal, 'deals')['dealId'], 'dealId')).id);
    }
    return { status: 'deleted' };
  });
}

/**
 * A missing option has the customerId undefined here, which never equals a real one. Unknown and
 * foreign ids therefore get the same 404, and the caller can't tell which of them exist.
 */
function ownOption(store: Store, { customer }: RequestCall, id: number): Option {
  const option = options(store).get(id);
  if (option?.customerId !== customer.id) throw new Refusal(404, 'There is no such option');
  return option;
}

/** An option belongs to one stay or to one contact. */
function ownerOf(
  store: Store,
  { customer }: RequestCall,
  named: Record<string, unknown>,
): Pick<Option, 'stayId' | 'contactId'> {
  // The stay goes first: if one is named, the contact in the same request isn't even looked up.
  // This keeps the rule that one of the two ids is null.
  const stay = optionalNumber(named['customerGuestInstanceId'], 'customerGuestInstanceId');
  if (stay) return { stayId: findStay(store, customer.id, stay).id, contactId: null };
  const contact = optionalNumber(named['guestMasterId'], 'guestMasterId');
  return { stayId: null, contactId: contact ? findContact(store, customer.id, contact).id : null };
}

/** What the request leaves out keeps its value: a quote that is put in order sends a part of each option. */
function readOption(store: Store, call: RequestCall, before: Option | undefined): Draft<Option> {
  const { body, customer } = call;
  // Only a field that is absent falls back to the stored value; one that is present is read anew,
  // even if it is empty. With stored notes "Call back", a request without notes keeps them, and
  // one with blank notes stores null.
  const read = <T>(name: keyof Option & string, value: () => T): T =>
    body[name] === undefined && before ? (before[name] as T) : value();
  const day = (name: keyof Option & string) => read(name, () => optionalDay(body[name], name) ?? null);
  const number = (name: keyof Option & string) => read(name, () => optionalNumber(body[name], name) ?? null);
  const text = (name: keyof Option & string) => read(name, () => optionalText(body[name], name, 5000)?.trim() || null);

  // An existing option keeps its owner whatever the request says, so a save can't move it to
  // another stay or contact.
  const owner = before ?? ownerOf(store, call, body);
  if (!owner.stayId && !owner.contactId) throw new Refusal(400, 'Say whose option this is');
  // The client's name for the room differs from the stored one, so `read` can't be used and the
  // fallback is written out. The customer check covers the stored room as well as a newly sent
  // one.
  const roomId = optionalNumber(body['customerTabletId'], 'customerTabletId') ?? before?.roomId;
  if (!roomId || rooms(store).get(roomId)?.customerId !== customer.id) throw new Refusal(400, 'Choose a room first');
  // Mind the names: contactId in the request is stored as aboutContactId, while the stored
  // contactId, the owner, travels as guestMasterId.
  const about = optionalNumber(body['contactId'], 'contactId');
  return {
    customerId: customer.id,
    stayId: owner.stayId,
    contactId: owner.contactId,
    roomId,
    statusId: optionalNumber(body['dealStatusId'], 'dealStatusId') ?? before?.statusId ?? 1,
    openedDate: day('openedDate'),
    expirationDate: day('expirationDate'),
    closedDate: day('closedDate'),
    estimatedSize: number('estimatedSize'),
    leaseratetypeId: number('leaseratetypeId'),
    realSize: number('realSize'),
    reasonUnsuccessful: text('reasonUnsuccessful'),
    reasonRenegotiated: text('reasonRenegotiated'),
    notes: text('notes'),
    aboutContactId: about ? findContact(store, customer.id, about).id : null,
    dealIndex: number('dealIndex') ?? 0,
    labels: body['labels'] ? labelValues.parts.read(body['labels'], 'labels', call) : (before?.labels ?? []),
  };
}

function sentOption(store: Store, stored: Option): Deal {
  // Takes out the fields that travel under other names. Whatever remains is spread into the
  // answer, so a field added to Option reaches the client unless it is taken out here too.
  const { id, stayId, contactId, roomId, statusId, aboutContactId, ...option } = stored;
  // An option without a room, or with one that is gone, is still sent, with null as its label and
  // room type.
  const room = rooms(store).get(roomId ?? 0);
  return {
    ...option,
    dealId: id,
    customerGuestInstanceId: stayId,
    guestMasterId: contactId,
    customerTabletId: roomId,
    contactId: aboutContactId,
    dealStatusId: statusId,
    dealStatusName: statusName(statusId),
    label: room?.LocationNumber ?? null,
    roomTypeName: roomTypes(store).get(room?.roomTypeId ?? 0)?.roomTypeName ?? null,
  };
}

const statusName = (id: number) =>
  optionStatuses.find(({ dealStatusId }) => dealStatusId === id)?.dealStatusName ?? null;

/**
 * Each row holds the wording in the history and a getter for the value. Status, room and rate type
 * give their names instead of ids, so that people can read the entries. The dealIndex has no row,
 * so a mere change of order yields no field change.
 */
const historyFields = (store: Store): HistoryField<Option>[] => [
  ['Status', ({ statusId }) => statusName(statusId)],
  ['Room', ({ roomId }) => rooms(store).get(roomId ?? 0)?.LocationNumber],
  ['Opened On', ({ openedDate }) => openedDate, 'day'],
  ['Expiration On', ({ expirationDate }) => expirationDate, 'day'],
  ['Booked', ({ closedDate }) => closedDate, 'day'],
  ['Lease Rate', ({ estimatedSize }) => estimatedSize],
  [
    'Lease Rate Type',
    ({ leaseratetypeId: id }) =>
      leaseRateTypes.find(({ leaseratetypeId }) => leaseratetypeId === id)?.leaseratetypeName,
  ],
  ['Option value', ({ realSize }) => realSize],
  ['Reason For Renegotiation', ({ reasonRenegotiated }) => reasonRenegotiated],
  ['Reason Unsuccessful', ({ reasonUnsuccessful }) => reasonUnsuccessful],
  ['Notes', ({ notes }) => notes],
];
