import { ApplicationRef, inject } from '@angular/core';
import { debounceTime, first, type Observable, of, timeout } from 'rxjs';

/**
 * Emits once when the current page has been loaded and drawn, but after two seconds at the latest. Send requests that can wait
 * only after this, because browsers send just a few requests at the same time.
 */
export function injectPageSettled(): Observable<unknown> {
  return inject(ApplicationRef).isStable.pipe(
    debounceTime(80),
    first(Boolean),
    timeout({ first: 2000, with: () => of(true) }),
  );
}
