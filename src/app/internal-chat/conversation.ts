import { computed, inject } from '@angular/core';
import { DateTime } from 'luxon';

import { Clock } from '../core/clock';
import { isPictureName } from '../core/upload.service';
import { shownDate } from '../shared/dates/shown-date.model';
import type { ChatMessage, ChatTopicMember } from './internal-chat.model';

export interface ConversationLine {
  message: ChatMessage;
  /** The day, above its first message. */
  day: string;
  /** Not right after another message of the same person. */
  first: boolean;
}

const pause = 10 * 60_000;

/** The present day on the user's own clock, as the messages' times are. */
export function injectOwnToday() {
  const { now } = inject(Clock);
  return computed(() => DateTime.fromMillis(now()).startOf('day'), { equal: (one, other) => +one === +other });
}

/** Puts the messages under their days and together what one person said in one go. */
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

/** The time of today's messages, the day of older ones. */
export function shortTime(createdDate: string, today: DateTime): string {
  const sent = DateTime.fromISO(createdDate);
  if (sent.hasSame(today, 'day')) return clockTime(createdDate);
  return shownDate(createdDate, sent > today.minus({ days: 6 }).startOf('day') ? 'weekday' : 'dayOfYear', 'local');
}

export const clockTime = (createdDate: string): string => shownDate(createdDate, 'time');

export const fullTime = (createdDate: string): string => shownDate(createdDate, 'dashedMoment');

/** Pictures are shown, anything else is offered for saving. */
export const attachmentType = (fileName: string) => (isPictureName(fileName) ? 'image' : 'file');

export const memberName = ({
  firstName,
  lastName,
  userName,
}: Pick<ChatTopicMember, 'firstName' | 'lastName' | 'userName'>): string =>
  [firstName, lastName].filter(Boolean).join(' ') || userName;
