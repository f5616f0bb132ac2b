/*
 * Loads and saves a record page part by part: the two endpoints look up the part by its `datatype`
 * and leave the reading or saving to it. The parts for general details and labels are registered
 * here too, and others can be added through `addRecordPart`. A record is either a stay with its
 * contact or a contact alone, and the parts choose their content by whether `stay` is set.
 */
import { may } from '../../../src/app/core/session/rights.model.ts';
import { RecordDataType, type RecordData } from '../../../src/app/records/open-record.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { demand } from '../../platform/endpoint.ts';
import { field, read } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { withFinancialValues } from '../rates/stay-rates.service.ts';
import { addRecordPart, getRecordPart, openRecord, recordIds } from '../records/parts.service.ts';
import { contactRights, type Contact, type Stay } from '../records/records.service.ts';
import { contactForm, loadedValues, stayForm } from './editing/record-forms.ts';
import { saveDetails } from './editing/save.service.ts';
import { listedContact, listedStay } from './lists/listed.ts';

const datatype = field.wholeNumber();
/**
 * A stay may be named by `guestId` or by `customerguestinstanceId`. If both are sent, `guestId`
 * counts.
 */
const askedPart = { ...recordIds, customerguestinstanceId: recordIds.guestId, datatype };
/** A save may contain any field: the addressed part of the record reads those that it knows. */
const savedPart = field
  .byName(field.unread())
  .like({ datatype: 1, guestId: 1, firstName: 'a', labels: [], asLoaded: {} });

/** The endpoints that load and save the parts of a record, and two of the parts: general details and labels. */
export function addRecordDetails(server: Server): void {
  server.events.on('getGuestDetails', contactRights, askedPart, (call) => {
    const { sent, user } = call;
    const part = getRecordPart(server, sent.datatype);
    const guestId = sent.guestId ?? sent.customerguestinstanceId;
    // A record page also asks before it knows which record it shows.
    if (!guestId && !sent.guestMasterId) return;
    const record = openRecord(call, { ...sent, guestId });
    // The reply names either the stay or the contact, never both. A user without the right for the
    // part gets its empty form instead of an error, so the page receives the shape it expects.
    call.reply('sendGuestDetails', {
      ...(record.stay ? { guestId: record.stay.id } : { guestMasterId: record.contact.id }),
      ...(part.shownTo && !may(user, part.shownTo.right) ? part.shownTo.empty : part.read(record, call)),
    });
  });

  server.post('/guest/updateGuestDetails', contactRights, savedPart, (call) => {
    // Only `datatype` is read at this point. The other fields stay unread until the part that
    // knows them takes over.
    const { saved } = getRecordPart(server, read(call, { datatype }, call.sent).datatype);
    if (!saved) throw new Refusal(400, 'This part of a record is not saved here');
    // The right depends on the part, so it can be checked only after the lookup, and it must be
    // checked before `by` writes anything.
    demand(call.user, saved.right);
    return saved.by(call, call.sent);
  });

  addRecordPart(server, RecordDataType.general, {
    read: ({ stay, contact }, call) => {
      // Each label of the stay carries the stay's id, which tells it apart from the contact's
      // labels in the joined list.
      const ofStay = stay?.labels.map((value) => ({ ...value, customerguestinstanceId: stay.id })) ?? [];
      const guestdata = stay ? openStay(call, stay, contact) : openContact(call.store, contact);
      // The stay's labels come first because `withFinancialValues` uses the first value with a
      // matching `tagId`. If both have the label, the stay's value is the one that gets the rate
      // text.
      const values = [...ofStay, ...contact.labels];
      return { generalinfotab: { guestdata, addfields: stay ? withFinancialValues(call, stay, values) : values } };
    },
    saved: { right: 'updateRecord', by: (call, sent) => saveDetails(server, call, sent) },
  });

  // This part has no `saved`, so the save endpoint refuses it.
  addRecordPart(server, RecordDataType.labels, {
    shownTo: { right: 'recordLabels', empty: { labeltab: { labels: [] } } },
    read: ({ stay, contact }, call) => ({
      labeltab: { labels: (stay ? listedStay(call, stay) : listedContact(call.store, contact)).tags },
    }),
  });
}

/** A stay as its own page gets it: with more names for its ids, the fields of its contact and its invoice settings. */
function openStay(asker: Asker, stay: Stay, contact: Contact): RecordData {
  // Remove `guestMasterId`: the console would take the record for a contact.
  const { guestMasterId: _contact, ...listed } = listedStay(asker, stay);
  const { statusFlag, replacedDays: { arrival, departure } = {} } = stay;
  // The first day counts as replaced once the guest has checked in, the last day only after
  // checkout. With any other status, both are undefined even if the stay has stored ones.
  const isOver = statusFlag === StayStatus.checkedOut;
  // In `asLoaded` the stay's values are spread last, so they win if both forms have a field of the
  // same name.
  return {
    ...listed,
    customerGuestInstanceId: stay.id,
    GuestMasterId: contact.id,
    invoiceMessageId: stay.invoiceMessageId,
    manualSendOnly: stay.manualSendOnly,
    autochargeCC: stay.autochargeCC,
    replacedDays: {
      SessionStartDate: isOver || statusFlag === StayStatus.checkedIn ? arrival : undefined,
      SessionEndDate: isOver ? departure : undefined,
    },
    asLoaded: { ...loadedValues(contactForm, contact), ...loadedValues(stayForm, stay) },
  };
}

/**
 * Unlike a stay, a contact keeps the `guestMasterId` from its list entry, if it has one, and its
 * status goes out as `statusFlag`, the name that stays use.
 */
function openContact(store: Store, contact: Contact): RecordData {
  return {
    ...listedContact(store, contact),
    GuestMasterId: contact.id,
    statusFlag: contact.statusId,
    invoiceMessageId: contact.invoiceMessageId,
    manualSendOnly: contact.manualSendOnly,
    autochargeCC: contact.autochargeCC,
    asLoaded: loadedValues(contactForm, contact),
  };
}
