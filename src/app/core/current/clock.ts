import { computed, Injectable } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { fromEvent, map, merge, skip, timer } from 'rxjs';

import { todayText } from './property-zone';

/**
 * The current time as signals. Use it for everything on the page that depends on the time, because a page may stay open for
 * weeks.
 */
@Injectable({ providedIn: 'root' })
export class Clock {
  /** Changes every minute, and at once when the user returns to the tab. */
  readonly now = toSignal(
    merge(timer(60_000, 60_000), fromEvent(document, 'visibilitychange')).pipe(map(() => Date.now())),
    { initialValue: Date.now() },
  );
  /** Today at the property, "YYYY-MM-DD". */
  readonly today = computed(() => (this.now(), todayText()));
  /** Emits at midnight at the property. */
  readonly newDay = toObservable(this.today).pipe(skip(1));
}
