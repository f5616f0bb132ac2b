import { effect, inject, Injector } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { FormControl } from '@angular/forms';
import type { DateTime } from 'luxon';
import { map, switchMap } from 'rxjs';

import { Clock } from '../../core/current/clock';
import { whenSeen } from '../../core/current/when-seen';
import { dayText, nights, pickedDay, today } from './days';

type DayControl = FormControl<DateTime | null>;

/**
 * Sets a date field to today, or to the day `from`. If the page stays open over midnight and the form is still untouched, the
 * field moves on to the new day, and so do the fields in `reckoned`, whose days were calculated from it. Pass an `injector`
 * when you call it outside of an injection context.
 */
export function startToday(
  control: DayControl,
  { from = today(), reckoned = [] as DayControl[], injector = inject(Injector) } = {},
): void {
  const clock = injector.get(Clock);
  let given = from;
  control.setValue(given);
  const follow = () => {
    const days = nights(given, pickedDay(clock.today())!);
    if (days <= 0 || control.root.dirty || control.value !== given) return;
    control.setValue((given = given.plus({ days })));
    for (const other of reckoned) if (other.value) other.setValue(other.value.plus({ days }));
  };
  effect(follow, { injector });
}

/** Calls `renew` after midnight, or later, when the user next looks at the page. */
export function onNewDay(renew: (today: DateTime) => void): void {
  inject(Clock)
    .newDay.pipe(
      switchMap((day) => whenSeen().pipe(map(() => pickedDay(day)!))),
      takeUntilDestroyed(),
    )
    .subscribe(renew);
}

/** A shown period that begins with today moves on to the new day after midnight. */
export function goOnWithToday(start: () => DateTime | undefined, go: (today: DateTime) => void): void {
  let first = today();
  onNewDay((day) => {
    const shown = start();
    if (shown && dayText(shown) === dayText(first)) go(day);
    first = day;
  });
}
