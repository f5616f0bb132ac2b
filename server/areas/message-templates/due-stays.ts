import { DateTime } from 'luxon';

import {
  offsetInDays,
  usualStartTime,
  type MessageSchedule,
} from '../../../src/app/guest-messages/stored-message.model.ts';
import { ModuleId } from '../../../src/app/labels/label.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { customers } from '../../platform/accounts.ts';
import { dayPlus, daysBetween } from '../../platform/days.ts';
import type { Store } from '../../platform/store.ts';
import { labels } from '../labels/labels.service.ts';
import { aboutRecord } from '../messages/render.service.ts';
import type { StoredMessage } from '../messages/stored-messages.service.ts';
import { labelValueOf } from '../messages/tokens/label-tokens.service.ts';
import { hasNewStatus } from '../records/editing/booking.service.ts';
import { birthdayDuring } from '../records/lists/system-values.service.ts';
import { contactOf, stays, type Stay } from '../records/records.service.ts';
import { audienceOf, type StayTest } from './audience.ts';
import { interval } from './schedule-lists.ts';

type DayOf = (stay: Stay) => string | null | undefined;

/** The ids of the days from which a schedule can count (`scheduledDays`); those of date labels are apart. */
const scheduledDay = { arrival: 1, departure: 2, booking: 3, birthday: 4 } as const;

/** The stays to which a scheduled message goes for this day. */
export function* dueStays(store: Store, message: StoredMessage, day: string): Generator<Stay> {
  const { timeframeStartDate: first, timeframeEndDate: last } = message;
  if ((first && day < first) || (last && day > last)) return;
  const tests = [
    ({ customerId }: Stay) => customerId === message.customerId,
    statusTest(day),
    dayTest(store, message, day),
    sinceTest(store, message, day),
    ...audienceOf(store, message),
  ];
  for (const stay of possibleStays(store, message, day)) {
    // Requests run between two messages. What they have changed is looked at in the next minute.
    if (tests.every((test) => test(stay)) && stays(store).get(stay.id) === stay) yield stay;
  }
}

export const isOnce = ({ refIntervalId }: MessageSchedule): boolean =>
  (refIntervalId ?? interval.once) === interval.once;

/** The day on which the schedule counts from for those who get the message on `day`, if it goes out once. */
const countedFrom = ({ startDateOffset, startDateOffsetTypeId }: MessageSchedule, day: string) =>
  dayPlus(day, { days: -offsetInDays(startDateOffset, startDateOffsetTypeId) });

/** This is asked every minute, and most of the stays are over: only where it has to, it looks at all of them. */
function possibleStays(store: Store, message: StoredMessage, day: string): readonly Stay[] {
  const { customerId, refScheduledDayId, isTag, startDateOffset, fixedEndDate, isTagEnd, endDateOffset } = message;
  const all = stays(store);
  const fields = {
    [scheduledDay.arrival]: 'arrival',
    [scheduledDay.departure]: 'departure',
    [scheduledDay.booking]: 'bookedOn',
  } as const;
  const field = isTag !== '1' && fields[refScheduledDayId as keyof typeof fields];
  if (field && isOnce(message)) return all.by(field, countedFrom(message, day));
  const hasEnd = fixedEndDate && !isOnce(message);
  const [isLabel, lastOffset] = hasEnd ? [isTagEnd, endDateOffset] : [isTag, startDateOffset];
  const mayFollowStay = isLabel === '1' || Number(lastOffset) > 0;
  if (mayFollowStay) return all.by('customerId', customerId);
  const leaving = all.by('departure', day).filter(({ statusFlag }) => statusFlag === StayStatus.checkedOut);
  return [...all.by('statusFlag', StayStatus.reserved), ...all.by('statusFlag', StayStatus.checkedIn), ...leaving];
}

/** A message is for reserved stays before their arrival, from then on for checked-in ones, and then for checked-out ones. */
const statusTest =
  (day: string): StayTest =>
  ({ arrival, departure, statusFlag }) => {
    if (day < arrival) return statusFlag === StayStatus.reserved;
    if (day > departure) return statusFlag === StayStatus.checkedOut;
    return statusFlag === StayStatus.checkedIn || (day === departure && statusFlag === StayStatus.checkedOut);
  };

/** Whether the message goes out on this day. */
function dayTest(store: Store, message: StoredMessage, day: string): StayTest {
  const counted = countedFrom(message, day);
  const startOf = dayReader(store, message, message.refScheduledDayId, message.isTag);
  if (isOnce(message)) return (stay) => startOf(stay) === counted;

  const { fixedEndDate, refScheduledDayIdEnd: endId, endDateOffset, endDateOffsetTypeId, refIntervalId } = message;
  const hasEnd = Boolean(fixedEndDate) && Number(endId) > 0;
  const endOf = hasEnd ? dayReader(store, message, endId, message.isTagEnd) : defaultEnd(message);
  const lastCounted = hasEnd ? dayPlus(day, { days: -offsetInDays(endDateOffset, endDateOffsetTypeId) }) : day;
  return (stay) => {
    const end = endOf(stay);
    if (!end || end < lastCounted) return false;
    const start = startOf(stay);
    return Boolean(start) && start! <= counted && isRepeatedOn(refIntervalId!, start!, counted);
  };
}

/** Without an end day, it is repeated until the event is over or the guest leaves. */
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

/** Reads the day from which a schedule counts. One that isn't the stay's own, like an event, has to fall into the stay. */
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
 * Nothing works backwards: what was due before the message was scheduled, or before the stay was booked, is left out. Who has
 * checked in or out since then still gets what that day brings.
 */
function sinceTest(store: Store, message: StoredMessage, day: string): StayTest {
  const { scheduledSince, customerId } = message;
  const zone = customers(store).get(customerId)!.timeZone;
  const dueAt = DateTime.fromISO(`${day}T${timesOf(message).from}`, { zone }).toMillis();
  const isLater = !scheduledSince || dueAt >= Date.parse(scheduledSince);
  return ({ id, bookedOn }) => day >= (bookedOn ?? '') && (isLater || hasNewStatus(store, id, scheduledSince));
}

/** "HH:mm" */
export const timesOf = ({ messageTimeStart, messageTimeEnd }: MessageSchedule) => ({
  from: timeOn24Hours(messageTimeStart ?? usualStartTime),
  until: messageTimeEnd ? timeOn24Hours(messageTimeEnd) : '24:00',
});

function timeOn24Hours(time: string): string {
  const [hour, minute] = [Number(time.slice(0, 2)) % 12, time.slice(3, 5)];
  return `${String(hour + (time.endsWith('PM') ? 12 : 0)).padStart(2, '0')}:${minute}`;
}
