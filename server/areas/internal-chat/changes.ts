import { users } from '../../platform/accounts.ts';
import type { EventCall } from '../../platform/events.ts';
import { text, wholeNumber } from '../../platform/read.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { groups, members, newestId, ownMembership, topicFor } from './groups.ts';

export function addGroup(server: Server, { customer, user, data, reply }: EventCall): void {
  const { store, events } = server;
  const name = text(data['topicName'], 'topicName', 100).trim();
  // A group that everybody has left is in nobody's list: its name is free again.
  const taken = groups(store)
    .by('customerId', customer.id)
    .some(
      (group) => group.name.toLowerCase() === name.toLowerCase() && members(store).by('groupId', group.id).length > 0,
    );
  if (taken) {
    reply('newTopicNameExists', {});
    return;
  }
  const { id } = groups(store).insert({ customerId: customer.id, name });
  members(store).insert({ groupId: id, userId: user.id, lastReadId: null });
  events.toUser(user.id, 'newTopic', topicFor(server, id, user.id));
}

export function addMember(server: Server, call: EventCall): void {
  const { store } = server;
  const { groupId } = ownMembership(store, call, wholeNumber(call.data['topicId'], 'topicId'));
  const added = users(store).get(wholeNumber(call.data['addUserId'], 'addUserId'));
  if (added?.customerId !== call.customer.id) throw new Refusal(404, 'There is no such user');
  if (
    members(store)
      .by('groupId', groupId)
      .some(({ userId }) => userId === added.id)
  )
    return;
  // What was said before somebody came is there to read, but is nothing that they missed.
  members(store).insert({ groupId, userId: added.id, lastReadId: newestId(store, groupId) });
  announceMembers(server, groupId);
}

export function removeMember(server: Server, call: EventCall): void {
  const { store } = server;
  const { groupId } = ownMembership(store, call, wholeNumber(call.data['topicId'], 'topicId'));
  const removedId = wholeNumber(call.data['removeUserId'], 'removeUserId');
  const removed = members(store)
    .by('groupId', groupId)
    .find(({ userId }) => userId === removedId);
  if (!removed) return;
  members(store).remove(removed.id);
  announceMembers(server, groupId, [removedId]);
}

/** Tells the members, and those who no longer are, who is in the group now. */
function announceMembers(server: Server, groupId: number, former: number[] = []): void {
  const present = members(server.store)
    .by('groupId', groupId)
    .map(({ userId }) => userId);
  for (const userId of [...present, ...former]) {
    server.events.toUser(userId, 'topicUsersUpdated', topicFor(server, groupId, userId));
  }
}
