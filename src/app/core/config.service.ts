import { inject, Injectable, signal } from '@angular/core';
import type { ResolveFn } from '@angular/router';
import { BehaviorSubject, catchError, first, firstValueFrom, map, type Observable, of, timeout } from 'rxjs';

import type { ConfigKey } from './config-keys.model';
import type { FieldHints } from './field-hints.model';
import { NoticeService } from './notices/notice.service';
import { AppServerService } from './requests/app-server.service';
import { injectOnNewest } from './requests/newest';
import { versionOf } from './requests/version.model';
import { LoginService } from './session/login.service';
import { isOn } from './stored-values.model';

export type CustomerConfigMap = Partial<Record<ConfigKey, { value: unknown }>> & { fieldHints?: { value: FieldHints } };

export interface AutoChatReply {
  status: 0 | 1;
  message?: string;
  start?: string;
  end?: string;
}

/** The customer's configuration: switches and values by their keys. */
@Injectable({ providedIn: 'root' })
export class ConfigService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly #onNewest = injectOnNewest();

  readonly #map = signal<CustomerConfigMap>({});
  #isAsked = false;
  /** The configuration after each load. Undefined before the first one. */
  readonly settingUpdate = new BehaviorSubject<CustomerConfigMap | undefined>(undefined);

  /** The configuration. It is a signal, so templates and computations that use it, `check` or `isOn` follow its changes. */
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

  /** Loads the configuration once per session. */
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

  /** Reads the present value from the server. The loaded configuration is as old as the session. */
  getNewest(key: ConfigKey): Observable<unknown> {
    return this.#appServer.blocking(this.#ask()).pipe(map(({ [key]: setting }) => setting?.value ?? null));
  }

  /** Updates one value of the loaded configuration. If the server doesn't answer in time, the old value is kept. */
  renew(key: ConfigKey): Promise<void> {
    const asked = this.getNewest(key).pipe(
      map((value) => void (this.config = { ...this.config, [key]: { value } })),
      timeout(3000),
      catchError((failure: unknown) => of(console.error(failure))),
    );
    return firstValueFrom(asked, { defaultValue: undefined });
  }

  /** Loads the field hints again. Call it for a form whose hint depends on what users have switched on or off. */
  renewHints(): void {
    this.#ask().subscribe({
      next: ({ fieldHints }) => (this.config = { ...this.config, fieldHints }),
      error: (failure: unknown) => console.error(failure),
    });
  }

  /** A missing text or time keeps its stored value. `failed` is called to reset the form control. */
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

/**
 * Loads the configuration before a page with a form opens, so that no fields appear late. After two seconds it opens anyway.
 */
export const SettingsResolver: ResolveFn<CustomerConfigMap | undefined> = () => {
  const config = inject(ConfigService);
  config.get();
  return config.settingUpdate.pipe(first(Boolean), timeout({ first: 2000, with: () => of(undefined) }));
};
