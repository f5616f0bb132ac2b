import { untracked } from '@angular/core';
import { map, type Observable } from 'rxjs';

type Row<T> = () => T | undefined;
type Newest<T> = () => Observable<readonly T[]>;

/**
 * Options of an `Editor` for a form that edits a row of a list. The form shows the row at once and loads its newest version
 * from the server. `id` is the name of the row's id field. Without a row, the form creates a new one.
 */
export const editedRow = <T extends object>(row: Row<T>, id: keyof T, newest: Newest<T>) => ({
  row,
  load: storedRow(row, id, newest),
});

/**
 * The same for a page with many forms: each loads the newest version only before it saves. After a save, apply the change to
 * the list too (`LoadedList.change`). Otherwise the form shows the old row again.
 */
export const shownRow = <T extends object>(row: Row<T>, id: keyof T, newest: Newest<T>) => ({
  shown: row,
  load: storedRow(row, id, newest),
});

const storedRow =
  <T extends object>(row: Row<T>, id: keyof T, newest: Newest<T>) =>
  (): Observable<T | undefined> | undefined =>
    // Untracked, so that a newer copy of the same row doesn't reset the form.
    untracked(() => {
      const given = row();
      return given && newest().pipe(map((rows) => rows.find((stored) => String(stored[id]) === String(given[id]))));
    });
