import { Observable, TimeoutError } from 'rxjs';

/**
 * One question to a worker of its own, for work on foreign input that may never end. Fails with a `TimeoutError` then. The
 * time runs from the worker's first message: by that it tells that its code is there.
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
