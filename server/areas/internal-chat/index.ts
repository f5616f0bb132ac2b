import { users } from '../../platform/accounts.ts';
import type { EventCall } from '../../platform/events.ts';
import { isOn, optionalText, text, wholeNumber } from '../../platform/read.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Area } from '../index.ts';
import { groups, members, messages, ownMembership, shownMessage, topicFor } from './groups.ts';
import { addSampleGroups } from './sample.ts';

/** Staff of one customer talk in groups; what happens in a group reaches its members alone. */
export const internalChatArea: Area = {
  name: 'internal-chat',
  setUp(server) {
    const { store, events } = server;

    server.post(
      '/checkTopicUser',
      (call) => {
        ownMembership(store, call, wholeNumber(call.body['topicId'], 'topicId'));
        return { member: true };
      },
      { right: 'chat' },
    );

    const on = (event: string, handle: (call: EventCall) => unknown) =>
      events.on(event, (call) => {
        if (!isOn(call.user.security['chat'])) throw new Refusal(403, 'You do not have the right to do this');
        return handle(call);
      });

    // Every console asks for its unread count, also of users who don't chat.
    events.on('getChatTopics', ({ user, reply }) => {
      const own = isOn(user.security['chat']) ? members(store).by('userId', user.id) : [];
      reply('sendChatTopics', own.map(({ groupId }) => topicFor(server, groupId, user.id)));
    });
    on('communicationrequest', (call) => {
      const { groupId } = memberOf(call, 'communicationtopicId');
      call.reply('communication', messages(store).by('groupId', groupId).map((message) => shownMessage(server, message)));
    });
    on('newcommunication', (call) => send(server, call));
    on('setlastreadcommunicationIdToMax', (call) => {
      const own = memberOf(call, 'communicationtopicId');
      members(store).update(own.id, { lastReadId: messages(store).by('groupId', own.groupId).at(-1)?.id ?? null });
      events.toUser(own.userId, 'setlastreadcommunicationIdToMax', { communicationtopicId: own.groupId });
    });
    on('addChatTopic', (call) => addGroup(server, call));
    on('addUserToTopic', (call) => {
      const { groupId } = memberOf(call, 'topicId');
      const added = users(store).get(wholeNumber(call.data['addUserId'], 'addUserId'));
      if (added?.customerId !== call.customer.id) throw new Refusal(404, 'There is no such user');
      const present = members(store).by('groupId', groupId);
      if (present.some(({ userId }) => userId === added.id)) return;
      // What was said before somebody came is there to read, but is nothing they missed.
      const lastReadId = messages(store).by('groupId', groupId).at(-1)?.id ?? null;
      members(store).insert({ groupId, userId: added.id, lastReadId });
      announceMembers(server, groupId);
    });
    on('removeUserFromTopic', (call) => {
      const { groupId } = memberOf(call, 'topicId');
      const removedId = wholeNumber(call.data['removeUserId'], 'removeUserId');
      const removed = members(store).by('groupId', groupId).find(({ userId }) => userId === removedId);
      if (!removed) return;
      members(store).remove(removed.id);
      announceMembers(server, groupId, [removedId]);
    });

    events.onPresence((userId, customerId, online) =>
      events.toCustomer(customerId, 'userStatus', { userId, status: online ? 1 : 0 }),
    );

    function memberOf(call: EventCall, field: string) {
      return ownMembership(store, call, wholeNumber(call.data[field], field));
    }

    function send({ files }: Server, call: EventCall) {
      const own = memberOf(call, 'communicationtopicId');
      const attachment = optionalText(call.data['attachment'], 'attachment', 300) || null;
      if (attachment && files.find(attachment)?.customerId !== call.customer.id) throw new Refusal(400, 'The file is not there');
      const said = attachment ? optionalText(call.data['message'], 'message', 10_000) : text(call.data['message'], 'message', 10_000);
      const message = messages(store).insert({
        groupId: own.groupId,
        userId: own.userId,
        text: said?.trim() ?? '',
        attachment,
        sentAt: new Date().toISOString(),
      });
      members(store).update(own.id, { lastReadId: message.id });
      const shown = shownMessage(server, message);
      for (const { userId } of members(store).by('groupId', own.groupId)) events.toUser(userId, 'newcommunication', shown);
    }
  },
  sample: addSampleGroups,
};

function addGroup(server: Server, { customer, user, data, reply }: EventCall): void {
  const { store, events } = server;
  const name = text(data['topicName'], 'topicName', 100).trim();
  const taken = groups(store)
    .by('customerId', customer.id)
    .some((group) => group.name.toLowerCase() === name.toLowerCase() && members(store).by('groupId', group.id).length > 0);
  if (taken) {
    reply('newTopicNameExists', {});
    return;
  }
  const { id } = groups(store).insert({ customerId: customer.id, name });
  members(store).insert({ groupId: id, userId: user.id, lastReadId: null });
  events.toUser(user.id, 'newTopic', topicFor(server, id, user.id));
}

/** Tells the members, and those who no longer are, who is in the group now. */
function announceMembers(server: Server, groupId: number, former: number[] = []): void {
  const present = members(server.store).by('groupId', groupId).map(({ userId }) => userId);
  for (const userId of [...present, ...former]) {
    server.events.toUser(userId, 'topicUsersUpdated', topicFor(server, groupId, userId));
  }
}
