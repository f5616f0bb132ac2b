import type { DateTime } from 'luxon';

import { dayText, today } from '../../shared/dates/days';
import { channelParts } from '../../guest-messages/stored-message.model';
import { shownDate } from '../../shared/dates/shown-date';
import { once } from '../template-lists.model';
import type { MessageValues } from './message-controls';

/** What the lists call the chosen days and interval. */
interface ChosenNames {
  startDay?: string;
  endDay?: string;
  interval?: string;
}

interface ScheduleWords {
  sentence: string;
  /** It stays unsent as it is set. */
  never: boolean;
}

const weeks = 2;
const shown = (day: DateTime) => shownDate(dayText(day));
const daysIn = (offset: number | null, unit: number | null) => Number(offset ?? 0) * (unit === weeks ? 7 : 1);

/** "2 days before Arrival Day". */
function counted(offset: number | null, unit: number | null, day: string): string {
  const count = Math.abs(Number(offset ?? 0));
  if (!count) return day;
  const word = (unit === weeks ? 'week' : 'day') + (count === 1 ? '' : 's');
  return `${count} ${word} ${Number(offset) < 0 ? 'before' : 'after'} ${day}`;
}

/** When an automatic message goes out, or why it never does. */
export function scheduleWords(values: MessageValues, names: ChosenNames): ScheduleWords {
  const reason = whyNever(values, names);
  if (reason) return { sentence: reason, never: true };

  const { startDateOffset, startDateOffsetTypeId, eventTime, timeframeStartDate, timeframeEndDate } = values;
  const first = counted(startDateOffset, startDateOffsetTypeId, names.startDay ?? shown(eventTime!));
  const isRepeated = values.refIntervalId !== null && values.refIntervalId !== once;
  const last = isRepeated && values.fixedEndDate && names.endDay;
  const [from, until] = [values.messageTimeStart, values.messageTimeEnd];
  const parts = [
    `Goes out ${names.interval?.toLowerCase() ?? ''}`.trim(),
    isRepeated ? `from ${first}` : Number(startDateOffset) ? first : `on ${first}`,
    last && `until ${counted(values.endDateOffset, values.endDateOffsetTypeId, last)}`,
    from && until ? `between ${from} and ${until}` : from ? `after ${from}` : until && `before ${until}`,
  ];
  const active = [
    timeframeStartDate && `from ${shown(timeframeStartDate)}`,
    timeframeEndDate && `until ${shown(timeframeEndDate)}`,
  ].filter(Boolean);
  const sentence = `${parts.filter(Boolean).join(' ')}.`;
  return { sentence: active.length ? `${sentence} Active ${active.join(' ')}.` : sentence, never: false };
}

/** Whether none of its channels has a text. A picture is one too. */
function isEmpty({ refNotificationTypeId, messageText, emailText, conciergeText }: MessageValues): boolean {
  const by = channelParts(refNotificationTypeId);
  const texts = [by.text && messageText, (by.email || by.fax) && emailText, by.push && conciergeText];
  return texts.every((text) => !text || !text.replace(/<(?!img)[^>]*>|&nbsp;/g, '').trim());
}

function whyNever(values: MessageValues, names: ChosenNames): string {
  const { timeframeStartDate: from, timeframeEndDate: until, eventTime } = values;
  if (!values.messageStatus) return 'It doesn\'t go out while its status is "Disabled".';
  if (until && until < today()) return `It never goes out: it was active until ${shown(until)}.`;
  if (from && until && until < from) return 'It never goes out: it ends before it starts.';
  if (!values.messageRecipients.length) return 'It goes out to nobody: choose the recipients under "To".';
  if (isEmpty(values)) return 'It has no text yet, and would go out empty.';
  if (!names.startDay && !eventTime) return 'It has no day to go out on: choose a scheduled day or an event date.';

  const start = daysIn(values.startDateOffset, values.startDateOffsetTypeId);
  const isRepeated = values.refIntervalId !== null && values.refIntervalId !== once;
  if (isRepeated) {
    const isOneDay = values.fixedEndDate && values.endAnchor !== '-' && values.endAnchor === values.startAnchor;
    const end = daysIn(values.endDateOffset, values.endDateOffsetTypeId);
    return isOneDay && end < start ? 'It never goes out: it ends before it starts.' : '';
  }
  const day = names.startDay ? undefined : eventTime?.plus({ days: start });
  if (day && day < today()) return `It never goes out: ${shown(day)} is over.`;
  const isOutside = day && ((from && day < from) || (until && day > until));
  return isOutside ? `It never goes out: it isn't active on ${shown(day)}.` : '';
}
