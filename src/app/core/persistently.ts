import { retry, throwError, timer } from 'rxjs';

import { isWithoutAnswer } from './unanswered';

/**
 * For what can be done twice without harm: after a lost answer it is sent twice more. A page waits for a dozen answers, and
 * on a bad line it would nearly always lack one of them.
 */
export const persistently = <T>() =>
  retry<T>({
    count: 2,
    delay: (failure, times) =>
      isWithoutAnswer(failure) && navigator.onLine ? timer(times * 600) : throwError(() => failure),
  });
