import { RecordDataType } from '../../../src/app/records/open-record.model.ts';
import type { EventCall } from '../../platform/events.ts';
import { isOn, optionalText, text, wholeNumber } from '../../platform/read.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Area } from '../../platform/area.ts';
import { showInJourney } from '../journey/timeline.service.ts';
import { announceChange } from '../records/announce.service.ts';
import { addRecordPart } from '../records/parts.service.ts';
import {
  chatOf,
  guestChatAnswer,
  guestMessages,
  guestWrites,
  hasUnread,
  isGuestOnline,
  journeyItem,
  staffWrites,
} from './guest-chat.service.ts';
import { findStay, stays, type Stay } from '../records/records.service.ts';
import { addSampleChats } from './sample.ts';

/** The chat between staff and guests: events on this side, the outbox page on the guest's. */
export const guestChatArea: Area = { name: 'guest-chat', setUp: addGuestChat, sample: addSampleChats };

function addGuestChat(server: Server): void {
  const { store, events, outbox } = server;
  const on = (event: string, handle: (stay: Stay, call: EventCall) => void) =>
    events.on(event, 'recordChat', (call) => {
      return handle(
        findStay(store, call.customer.id, wholeNumber(call.data['customerguestinstanceId'], 'customerguestinstanceId')),
        call,
      );
    });

  // A contact's page shows no chats: those are answered where the stay is open.
  addRecordPart(server, RecordDataType.chat, {
    shownTo: { right: 'recordChat', empty: { chattab: { chatmessages: [] } } },
    read: ({ stay }) => ({ chattab: { chatmessages: stay ? chatOf(store, stay) : [] } }),
  });
  showInJourney(server, ({ stay }, { user }) =>
    stay && isOn(user.security['recordChat']) ? chatOf(store, stay).map(journeyItem) : [],
  );

  on('customermessage', (stay, { user, data }) => {
    const attachment = optionalText(data['attachment'], 'attachment', 200) || null;
    if (attachment && server.files.find(attachment)?.customerId !== user.customerId)
      throw new Refusal(400, 'There is no such file');
    const message = attachment
      ? (optionalText(data['message'], 'message', 5000) ?? '')
      : text(data['message'], 'message', 5000);
    staffWrites(server, stay, user, message, attachment);
  });

  on('gueststatusrequest', ({ id }, { reply }) =>
    reply('gueststatus', { customerguestinstanceId: id, status: isGuestOnline(store, id) ? 1 : 0 }),
  );

  on('setlastreadguestcommunicationId', (stay, { data, user }) => {
    const read = wholeNumber(data['lastreadcommunicationId'], 'lastreadcommunicationId');
    if (!stay.chatAlert || hasUnread(store, stay.id, read)) return;
    stays(store).update(stay.id, { chatAlert: 0 });
    announceChange(server, stay.customerId, [{ guestId: stay.id }], { by: user });
  });

  outbox.takeAnswers(guestChatAnswer, ({ answer }, message) => {
    const stay = stays(store).get(
      guestMessages(store).get(Number(answer?.['messageId']))?.stayId ?? Number(answer?.['stayId']),
    );
    if (!stay) throw new Refusal(404, 'This stay is no longer there');
    guestWrites(server, stay, message);
  });
}
