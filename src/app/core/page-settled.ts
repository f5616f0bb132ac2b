import { ApplicationRef, inject } from '@angular/core';
import { debounceTime, first, type Observable, of, timeout } from 'rxjs';

/**
 * Emits once, when the page that is being opened has its answers and is drawn, or has had two seconds for that.
 * What nobody waits for is asked for after it: browsers send only a few requests at a time.
 */
export function injectPageSettled(): Observable<unknown> {
  return inject(ApplicationRef).isStable.pipe(
    debounceTime(80),
    first(Boolean),
    timeout({ first: 2000, with: () => of(true) }),
  );
}
