import type { DateTime } from 'luxon';
import { merge, type Subscription } from 'rxjs';

import { nights } from '../../shared/dates/days';
import type { RecordForm } from './record-form';

/**
 * From 11:00 on the day of arrival to 13:00 on the day of departure: a departure the day before the arrival makes 0 nights too.
 */
export function stayNights(arrival: DateTime, departure: DateTime): number {
  const days = nights(arrival, departure);
  return days < 0 ? days + 1 : days;
}

/** Shows the number that belongs to the dates. `extra` is 1 where days are counted, else 0. */
export function countNights({ controls }: RecordForm, extra: number): void {
  const { SessionStartDate: arrival, SessionEndDate: departure, numberOfDays } = controls;
  if (arrival.value && departure.value) {
    numberOfDays.setValue(stayNights(arrival.value, departure.value) + extra, { emitEvent: false });
  }
}

/** Keeps arrival, departure and the number of nights or days in agreement, whichever of them is changed. */
export function keepPeriod(form: RecordForm, extra: () => number): Subscription {
  const { SessionStartDate: arrival, SessionEndDate: departure, numberOfDays } = form.controls;
  const following = merge(arrival.valueChanges, departure.valueChanges).subscribe(() => countNights(form, extra()));
  following.add(
    numberOfDays.valueChanges.subscribe((number) => {
      if (number === null || !Number.isInteger(number) || !arrival.value) return;
      const day = arrival.value.plus({ days: number - extra() });
      if (day.isValid) departure.setValue(day, { emitEvent: false });
    }),
  );
  return following;
}
