import { inject, Injectable } from '@angular/core';
import { map, type Observable, type Subscription, switchMap } from 'rxjs';

import { AppServerService } from './app-server.service';
import { LoadedList } from './loaded-list';
import { LoginService } from './login.service';
import { NoticeService } from './notices/notice.service';
import type { UserConfigEntry } from './session.model';
import type { EmployeeRecord } from './users.service';

/** The signed-in user's own settings: switches have true or false as their value. */
@Injectable({ providedIn: 'root' })
export class UserConfigService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  #notifying: Subscription | undefined;

  readonly list = new LoadedList(() => this.getSettingsObservable().pipe(map((entries) => entries.map(withSwitch))));
  readonly settingUpdate = this.list.stream;

  getSettings(): void {
    this.list.loadOnce();
  }

  /** The settings as the server keeps them. */
  getSettingsObservable(): Observable<UserConfigEntry[]> {
    return this.#appServer.getURL(`/userConfig/get/${this.#login.user.userId}`);
  }

  saveSetting({ userConfigKeyId }: UserConfigEntry, userConfigValue: unknown, failed?: () => void): void {
    const changed = (entries: UserConfigEntry[], value: unknown) =>
      entries.map((entry) =>
        entry.userConfigKeyId === userConfigKeyId ? { ...entry, userConfigValue: value } : entry,
      );
    this.#appServer.set('/userConfig/set', { userConfigKeyId }, { userConfigValue }).subscribe({
      next: () => {
        const kept = typeof userConfigValue === 'boolean' ? Number(userConfigValue) : userConfigValue;
        this.#login.updateUserProperty('userConfig', changed(this.#login.user.userConfig, kept));
        this.list.set(changed(this.settingUpdate.value, userConfigValue));
      },
      error: (failure: unknown) => {
        this.#notices.failed(failure);
        failed?.();
      },
    });
  }

  /** The user's own entry in the staff list: an administrator changes some of it too. */
  getOwnEntry(): Observable<Partial<EmployeeRecord>> {
    const { customerId, userId } = this.#login.user;
    return this.#appServer
      .getURL<{ employeeDetails?: EmployeeRecord[] }>(`/employee/getList/?customerId=${customerId}`)
      .pipe(map(({ employeeDetails = [] }) => employeeDetails.find((one) => one.userId === userId) ?? {}));
  }

  updateNotification(notificationFlag: boolean, failed?: () => void): void {
    // Of two quick changes the last one stays.
    this.#notifying?.unsubscribe();
    const saved = this.getOwnEntry().pipe(
      switchMap(({ defaultNotificationTypeId: channelPref = this.#login.user.channelPref }) =>
        this.#appServer.set('/userSettings/', {}, { channelPref, notificationFlag }),
      ),
    );
    this.#notifying = saved.subscribe({
      next: () => this.#login.updateUserProperty('notificationFlag', notificationFlag),
      error: (failure: unknown) => {
        console.error('ERROR UPDATING NOTIFICATION STATE');
        this.#notices.failed(failure);
        failed?.();
      },
    });
  }
}

function withSwitch(entry: UserConfigEntry): UserConfigEntry {
  if (entry.userConfigType !== 'boolean') return entry;
  return { ...entry, userConfigValue: String(entry.userConfigValue) === '1' };
}
