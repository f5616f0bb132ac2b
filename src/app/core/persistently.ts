import { retry } from 'rxjs';

/** For what every page needs: it is asked for twice more before it counts as failed. */
export const persistently = <T>() => retry<T>({ count: 2, delay: 2000 });
