import { HttpClient } from '@angular/common/http';
import { inject, Injectable, signal } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { from, map, type Observable, Subject, switchMap } from 'rxjs';

import { environment } from '../../environments/environment';
import { digest } from './digest';
import { injectPageSettled } from './page-settled';
import { clearStored, readInputOwner, readStored, store } from './preferences';
import { readPropertyZone } from './property-zone';
import { type Access, may } from './rights.model';
import {
  type CodeTest,
  type LoginReply,
  type SessionUser,
  sessionUser,
  type TwoFactorOptions,
  type UserConfigEntry,
} from './session.model';

/** Whose all this is: only the customer counts. */
const lastUser = 'lastUser';
/** They name buildings, rooms, labels and people of one customer. */
const filterKeys = [
  'filterOptions',
  'quickFilter',
  'contactFilterOptions1',
  'quickContactFilter',
  'taskFilters',
  'roomfilter',
  'buildingTree',
];
const arrangedKeys = [lastUser, 'viewedRecordTour', 'journeySlotLayout123'];
/** What staff arranged on this device outlives a sign-out. */
const keptKeys = [...filterKeys, ...arrangedKeys];

const nobody = {} as SessionUser;

const bearer = (userId: unknown, customerId: unknown, token: unknown): string =>
  `Bearer ${btoa(`user&&&${userId}&&&${customerId}&&&${token}`)}`;

/** The signed-in staff member, and everything that happens before there is one. */
@Injectable({ providedIn: 'root' })
export class LoginService {
  readonly #http = inject(HttpClient);
  /** Every navigation restores it: unless it has changed, what has read it (a form's `load`) must not start again. */
  readonly #user = signal(nobody, { equal: (one, other) => JSON.stringify(one) === JSON.stringify(other) });

  /** Somebody has signed in: shared services that are already there load for the new user. */
  readonly sessionStarted = new Subject<void>();
  /** The signed-in period is over: every shared service drops what it holds for the user. */
  readonly sessionEnded = new Subject<void>();

  /** The reply to the last accepted password, for the pages that ask for the code. */
  tempUser: LoginReply | undefined;
  /** Whose sign-in ended by itself, and on which page: that is where they go on. */
  interrupted: { user: SessionUser; address: string } | undefined;
  currentIp = '';

  constructor() {
    readPropertyZone(() => this.user.timeZone);
    readInputOwner(() => this.user.userId);
    const ownAddress = this.#http.get<{ ip?: string }>(environment.ipEchoURL, { params: { format: 'json' } });
    injectPageSettled()
      .pipe(switchMap(() => ownAddress))
      .subscribe({ next: (reply) => (this.currentIp = reply?.ip ?? ''), error: () => undefined });
  }

  /** An empty record while nobody is signed in. Reading it in a template follows its changes. */
  get user(): SessionUser {
    return this.#user();
  }

  /** The `Authorization` header of the signed-in user's requests. */
  get credential(): string {
    const { userId, customerId, authToken } = this.user;
    return bearer(userId, customerId, authToken);
  }

  /** Whether the signed-in user has this right. It only decides what is offered: the server checks again. */
  may(access: Access): boolean {
    return may(this.user, access);
  }

  login(username: string, password: string): Observable<LoginReply> {
    const remember = Capacitor.isNativePlatform() ? 'remember=true&' : '';
    const query = `?${remember}ip=${encodeURIComponent(this.currentIp)}`;
    // By the time that somebody is signed in, only what is still theirs is there.
    return from(Promise.all([digest(password), this.forgetLeftInput()])).pipe(
      switchMap(([secret]) => {
        const credentials = new TextEncoder().encode(`${username}:${secret}`);
        const headers = { Authorization: `Basic ${btoa(String.fromCharCode(...credentials))}` };
        return this.#http.get<LoginReply>(`${environment.serverURL}/employee/login/${query}`, { headers });
      }),
    );
  }

  resetPassword(username: string): Observable<void> {
    return this.#http.post(`${environment.serverURL}/employee/forgotPassword`, { username }).pipe(map(() => undefined));
  }

  testTfaOptions(body: LoginReply & Partial<TwoFactorOptions>): Observable<CodeTest> {
    return this.#http.post<CodeTest>(`${environment.serverURL}/user/testTfaOptions/`, body, this.#codeHeaders(body));
  }

  enterTfaCode(body: LoginReply & { code: string; update?: boolean }): Observable<LoginReply> {
    const address = `${environment.serverURL}/user/tfaCode/`;
    return this.#http.post<LoginReply>(address, { ...body, ip: this.currentIp }, this.#codeHeaders(body));
  }

  setupUser(reply: LoginReply | undefined): void {
    if (!reply?.userAuthenticationToken) return;
    const user = sessionUser(reply, environment.serverURL);
    if (user.userId !== this.user.userId) {
      void this.#clearFor(user);
      if (this.user.userId) this.#end();
    }
    this.#keep(user);
    this.sessionStarted.next();
  }

  /** Takes over the user that this device keeps, as after a reload or when another tab has signed in or out. */
  async restore(): Promise<SessionUser> {
    const stored = await readStored<SessionUser>('userInfo');
    const user = stored && typeof stored === 'object' ? stored : nobody;
    const before = this.user;
    this.#user.set(user);
    if (before.userId !== user.userId) {
      if (before.userId) this.sessionEnded.next();
    }
    const isNew = before.userId !== user.userId || before.authToken !== user.authToken;
    if (user.userId && isNew) this.sessionStarted.next();
    return user;
  }

  updateUserProperty<K extends keyof SessionUser>(name: K, value: SessionUser[K]): void {
    const user = { ...this.user, [name]: value };
    this.#user.set(user);
    void this.#keepChanged(user);
  }

  getConfig(name: string): unknown {
    return this.getFullConfig(name)?.userConfigValue;
  }

  getFullConfig(name: string): UserConfigEntry | undefined {
    return this.user.userConfig?.find((entry) => entry.userConfigName === name);
  }

  /** What others have typed on this device and left. */
  async forgetLeftInput(): Promise<void> {
    try {
      const { forgetLeftInput } = await import('./left-input');
      await forgetLeftInput(this.user.userId);
    } catch (failure) {
      console.warn(failure);
    }
  }

  /** Who is signed out without having asked for it finds again what they had typed and not sent (`keepsInput`). */
  async logout(keepsInput = false): Promise<void> {
    const stored = await readStored<SessionUser>('userInfo');
    // Whoever has signed in meanwhile, in another tab, stays.
    if (!stored || stored.authToken === this.user.authToken) await clearStored(keptKeys, keepsInput);
    this.#end();
  }

  /** The one before may have left without signing out. */
  async #clearFor({ customerId }: SessionUser): Promise<void> {
    const last = await readStored<Partial<SessionUser>>(lastUser);
    const isOther = last !== undefined && last.customerId !== customerId;
    if (isOther) localStorage.removeItem('rateFilterSettings');
    await clearStored([...(isOther ? arrangedKeys : keptKeys), 'userInfo'], true);
    await store(lastUser, { customerId });
  }

  #end(): void {
    this.#user.set(nobody);
    this.sessionEnded.next();
  }

  #keep(user: SessionUser): void {
    this.#user.set(user);
    void store('userInfo', user);
  }

  /** Not once another tab has signed out, or somebody else in: that would bring this user back. */
  async #keepChanged(user: SessionUser): Promise<void> {
    const stored = await readStored<SessionUser>('userInfo');
    if (stored?.authToken === user.authToken) await store('userInfo', user);
  }

  #codeHeaders({ userId, customerId, userAuthenticationToken }: LoginReply) {
    return { headers: { Authorization: bearer(userId, customerId, userAuthenticationToken) } };
  }
}
