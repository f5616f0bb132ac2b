import { untracked } from '@angular/core';
import { map, type Observable } from 'rxjs';

type Row<T> = () => T | undefined;
type Newest<T> = () => Observable<readonly T[]>;

/**
 * Among an editor's options, for a form that opens with a row of a list: it is shown at once, and the server is asked for
 * what is stored. `id` names the member that tells which row it is; without a row the form is for a new one.
 */
export const editedRow = <T extends object>(row: Row<T>, id: keyof T, newest: Newest<T>) => ({
  row,
  load: storedRow(row, id, newest),
});

/**
 * The same for many forms on one page: none asks before it is saved. What is saved is laid over the list (`LoadedList.change`),
 * or the old row comes back into the field.
 */
export const shownRow = <T extends object>(row: Row<T>, id: keyof T, newest: Newest<T>) => ({
  shown: row,
  load: storedRow(row, id, newest),
});

const storedRow =
  <T extends object>(row: Row<T>, id: keyof T, newest: Newest<T>) =>
  (): Observable<T | undefined> | undefined =>
    // A newer copy of the same row is no reason to start over.
    untracked(() => {
      const given = row();
      return given && newest().pipe(map((rows) => rows.find((one) => String(one[id]) === String(given[id]))));
    });
