import { effect, inject, Injector } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { FormControl } from '@angular/forms';
import type { DateTime } from 'luxon';
import { map, switchMap } from 'rxjs';

import { Clock } from '../../core/clock';
import { whenSeen } from '../../core/when-seen';
import { dayText, nights, pickedDay, today } from './days';

type DayControl = FormControl<DateTime | null>;

/**
 * Fills in today, or the day `from` which it is about. While nobody has entered anything in the form, it goes on with the day, and
 * those that were `reckoned` from it move along. `injector` is for who calls it after the start.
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

/** For what is shown until midnight only: asks for it once more, as soon as somebody looks at the page. */
export function onNewDay(renew: (today: DateTime) => void): void {
  inject(Clock)
    .newDay.pipe(
      switchMap((day) => whenSeen().pipe(map(() => pickedDay(day)!))),
      takeUntilDestroyed(),
    )
    .subscribe(renew);
}

/** A period that begins with today goes on with the day. */
export function goOnWithToday(start: () => DateTime | undefined, go: (today: DateTime) => void): void {
  let first = today();
  onNewDay((day) => {
    const shown = start();
    if (shown && dayText(shown) === dayText(first)) go(day);
    first = day;
  });
}
