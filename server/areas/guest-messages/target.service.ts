import { demand, type Call } from '../../platform/endpoint.ts';
import { field, type Sent } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import { journeyRooms } from '../journey/journey.service.ts';
import { ownContacts, ownStays } from '../records/records.service.ts';
import { aboutRecord, type About } from './render.service.ts';

/** The fields that name the stay, contact or room of a text. In a query, "null" means none. */
export const target = {
  stayId: idOrNull().sentAs('customerGuestInstanceId').like(1),
  contactId: idOrNull().sentAs('guestMasterId'),
  roomId: idOrNull().sentAs('customerTabletId'),
};

function idOrNull() {
  return field
    .text(20)
    .or('null')
    .must('a number', (id) => /^(\d+|null)$/.test(id))
    .map((id) => Number(id) || null)
    .like(null);
}

/** The data of the stay, contact or room for which a text is filled in. Refuses records that the user may not see. */
export function aboutTarget(call: Call, { stayId, contactId, roomId }: Sent<typeof target>): About {
  if (stayId) return aboutRecord(call.store, call, ownStays.get(call, stayId));
  if (contactId) return aboutRecord(call.store, call, ownContacts.get(call, contactId));
  if (!roomId) throw new Refusal(400, 'Name a stay, a contact or a room');
  demand(call.user, ['manage', 'admin']);
  return { customer: call.customer, sender: call.user, room: journeyRooms.get(call, roomId) };
}
