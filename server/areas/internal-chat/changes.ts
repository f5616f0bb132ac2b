import { ownUsers } from '../../platform/accounts.ts';
import { field } from '../../platform/fields.ts';
import type { Server } from '../../platform/server.ts';
import { findMember, groups, members, membership, newestId, ownGroups, topicFor } from './groups.ts';

const own = membership.sentAs('topicId');

/** The events that add groups and change their members. */
export function addGroupEvents(server: Server): void {
  const { store, events } = server;

  server.post('/checkTopicUser', 'chat', { own }, ({ sent }) => ({ member: sent.own.id }));

  events.on('addChatTopic', 'chat', { topicName: field.text(100) }, (call) => {
    const { customer, user, sent, reply } = call;
    // A group without members is in nobody's list, so its name can be used again.
    const taken = ownGroups
      .list(call)
      .some(
        ({ id, name }) =>
          name.toLowerCase() === sent.topicName.toLowerCase() && members(store).by('groupId', id).length,
      );
    if (taken) return reply('newTopicNameExists', {});
    const { id } = groups(store).insert({ customerId: customer.id, name: sent.topicName });
    members(store).insert({ groupId: id, userId: user.id, lastReadId: null });
    events.toUser(user.id, 'chat', 'newTopic', topicFor(server, id, user.id));
  });

  events.on('addUserToTopic', 'chat', { own, added: field.record(ownUsers).sentAs('addUserId') }, ({ sent }) => {
    const { groupId } = sent.own;
    if (findMember(store, groupId, sent.added.id)) return;
    // New members can read earlier messages, but these don't count as unread.
    members(store).insert({ groupId, userId: sent.added.id, lastReadId: newestId(store, groupId) });
    announceMembers(server, groupId);
  });

  events.on('removeUserFromTopic', 'chat', { own, removeUserId: field.id() }, ({ sent }) => {
    const removed = findMember(store, sent.own.groupId, sent.removeUserId);
    if (!removed) return;
    members(store).remove(removed.id);
    announceMembers(server, removed.groupId, [removed.userId]);
  });
}

/** Tells the present and former members of a group who is in it now. */
function announceMembers(server: Server, groupId: number, former: number[] = []): void {
  const present = members(server.store)
    .by('groupId', groupId)
    .map(({ userId }) => userId);
  for (const userId of [...present, ...former]) {
    server.events.toUser(userId, 'chat', 'topicUsersUpdated', topicFor(server, groupId, userId));
  }
}
