/*
 * Loads and saves the settings of the signed-in user, which exist in two forms. The session keeps
 * a switch as the server's 1 or 0, while `list` holds true or false for display, converted by
 * `withSwitch`. A save goes to the server first and changes both copies only after it succeeds, so
 * a failed request leaves them as they were.
 */
import { inject, Injectable } from '@angular/core';
import { map, type Observable, tap } from 'rxjs';

import { AppServerService } from './requests/app-server.service';
import { LoadedList } from './requests/loaded-list';
import { LoginService } from './session/login.service';
import type { SessionUser, UserConfigEntry } from './session/session.model';

/** The signed-in user's own settings. The values of switches are true or false. */
@Injectable({ providedIn: 'root' })
export class UserConfigService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  readonly list = new LoadedList(() => this.getSettingsObservable().pipe(map((entries) => entries.map(withSwitch))));
  readonly settingUpdate = this.list.stream;

  getSettings(): void {
    this.list.loadOnce();
  }

  /** The settings as the server sends them: the values of switches are 1 or 0. */
  getSettingsObservable(): Observable<UserConfigEntry[]> {
    return this.#appServer.getURL(`/userConfig/get/${this.#login.user.userId}`);
  }

  saveSetting({ userConfigKeyId }: UserConfigEntry, userConfigValue: unknown): Observable<unknown> {
    // Replaces the value in a copy of the matching entry. An id that isn't in the list changes
    // nothing.
    const changed = (entries: UserConfigEntry[], value: unknown) =>
      entries.map((entry) =>
        entry.userConfigKeyId === userConfigKeyId ? { ...entry, userConfigValue: value } : entry,
      );
    return this.#appServer.set('/userConfig/set', { userConfigKeyId }, { userConfigValue }).pipe(
      tap(() => {
        // For the session, true becomes 1 again, while the list below gets true itself. Texts and
        // numbers go into both as they are.
        const kept = typeof userConfigValue === 'boolean' ? Number(userConfigValue) : userConfigValue;
        this.#login.updateUserProperty('userConfig', changed(this.#login.user.userConfig, kept));
        this.list.set(changed(this.settingUpdate.value, userConfigValue));
      }),
    );
  }

  /** The signed-in user, with the settings that an administrator may have changed since the sign-in. */
  getNewestUser(): Observable<SessionUser> {
    type Entry = Partial<Pick<SessionUser, 'userId' | 'notificationFlag' | 'availableFor'>> & {
      defaultNotificationTypeId?: number;
    };
    const { user } = this.#login;
    return this.#appServer
      .getURL<{ employeeDetails?: Entry[] }>(`/employee/getList/?customerId=${user.customerId}`)
      .pipe(
        map(({ employeeDetails = [] }) => {
          // If the user isn't in the reply, the empty entry lets the session's values stand. The
          // defaults on the next line replace only undefined, so a null from the server is kept
          // there, whereas `??` also passes over null.
          const entry = employeeDetails.find(({ userId }) => userId === user.userId) ?? {};
          const { notificationFlag = user.notificationFlag, availableFor = user.availableFor } = entry;
          return {
            ...user,
            notificationFlag,
            availableFor,
            channelPref: entry.defaultNotificationTypeId ?? user.channelPref,
          };
        }),
      );
  }

  updateNotification(notificationFlag: boolean, channelPref: number): Observable<unknown> {
    return this.#appServer
      .set('/userSettings/', {}, { channelPref, notificationFlag })
      .pipe(tap(() => this.#login.updateUserProperty('notificationFlag', notificationFlag)));
  }
}

function withSwitch(entry: UserConfigEntry): UserConfigEntry {
  if (entry.userConfigType !== 'boolean') return entry;
  // Both 1 and "1" give true. A value that is already true would give false, so an entry may pass
  // through here only once.
  return { ...entry, userConfigValue: String(entry.userConfigValue) === '1' };
}
