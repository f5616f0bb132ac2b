/*
 * Creates contacts and stays from requests, events and imports, and compares sent values with a
 * stored stay without saving them. One flat request holds the fields of both records, and each
 * table of fields picks out its own part. A new stay first passes the checks of lock and period,
 * then gets its contact and room, and is stored before its confirmation number, because a
 * generated number is built from the id. History, the link to a master and the messages follow,
 * since they need the finished stay.
 */
import { isDeepStrictEqual } from 'node:util';

import type { LabelValue } from '../../../../src/app/labels/label.model.ts';
import type { NewRecordReply } from '../../../../src/app/records/open-record.model.ts';
import { waitingStatuses } from '../../../../src/app/records/stay-status.model.ts';
import { shownDay, todayOf } from '../../../platform/days.ts';
import { demand, type Call } from '../../../platform/endpoint.ts';
import { field, partial, read, type Fields } from '../../../platform/fields.ts';
import type { Asker } from '../../../platform/owned.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import { writeChanges } from '../../history/history.service.ts';
import { labels } from '../../labels/labels.service.ts';
import { companyLimit } from '../../record-views/record-view.service.ts';
import { announceChange, tellAboutStay, tellWarnings } from '../../records/announce.service.ts';
import { valueText } from '../../records/label-values.service.ts';
import { addressTest, foldedNames, phoneTest } from '../../records/names.service.ts';
import {
  contactLinkRights,
  contactOf,
  contacts,
  ownContacts,
  ownStays,
  personName,
  stayRights,
  stays,
  type Contact,
  type Stay,
} from '../../records/records.service.ts';
import { noRoom, ownRooms, roomTypeOf } from '../../rooms/rooms.service.ts';
import { changeContact } from '../change-contact.service.ts';
import { leadDetails } from '../lists/search.ts';
import { contactFields, newStayFields, stayFields } from '../record-fields.ts';
import { checkStillFree } from './availability.service.ts';
import { confirmationNumberOf } from './confirmation-number.service.ts';
import { linkToMaster } from './groups.ts';
import { asLoaded, contactForm, readEdits } from './record-forms.ts';
import { checkContact, checkPeriod, checkUnlocked } from './rules.ts';
import { labelFields, labelsOf, sentLabels, withLabels, type SentLabels } from './sent-labels.ts';

const newContact = { ...partial(contactFields), ...labelFields };

/**
 * If a contact field and a stay field had the same key, the later spread would win and the stay's
 * reading would apply to both.
 */
const newStay = {
  ...newContact,
  ...newStayFields,
  /** A copy of a stay refers to the same contact and may change its fields. Without this id, a new contact is created. */
  known: field.record(ownContacts).optional().sentAs('guestMasterId'),
  asLoaded,
  masters: field.list(field.record(ownStays).optional(), 1).sentAs('masterguestinstanceId'),
  locationNumber: field.text(50).or('0').like('0'),
};

/** The page for a new guest sends the confirmation number under another name. */
const newGuest = { ...newStay, confirmationNumber: stayFields.confirmationNumber.sentAs('confirmationNum') };

export function addCreation(server: Server): void {
  server.post('/guestMaster/addGuestMaster', contactLinkRights, newContact, (call): NewRecordReply => {
    // `createContact` doesn't check the lock itself, so its callers do. `createStay` makes an
    // exception there for stays with a master.
    checkUnlocked(call);
    const { id, firstName, lastName } = createContact(call);
    return { result: { guestMasterId: id, firstName, lastName } };
  });
  server.post('/guest/addNewGuest', stayRights, newStay, (call): NewRecordReply => {
    const stay = createStay(server, call);
    const result = { customerGuestInstanceId: stay.id };
    return { result, eventdata: { ...result, value: stay.id, ...leadDetails(call, stay) } };
  });
  server.events.on('addNewGuest', 'recordManager', newGuest, (call) => void createStay(server, call));
}

/** Creates an imported stay from the fields of the form for new stays. Without a `contact`, a new one is created. */
export const importStay = (server: Server, call: Call, sent: object, contact?: Contact): Stay =>
  createStay(server, { ...call, sent: read(call, newStay, sent) }, { contact });

/** Compares the sent fields of a new stay with a stored stay: each field with both values. */
export function besideStored(call: Call, sent: object, stay: Stay): { title: string; sent: string; stored: string }[] {
  const { store } = call;
  const given = read(call, newStay, sent);
  // `createStay` runs the same check, so a period that it would refuse is refused in the
  // comparison too.
  checkPeriod(given);
  const contact = contactOf(store, stay);
  // The rows follow the given values and not the table, so a field that is missing from `given`
  // gets no row.
  const rows = (fields: Fields, record: object) =>
    Object.entries(valuesOf(fields, given)).map(([key, value]) => {
      const { title = '', isDay } = fields[key]!.parts;
      // An empty day skips `shownDay` and goes through `inWords` like the other fields. A value
      // without words is shown as an empty text.
      const words = (value: unknown) =>
        isDay && value ? shownDay(String(value)) : (fields[key]!.inWords(value, store) ?? '');
      return { title, sent: words(value), stored: words(record[key as keyof typeof record]) };
    });
  const labelled = [...sentLabels(call, given)].map(([id, value]) => {
    const { tagName, tagValueTypeId } = labels(store).get(id)!;
    // A label can be held by the stay or by its contact. The stay's labels come first, so its
    // value is shown if both have one.
    const held = [...stay.labels, ...contact.labels].find(({ tagId }) => tagId === id);
    const words = (value?: LabelValue) => valueText(store, value, tagValueTypeId) ?? '';
    return { title: tagName, sent: words(value), stored: words(held) };
  });
  // `rows` looks up each stored value by the key of its field, so the room type found for the stay
  // is put into the record under `roomTypeId`.
  const roomTypeId = roomTypeOf(store, stay);
  return [...rows(newStayFields, { ...stay, roomTypeId }), ...rows(contactFields, contact), ...labelled];
}

function createContact(call: Call<typeof newContact>): Contact {
  const { store, sent } = call;
  const values = valuesOf(contactFields, sent);
  // The values after the spread fill in what the form left out. They replace only null and
  // undefined: a sent `activeStatus` of 0 stays 0, a missing one becomes 1. The customer,
  // `statusId` and `alert` are set here whatever was sent.
  const contact = contacts(store).insert({
    ...values,
    customerId: call.customer.id,
    firstName: values.firstName ?? '',
    lastName: values.lastName ?? '',
    companyId: values.companyId ?? companyLimit(call),
    contactTypes: values.contactTypes ?? [],
    activeStatus: values.activeStatus ?? 1,
    sendMessages: values.sendMessages ?? 1,
    statusId: 1,
    alert: 0,
    labels: withLabels(call, [], labelsOf(store, 'contact', sentLabels(call, sent))),
  });
  checkContact(call, contact);
  writeChanges(call, 'contact', contactFields, undefined, contact);
  return contact;
}

/**
 * `imported` is set for imports even if it holds no contact. It then leaves `bookedOn` empty, sets
 * `importedOn` and skips the hint about a second contact.
 */
function createStay(server: Server, call: Call<typeof newStay>, imported?: { contact?: Contact }): Stay {
  const { store, sent, user } = call;
  const [master] = sent.masters;
  // Sub tenants may be added even if the records are locked.
  if (!master) checkUnlocked(call);
  // Comes before the contact, so that a refused period ends the request before `createContact`
  // inserts anything.
  checkPeriod(sent);
  const labels = sentLabels(call, sent);
  // The contact of an import goes before the one named in the request. `createContact` runs only
  // if there is neither, so no spare contact is stored.
  const contact = imported?.contact ?? sent.known ?? createContact(call);
  if (sent.known) {
    const { edited } = readEdits(call, contactForm, contact, { values: sent, labels, loaded: sent.asLoaded });
    // The right to update records is demanded only if the contact really changes. Copying a stay
    // with the contact's values left alone doesn't need it.
    if (changeContact(server, call, contact, edited)) demand(user, 'updateRecord');
  }

  // A sent room id wins. If it is missing or null, the number decides, and that may also give no
  // room.
  const roomId = sent.roomId ?? roomNumbered(call, sent.locationNumber);
  // There is no earlier stay to compare with, and the new one has no id yet, hence `undefined` and
  // the null id.
  checkStillFree(call, undefined, { ...sent, id: null, masterId: master?.id ?? null, contactId: contact.id, roomId });
  const today = todayOf(store, call.customer.id);
  // The order of the spreads matters: `untouched` gives the starting values, the sent fields may
  // replace them, and the room, customer, contact and creator set afterwards can't be overwritten
  // by the request.
  const made = stays(store).insert({
    ...untouched,
    ...valuesOf(newStayFields, sent),
    roomId,
    customerId: call.customer.id,
    contactId: contact.id,
    createdBy: user.id,
    bookedOn: imported || waitingStatuses.includes(sent.statusFlag) ? null : today,
    ...(imported && { importedOn: today }),
    labels: withLabels(call, heldElsewhere(call, contact, labels), labelsOf(store, 'stay', labels)),
  });
  // Needs a second write, because the generated number starts from the id: a reserved stay with
  // the id 42 gets C100042, or the next free number. A number that was sent is kept, and a waiting
  // stay without one gets none.
  const stay = stays(store).update(made.id, { confirmationNumber: confirmationNumberOf(store, made) });
  writeChanges(call, 'stay', newStayFields, undefined, stay);
  if (master) {
    // Until here the stored `masterId` is null. The link is made only now because it needs a stay
    // that already exists.
    linkToMaster(server, call, stay, master);
    announceChange(server, [master], { by: user });
  }
  tellAboutStay(server, stay, 'dashboard', 'sendNewGuestDetails', {
    customerGuestInstanceId: stay.id,
    guestId: stay.id,
  });
  if (!imported && !sent.known) tellAboutSecondContact(server, call, stay);
  return stay;
}

/** A returning guest who was entered as a new one has two contacts now. The user reads how to use the first one. */
function tellAboutSecondContact(server: Server, call: Call, { id, contactId }: Stay): void {
  const { store } = call;
  const added = contacts(store).get(contactId)!;
  const { email, MobilePhone, mobilePhone2, mobilePhone3 } = added;
  // A test can be undefined, and the optional call below then counts it as no match. Two contacts
  // without an email are therefore not taken for the same person on that ground.
  const sameReach = [addressTest(email), ...[MobilePhone, mobilePhone2, mobilePhone3].map(phoneTest)];
  // A contact counts as the same person if the first name matches after folding, one email or
  // phone test succeeds, and it has at least one stay. The last name isn't compared. The new
  // contact is in the list too, so its own id is left out.
  const known = ownContacts
    .list(call)
    .find(
      (contact) =>
        contact.id !== contactId &&
        foldedNames(contact).firstName === foldedNames(added).firstName &&
        sameReach.some((test) => test?.(contact)) &&
        stays(store).by('contactId', contact.id).length,
    );
  if (!known) return;
  const text = `${personName(known)} is already a contact, and got a second one. To keep card and history, cancel this stay and use "Copy Reservation" on an earlier one.`;
  tellWarnings(server, call, stayRights, id, 'warning', [text]);
}

/**
 * The sent label values that the guest's other stays have too. A copied stay may take them over, even if they are read-only.
 */
const heldElsewhere = (asker: Asker, { id }: Contact, sent: SentLabels): LabelValue[] =>
  ownStays
    .by(asker, 'contactId', id)
    .flatMap(({ labels }) => labels)
    .filter((value) => isDeepStrictEqual(value, sent.get(value.tagId)));

/**
 * `satisfies` checks the names and values against `Stay`, while the object keeps its exact type,
 * so that the insert can see which fields are already filled.
 */
const untouched = {
  masterId: null,
  guestinstancetypeId: 1,
  payeeId: null,
  response: null,
  responseDescription: null,
  welcomeMessage: 0,
  readyroomMessage: 0,
  oversatMessage: 0,
  thankyouMessage: 0,
  guestAlert: 0,
  chatAlert: 0,
  invoiceMessageId: null,
  manualSendOnly: 0,
  autochargeCC: 0,
} as const satisfies Partial<Stay>;

/** The fields of one table. A single request contains the fields of the stay and of its contact. */
const valuesOf = <F extends Fields, S extends Partial<Record<keyof F, unknown>>>(table: F, sent: S) =>
  Object.fromEntries(Object.entries(sent).filter(([key]) => key in table)) as Pick<S, keyof F & keyof S>;

/** Some forms send only the number of the room. Rooms of different buildings can have the same number. */
function roomNumbered(asker: Asker, number: string): number | null {
  const all = ownRooms.by(asker, 'LocationNumber', number);
  // Rooms with a `TabletStatus` go first. If two rooms have the number 101 and one of them has the
  // status, that one is taken; if both have it, the request is refused; if neither has it, the
  // first of them is taken.
  const [room = all[0], ...others] = all.filter(({ TabletStatus }) => TabletStatus);
  if (others.length)
    throw new Refusal(
      400,
      `More than one room has the number ${number}. Save the guest without a room, and choose the room afterwards`,
    );
  // Only `noRoom` may go without a match. It gives null, and the stay is created without a room.
  if (!room && number !== noRoom) throw new Refusal(400, `There is no room ${number}`);
  return room?.id ?? null;
}
