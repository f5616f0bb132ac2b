/*
 * Registers the events that list the messages of a group, add one, and mark the group as read. The
 * sent `communicationtopicId` is turned into the sender's own membership, and the handlers take
 * group and user from there, not from other sent values.
 */
import { field } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { optionalFile } from '../files/uploads.service.ts';
import { members, membership, messages, newestId, shownMessage } from './groups.ts';

const own = membership.sentAs('communicationtopicId');
const said = { own, message: field.text(10_000).or(''), attachment: optionalFile };

/** The events for the messages of a group and for what each member has read. */
export function addTalkEvents(server: Server): void {
  const { store, events } = server;

  events.on('communicationrequest', 'chat', { own }, ({ sent, reply }) => {
    const inGroup = messages(store).by('groupId', sent.own.groupId);
    reply(
      'communication',
      inGroup.map((message) => shownMessage(server, message)),
    );
  });

  events.on('newcommunication', 'chat', said, ({ sent: { own, message: text, attachment } }) => {
    // A missing text counts as empty, so a file alone is enough for a message.
    if (!text && !attachment) throw new Refusal(400, '"message" is missing');
    const { groupId, userId } = own;
    const message = messages(store).insert({ groupId, userId, text, attachment, sentAt: new Date().toISOString() });
    // Without this, the authors would see their own message as unread.
    members(store).update(own.id, { lastReadId: message.id });
    const shown = shownMessage(server, message);
    for (const member of members(store).by('groupId', groupId))
      events.toUser(member.userId, 'chat', 'newcommunication', shown);
  });

  events.on('setlastreadcommunicationIdToMax', 'chat', { own }, ({ sent: { own } }) => {
    members(store).update(own.id, { lastReadId: newestId(store, own.groupId) });
    // Only the reader's own consoles are told, so that they can all clear the count.
    events.toUser(own.userId, 'chat', 'setlastreadcommunicationIdToMax', { communicationtopicId: own.groupId });
  });
}
