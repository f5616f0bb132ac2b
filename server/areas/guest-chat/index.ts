/*
 * Connects the guest chat to the console and the outbox. Staff messages and read marks come in as
 * events, and a guest's replies come in as answers to outbox letters. The chat also appears as a
 * part of the stay's record and as items in its journey. Storing and sending are left to the chat
 * service, while the handlers here check the input and decide when the alert on a stay ends.
 */
import { may } from '../../../src/app/core/session/rights.model.ts';
import { RecordDataType } from '../../../src/app/records/open-record.model.ts';
import type { Area } from '../../platform/area.ts';
import { field } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { optionalFile } from '../files/uploads.service.ts';
import { guestChatAnswer } from '../guest-messages/letters.service.ts';
import { showInJourney } from '../journey/timeline.service.ts';
import { announceChange } from '../records/announce.service.ts';
import { addRecordPart } from '../records/parts.service.ts';
import { ownStays, stays } from '../records/records.service.ts';
import {
  chatOf,
  guestMessages,
  guestWrites,
  hasUnread,
  isGuestOnline,
  journeyItem,
  lastReadId,
  markRead,
  staffWrites,
} from './guest-chat.service.ts';
import { addSampleChats } from './sample.ts';

/**
 * The console sends the id as customerguestinstanceId, and the handlers get the stay record
 * itself.
 */
const ofStay = { stay: field.record(ownStays).sentAs('customerguestinstanceId') };

/** The chat between staff and guests. Staff use events, and guests the outbox page. */
export const guestChatArea: Area = { name: 'guest-chat', setUp: addGuestChat, sample: addSampleChats };

function addGuestChat(server: Server): void {
  const { store, events, outbox } = server;

  // The page of a contact has no chat. Staff answer on the page of the stay.
  addRecordPart(server, RecordDataType.chat, {
    shownTo: { right: 'recordChat', empty: { chattab: { chatmessages: [] } } },
    read: ({ stay }) => ({ chattab: { chatmessages: stay ? chatOf(store, stay) : [] } }),
  });
  // The journey is put together for one user, so without the right to the chat its items are left
  // out.
  showInJourney(server, ({ stay }, { user }) =>
    stay && may(user, 'recordChat') ? chatOf(store, stay).map(journeyItem) : [],
  );

  // Both parts may be missing on their own, since a file can be sent without text. The handler
  // refuses a message that has neither.
  const written = { ...ofStay, message: field.html(5000).or(''), attachment: optionalFile };
  events.on('customermessage', 'recordChat', written, ({ sent, user }) => {
    if (!sent.attachment && !sent.message) throw new Refusal(400, '"message" is missing');
    staffWrites(server, sent.stay, user, sent.message, sent.attachment);
  });

  events.on('gueststatusrequest', 'recordChat', ofStay, ({ sent: { stay }, reply }) =>
    reply('gueststatus', { customerguestinstanceId: stay.id, status: isGuestOnline(store, stay.id) ? 1 : 0 }),
  );

  const readUpTo = { ...ofStay, lastreadcommunicationId: field.id() };
  // The mark is stored before the alert is considered, because it counts per user while the alert
  // belongs to the stay. If the guest wrote messages 7 and 9, reading up to 7 keeps the alert, and
  // reading up to 9 sets it to 0.
  events.on('setlastreadguestcommunicationId', 'recordChat', readUpTo, ({ sent, user }) => {
    markRead(store, sent.stay.id, user.id, sent.lastreadcommunicationId);
    if (!sent.stay.chatAlert || hasUnread(store, sent.stay.id, sent.lastreadcommunicationId)) return;
    announceChange(server, [stays(store).update(sent.stay.id, { chatAlert: 0 })], { by: user });
  });
  events.on('getlastreadguestcommunicationId', 'recordChat', ofStay, ({ sent: { stay }, user }) => ({
    customerguestinstanceId: stay.id,
    lastreadcommunicationId: lastReadId(store, stay.id, user.id),
  }));

  outbox.takeAnswers(guestChatAnswer, ({ answer }, message) => {
    // The message's present stay comes first. If the letter names stay 5 but its message has moved
    // to stay 9 in a merge, the reply goes to 9. The stay in the letter counts only if the message
    // is gone.
    const stay = stays(store).get(
      guestMessages(store).get(Number(answer?.['messageId']))?.stayId ?? Number(answer?.['stayId']),
    );
    if (!stay) throw new Refusal(404, 'This stay is no longer there');
    guestWrites(server, stay, message);
  });
}
