/*
 * Answers requests for one part of an open record and passes saving on to the part concerned.
 * Parts are registered under a data type with a way to read them and, optionally, a right for
 * viewing and a way to save. The request handlers look the part up at the time of the call. The
 * general part and the labels are registered here as well.
 */
import { RecordDataType, type RecordData } from '../../../src/app/records/open-record.model.ts';
import { isOn, optionalNumber, wholeNumber } from '../../platform/read.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { contactForm, loadedValues, stayForm } from './editing/record-forms.ts';
import { saveDetails } from './editing/save.ts';
import { listedContact, listedStay } from './lists/listed.ts';
import { addRecordPart, findRecordPart, type OpenRecord } from './parts.service.ts';
import { contacts, findContact, findStay, stays, type Contact, type Stay } from './records.service.ts';

/** Sends and saves the parts of a record, and brings two of them: the general one and the labels. */
export function addRecordDetails(server: Server): void {
  const { store, events } = server;
  events.on('getGuestDetails', 'everyone', (call) => {
    const { data, user, customer, reply } = call;
    // Either right is enough to open a record; single parts can demand a further one.
    if (!['recordManager', 'dashboard'].some((right) => isOn(user.security[right]))) {
      throw new Refusal(403, 'You do not have access to this record');
    }
    const { shownTo, read } = findRecordPart(server, wholeNumber(data['datatype'], 'datatype'));
    // Without the right to a part, the user gets its empty form rather than a refusal, so the
    // reply still comes in the expected shape.
    const part = (record: OpenRecord) =>
      shownTo && !isOn(user.security[shownTo.right]) ? shownTo.empty : read(record, call);
    const guestId = optionalNumber(data['guestId'] ?? data['customerguestinstanceId'], 'guestId');
    const guestMasterId = optionalNumber(data['guestMasterId'], 'guestMasterId');
    // A stay takes precedence if both ids are sent. With neither, there is no reply.
    if (guestId) {
      // Searches within the caller's customer, so the id alone doesn't open another customer's
      // stay.
      const stay = findStay(store, customer.id, guestId);
      reply('sendGuestDetails', {
        guestId,
        ...part({ stay, stays: [stay], contact: contacts(store).get(stay.contactId)! }),
      });
    } else if (guestMasterId) {
      const contact = findContact(store, customer.id, guestMasterId);
      // The undefined stay tells the parts that a contact is open; they then get all its stays
      // instead of one.
      reply('sendGuestDetails', {
        guestMasterId,
        ...part({ stay: undefined, stays: stays(store).by('contactId', contact.id), contact }),
      });
    }
  });

  server.post('/guest/updateGuestDetails', 'everyone', (call) => {
    // Refusals come in this order: a part that can't be saved here gives 400, and a missing right
    // gives 403. Only then does the part's own function run.
    const { saved } = findRecordPart(server, wholeNumber(call.body['datatype'], 'datatype'));
    if (!saved) throw new Refusal(400, 'This part of a record is not saved here');
    if (!isOn(call.user.security[saved.right])) throw new Refusal(403, 'You do not have the right to do this');
    return saved.by(call);
  });

  addRecordPart(server, RecordDataType.general, {
    read: ({ stay, contact }) => {
      // Labels of the stay carry its id, which tells them apart from the contact's labels in the
      // joined list below. For an open contact, this list is empty.
      const ofStay = stay?.labels.map((value) => ({ ...value, customerguestinstanceId: stay.id })) ?? [];
      const guestdata = stay ? openStay(store, stay, contact) : openContact(store, contact);
      return { generalinfotab: { guestdata, addfields: [...ofStay, ...contact.labels] } };
    },
    saved: { right: 'updateRecord', by: (call) => saveDetails(server, call) },
  });

  addRecordPart(server, RecordDataType.labels, {
    shownTo: { right: 'recordLabels', empty: { labeltab: { labels: [] } } },
    // Takes the labels from the same form that the lists use, so both show the same.
    read: ({ stay, contact }) => ({
      labeltab: { labels: (stay ? listedStay(store, stay) : listedContact(store, contact)).tags },
    }),
  });
}

/** An open stay spells its ids its own way and knows its contact and its invoice settings. */
function openStay(store: Store, stay: Stay, contact: Contact): RecordData {
  // Later properties replace those of the listed stay. In `asLoaded`, the values of contact and
  // stay form share one object, and the stay wins where a name occurs in both.
  return {
    ...listedStay(store, stay),
    customerGuestInstanceId: stay.id,
    GuestMasterId: contact.id,
    contactType: contact.contactTypes,
    activeStatus: contact.activeStatus,
    invoiceMessageId: stay.invoiceMessageId,
    manualSendOnly: stay.manualSendOnly,
    autochargeCC: stay.autochargeCC,
    asLoaded: { ...loadedValues(contactForm, contact), ...loadedValues(stayForm, stay) },
  };
}

/**
 * The counterpart for a contact opened without a stay: `statusFlag` holds the contact's own status
 * here, and only the contact form's values are kept as loaded.
 */
function openContact(store: Store, contact: Contact): RecordData {
  return {
    ...listedContact(store, contact),
    GuestMasterId: contact.id,
    contactType: contact.contactTypes,
    statusFlag: contact.statusId,
    sendMessages: contact.sendMessages,
    asLoaded: loadedValues(contactForm, contact),
  };
}
