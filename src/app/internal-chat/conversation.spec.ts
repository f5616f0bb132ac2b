/*
 * Checks how a conversation is split into days and runs of messages, and which attachments count
 * as pictures.
 */
import { DateTime } from 'luxon';

import { attachmentType, conversationLines, fullTime } from './conversation';
import type { ChatMessage } from './internal-chat.model';

const now = DateTime.local(2026, 3, 5, 12);
/**
 * Only the two fields that the grouping reads are filled in. Times are made in the local zone and
 * stored in UTC, so the expected days hold wherever the test runs.
 */
const message = (userId: number, sent: DateTime) => ({ userId, createdDate: sent.toUTC().toISO()! }) as ChatMessage;

test('groups messages by day, and consecutive messages by their sender', () => {
  const yesterday = now.minus({ days: 1 });
  const lines = conversationLines(
    [
      message(1, now.minus({ years: 1 })),
      message(1, yesterday.endOf('day')),
      message(1, now.startOf('day')),
      message(1, now.startOf('day').plus({ minutes: 5 })),
      message(2, now.startOf('day').plus({ minutes: 6 })),
      message(2, now.startOf('day').plus({ minutes: 20 })),
    ],
    now,
  );
  // The third message comes a millisecond after the second, but a new day starts a new group. The
  // last one follows 14 minutes after its sender's previous message, more than the pause of ten.
  expect(lines.map(({ day, first }) => [day, first])).toEqual([
    ['Wednesday, March 5, 2025', true],
    ['Yesterday', true],
    ['Today', true],
    ['', false],
    ['', true],
    ['', true],
  ]);
  expect(fullTime(lines[4]!.message.createdDate)).toBe('03/05/2026 - 12:06am');
});

test.each([
  ['tap.jpg', 'image'],
  ['TAP.JPEG', 'image'],
  ['tap.Jpg', 'file'],
  ['lease.PDF', 'file'],
  ['jpgtools', 'file'],
])('the file %s is shown as "%s"', (name, type) => expect(attachmentType(name)).toBe(type));
