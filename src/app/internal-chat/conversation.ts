import { computed, inject } from '@angular/core';
import { DateTime } from 'luxon';

import { Clock } from '../core/current/clock';
import { isPictureName } from '../core/requests/upload.service';
import { shownDate } from '../shared/dates/shown-date.model';
import type { ChatMessage, ChatTopicMember } from './internal-chat.model';

export interface ConversationLine {
  message: ChatMessage;
  /** The heading with the day. Empty except for the first message of a day. */
  day: string;
  /** Whether the message before this one is from another person or was sent much earlier. */
  first: boolean;
}

const pause = 10 * 60_000;

/** Today in the user's time zone, because the times of messages are shown in it too. */
export function injectOwnToday() {
  const { now } = inject(Clock);
  return computed(() => DateTime.fromMillis(now()).startOf('day'), { equal: (a, b) => +a === +b });
}

/** Prepares the messages for display: grouped by day, and consecutive messages by their sender. */
export function conversationLines(messages: ChatMessage[], today: DateTime): ConversationLine[] {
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
  return shownDate(day.toISO(), day.hasSame(today, 'year') ? 'namedDay' : 'namedDayAndYear');
}

/** The time of a message that was sent today, or the day of an older one. */
export function shortTime(createdDate: string, today: DateTime): string {
  const sent = DateTime.fromISO(createdDate);
  if (sent.hasSame(today, 'day')) return clockTime(createdDate);
  return shownDate(createdDate, sent > today.minus({ days: 6 }).startOf('day') ? 'weekday' : 'dayOfYear', 'local');
}

export const clockTime = (createdDate: string): string => shownDate(createdDate, 'time');

export const fullTime = (createdDate: string): string => shownDate(createdDate, 'dashedMoment');

/** How an attachment is shown: as a picture, or as a file to download. */
export const attachmentType = (fileName: string) => (isPictureName(fileName) ? 'image' : 'file');

export const memberName = ({
  firstName,
  lastName,
  userName,
}: Pick<ChatTopicMember, 'firstName' | 'lastName' | 'userName'>): string =>
  [firstName, lastName].filter(Boolean).join(' ') || userName;
