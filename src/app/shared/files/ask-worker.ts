import { Observable, timeout } from 'rxjs';

/** One question to a worker of its own, for work on foreign input that may never end. Fails with a `TimeoutError` then. */
export const askWorker = <Answer>(start: () => Worker, question: unknown, milliseconds: number): Observable<Answer> =>
  new Observable<Answer>((asker) => {
    const worker = start();
    worker.onmessage = ({ data }: MessageEvent<Answer>) => {
      asker.next(data);
      asker.complete();
    };
    worker.onerror = () => asker.error('A part of the console could not be loaded. Please try again.');
    worker.postMessage(question);
    return () => worker.terminate();
  }).pipe(timeout(milliseconds));
