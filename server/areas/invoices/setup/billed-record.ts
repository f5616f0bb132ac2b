import { field } from '../../../platform/fields.ts';
import { Refusal } from '../../../platform/refusal.ts';
import { linkableContacts, linkableStays, type Contact, type Stay } from '../../records/records.service.ts';

export const ofRecord = {
  stay: field.record(linkableStays).optional().sentAs('customerguestinstanceId'),
  contact: field.record(linkableContacts).optional().sentAs('guestmasterId'),
};

/** The id of the stay in a request, or else that of the contact. Refuses if it names neither. */
export function idsOf({ stay, contact }: { stay: Stay | null; contact: Contact | null }) {
  if (!stay && !contact) throw new Refusal(400, 'Say which record this is about');
  return { stayId: stay?.id ?? null, contactId: stay ? null : contact!.id };
}
