import { HttpClient } from '@angular/common/http';
import { inject, Injectable, signal } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { from, map, type Observable, Subject, switchMap } from 'rxjs';

import { environment } from '../../../environments/environment';
import { injectPageSettled } from '../current/page-settled';
import { readPropertyZone } from '../current/property-zone';
import { clearStored, readInputOwner, readStored, store } from '../stored-input/preferences';
import { digest } from './digest';
import { type Access, may } from './rights.model';
import {
  type CodeTest,
  type LoginReply,
  type SessionUser,
  sessionUser,
  type TwoFactorOptions,
  type UserConfigEntry,
} from './session.model';

/** The key under which the device stores the customer of its last user. */
const lastUser = 'lastUser';
/** Stored filters. They refer to buildings, rooms, labels and people of one customer. */
const filterKeys = [
  'filterOptions',
  'quickFilter',
  'contactFilterOptions1',
  'quickContactFilter',
  'taskFilters',
  'roomfilter',
  'buildingTree',
];
/** The last searches in the lists of stays and contacts, with the order of each list. */
const searchKeys = ['quickFilter', 'quickContactFilter'];
const arrangedKeys = [lastUser, 'viewedRecordTour', 'journeySlotLayout123'];
/** View settings that are kept after the user signs out. */
const keptKeys = [...filterKeys, ...arrangedKeys];

const nobody = {} as SessionUser;

const bearer = (userId: unknown, customerId: unknown, token: unknown): string =>
  `Bearer ${btoa(`user&&&${userId}&&&${customerId}&&&${token}`)}`;

/** The signed-in user, and the requests of the sign-in. */
@Injectable({ providedIn: 'root' })
export class LoginService {
  readonly #http = inject(HttpClient);
  /**
   * Each navigation reads the user from the device again. The comparison prevents signals from firing if nothing has changed.
   */
  readonly #user = signal(nobody, { equal: (a, b) => JSON.stringify(a) === JSON.stringify(b) });

  /** Emits after a sign-in. Existing services then load the new user's data. */
  readonly sessionStarted = new Subject<void>();
  /** Emits at the end of a session. Every service must then drop the user's data. */
  readonly sessionEnded = new Subject<void>();

  /** The reply to the last accepted password, for the pages that ask for the code. */
  tempUser: LoginReply | undefined;
  /** The user whose session has expired, and their page, to which they return after the next sign-in. */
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

  /** The signed-in user, or an empty record. It is a signal, so templates follow its changes. */
  get user(): SessionUser {
    return this.#user();
  }

  /** The `Authorization` header of the signed-in user's requests. */
  get credential(): string {
    const { userId, customerId, authToken } = this.user;
    return bearer(userId, customerId, authToken);
  }

  /** Whether the user has this right. It only decides what the console offers; the server checks every request again. */
  may(access: Access): boolean {
    return may(this.user, access);
  }

  login(username: string, password: string): Observable<LoginReply> {
    const remember = Capacitor.isNativePlatform() ? 'remember=true&' : '';
    const query = `?${remember}ip=${encodeURIComponent(this.currentIp)}`;
    // Old drafts of other users are deleted before the sign-in.
    return from(Promise.all([digest(password), this.deleteOldDrafts()])).pipe(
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

  /** Reads the user from the device: after a reload, or when another tab has signed in or out. */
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

  /** Deletes old drafts of other users. */
  async deleteOldDrafts(): Promise<void> {
    try {
      const { deleteOldDrafts } = await import('../stored-input/old-drafts');
      await deleteOldDrafts(this.user.userId);
    } catch (failure) {
      console.warn(failure);
    }
  }

  /** Signs out. With `keepsInput`, the user's drafts are kept, because their session has expired. */
  async logout(keepsInput = false): Promise<void> {
    const stored = await readStored<SessionUser>('userInfo');
    // If another user has signed in in another tab, their data is left alone.
    if (!stored || stored.authToken === this.user.authToken) {
      await clearStored(keptKeys, keepsInput);
      await this.#endSearches();
    }
    this.#end();
  }

  /** Keeps only the order of the lists. Otherwise the next user would see only the guests that this user has searched for. */
  async #endSearches(): Promise<void> {
    for (const key of searchKeys) {
      const search = await readStored<{ orderBy?: string; orderType?: string }>(key);
      if (search) await store(key, { orderBy: search.orderBy, orderType: search.orderType });
    }
  }

  /** Deletes the data of the last user, who may have left without signing out. */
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

  /** Stores the changed user, unless another tab has signed out or another user has signed in since. */
  async #keepChanged(user: SessionUser): Promise<void> {
    const stored = await readStored<SessionUser>('userInfo');
    if (stored?.authToken === user.authToken) await store('userInfo', user);
  }

  #codeHeaders({ userId, customerId, userAuthenticationToken }: LoginReply) {
    return { headers: { Authorization: bearer(userId, customerId, userAuthenticationToken) } };
  }
}
