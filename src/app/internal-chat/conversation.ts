import { DateTime } from 'luxon';

import type { ChatMessage, ChatTopicMember } from './internal-chat.model';

export interface ConversationLine {
  message: ChatMessage;
  /** The day, above its first message. */
  day: string;
  /** Not right after another message of the same person. */
  first: boolean;
}

const pause = 10 * 60_000;

/** Puts the messages under their days and together what one person said in one go. */
export function conversationLines(messages: ChatMessage[], today: DateTime = DateTime.now()): ConversationLine[] {
  let previous: { userId: number; sent: DateTime } | undefined;
  return messages.map((message) => {
    const sent = DateTime.fromISO(message.createdDate);
    const sameDay = previous?.sent.hasSame(sent, 'day') ?? false;
    const goesOn =
      sameDay && previous!.userId === message.userId && sent.toMillis() - previous!.sent.toMillis() < pause;
    previous = { userId: message.userId, sent };
    return { message, day: sameDay ? '' : dayName(sent, today), first: !goesOn };
  });
}

function dayName(day: DateTime, today: DateTime): string {
  if (day.hasSame(today, 'day')) return 'Today';
  if (day.hasSame(today.minus({ days: 1 }), 'day')) return 'Yesterday';
  return day.toFormat(day.hasSame(today, 'year') ? 'cccc, LLLL d' : 'cccc, LLLL d, yyyy');
}

/** The time of today's messages, the day of older ones. */
export function shortTime(createdDate: string, today: DateTime = DateTime.now()): string {
  const sent = DateTime.fromISO(createdDate);
  if (sent.hasSame(today, 'day')) return clockTime(createdDate);
  return sent.toFormat(sent > today.minus({ days: 6 }).startOf('day') ? 'ccc' : 'LLL d');
}

export const clockTime = (createdDate: string): string => DateTime.fromISO(createdDate).toFormat('h:mm a');

export const fullTime = (createdDate: string): string =>
  DateTime.fromISO(createdDate).toFormat('LL/dd/yyyy - hh:mma').toLowerCase();

/** Pictures are shown, anything else is offered for saving. */
export function attachmentType(fileName: string): 'image' | 'file' {
  const endings = ['.jpg', '.jpeg', '.bmp', '.png', '.gif'];
  return endings.some((ending) => fileName.includes(ending) || fileName.includes(ending.toUpperCase()))
    ? 'image'
    : 'file';
}

export const memberName = ({
  firstName,
  lastName,
  userName,
}: Pick<ChatTopicMember, 'firstName' | 'lastName' | 'userName'>): string =>
  [firstName, lastName].filter(Boolean).join(' ') || userName;
