import { Observable, TimeoutError } from 'rxjs';

/**
 * Sends one message to a new web worker and gives its answer. Use it for foreign input that could make a library loop for ever:
 * after the given time, the worker is stopped, and the observable fails with a `TimeoutError`. The time counts from the
 * worker's first message, with which it reports that its code is loaded.
 */
export const askWorker = <Answer>(start: () => Worker, question: unknown, milliseconds: number): Observable<Answer> =>
  new Observable<Answer>((asker) => {
    const worker = start();
    let limit: ReturnType<typeof setTimeout>;
    const ask = () => {
      worker.onmessage = ({ data }: MessageEvent<Answer>) => {
        asker.next(data);
        asker.complete();
      };
      worker.postMessage(question);
      limit = setTimeout(() => asker.error(new TimeoutError()), milliseconds);
    };
    worker.onmessage = ask;
    worker.onerror = () => asker.error('A part of the console could not be loaded. Please try again.');
    return () => {
      worker.terminate();
      clearTimeout(limit);
    };
  });
