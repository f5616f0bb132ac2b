import type { EventCall } from '../../platform/events.ts';
import { optionalText, text, wholeNumber } from '../../platform/read.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { members, messages, newestId, ownMembership, shownMessage } from './groups.ts';

const longest = 10_000;

export function sendMessage({ store, events, files }: Server, call: EventCall): void {
  const { data, customer } = call;
  const own = ownMembership(store, call, wholeNumber(data['communicationtopicId'], 'communicationtopicId'));
  const attachment = optionalText(data['attachment'], 'attachment', 300) || null;
  if (attachment && files.find(attachment)?.customerId !== customer.id) throw new Refusal(400, 'The file is not there');
  const said = attachment
    ? (optionalText(data['message'], 'message', longest) ?? '')
    : text(data['message'], 'message', longest);
  const message = messages(store).insert({
    groupId: own.groupId,
    userId: own.userId,
    text: said.trim(),
    attachment,
    sentAt: new Date().toISOString(),
  });
  members(store).update(own.id, { lastReadId: message.id });
  const shown = shownMessage({ store, files }, message);
  for (const { userId } of members(store).by('groupId', own.groupId)) events.toUser(userId, 'newcommunication', shown);
}

export function markRead({ store, events }: Server, call: EventCall): void {
  const own = ownMembership(store, call, wholeNumber(call.data['communicationtopicId'], 'communicationtopicId'));
  members(store).update(own.id, { lastReadId: newestId(store, own.groupId) });
  events.toUser(own.userId, 'setlastreadcommunicationIdToMax', { communicationtopicId: own.groupId });
}
