/*
 * Builds the form group of a rule's schedule, decides which of its fields are required, and
 * converts its dates and times for a request. A schedule can start from fixed dates or from a date
 * field or label of the record, and the required fields follow from what is filled in so far. The
 * group holds all the state: settleTimeTrigger derives everything from its current values, so it
 * has to run again after they change. sentTimeTrigger leaves the group as it is and returns a
 * converted copy.
 */
import { FormGroup, Validators } from '@angular/forms';
import type { DateTime } from 'luxon';
import { pairwise, startWith } from 'rxjs';

import { zonedMoment, zonedParts } from '../../../shared/dates/days';
import { wholeNumber } from '../../../shared/fields/whole-number';
import type { WorkflowTimeTrigger } from '../../workflow-rule.model';
import { configurationList, controlsFrom, dropMistakes, requireOnly, setEnabled } from './part-form';

/**
 * Sets only the validators that don't depend on other fields. Which fields are required is left to
 * settleTimeTrigger.
 */
export function createTimeTriggerGroup(given: Partial<WorkflowTimeTrigger>) {
  const make = controlsFrom(given);
  const group = new FormGroup({
    ...make.plain('workflowtimetriggerId', 'workflowtimetriggername', 'workflowtimetriggerdescription'),
    ...make.plain('transactionworkflowId', 'intervaltime', 'intervaltimetypeId', 'intervaldays', 'triggersql'),
    ...make.flags('norecordIds'),
    ...make.days('startdatestatic', 'enddatestatic'),
    ...make.times('starttimestatic', 'endtimestatic'),
    ...make.plain(
      'startdatefieldId',
      'startdatelabelId',
      'startdatelabelName',
      'startdateoffset',
      'startDateOffsetTypeId',
    ),
    ...make.plain('enddatefieldId', 'enddatelabelId', 'enddatelabelName', 'enddateoffset', 'endDateOffsetTypeId'),
    ...make.plain('starttimeoffset', 'starttimeOffsetTypeId', 'endtimeoffset', 'endtimeOffsetTypeId', 'configurations'),
    timeTriggerConfig: configurationList(given.configHintTimeTrigger),
  });
  const { intervaltime, startdateoffset, enddateoffset, starttimestatic, endtimestatic } = group.controls;
  // An interval must be at least 1. The offsets get no such minimum here, because usualStatus also
  // tells apart offsets of 0 or less.
  intervaltime.addValidators([Validators.min(1), wholeNumber]);
  for (const offset of [startdateoffset, enddateoffset]) offset.addValidators(wholeNumber);
  // Angular also emits unchanged values when validators change. Only a new start time may replace the end time.
  starttimestatic.valueChanges.pipe(startWith(starttimestatic.value), pairwise()).subscribe(([before, time]) => {
    // startWith supplies the first time, so even the first change has a value to compare with. If
    // 08:00 is emitted again, the end time stays; a change to 09:00 also sets the end time to
    // 09:00.
    if (time !== before) endtimestatic.setValue(time);
  });
  return group;
}

export type TimeTriggerGroup = ReturnType<typeof createTimeTriggerGroup>;
type Name = keyof TimeTriggerGroup['controls'];
type Values = ReturnType<TimeTriggerGroup['getRawValue']>;

const staticFields = ['startdatestatic', 'enddatestatic', 'starttimestatic', 'endtimestatic'] as const;
const dynamicFields = ['startdatefieldId', 'startdatelabelId', 'enddatefieldId', 'enddatelabelId'] as const;
const startOffset = ['startdateoffset', 'startDateOffsetTypeId'] as const;

/**
 * One of the two dates is enough. Times alone don't make a schedule static.
 */
export const isStatic = (trigger: Values): boolean => Boolean(trigger.startdatestatic || trigger.enddatestatic);
export const isDynamic = (trigger: Values): boolean => dynamicFields.some((name) => trigger[name]);
/**
 * An interval of 0 counts as entered, so it is reported as too small instead of being treated as
 * missing.
 */
export const hasInterval = (trigger: Values): boolean => trigger.intervaltime !== null || !!trigger.intervaltimetypeId;

export function settleTimeTrigger(group: TimeTriggerGroup): void {
  const trigger = group.getRawValue();
  // The flag stays enabled while it is set, even without a query, so that it can still be unset.
  setEnabled(group.controls.norecordIds, Boolean(trigger.norecordIds || trigger.triggersql));
  if (isStatic(trigger) && !isDynamic(trigger))
    dropMistakes(group.controls.startdateoffset, group.controls.enddateoffset);
  // A query that consists of spaces would hide the conditions, but would be stored as no query.
  const query = trigger.triggersql ? (['triggersql'] as const) : [];
  // For a new, empty schedule this requires the name, the interval with its type, the weekdays,
  // the four static fields, the start field and label, and the start offset with its type.
  requireOnly(group, ['workflowtimetriggername', ...query, ...intervalNeeds(trigger), ...windowNeeds(group)]);
}

/**
 * An interval takes precedence over weekdays. While neither is given, all three fields are
 * required, and the first one filled in releases the alternative.
 */
function intervalNeeds(trigger: Values): Name[] {
  if (hasInterval(trigger)) return ['intervaltime', 'intervaltimetypeId'];
  return trigger.intervaldays?.length ? ['intervaldays'] : ['intervaltime', 'intervaltimetypeId', 'intervaldays'];
}

/** The required fields for start and end. A new schedule also requires an offset, so that users decide on it. */
function windowNeeds(group: TimeTriggerGroup): readonly Name[] {
  const trigger = group.getRawValue();
  const isStored = trigger.workflowtimetriggerId !== null;
  // Unlike isStatic and isDynamic, this compares with null and the empty string, so an offset of 0
  // counts as filled in.
  const hasAny = (names: readonly Name[]) => names.some((name) => trigger[name] !== null && trigger[name] !== '');
  // Weekdays are enough for a stored schedule. A new one also needs at least one entry for its
  // start or end.
  if (trigger.intervaldays?.length && (isStored || hasAny([...staticFields, ...dynamicFields]))) return [];
  if (isStatic(trigger) && !isDynamic(trigger)) return staticFields;
  // A stored schedule without any offset remains valid, but once either the offset or its type is
  // filled in, both are required.
  const offset = isStored && !hasAny(startOffset) ? [] : startOffset;
  if (!isDynamic(trigger)) return [...staticFields, 'startdatefieldId', 'startdatelabelId', ...offset];
  if (trigger.startdatefieldId) return ['startdatefieldId', ...offset];
  // With only an end field or label, the start is still open, so both ways to choose it are
  // required.
  return trigger.startdatelabelId
    ? ['startdatelabelId', ...offset]
    : ['startdatefieldId', 'startdatelabelId', ...offset];
}

/** The schedule as a request sends it: in UTC, converted from the user's time zone. */
export function sentTimeTrigger(group: TimeTriggerGroup, zone: string) {
  const trigger = group.getRawValue();
  // Date and time are converted together because the date can shift: 00:30 on 5 May in a zone two
  // hours ahead of UTC becomes 22:30 on 4 May.
  const [startdatestatic, starttimestatic] = inUtc(trigger.startdatestatic, trigger.starttimestatic, zone);
  const [enddatestatic, endtimestatic] = inUtc(trigger.enddatestatic, trigger.endtimestatic, zone);
  return { ...trigger, startdatestatic, starttimestatic, enddatestatic, endtimestatic };
}

/** A time without a date is converted with today's date in that time zone, because summer time may differ. */
function inUtc(day: DateTime | null, time: string | null, zone: string) {
  const [today] = zonedParts(undefined, zone);
  // A date without a time is converted at noon, which keeps the same UTC date for zones from 11
  // hours behind to 12 hours ahead. The slice cuts seconds off, so "08:30:00" becomes "08:30".
  const moment = new Date(zonedMoment(day ?? today, time?.slice(0, 5) || '12:00', zone)).toISOString();
  // A missing date or time stays null, although a substitute was used to convert the other. The
  // time is cut from the ISO text: "2024-05-04T22:30:00.000Z" gives "22:30:00".
  return [day && moment, time ? moment.slice(11, 19) : null];
}
