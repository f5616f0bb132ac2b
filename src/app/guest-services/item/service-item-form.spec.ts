/*
 * Checks how the messages, events and hours of a service pass between its stored form and the
 * dialog's form. The cases run a service through `openedItem` and `itemValues`, as the dialog
 * does, and then look at the result.
 */
import type { ServiceItem } from '../service.model';
import { messageSelect, type TiedMessage } from './service-choices';
import { eventOf, itemValues, openedItem } from './service-item-form';

const messages: TiedMessage[] = [
  { CustomerMessageId: 1, Description: 'Thanks' },
  { CustomerMessageId: 2, Description: 'Welcome', workflowId: 1, customerEventId: 20 },
  { CustomerMessageId: 3, Description: 'Reminder', customerEventId: 30 },
  { CustomerMessageId: 4, Description: 'Farewell', customerEventId: 40 },
];

it('offers no workflow messages, and for an event only messages that have one', () => {
  const titles = (eventId: number | null) => messageSelect(null, eventId, messages).map(({ title }) => title);
  expect(titles(null)).toEqual(['None', 'Thanks', 'Reminder', 'Farewell']);
  expect(titles(30)).toEqual(['None', 'Reminder', 'Farewell']);
});

// Event 30 belongs to message 3, so choosing message 4 sends its event 40. Event 99 has no message
// at all and must still survive a save.
it.each([
  ["that wasn't changed", 30, {}, 30],
  ['that no longer exists', 99, {}, 99],
  ['that was replaced by another', 30, { customerMessageId: 4 }, 40],
  ['that was replaced by "None"', 30, { customerMessageId: 0 }, null],
  ['that was switched off', 30, { serviceScheduledMessage: false }, null],
])('the event of a scheduled message %s is sent correctly', (_case, customerEventId, change, sent) => {
  const stored = openedItem(
    { customerMessageId: null, customerEventId, serviceStartTime: '', serviceEndTime: '' } as ServiceItem,
    [],
    [],
    messages,
  );
  expect(eventOf({ ...itemValues(stored, 'utc'), ...change }, messages, stored)).toBe(sent);
});

it("shows the stored hour, also if the clocks skip it today, and otherwise the time in the customer's zone", () => {
  // 16:30 UTC is 22:00 in Kolkata. The start would be 12 there, so a 2 proves that `startHour`
  // wins.
  const times = { serviceStartTime: '2031-03-09T07:00Z', serviceEndTime: '2031-03-09T16:30Z', startHour: 2 };
  const values = itemValues(openedItem(times as ServiceItem, [], [], []), 'Asia/Kolkata');
  expect([values.serviceStartTime, values.serviceEndTime]).toEqual(['2', '22']);
});
