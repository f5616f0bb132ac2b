/*
 * Puts the schedule of an automatic message into words. `scheduleWords` first asks `whyNever` for
 * a reason against sending, and only if there is none does it build the text from the start, the
 * repetition, the time of day and the active period. This order matters, because the second part
 * relies on what the checks have ruled out. The names of the days and of the interval come from
 * the caller and are only worded, while special cases are recognised by the codes in the values.
 */
import type { DateTime } from 'luxon';

import { dayText, today } from '../../shared/dates/days';
import { hasNoText, offsetInDays, usualStartTime } from '../../guest-messages/stored-message.model';
import { shownDate } from '../../shared/dates/shown-date.model';
import { once } from '../template-lists.model';
import type { MessageValues } from './message-controls';

/** The names of the chosen days and interval. */
interface ChosenNames {
  startDay?: string;
  endDay?: string;
  interval?: string;
}

interface ScheduleWords {
  sentence: string;
  /** Whether the message is never sent with these settings. */
  never: boolean;
}

/**
 * The unit that is worded as weeks. Any other unit, null included, is worded as days.
 */
const weeks = 2;
const shown = (day: DateTime) => shownDate(dayText(day));
/** The choices of "Scheduled Day" that need special treatment here. */
const [arrivalDay, departureDay, bookingDay, birthday, eventDate] = ['s1', 's2', 's3', 's4', '-'];

/** For example "2 days before Arrival Day". */
function counted(offset: number | null, unit: number | null, day: string): string {
  // The sign only chooses between "before" and "after": -1 in weeks gives "1 week before Arrival
  // Day". For 0 or null the day stands alone.
  const count = Math.abs(Number(offset ?? 0));
  if (!count) return day;
  const word = (unit === weeks ? 'week' : 'day') + (count === 1 ? '' : 's');
  return `${count} ${word} ${Number(offset) < 0 ? 'before' : 'after'} ${day}`;
}

/** Describes when an automatic message is sent, or why it is never sent. */
export function scheduleWords(values: MessageValues, names: ChosenNames): ScheduleWords {
  const reason = whyNever(values, names);
  if (reason) return { sentence: reason, never: true };

  const { startDateOffset, startDateOffsetTypeId, startAnchor, eventTime, timeframeStartDate, timeframeEndDate } =
    values;
  // `eventTime` can't be empty here, because `whyNever` gives a reason if both the name of the
  // start day and the event date are missing.
  const first = counted(startDateOffset, startDateOffsetTypeId, names.startDay ?? shown(eventTime!));
  const [from, until] = [values.messageTimeStart ?? usualStartTime, values.messageTimeEnd];
  // With the interval "Once", an offset of -2 days from "Arrival Day", a start at 09:00 and no end
  // time, this gives "Goes out once 2 days before Arrival Day after 09:00". The word "on" is used
  // only without an offset.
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
  const isOnceForArrival = !isRepeated(values) && startAnchor === arrivalDay;
  const sentences = [
    `${parts.join(' ')}.`,
    [eventDate, birthday].includes(startAnchor) && 'It goes to guests whose stay includes that day.',
    isOnceForArrival &&
      (Number(startDateOffset) < 0
        ? "If it can't go out that day, it comes the next day. Who books after that day doesn't get it."
        : 'It is sent only after the check-in.'),
    active.length && `Active ${active.join(' ')}.`,
  ];
  // Sentences that don't apply are false or 0 at this point and have to go before the rest is
  // joined.
  return { sentence: sentences.filter(Boolean).join(' '), never: false };
}

const isRepeated = ({ refIntervalId }: MessageValues) => refIntervalId !== null && refIntervalId !== once;

/** The last day on which the message is repeated. */
function endOf(values: MessageValues, { startDay, endDay }: ChosenNames): string {
  // The dynamic end comes first, but only if it is switched on and its day has a name. The end of
  // the event counts only if the start isn't a named day.
  if (values.fixedEndDate && endDay) return counted(values.endDateOffset, values.endDateOffsetTypeId, endDay);
  return !startDay && values.eventEndTime ? shown(values.eventEndTime) : 'the departure';
}

/**
 * Returns the first reason that applies, or an empty string if the message can be sent.
 */
function whyNever(values: MessageValues, names: ChosenNames): string {
  const { timeframeStartDate: from, timeframeEndDate: until, eventTime } = values;
  if (!values.messageStatus) return 'The message isn\'t sent while its status is "Disabled".';
  if (until && until < today()) return `The message is never sent. It was active until ${shown(until)}.`;
  if (from && until && until < from) return 'The message is never sent. Its end date is before its start date.';
  if (!values.messageRecipients.length) return 'Nobody gets the message. Choose the recipients under "To".';
  if (hasNoText(values)) return 'The message has no text yet.';
  if (!names.startDay && !eventTime) return 'The message has no date. Choose a scheduled day or an event date.';

  const start = offsetInDays(values.startDateOffset, values.startDateOffsetTypeId);
  if (isRepeated(values)) {
    const hasEnd = values.fixedEndDate && names.endDay;
    if (values.startAnchor === departureDay && start > 0 && !hasEnd)
      return 'The message is never sent. It starts after the departure, so it needs a "Dynamic End Date".';
    // Two offsets can be compared without knowing the stay only if they count from the same day. A
    // start of 3 and an end of 1 then mean that the end comes two days too early.
    const isOneDay = values.fixedEndDate && values.endAnchor !== '-' && values.endAnchor === values.startAnchor;
    const end = offsetInDays(values.endDateOffset, values.endDateOffsetTypeId);
    return isOneDay && end < start ? 'The message is never sent. Its end date is before its start date.' : '';
  }
  if (values.startAnchor === bookingDay && start < 0)
    return "The message is never sent. It can't go out before the booking.";
  // Only an event date gives a calendar day: 10 May with a start of -3 is 7 May. A named day
  // depends on the stay, so `day` stays undefined and the checks below don't apply.
  const day = names.startDay ? undefined : eventTime?.plus({ days: start });
  if (day && day < today()) return `The message is never sent. ${shown(day)} is in the past.`;
  const isOutside = day && ((from && day < from) || (until && day > until));
  return isOutside ? `The message is never sent. It isn't active on ${shown(day)}.` : '';
}
