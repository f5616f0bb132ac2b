/*
 * Describes how the fields of an option are read, and saves options. `saveOption` writes the
 * option first, then its history, and then lets `followOption` find out whether a booking began,
 * moved or ended. Trouble shows in two ways: a thrown `Refusal` ends the save, whereas a returned
 * sentence leaves the option saved and only warns the user. The owner is announced last, so that
 * the announcement reads the stay as the booking left it.
 */
import { bookedOption } from '../../../../src/app/records/open-record.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { calendarOf } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { Field, field, partial } from '../../../platform/fields.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import type { Draft } from '../../../platform/store.ts';
import { writeChanges } from '../../history/history.service.ts';
import { announceChange, tellWarnings } from '../../records/announce.service.ts';
import { acceptedLabels, labelValues } from '../../records/label-values.service.ts';
import { leaseRateTypes, options, optionStatuses, ownOptions, type Option } from '../../records/options.service.ts';
import {
  anyContacts,
  contacts,
  linkableContacts,
  ownContacts,
  ownStays,
  stays,
  type Contact,
  type Stay,
} from '../../records/records.service.ts';
import { ownRooms } from '../../rooms/rooms.service.ts';
import { bookRoom } from './book-room.ts';

const day = field.day().optional();
/** A day, or a time from which the day at the property is taken. The date picker sends a day as 00:00 UTC. */
const dayOrMoment = new Field({
  ...field
    .moment()
    .map((moment, asker) => (moment.endsWith('T00:00:00.000Z') ? moment.slice(0, 10) : calendarOf(asker)(moment)))
    .parts,
  isDay: true,
}).optional();
const amount = field.number().optional();
const remark = field.text(5000).optional();

/**
 * The keys are the names in the store, and `sentAs` gives the name in requests where it differs.
 * The form, the history and the status name in the answers all draw on this object, so a change
 * here reaches all three.
 */
export const optionFields = {
  statusId: field
    .choice(optionStatuses, 'dealStatusId', 'dealStatusName')
    .or(undefined)
    .sentAs('dealStatusId')
    .titled('Status'),
  roomId: field.idOf(ownRooms).or(undefined).sentAs('customerTabletId').titled('Room'),
  openedDate: dayOrMoment.titled('Opened On'),
  expirationDate: day.titled('Expiration On'),
  closedDate: day.titled('Booked'),
  estimatedSize: amount.titled('Lease Rate'),
  leaseratetypeId: field
    .choice(leaseRateTypes, 'leaseratetypeId', 'leaseratetypeName')
    .optional()
    .titled('Lease Rate Type'),
  realSize: amount.titled('Option value'),
  reasonRenegotiated: remark.titled('Reason For Renegotiation'),
  reasonUnsuccessful: remark.titled('Reason Unsuccessful'),
  notes: remark.titled('Notes'),
  aboutContactId: field.idOf(anyContacts).optional().sentAs('contactId'),
  dealIndex: field.wholeNumber().or(0),
  labels: labelValues.or(undefined),
};

/** The stay or the contact to which the option belongs. */
export const owner = {
  stay: field.record(ownStays).optional().sentAs('customerGuestInstanceId'),
  contact: field.record(ownContacts).optional().sentAs('guestMasterId'),
};

/** The fields of an option. Missing fields keep their values: sorting a quote, for example, sends only parts of each option. */
export const optionForm = {
  ...owner,
  before: field.record(ownOptions).optional().sentAs('dealId'),
  ...partial(optionFields),
  roomWasAsked: field.flag(),
};

export const optionRights = ['recordDeals', 'dashboard'] as const;

/** Adds or changes an option. If it is booked, the stay gets the room. */
export function saveOption(server: Server, call: Call<typeof optionForm>): Option {
  const { store } = call;
  const { stay, contact, before, labels: sentLabels, roomWasAsked, ...form } = call.sent;
  linkableContacts.checkChoice(call, form.aboutContactId, before?.aboutContactId);
  // If no labels are sent, the held ones stand in for them, so a partial save doesn't clear them.
  const held = before?.labels ?? [];
  const values = { ...form, labels: acceptedLabels(call, held, sentLabels ?? held) };
  // An existing option keeps its owner, even if another stay or contact is sent: only a new option
  // reads them. For a new one, the sent values are laid over the defaults.
  const option = before
    ? options(store).update(before.id, values)
    : options(store).insert(Object.assign(newOption(stay, contact), values));
  // Checked on the merged option rather than the form, since a partial save may leave out a room
  // that is already stored. A refusal at this point relies on the write above being undone.
  if (!option.roomId) throw new Refusal(400, 'Choose a room first');
  writeChanges(call, 'option', optionFields, before ?? undefined, option);
  // `before` must still hold the old values here, because the comparison with `option` decides
  // what happens to the stay. If the room is taken, this throws, and neither the warning nor the
  // announcement follows.
  const text = followOption(server, call, option, before, Boolean(roomWasAsked));
  if (text) tellWarnings(server, call, optionRights, option.stayId, 'warning', [text]);
  announceOption(server, call, option);
  return option;
}

export function announceOption(server: Server, { store, user }: Call, { stayId, contactId }: Option): void {
  // The owner is announced, not the option itself. `newOption` sets exactly one of the two ids, so
  // without a stay there is a contact.
  announceChange(server, [stayId ? stays(store).get(stayId)! : contacts(store).get(contactId!)!], { by: user });
}

/**
 * Updates the stay after its option was booked. Cancelling the booking doesn't change the stay. If option and stay differ
 * afterwards, returns a sentence that says so.
 */
function followOption(
  server: Server,
  call: Call,
  option: Option,
  before: Option | null,
  wasAsked: boolean,
): string | undefined {
  // An option of a contact has no stay, so booking it ends here without reserving anything.
  const stay = stays(call.store).get(option.stayId ?? 0);
  // A room counts only while its option is booked. Booking room 5 gives null and 5, a booked
  // option that changes from room 5 to 7 gives 5 and 7, and cancelling gives 5 and null. If only
  // the notes of a booked option change, both are 5 and the stay is left alone.
  const [was, now] = [before, option].map((choice) => (choice?.statusId === bookedOption ? choice.roomId : null));
  if (!stay || was === now) return undefined;
  if (now) return bookRoom(server, call, stay, now, wasAsked);
  // Reached only when a booking was cancelled. If the stay has since got another room or status,
  // there is nothing left to free and no sentence is needed.
  return stay.roomId === was && stay.statusFlag === StayStatus.reserved
    ? `Room ${ownRooms.nameOf(call.store, was!)} is still reserved. To free it, change the status or the room of the stay.`
    : undefined;
}

function newOption(stay: Stay | null, contact: Contact | null): Draft<Option> {
  // The stay wins if both are sent, and the contact is then not stored as an owner. The customer
  // is taken from the owner, so the option belongs to the same one.
  const record = stay ?? contact;
  if (!record) throw new Refusal(400, 'Choose the stay or the contact of this option');
  return {
    customerId: record.customerId,
    stayId: stay?.id ?? null,
    contactId: stay ? null : record.id,
    roomId: null,
    statusId: 1,
    openedDate: null,
    expirationDate: null,
    closedDate: null,
    estimatedSize: null,
    leaseratetypeId: null,
    realSize: null,
    reasonUnsuccessful: null,
    reasonRenegotiated: null,
    notes: null,
    aboutContactId: null,
    dealIndex: 0,
    labels: [],
  };
}
