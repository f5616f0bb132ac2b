import type { DateTime } from 'luxon';

import { dayText, today } from '../../shared/dates/days';
import { hasNoText, offsetInDays, usualStartTime } from '../../guest-messages/stored-message.model';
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
/** The choices of "Scheduled Day" with a meaning of their own here. */
const [departureDay, birthday, eventDate] = ['s2', 's4', '-'];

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

  const { startDateOffset, startDateOffsetTypeId, startAnchor, eventTime, timeframeStartDate, timeframeEndDate } =
    values;
  const first = counted(startDateOffset, startDateOffsetTypeId, names.startDay ?? shown(eventTime!));
  const [from, until] = [values.messageTimeStart ?? usualStartTime, values.messageTimeEnd];
  const parts = [
    `Goes out ${names.interval?.toLowerCase() ?? ''}`.trim(),
    isRepeated(values)
      ? `from ${first} until ${endOf(values, names)}`
      : Number(startDateOffset)
        ? first
        : `on ${first}`,
    until ? `between ${from} and ${until}` : `after ${from}`,
  ];
  const active = [
    timeframeStartDate && `from ${shown(timeframeStartDate)}`,
    timeframeEndDate && `until ${shown(timeframeEndDate)}`,
  ].filter(Boolean);
  const sentences = [
    `${parts.join(' ')}.`,
    [eventDate, birthday].includes(startAnchor) && 'It goes to guests whose stay includes that day.',
    active.length && `Active ${active.join(' ')}.`,
  ];
  return { sentence: sentences.filter(Boolean).join(' '), never: false };
}

const isRepeated = ({ refIntervalId }: MessageValues) => refIntervalId !== null && refIntervalId !== once;

/** The day on which it is repeated for the last time. */
function endOf(values: MessageValues, { startDay, endDay }: ChosenNames): string {
  if (values.fixedEndDate && endDay) return counted(values.endDateOffset, values.endDateOffsetTypeId, endDay);
  return !startDay && values.eventEndTime ? shown(values.eventEndTime) : 'the departure';
}

function whyNever(values: MessageValues, names: ChosenNames): string {
  const { timeframeStartDate: from, timeframeEndDate: until, eventTime } = values;
  if (!values.messageStatus) return 'It doesn\'t go out while its status is "Disabled".';
  if (until && until < today()) return `It never goes out: it was active until ${shown(until)}.`;
  if (from && until && until < from) return 'It never goes out: it ends before it starts.';
  if (!values.messageRecipients.length) return 'It goes out to nobody: choose the recipients under "To".';
  if (hasNoText(values)) return 'It has no text yet, and would go out empty.';
  if (!names.startDay && !eventTime) return 'It has no day to go out on: choose a scheduled day or an event date.';

  const start = offsetInDays(values.startDateOffset, values.startDateOffsetTypeId);
  if (isRepeated(values)) {
    const hasEnd = values.fixedEndDate && names.endDay;
    if (values.startAnchor === departureDay && start > 0 && !hasEnd)
      return 'It never goes out: it starts after the departure, so it needs a "Dynamic End Date".';
    const isOneDay = values.fixedEndDate && values.endAnchor !== '-' && values.endAnchor === values.startAnchor;
    const end = offsetInDays(values.endDateOffset, values.endDateOffsetTypeId);
    return isOneDay && end < start ? 'It never goes out: it ends before it starts.' : '';
  }
  const day = names.startDay ? undefined : eventTime?.plus({ days: start });
  if (day && day < today()) return `It never goes out: ${shown(day)} is over.`;
  const isOutside = day && ((from && day < from) || (until && day > until));
  return isOutside ? `It never goes out: it isn't active on ${shown(day)}.` : '';
}
