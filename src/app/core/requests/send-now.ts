import { type Observable, ReplaySubject } from 'rxjs';

/**
 * Sends a request at once, also if nobody subscribes: `return sendNow(this.#appServer.post(…))`. Later subscribers get the same
 * reply, and unsubscribing doesn't cancel the request. `unheard` handles an error when there is no subscriber: pass the
 * notices' `failed` for an action of the user.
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
