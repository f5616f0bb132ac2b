/*
 * Answers the requests of the dialogs that send messages. Some answers are whole lists: the
 * customer's messages, and one object with the choices for a message's settings, part fixed and
 * part looked up for the asker. The others resolve something the dialog has picked, such as a
 * label or a contact, into addresses, or fetch the journey entries of a sent message. Records
 * named in a request are looked up on behalf of the asker, so the answer depends on who asks.
 */
import { notificationChannels } from '../../../src/app/core/channels.model.ts';
import type { MessageMetadata } from '../../../src/app/guest-messages/stored-message.model.ts';
import { users } from '../../platform/accounts.ts';
import { isAtWork } from '../../platform/credentials.ts';
import { field } from '../../platform/fields.ts';
import { numbered } from '../../platform/lists.ts';
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { journeyOf } from '../journey/journey.service.ts';
import { customerLabels, ownLabels } from '../labels/labels.service.ts';
import { companyLimit } from '../record-views/record-view.service.ts';
import { linkableContacts, linkableStays } from '../records/records.service.ts';
import { ownRooms, ownRoomTypes } from '../rooms/rooms.service.ts';
import { listedDepartments, listedEmployees } from '../staff/staff.service.ts';
import { labelAddress } from './recipients.ts';
import { senders } from './sending.ts';
import { sentMessages } from './sent-messages.service.ts';
import { listedMessage, orderedMessages } from './stored-messages.service.ts';
import { aboutTarget, target } from './target.service.ts';

/**
 * The helper gets only key names and texts, so the ids can depend on nothing but the order here.
 * Stored messages refer to these ids: add new entries at the end, and don't reorder.
 */
const fixedLists = {
  messageTypes: numbered('refCustomerMessageTypeId', 'Description', [
    'Guest',
    'Maintenance',
    'Invoice',
    'Non-Record Based',
    'Room',
    'Document',
  ]),
  guestInstanceTypes: numbered('guestinstancetypeId', 'Description', [
    'Single',
    'Master',
    'Child',
    'All',
    'Single and Master',
    'Single and Child',
    'Master and Child',
  ]),
  scheduledDays: numbered('refScheduledDayId', 'messageToBeSentOn', [
    'Arrival Day',
    'Departure Day',
    'Booking Day',
    'Birthday',
  ]),
  notificationTypes: notificationChannels,
};

function metadata(asker: Asker): MessageMetadata {
  // Labels that are switched off are not offered. Both label lists in the answer below are this
  // same array.
  const labels = customerLabels(asker.store, asker.user.customerId)
    .filter(({ active }) => active)
    .map(({ id, tagName, moduleId, tagValueTypeId }) => ({ tagId: id, tagName, moduleId, tagValueTypeId }));
  return {
    ...fixedLists,
    labelsByModule: labels,
    labelsByType: labels,
    messageRecipients: listedEmployees(asker)
      .filter(({ userId }) => isAtWork(asker.store, users(asker.store).get(userId)!))
      .map(({ userId, firstName, lastName, userName }) => ({ userId, firstname: firstName, lastName, userName })),
    departments: listedDepartments(asker),
    roomTypes: ownRoomTypes.list(asker).map(({ id, roomTypeName }) => ({ roomTypeId: id, roomTypeName })),
  };
}

/** The lists for the dialogs that send messages. */
export function addLists(server: Server): void {
  const { store } = server;

  server.get('/customerMessage/getMessagesByCustomer', 'everyone', (call) => ({
    customerMessages: orderedMessages(call).map((message) => listedMessage(store, message)),
  }));
  server.get('/customerMessage/getMessagesMetaData', 'everyone', metadata);
  // The answer has one entry for each of the four ids, in this order. If several messages share a
  // workflow, the first in the customer's order gives the text; if none has it, the text is empty.
  server.post('/guest/getWorkflowforToolTip', 'everyone', (call) =>
    [1, 2, 3, 4].map((workflowId) => ({
      workflowId,
      Description: orderedMessages(call).find((message) => message.workflowId === workflowId)?.Description ?? '',
    })),
  );

  const ofLabel = { ...target, label: field.record(ownLabels).sentAs('tagId') };
  server.get('/customerMessage/getTagRecipient', senders, ofLabel, (call) =>
    labelAddress(store, call.sent.label.id, aboutTarget(call, call.sent)),
  );

  const contact = field.record(linkableContacts).sentAs('guestmasterId');
  // A missing address is null in the store. As undefined, it is left out of the JSON answer.
  server.get('/guest/getguestmaster', senders, { contact }, ({ sent }) => ({
    result: [{ email: sent.contact.email ?? undefined, MobilePhone: sent.contact.MobilePhone ?? undefined }],
  }));

  const ofTask = { id: field.id().sentAs('guestinstancemessagegroupId') };
  server.post('/guestMessages/getTaskMessages', ['taskManager', 'recordTasks', 'recordJourney'], ofTask, (call) => {
    const { id } = call.sent;
    const { stayId, contactId, roomId } = sentMessages(store).get(id) ?? {};
    // The order matters, because a message about a stay can name its contact too: with stayId 7
    // and contactId 3, access is decided by stay 7. An unknown id leaves all three undefined and
    // ends as a search for a room without an id.
    const kind = stayId ? 'stay' : contactId ? 'contact' : 'room';
    const record = { stay: linkableStays, contact: linkableContacts, room: ownRooms }[kind].find(
      call,
      stayId ?? contactId ?? roomId,
    );
    // For a room, a user who is limited to a company is refused even if the room was found. The
    // answer is the same as for an unknown id.
    if (!record || (kind === 'room' && companyLimit(call))) throw new Refusal(404, 'There is no such message');
    const entries = journeyOf(store, [kind, record.id]).filter((entry) => entry['guestinstancemessagegroupId'] === id);
    return { result: { guestMessages: { [id]: entries } } };
  });
}
