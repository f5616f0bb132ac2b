import { computed, Injectable } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { fromEvent, map, merge, skip, timer } from 'rxjs';

import { todayText } from './property-zone';

/** A page may stay open for weeks: what depends on the time is computed from this. */
@Injectable({ providedIn: 'root' })
export class Clock {
  /** Moves on each minute, and at once for who comes back to a page that has slept. */
  readonly now = toSignal(
    merge(timer(60_000, 60_000), fromEvent(document, 'visibilitychange')).pipe(map(() => Date.now())),
    { initialValue: Date.now() },
  );
  /** "YYYY-MM-DD" at the property. */
  readonly today = computed(() => (this.now(), todayText()));
  /** Emits when a day begins there. */
  readonly newDay = toObservable(this.today).pipe(skip(1));
}
