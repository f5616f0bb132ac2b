/*
 * Builds the form for one rate and converts between it and the `Rate` model. `showRate` turns date
 * strings into day objects for the pickers, and `enteredRate` turns them back.
 */
import { FormGroup } from '@angular/forms';

import { pickedDay, utcNoon } from '../../shared/dates/days';
import { optional, preset, required } from '../../shared/forms/controls';
import { timeFrameControls, typeControls } from '../rate-controls';
import type { Rate } from '../rate.model';

/** The form for one rate of a timeline. The pickers report the names that belong to the ids. */
export const rateForm = () =>
  new FormGroup({
    ...typeControls(optional<number>()),
    price: required<number>(),
    ...timeFrameControls(),
    companyId: optional<number>(),
    companyName: optional(),
    payorId: optional<number>(),
    contactName: optional(),
    assignedguestinstanceId: optional<number>(),
    assignedRecord: optional(),
    isExpense: preset(false),
    optional: preset(false),
    description: optional(),
    invoiceItemTemplateId: optional<number>(),
    invoiceItemScheduleId: optional<number>(),
  });

export type RateForm = ReturnType<typeof rateForm>;

/**
 * `reset` also leaves the form pristine and untouched, which tells a rate that was just shown from
 * an edited one. A company id of 0 becomes null.
 */
export function showRate(form: RateForm, rate: Rate): void {
  form.reset({
    ...rate,
    startdate: pickedDay(rate.startdate),
    enddate: pickedDay(rate.enddate),
    companyId: rate.companyId || null,
    isExpense: Boolean(rate.isExpense),
    optional: Boolean(rate.optional),
  });
}

/**
 * Returns only fields that have a control, so an edited rate has to be merged with its old values.
 * Missing or invalid dates become null.
 */
export function enteredRate(form: RateForm): Rate {
  const { startdate, enddate, assignedRecord, ...rate } = form.getRawValue();
  return {
    ...rate,
    startdate: startdate?.isValid ? utcNoon(startdate) : null,
    enddate: enddate?.isValid ? utcNoon(enddate) : null,
    assignedRecord: rate.assignedguestinstanceId ? assignedRecord : null,
  };
}
