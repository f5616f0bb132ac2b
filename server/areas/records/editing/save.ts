/*
 * Saves the details form of a contact and, if the request names one, of its stay. The body is
 * brought into one shape, `sent`, which `saveForm` takes twice: first with the contact's form,
 * then with the stay's. Each of the two results decides whether its record is announced, and both
 * feed the single reply.
 */
import type { RecordUpdateReply } from '../../../../src/app/records/open-record.model.ts';
import { optionalNumber, record, wholeNumber } from '../../../platform/read.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { RequestCall, Server } from '../../../platform/server.ts';
import { readLabels } from '../../labels/label-values.service.ts';
import { announceChange, announceContact } from '../announce.service.ts';
import { contactForm, saveForm, stayForm } from './record-forms.ts';
import { contacts, findContact, findStay } from '../records.service.ts';

/** Status and record type ride along in the form's record; they have requests of their own and are left alone here. */
export function saveDetails(server: Server, call: RequestCall): RecordUpdateReply {
  const { store } = server;
  const { customer, body, user } = call;
  const stayId = optionalNumber(body['guestId'], 'guestId');
  // An id of 0 counts as no stay, just like a missing one.
  const stay = stayId ? findStay(store, customer.id, stayId) : undefined;
  // With a stay, its own contact is used and a sent `guestMasterId` isn't read.
  const contact = findContact(
    store,
    customer.id,
    stay?.contactId ?? wholeNumber(body['guestMasterId'], 'guestMasterId'),
  );
  // The three dates and room keys follow the spread so that they override the body's own entries.
  const sent = {
    fields: {
      ...body,
      customerTabletid: body['customerTabletId'] ?? body['customerTabletid'],
      SessionStartDate: body['arrivalDate'] ?? body['SessionStartDate'],
      SessionEndDate: body['departureDate'] ?? body['SessionEndDate'],
    },
    labels: readLabels(call, body['labels'], body['availableTagIds']),
    loaded: body['asLoaded'] ? record(body['asLoaded'], 'asLoaded') : undefined,
  };

  const ofContact = saveForm(store, call, contactForm, contact, sent);
  // Read again, because `contact` was fetched before the form was saved.
  const { firstName, lastName } = contacts(store).get(contact.id)!;
  if (!firstName && !lastName) throw new Refusal(400, 'Enter a first or a last name');
  if (ofContact.transaction) announceContact(server, contact, user);
  const ofStay = stay && saveForm(store, call, stayForm, stay, sent);
  if (ofStay?.transaction) announceChange(server, customer.id, [{ guestId: stay!.id }], { by: user });

  const saved = `${stay ? (customer.words['guestAlt'] ?? 'Guest') : 'Contact'} details saved`;
  const replaced = [...ofContact.replaced, ...(ofStay?.replaced ?? [])].join(', ');
  // The stay's transaction goes before the contact's if both were changed.
  return {
    result: replaced ? `${saved}. A colleague had just changed this too: ${replaced}` : saved,
    transactionId: (ofStay?.transaction ?? ofContact.transaction)?.id,
  };
}
