import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { Capacitor, registerPlugin } from '@capacitor/core';
import { Device } from '@capacitor/device';
import { Preferences } from '@capacitor/preferences';
import { BehaviorSubject, defer, map, type Observable, switchMap, tap } from 'rxjs';

import { environment } from '../../../environments/environment';
import { LoginService } from '../../core/session/login.service';
import { consolePath, hasPush } from './push';

/** A push message that arrives while the console is open. */
export interface PushMessage {
  notification: { title: string; body: string; click_action?: string };
}

/** The push plugin of the native phone shell. */
interface ShellPush {
  register(): Promise<void>;
  addListener<T>(event: string, listener: (event: T) => void): Promise<unknown>;
}

interface TappedNotification {
  notification: { data?: { additionalData?: { route?: unknown } } };
}

/** Asks for the permission to show notifications. Firefox and Safari allow this only after a click. */
const permission = async (): Promise<NotificationPermission> =>
  Notification.permission === 'default'
    ? new Promise((done) => {
        const ask = () => done(Notification.requestPermission());
        document.addEventListener('click', ask, { once: true });
      })
    : Notification.permission;

/** Registers this device for push messages, and shows those that arrive while the console is open. */
@Injectable({ providedIn: 'root' })
export class PushNotificationService {
  readonly #http = inject(HttpClient);
  readonly #login = inject(LoginService);
  readonly #router = inject(Router);
  readonly #native = Capacitor.isNativePlatform();
  readonly #shell = registerPlugin<ShellPush>('PushNotifications');
  #ready: Promise<void> | undefined;

  /** The last token that was sent to the server. */
  token: string | undefined;
  /** The data of the notification that was tapped last in the phone shell. */
  readonly notifications = new BehaviorSubject<unknown>(false);

  /** Asks for this device's token and registers it for whoever is signed in. */
  async getToken(): Promise<void> {
    if (!hasPush()) return;
    try {
      await this.#setUp();
      if (this.#native) return await this.#shell.register();
      const { browserToken } = await import('./browser-token');
      const token = await browserToken();
      if (token) this.#register(token, 1);
    } catch (failure) {
      console.warn('There are no push messages on this device:', failure);
    }
  }

  /** Tells the server where to send the user's messages, and until when to hold them back. */
  saveToken(token: string | undefined, newgm: 1 | boolean | null, snoozeUntil?: string): Observable<unknown> {
    this.token = token;
    const { userId } = this.#login.user;
    const headers = { Authorization: this.#login.credential };
    return defer(async () => (this.#native ? (await Device.getId()).identifier : null)).pipe(
      switchMap((uuid) => {
        const body = { uuid, fbcmId: token, userId, newgm, snoozeUntil };
        return this.#http.post(`${environment.serverURL}/concierge/setUserDevice/`, body, { headers });
      }),
    );
  }

  /** Pauses the messages. It gives the time at which they start again. */
  snoozeNotifications(minutes: number): Observable<string> {
    const end = `${new Date(Date.now() + minutes * 60_000).toISOString().slice(0, 19)}Z`;
    return this.saveToken(this.token, !this.#native, end).pipe(
      tap(() => {
        void Preferences.set({ key: 'snoozeTime', value: end });
        void Preferences.set({ key: 'snoozeSetting', value: String(minutes) });
      }),
      map(() => end),
    );
  }

  createPush({ notification: { title, body, click_action } }: PushMessage): void {
    if (!('Notification' in window)) console.warn("This browser can't show notifications");
    else if (Notification.permission === 'granted') {
      const shown = new Notification(title, { body, icon: 'logo.png' });
      shown.onclick = () => {
        window.focus();
        this.#open(click_action);
      };
    }
  }

  /** Adds the listeners only once, so that no message is handled twice. After an error, it can be called again. */
  #setUp(): Promise<void> {
    this.#ready ??= (this.#native ? this.#setUpShell() : this.#setUpBrowser()).catch((failure: unknown) => {
      this.#ready = undefined;
      throw failure;
    });
    return this.#ready;
  }

  async #setUpBrowser(): Promise<void> {
    if ((await permission()) !== 'granted') throw new Error('Notifications are not allowed');
    navigator.serviceWorker.addEventListener('message', ({ data }) => {
      if (data === 'tokenChanged') {
        if (this.#login.user.userId) void this.getToken();
      } else if ((data as Partial<PushMessage> | null)?.notification) this.createPush(data as PushMessage);
    });
  }

  async #setUpShell(): Promise<void> {
    await this.#shell.addListener<{ value: string }>('registration', ({ value }) => this.#register(value, null));
    await this.#shell.addListener('registrationError', (failure) => console.warn('No push registration:', failure));
    await this.#shell.addListener<TappedNotification>(
      'pushNotificationActionPerformed',
      ({ notification: { data } }) => {
        this.notifications.next(data);
        this.#open(data?.additionalData?.route);
      },
    );
  }

  #register(token: string, newgm: 1 | null): void {
    this.saveToken(token, newgm).subscribe({ error: (failure: unknown) => console.error(failure) });
  }

  #open(address: unknown): void {
    const path = consolePath(address);
    if (path) void this.#router.navigateByUrl(path);
  }
}
