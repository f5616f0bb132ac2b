/*
 * Keeps the staff chat groups, their members and their messages in three collections, and turns
 * them into the form that the console gets. A group's unread count is not stored: it follows from
 * the last message id that each member has read. Requests that name a group go through
 * `membership`, which yields the user's own member record or refuses.
 */
import type { ChatMessage, ChatTopic } from '../../../src/app/internal-chat/internal-chat.model.ts';
import { users } from '../../platform/accounts.ts';
import { field } from '../../platform/fields.ts';
import { Owned } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { fullName } from '../staff/staff.service.ts';

export interface Group extends Stored {
  customerId: number;
  name: string;
}

/**
 * A user has at most one record per group. The store is not told of this rule, so code that adds
 * members checks `findMember` first.
 */
export interface Member extends Stored {
  groupId: number;
  userId: number;
  /**
   * The id of the newest message that the member has read, or null if there is none.
   */
  lastReadId: number | null;
}

export interface Message extends Stored {
  groupId: number;
  userId: number;
  text: string;
  attachment: string | null;
  sentAt: string;
}

export const groups = (store: Store) => store.collection<Group>('staffChatGroups');
export const ownGroups = new Owned('group', groups);
export const members = (store: Store) => store.collection<Member>('staffChatMembers');
export const messages = (store: Store) => store.collection<Message>('staffChatMessages');

/** The field for a group id. It gives the user's membership, and refuses users who aren't members. */
export const membership = field.id().map((groupId, { store, user }) => {
  // `findMember` is declared further down, which works because this runs only when a request is
  // read. A group that doesn't exist has no members, so it gets the same refusal.
  const own = findMember(store, groupId, user.id);
  if (!own) throw new Refusal(403, 'You do not have access to this group');
  return own;
});

export const findMember = (store: Store, groupId: number, userId: number): Member | undefined =>
  members(store)
    .by('groupId', groupId)
    .find((member) => member.userId === userId);

/**
 * Takes the last message listed for the group, so it relies on the store listing them by ascending
 * id.
 */
export const newestId = (store: Store, groupId: number): number | null =>
  messages(store).by('groupId', groupId).at(-1)?.id ?? null;

/** A group as the console gets it, with the unread messages of this member. */
export function topicFor(server: Server, groupId: number, userId: number): ChatTopic {
  const { store, events } = server;
  const inGroup = members(store).by('groupId', groupId);
  const sent = messages(store).by('groupId', groupId);
  const newest = sent.at(-1);
  // Null and a missing membership both become 0, so every message from others counts as unread.
  // With 5 as the last read id and messages 4, 6 and 7, of which 6 is the user's own, the count is
  // 1. Users who were just removed come here without a membership, too.
  const lastRead = inGroup.find((member) => member.userId === userId)?.lastReadId ?? 0;
  return {
    communicationtopicId: groupId,
    topicName: groups(store).get(groupId)!.name,
    maxcommunicationId: newest?.id ?? null,
    lastMessage: newest ? shownMessage(server, newest) : null,
    unreadCount: sent.filter((message) => message.id > lastRead && message.userId !== userId).length,
    topicUsers: inGroup.map((member) => {
      const { username, firstName, lastName } = users(store).get(member.userId)!;
      return {
        userId: member.userId,
        userName: fullName(store, member.userId) || username,
        firstName,
        lastName,
        lastreadcommunicationId: member.lastReadId,
        onlinestatus: events.isOnline(member.userId),
        communicationtopicId: groupId,
      };
    }),
  };
}

/**
 * The group must still exist, since the customer is read from it. `attachmentName` is null without
 * an attachment, and also when its file can't be found.
 */
export function shownMessage({ store, files }: Pick<Server, 'store' | 'files'>, message: Message): ChatMessage {
  return {
    communicationId: message.id,
    communicationtopicId: message.groupId,
    userId: message.userId,
    userName: fullName(store, message.userId),
    message: message.text,
    attachment: message.attachment,
    attachmentName: message.attachment && (files.find(message.attachment)?.originalName ?? null),
    senderActorId: 2,
    customerId: groups(store).get(message.groupId)!.customerId,
    createdDate: message.sentAt,
  };
}
