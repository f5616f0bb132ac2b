import { inject, Injectable, signal } from '@angular/core';
import type { ResolveFn } from '@angular/router';
import { BehaviorSubject, catchError, first, firstValueFrom, map, type Observable, of, timeout } from 'rxjs';

import { AppServerService } from './app-server.service';
import type { ConfigKey } from './config-keys.model';
import { LoginService } from './login.service';
import { injectOnNewest } from './newest';
import { NoticeService } from './notices/notice.service';
import { isOn } from './stored-values.model';
import { versionOf } from './version.model';

export type CustomerConfigMap = Partial<Record<ConfigKey, { value: unknown }>>;

export interface AutoChatReply {
  status: 0 | 1;
  message?: string;
  start?: string;
  end?: string;
}

/** The switches and values with which the server fits the console to the customer. */
@Injectable({ providedIn: 'root' })
export class ConfigService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly #onNewest = injectOnNewest();

  readonly #map = signal<CustomerConfigMap>({});
  #isAsked = false;
  /** Nothing until the first load. */
  readonly settingUpdate = new BehaviorSubject<CustomerConfigMap | undefined>(undefined);

  /** Reading it, `check` or `isOn` in a template or computation follows its changes. */
  get config(): CustomerConfigMap {
    return this.#map();
  }
  set config(config: CustomerConfigMap) {
    this.#map.set(config);
  }

  constructor() {
    this.#login.sessionEnded.subscribe(() => {
      this.#isAsked = false;
      this.config = {};
      this.settingUpdate.next(undefined);
    });
  }

  /** Asks once per sign-in. */
  get(callback?: () => void): void {
    if (this.#isAsked) {
      this.settingUpdate.next(this.config);
      return;
    }
    this.#isAsked = true;
    this.#ask().subscribe({
      next: (config) => {
        this.config = { ...config, CHAT_AUTO_ACTIVE: { value: Number(config['CHAT_AUTO_ACTIVE']?.value) === 1 } };
        callback?.();
        this.settingUpdate.next(this.config);
      },
      error: (failure: unknown) => {
        console.error(failure);
        this.#isAsked = false;
        void this.#notices
          .show("The settings couldn't be loaded, so some pages and fields are missing", 'Try again', 0, 'assertive')
          .then((notice) => notice?.onAction().subscribe(() => this.get(callback)));
      },
    });
  }

  check(key: ConfigKey): unknown {
    return this.config[key]?.value ?? null;
  }

  /** Whether a switch is on: the server sends 1, "1" or true. */
  isOn(key: ConfigKey): boolean {
    return isOn(this.check(key));
  }

  /** What stands under this key now: the settings are as old as the sign-in. */
  getNewest(key: ConfigKey): Observable<unknown> {
    return this.#appServer.blocking(this.#ask()).pipe(map(({ [key]: setting }) => setting?.value ?? null));
  }

  /** Takes over what stands under this key now. Without an answer, it stays what it was at the sign-in. */
  renew(key: ConfigKey): Promise<void> {
    const asked = this.getNewest(key).pipe(
      map((value) => void (this.config = { ...this.config, [key]: { value } })),
      timeout(3000),
      catchError((failure: unknown) => of(console.error(failure))),
    );
    return firstValueFrom(asked, { defaultValue: undefined });
  }

  /** Without a text or times, the stored ones stay. `failed` puts the control back to what is stored. */
  updateAutoChatReply(settings: AutoChatReply, failed?: () => void): void {
    const { customerId } = this.#login.user;
    const saved = this.#onNewest(this.#ask(), (stored) => {
      const message = settings.message ?? String(stored.CHAT_AUTO_MESSAGE?.value ?? '');
      return this.#appServer
        .update('/chat/updateAutoReply/', { ...settings, message, customerId }, versionOf(stored))
        .pipe(map(() => message));
    });
    saved.subscribe({
      next: (message) => {
        void this.#notices.show('Chat auto-reply settings updated');
        this.config = {
          ...this.config,
          CHAT_AUTO_ACTIVE: { value: settings.status },
          CHAT_AUTO_MESSAGE: { value: message },
          ...(settings.start !== undefined && { CHAT_AUTO_START: { value: settings.start } }),
          ...(settings.end !== undefined && { CHAT_AUTO_END: { value: settings.end } }),
        };
      },
      error: (failure: unknown) => {
        this.#notices.failed(failure);
        failed?.();
      },
    });
  }

  #ask(): Observable<CustomerConfigMap> {
    return this.#appServer.query('/config/getConfigObject', { customerId: this.#login.user.customerId });
  }
}

/** Waits for the settings by which a form chooses its fields, so that they don't appear late; without them it opens all the same. */
export const SettingsResolver: ResolveFn<CustomerConfigMap | undefined> = () => {
  const config = inject(ConfigService);
  config.get();
  return config.settingUpdate.pipe(first(Boolean), timeout({ first: 2000, with: () => of(undefined) }));
};
