import type { DateTime } from 'luxon';
import { merge, type Subscription } from 'rxjs';

import { nights } from '../../shared/dates/days';
import type { RecordForm } from './record-form';

/**
 * The number of nights. Check-in is at 11:00 and check-out at 13:00, so a departure one day before the arrival also gives 0
 * nights.
 */
export function stayNights(arrival: DateTime, departure: DateTime): number {
  const days = nights(arrival, departure);
  return days < 0 ? days + 1 : days;
}

/** Updates the number of nights or days from the dates. `extra` is 1 if days are counted, otherwise 0. */
export function countNights({ controls }: RecordForm, extra: number): void {
  const { SessionStartDate: arrival, SessionEndDate: departure, numberOfDays } = controls;
  if (arrival.value && departure.value) {
    numberOfDays.setValue(stayNights(arrival.value, departure.value) + extra, { emitEvent: false });
  }
}

/** Keeps the arrival, the departure and the number of nights or days consistent when the user changes one of them. */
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
