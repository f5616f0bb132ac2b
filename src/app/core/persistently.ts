import { filter, retry, throwError, timer } from 'rxjs';

import { isWithoutAnswer } from './notices/failure-text';

/**
 * For what can be done twice without harm: after a lost answer it is sent twice more. A page waits for a dozen answers, and
 * on a bad line it would nearly always lack one of them. What is no longer `wanted` ends without a word.
 */
export const persistently = <T>(wanted = () => true) =>
  retry<T>({
    delay: (failure, times) =>
      !isWithoutAnswer(failure) || !navigator.onLine || (times > 2 && wanted())
        ? throwError(() => failure)
        : timer(times * 600).pipe(filter(wanted)),
  });
