import { DateTime } from 'luxon';

import {
  offsetInDays,
  usualStartTime,
  type MessageSchedule,
} from '../../../src/app/guest-messages/stored-message.model.ts';
import { ModuleId } from '../../../src/app/labels/label.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { customers } from '../../platform/accounts.ts';
import { dayIn, dayPlus, daysBetween } from '../../platform/days.ts';
import type { Store } from '../../platform/store.ts';
import { replacedBy, transactions } from '../history/history.service.ts';
import { labels } from '../labels/labels.service.ts';
import { aboutRecord } from '../guest-messages/render.service.ts';
import type { StoredMessage } from '../guest-messages/stored-messages.service.ts';
import { labelValueOf } from '../guest-messages/tokens/label-tokens.service.ts';
import { birthdayDuring } from '../records/system-values.service.ts';
import { asStayed, contactOf, lastDayOf, stays, type Stay } from '../records/records.service.ts';
import { audienceOf, type StayTest } from './audience.ts';
import { interval } from './schedule-lists.ts';

type DayOf = (stay: Stay) => string | null | undefined;

/** The days on which a schedule can be based (`scheduledDays`). Date labels are handled separately. */
const scheduledDay = { arrival: 1, departure: 2, booking: 3, birthday: 4 } as const;

/** The stays that get a scheduled message on this day. */
export function* dueStays(store: Store, message: StoredMessage, day: string): Generator<Stay> {
  const { timeframeStartDate: first, timeframeEndDate: last } = message;
  if ((first && day < first) || (last && day > last)) return;
  const dayTests = [statusTest(day), dayTest(store, message, day)];
  const isDue = (stay: Stay) => dayTests.every((test) => test(asStayed(stay)));
  const tests = [
    ({ customerId }: Stay) => customerId === message.customerId,
    isDue,
    sinceTest(store, message, day, isDue),
    ...audienceOf(store, message),
  ];
  for (const stay of possibleStays(store, message, day)) {
    // Requests are handled between two messages and may have changed the stay. If so, it is checked again in the next minute.
    if (tests.every((test) => test(stay)) && stays(store).get(stay.id) === stay) yield stay;
  }
}

export const isOnce = ({ refIntervalId }: MessageSchedule): boolean =>
  (refIntervalId ?? interval.once) === interval.once;

/** For a message that is sent once: the day on which the schedule must be based, so that the message is due on `day`. */
const countedFrom = ({ startDateOffset, startDateOffsetTypeId }: MessageSchedule, day: string) =>
  dayPlus(day, { days: -offsetInDays(startDateOffset, startDateOffsetTypeId) });

/**
 * The day of a stay from which a message counts, and the date of this day if the message is due on `day`. Bookings, birthdays and
 * events have no `anchor`, because they don't move with the stay.
 */
export const anchorOf = (message: MessageSchedule, day: string) => ({
  anchor:
    message.isTag === '1'
      ? `label ${message.refScheduledDayId}`
      : { [scheduledDay.arrival]: 'arrival', [scheduledDay.departure]: 'departure' }[Number(message.refScheduledDayId)],
  anchorDate: countedFrom(message, day),
});

/** Narrows down the stays by an index if possible. The schedule is checked every minute, and most stays are long over. */
function possibleStays(store: Store, message: StoredMessage, day: string): readonly Stay[] {
  const { customerId, refScheduledDayId, isTag, startDateOffset, fixedEndDate, isTagEnd, endDateOffset } = message;
  const all = stays(store);
  const fields = {
    [scheduledDay.arrival]: 'arrival',
    [scheduledDay.departure]: 'departure',
    [scheduledDay.booking]: 'bookedOn',
  } as const;
  const field = isTag !== '1' && fields[refScheduledDayId as keyof typeof fields];
  const leavingOn = (last: string) => [...new Set([...all.by('departure', last), ...all.by('endedOn', last)])];
  if (field && isOnce(message)) {
    const counted = countedFrom(message, day);
    return field === 'departure' ? leavingOn(counted) : all.by(field, counted);
  }
  const hasEnd = fixedEndDate && !isOnce(message);
  const [isLabel, lastOffset] = hasEnd ? [isTagEnd, endDateOffset] : [isTag, startDateOffset];
  const mayFollowStay = isLabel === '1' || Number(lastOffset) > 0;
  if (mayFollowStay) return all.by('customerId', customerId);
  const leaving = leavingOn(day).filter(({ statusFlag }) => statusFlag === StayStatus.checkedOut);
  return [...all.by('statusFlag', StayStatus.reserved), ...all.by('statusFlag', StayStatus.checkedIn), ...leaving];
}

/**
 * Before the arrival, a message goes to reserved stays, during the stay to checked-in ones, and after it to checked-out ones.
 */
const statusTest =
  (day: string): StayTest =>
  ({ arrival, departure, statusFlag }) => {
    if (statusFlag === StayStatus.checkedOut) return day >= departure;
    if (day < arrival) return statusFlag === StayStatus.reserved;
    return statusFlag === StayStatus.checkedIn && day <= departure;
  };

/** Tests whether the message is due for a stay on this day. */
function dayTest(store: Store, message: StoredMessage, day: string): StayTest {
  const counted = countedFrom(message, day);
  const startOf = dayReader(store, message, message.refScheduledDayId, message.isTag);
  if (isOnce(message)) return (stay) => startOf(stay) === counted;

  const isActive = endTest(store, message, day);
  return (stay) => {
    if (!isActive(stay)) return false;
    const start = startOf(stay);
    return Boolean(start) && start! <= counted && isRepeatedOn(message.refIntervalId!, start!, counted);
  };
}

/** Tests whether the last day of a repeated message isn't before `day`. */
export function endTest(store: Store, message: StoredMessage, day: string): StayTest {
  const { fixedEndDate, refScheduledDayIdEnd: endId, endDateOffset, endDateOffsetTypeId } = message;
  const hasEnd = Boolean(fixedEndDate) && Number(endId) > 0;
  const endOf = hasEnd ? dayReader(store, message, endId, message.isTagEnd) : defaultEnd(message);
  const lastCounted = hasEnd ? dayPlus(day, { days: -offsetInDays(endDateOffset, endDateOffsetTypeId) }) : day;
  return (stay) => (endOf(stay) ?? '') >= lastCounted;
}

/** The last day of a repeated message without an end: the end of the event, or the departure. */
const defaultEnd = ({ refScheduledDayId, eventEndTime }: StoredMessage): DayOf =>
  !Number(refScheduledDayId) && eventEndTime ? () => eventEndTime : ({ departure }) => departure;

function isRepeatedOn(intervalId: number, start: string, day: string): boolean {
  if (intervalId === interval.weekly) return daysBetween(start, day) % 7 === 0;
  if (intervalId !== interval.monthly) return true;
  const [year, month] = [
    Number(day.slice(0, 4)) - Number(start.slice(0, 4)),
    Number(day.slice(5, 7)) - Number(start.slice(5, 7)),
  ];
  return dayPlus(start, { months: 12 * year + month }) === day;
}

/**
 * Reads the day on which a schedule is based. A day that doesn't belong to the stay, such as an event, must fall into the stay.
 */
function dayReader(store: Store, message: StoredMessage, id: unknown, isTag: unknown): DayOf {
  if (isTag === '1') return labelledDay(store, message, Number(id));
  switch (Number(id)) {
    case scheduledDay.arrival:
      return ({ arrival }) => arrival;
    case scheduledDay.departure:
      return ({ departure }) => departure;
    case scheduledDay.booking:
      return ({ bookedOn }) => bookedOn;
    case scheduledDay.birthday:
      return (stay) => birthdayDuring(stay, contactOf(store, stay).dateOfBirth);
  }
  const { eventTime, eventEndTime } = message;
  return ({ arrival, departure }) =>
    eventTime && arrival <= (eventEndTime ?? eventTime) && departure >= eventTime ? eventTime : undefined;
}

function labelledDay(store: Store, { customerId }: StoredMessage, tagId: number): DayOf {
  const customer = customers(store).get(customerId)!;
  const isOfStay = labels(store).get(tagId)?.moduleId.includes(ModuleId.stay);
  return (stay) => {
    if (isOfStay) return stay.labels.find((value) => value.tagId === tagId)?.valuedate?.slice(0, 10);
    const day = labelValueOf(store, tagId, aboutRecord(store, { customer }, stay))?.valuedate?.slice(0, 10);
    return day && day >= stay.arrival && day <= stay.departure ? day : undefined;
  };
}

/**
 * Leaves out messages that were due for the stay before they were scheduled, or before it was booked.
 *
 * On the day of the check-out, a guest who has left still gets what was due when its time began. So an early check-out makes no
 * message due that begins before it. On the next day, only messages that begin after the check-out may still be sent.
 */
function sinceTest(store: Store, message: StoredMessage, day: string, isDue: StayTest): StayTest {
  const { scheduledSince = '', customerId, isTag } = message;
  const zone = customers(store).get(customerId)!.timeZone;
  const begin = DateTime.fromISO(`${day}T${timesOf(message).from}`, { zone })
    .toJSDate()
    .toISOString();
  const isNextDay = day < dayIn(zone);
  const hasLeft = ({ statusFlag }: Stay) => statusFlag === StayStatus.checkedOut;
  return (stay) => {
    if (day < (stay.bookedOn ?? '')) return false;
    if (begin < scheduledSince && isDue(stayAt(store, stay, scheduledSince))) return false;
    // The day of a label doesn't depend on the check-out, and staff may enter it later, for example when they return a deposit.
    if (isTag === '1' || !hasLeft(stay) || lastDayOf(stay) !== day) return true;
    const then = stayAt(store, stay, begin);
    return isDue(then) && (hasLeft(then) || !isNextDay);
  };
}

/** The stay as it was at this time. If it was entered later, it counts as cancelled. */
function stayAt(store: Store, stay: Stay, time: string): Stay {
  const later = transactions(store)
    .by('subject', `stay ${stay.id}`)
    .filter(({ at }) => at > time);
  return {
    ...stay,
    ...(later.some(({ created }) => created) ? { statusFlag: StayStatus.cancelled } : replacedBy(later)),
  };
}

/** The time of day at which a message may be sent, as "HH:mm". */
export const timesOf = ({ messageTimeStart, messageTimeEnd }: MessageSchedule) => ({
  from: timeOn24Hours(messageTimeStart ?? usualStartTime),
  until: messageTimeEnd ? timeOn24Hours(messageTimeEnd) : '24:00',
});

function timeOn24Hours(time: string): string {
  const [hour, minute] = [Number(time.slice(0, 2)) % 12, time.slice(3, 5)];
  return `${String(hour + (time.endsWith('PM') ? 12 : 0)).padStart(2, '0')}:${minute}`;
}
