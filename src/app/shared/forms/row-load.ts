import { untracked } from '@angular/core';
import { concat, map, type Observable, of } from 'rxjs';

/**
 * An editor's `load` for a form that opens with a row of a list: it shows the row at once, and then, as before each save, what
 * the server has stored. `id` names the member that tells which row it is; without a row the form is for a new one.
 */
export function rowLoad<T extends object>(
  row: () => T | undefined,
  id: keyof T,
  newest: () => Observable<readonly T[]>,
): () => Observable<T | undefined> | undefined {
  let isShown = false;
  return () => {
    const given = untracked(row);
    if (!given) return undefined;
    const stored = newest().pipe(map((rows) => rows.find((one) => Number(one[id]) === Number(given[id]))));
    if (isShown) return stored;
    isShown = true;
    return concat(of(given), stored);
  };
}
