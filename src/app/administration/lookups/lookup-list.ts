/*
 * Keeps a list in step with the server without reloading it: after a successful change, the rows
 * are adjusted locally.
 */
import { inject } from '@angular/core';
import { map, type Observable } from 'rxjs';

import { AppServerService } from '../../core/requests/app-server.service';
import { LoadedList } from '../../core/requests/loaded-list';
import { versionOf } from '../../core/requests/version.model';
import { LoginService } from '../../core/session/login.service';

/**
 * A list with requests to load, add, change and remove entries, all below the same path. Changes emit the text of their notice.
 */
export function lookupList<T extends object, Id extends keyof T>(path: string, id: Id, noun: string) {
  // These inject calls mean that lookupList must run in an injection context, such as a field
  // initializer of a service.
  const [appServer, login] = [inject(AppServerService), inject(LoginService)];
  const list = new LoadedList(() =>
    appServer
      .getURL<{ result?: T[] }>(`${path}/get/?customerId=${login.user.customerId}`)
      .pipe(map(({ result = [] }) => result)),
  );
  const change = (
    request: Observable<{ result?: T[] }>,
    done: string,
    rows: (stored: T[]) => T[],
  ): Observable<string> =>
    request.pipe(
      map(({ result = [] }) => {
        // `rows` runs when the reply arrives, so it works on the list as it is then. A reply
        // without a result counts as an empty array.
        list.set(rows(result));
        return `${noun} ${done}`;
      }),
    );

  return {
    list,
    // An empty list is requested again on a later call; one with rows isn't.
    get: () => void (list.rows().length || list.load()),
    // Appends the rows from the reply, since the record sent has no id yet.
    add: (record: Omit<T, Id>) =>
      change(appServer.post(`${path}/add/`, { ...record, customerId: login.user.customerId }), 'added', (stored) => [
        ...list.rows(),
        ...stored,
      ]),
    // Puts the record that was sent in the old row's place, so it must be complete.
    edit: (record: T) =>
      change(appServer.update(`${path}/update/`, record, versionOf(record)), 'edited', () =>
        list.rows().map((current) => (current[id] === record[id] ? record : current)),
      ),
    remove: (ref: Pick<T, Id>) =>
      change(appServer.update(`${path}/remove/`, ref, undefined), 'removed', () =>
        list.rows().filter((other) => other[id] !== ref[id]),
      ),
  };
}
