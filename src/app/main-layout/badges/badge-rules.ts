/*
 * Pure functions that turn received lists into counts and put a count into the page title.
 */
import type { ChatTopic } from '../../internal-chat/internal-chat.model';
import type { StayRecord } from '../../records/record.model';
import type { BadgeCounts } from './badge-counts.model';

export const unreadMessages = (topics: Pick<ChatTopic, 'unreadCount'>[]): number =>
  topics.reduce((sum, { unreadCount }) => sum + (unreadCount ?? 0), 0);

/**
 * One of the three flags is enough.
 */
export const needingAttention = (stays: StayRecord[]): StayRecord[] =>
  stays.filter(({ guestAlert, chatAlert, childalertstatus }) => guestAlert || chatAlert || childalertstatus);

/** The number on the app's icon. */
export const totalOf = ({ recordViewBadgeCounts, guests, chat, tasks, comments }: BadgeCounts): number =>
  recordViewBadgeCounts.reduce((sum, { alertCount }) => sum + alertCount, 0) + guests + chat + tasks + comments;

/** The page's title with this count before it. A former count is replaced. */
export function countedTitle(title: string, guests: number): string {
  // Only digits in parentheses at the very start are removed, so other parentheses in the title
  // stay.
  const kept = title.replace(/^\(\d+\) /, '');
  return guests ? `(${guests}) ${kept}` : kept;
}

/**
 * The conversion makes 1 and '1' count alike. A missing alert becomes NaN and isn't counted.
 */
export const withAlert = (entries: { alert?: unknown }[]): number =>
  entries.filter(({ alert }) => Number(alert) === 1).length;
