import { type Observable, ReplaySubject } from 'rxjs';

/**
 * For an operation that sends when it is called: `return sendNow(this.#appServer.post(…))`.
 * Whoever subscribes to the result, now or later, gets the one reply and shows a failure; leaving doesn't cancel it.
 * `unheard` takes a failure that nobody waits for: pass the notices' `failed` for whatever the user asked for.
 */
export function sendNow<T>(request: Observable<T>, unheard: (failure: unknown) => void = console.error): Observable<T> {
  const reply = new ReplaySubject<T>(1);
  request.subscribe({
    next: (value) => reply.next(value),
    complete: () => reply.complete(),
    error: (failure: unknown) => {
      if (!reply.observed) unheard(failure);
      reply.error(failure);
    },
  });
  return reply.asObservable();
}
