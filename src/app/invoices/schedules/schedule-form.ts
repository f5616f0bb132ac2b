/*
 * Builds the form of a schedule and converts a stored schedule into its values. Which fields are
 * asked depends on four others: the frequency, the prorate label, and the kinds of start and end
 * date.
 */
import { FormGroup } from '@angular/forms';
import type { DateTime } from 'luxon';

import { pickedDay } from '../../shared/dates/days';
import { askedWhile } from '../../shared/forms/asked-while';
import { optional, preset, required } from '../../shared/forms/controls';
import { type InvoiceItemSchedule, ScheduleDate, ScheduleFrequency } from '../schedule.model';

export function scheduleForm() {
  const form = new FormGroup({
    invoiceitemschedulename: required(),
    invoiceitemschedulefrequencyId: required<number>(),
    custominvoiceitemschedulefrequency: required<number>(),
    refinvoiceitemschedulefrequencytypeId: required<number>(),
    paymenttermId: required<number>(),
    createfollowingii: preset(false),
    groupcharges: preset(false),
    createinpast: preset(false),
    proratelabelId: optional<number>(),
    prorate: optional<boolean>(),
    offsetdays: required<number>(),
    startdateconfigId: required<number>(),
    startDate: required<DateTime>(),
    startdatelabelId: required<number>(),
    enddateconfigId: required<number>(),
    endDate: required<DateTime>(),
    enddatelabelId: required<number>(),
  });
  askedWhile(
    form,
    ({ invoiceitemschedulefrequencyId: frequency, proratelabelId, startdateconfigId, enddateconfigId }) => {
      // A schedule that runs once has no end. The check is repeated for the date and the label,
      // because `enddateconfigId` alone could still ask for them. Weekly with a fixed end asks for
      // `endDate` but not for `enddatelabelId`; once asks for none of the three.
      const ends = frequency !== ScheduleFrequency.once;
      return {
        custominvoiceitemschedulefrequency: frequency === ScheduleFrequency.custom,
        refinvoiceitemschedulefrequencytypeId: frequency === ScheduleFrequency.custom,
        prorate: !proratelabelId,
        startDate: startdateconfigId === ScheduleDate.fixed,
        startdatelabelId: startdateconfigId === ScheduleDate.label,
        enddateconfigId: ends,
        endDate: ends && enddateconfigId === ScheduleDate.fixed,
        enddatelabelId: ends && enddateconfigId === ScheduleDate.label,
      };
    },
  );
  return form;
}

/**
 * Only the two dates need converting for the pickers; the page turns them back into UTC midnights
 * when it saves.
 */
export const scheduleValues = (schedule: InvoiceItemSchedule) => ({
  ...schedule,
  startDate: pickedDay(schedule.startDate),
  endDate: pickedDay(schedule.endDate),
});
