/*
 * Creates contacts and stays, from posted forms and from a live event. A stay needs its contact
 * first: createStay either saves the form to a known contact or has createContact make one, then
 * inserts the stay with that contact's id. The history of the creation is written next, then the
 * link to a master, and the dashboards are told last. One set of sent labels serves both records,
 * each taking those of its own kind.
 */
import type { NewRecordReply } from '../../../../src/app/records/open-record.model.ts';
import type { Caller } from '../../../platform/credentials.ts';
import { idList, optionalNumber, optionalText } from '../../../platform/read.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import type { Draft, Store } from '../../../platform/store.ts';
import { labelChanges, writeHistory } from '../../history/history.service.ts';
import { readLabels, withLabels, type SentLabels } from '../../labels/label-values.service.ts';
import { rooms } from '../../rooms/rooms.service.ts';
import { announceChange, announceContact, tellStaff } from '../announce.service.ts';
import { linkToMaster } from './groups.ts';
import { changesInWords, readFields, stayStatus, type RecordField } from '../record-fields.ts';
import { contactForm, ownLabels, saveForm, stayForm } from './record-forms.ts';
import { contacts, findContact, findStay, stays, type Contact, type Stay } from '../records.service.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';

/**
 * Values stay unknown until one of the reading functions has checked them.
 */
type Form = Record<string, unknown>;

export function addCreation(server: Server): void {
  const { store, events } = server;
  server.post(
    '/guestMaster/addGuestMaster',
    ['recordManager', 'contactManager', 'taskManager', 'manage', 'invoices'],
    (call): NewRecordReply => {
      const { id, firstName, lastName } = createContact(
        store,
        call,
        call.body,
        readLabels(call, call.body['labels'], []),
      );
      return { result: { guestMasterId: id, firstName, lastName } };
    },
  );
  server.post('/guest/addNewGuest', ['recordManager', 'dashboard'], (call): NewRecordReply => {
    const { id } = createStay(server, call, call.body);
    return { result: { customerGuestInstanceId: id }, eventdata: { customerGuestInstanceId: id, value: id } };
  });
  // The event is open to everyone, so the handler has to check the right itself. It asks for
  // recordManager, while the route above also admits the dashboard right. The event calls the
  // confirmation number confirmationNum, which is renamed for createStay.
  events.on('addNewGuest', 'everyone', (call) => {
    if (!call.user.security['recordManager']) throw new Refusal(403, 'You do not have the right to do this');
    const { confirmationNum, ...form } = call.data;
    createStay(server, call, { ...form, confirmationNumber: confirmationNum });
  });
}

function createContact(store: Store, caller: Caller, form: Form, labels: SentLabels): Contact {
  const { customer } = caller;
  // What the form holds overrides the defaults above it, so the spread has to come after them. The
  // labels come last and are limited to those that belong to a contact.
  const draft: Draft<Contact> = {
    customerId: customer.id,
    firstName: '',
    lastName: '',
    companyId: null,
    contactTypes: [],
    statusId: 1,
    activeStatus: 1,
    sendMessages: 1,
    alert: 0,
    ...readFields(contactForm.fields, form, { store, customerId: customer.id }),
    labels: withLabels([], ownLabels(store, contactForm, labels)),
  };
  // One of the two names is enough. The check comes before the insert, so a nameless contact is
  // never stored.
  if (!draft.firstName && !draft.lastName) throw new Refusal(400, 'Enter a first or a last name');
  const contact = contacts(store).insert(draft);
  writeCreation(store, caller, 'contact', contactForm.fields, contact);
  return contact;
}

/** A copied stay brings its contact, whose fields the form may have changed; any other gets a new one. */
function createStay(server: Server, caller: Caller, form: Form): Stay {
  const { store } = server;
  const { customer, user } = caller;
  const labels = readLabels({ store, user }, form['labels'], []);
  const known = optionalNumber(form['guestMasterId'], 'guestMasterId');
  const contact = known ? findContact(store, customer.id, known) : createContact(store, caller, form, labels);
  if (known) {
    // With no loaded values to compare, each field read from the form counts as edited and
    // replaces what the contact holds. A transaction comes back only if that changed something,
    // and only then is the contact announced.
    const { transaction } = saveForm(store, caller, contactForm, contact, { fields: form, labels, loaded: undefined });
    if (transaction) announceContact(server, contact, user);
  }

  const fields = readFields([...stayForm.fields, stayStatus], form, { store, customerId: customer.id });
  if (!fields.arrival || !fields.departure) throw new Refusal(400, 'Enter the days of arrival and departure');
  // Later entries win: defaults, then the form, then what is settled here. Naming arrival and
  // departure again gives the compiler the types without null that the check above has proved. A
  // status that is missing or zero becomes reserved, and the room number is looked up only where
  // the form gave no room id.
  const stay = stays(store).insert({
    ...newStay,
    ...fields,
    arrival: fields.arrival,
    departure: fields.departure,
    statusFlag: fields.statusFlag || StayStatus.reserved,
    roomId: fields.roomId ?? roomNumbered(store, customer.id, form),
    customerId: customer.id,
    contactId: contact.id,
    createdBy: user.id,
    labels: withLabels([], ownLabels(store, stayForm, labels)),
  });
  writeCreation(store, caller, 'stay', [...stayForm.fields, stayStatus], stay);
  // A stay has one master, so just the first id of the list counts. Linking updates the stay by
  // its id and writes its own history, so it follows the insert and the entry for the creation.
  const [master] = idList(form['masterguestinstanceId'], 'masterguestinstanceId');
  if (master) {
    linkToMaster(store, caller, stay, findStay(store, customer.id, master));
    announceChange(server, customer.id, [{ guestId: master }], { by: user });
  }
  tellStaff(server, customer.id, ['dashboard'], 'sendNewGuestDetails', {
    customerGuestInstanceId: stay.id,
    guestId: stay.id,
  });
  // Linking may have set the master and the type since the insert, so the stay is read again.
  return stays(store).get(stay.id)!;
}

/**
 * Starts a stay as a single one: no master and type 1, which linking turns into 3 for a child and
 * 2 for a master.
 */
const newStay = {
  masterId: null,
  guestinstancetypeId: 1,
  instanceTypeId: null,
  roomTypeId: null,
  checkouttime: null,
  confirmationNumber: '',
  rateCode: null,
  loyaltyStatusId: null,
  payeeId: null,
  response: null,
  responseDescription: null,
  unbrandedConcierge: 0,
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

/** Some forms name the room by its number alone. */
function roomNumbered(store: Store, customerId: number, form: Form): number | null {
  const number = optionalText(form['locationNumber'], 'locationNumber', 50);
  const room =
    number &&
    rooms(store)
      .by('customerId', customerId)
      .find(({ LocationNumber }) => LocationNumber === number);
  // An empty number or "0" means no room and gives null, unless a room really has the number "0".
  // Another number that matches no room is refused. Numbers are compared as text, so "012" doesn't
  // find room "12".
  if (number && number !== '0' && !room) throw new Refusal(400, `There is no room ${number}`);
  return room ? room.id : null;
}

function writeCreation<T extends Contact | Stay>(
  store: Store,
  caller: Caller,
  subject: 'contact' | 'stay',
  fields: RecordField<T>[],
  record: T,
) {
  // With nothing to compare against, the new record's values are put into words as changes from
  // undefined.
  const details = [
    ...changesInWords(store, fields, undefined, record),
    ...labelChanges(store, undefined, record.labels),
  ];
  writeHistory(store, caller, subject, record.id, details, true);
}
