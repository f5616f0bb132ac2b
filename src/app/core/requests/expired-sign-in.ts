import type { HttpErrorResponse } from '@angular/common/http';
import { DOCUMENT, inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { filter, from, fromEvent, merge, type Observable, of, Subject, switchMap, throwError } from 'rxjs';

import { NoticeService } from '../notices/notice.service';
import { LoginService } from '../session/login.service';
import type { SessionUser } from '../session/session.model';
import { readStored } from '../stored-input/preferences';
import { UnsavedForms } from './unsaved-forms';

/** Whether the server no longer accepts the credential that the request was sent with. */
export const isExpired = ({ error }: HttpErrorResponse): boolean =>
  typeof error === 'string' && error.includes('Authorization rejected');

/**
 * Handles a session that has expired or was ended in another tab. All tabs use the session that is stored on the device, so
 * each tab takes over its changes.
 */
@Injectable({ providedIn: 'root' })
export class ExpiredSignIn {
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly #router = inject(Router);
  readonly #unsaved = inject(UnsavedForms);
  readonly #window = inject(DOCUMENT).defaultView!;

  /** True for two seconds after the session has expired. Meanwhile, requests return an empty list instead of an answer. */
  redirected = false;
  /** Emits if the page stays open although nobody is signed in, because it has unsaved input. */
  readonly pageStays = new Subject<void>();

  constructor() {
    this.#login.sessionStarted.subscribe(() => this.#notices.allowAgain());
    merge(
      // This event comes only from other tabs. It has no key if the whole storage was cleared.
      fromEvent<StorageEvent>(this.#window, 'storage').pipe(filter(({ key }) => !key || key.endsWith('userInfo'))),
      // A page that comes back from the browser's back/forward cache has missed those events.
      fromEvent<PageTransitionEvent>(this.#window, 'pageshow').pipe(filter(({ persisted }) => persisted)),
    ).subscribe(() => void this.#followDevice());
  }

  /**
   * Handles a request that was refused with this token. If the user has signed in again in another tab, `again` repeats the
   * request. Otherwise the login page opens, and the result is `empty`. On a page with unsaved input, the request fails
   * instead, because a form would take the empty result for a successful save.
   */
  recover<T>(token: string, again: () => Observable<T>, empty: T): Observable<T> {
    return from(this.#followDevice(token)).pipe(
      switchMap((isSignedIn) => {
        if (isSignedIn) return again();
        return this.#unsaved.isThere() ? throwError(() => 'Authorization Expired') : of(empty);
      }),
    );
  }

  redirectToLogin(): void {
    if (this.redirected) return;
    this.redirected = true;
    const address = String(this.#router.currentNavigation()?.extractedUrl ?? this.#router.url);
    if (!address.startsWith('/login')) this.#login.interrupted = { user: this.#login.user, address };
    void this.#router.navigateByUrl('/login');
    void this.#login.logout(true);
    setTimeout(() => (this.redirected = false), 2000);
  }

  /**
   * Takes over the session that is stored on the device, and returns whether the user is still signed in. `refused` is the
   * token that the server no longer accepts.
   */
  async #followDevice(refused?: string): Promise<boolean> {
    const kept = await readStored<SessionUser>('userInfo');
    const { userId } = this.#login.user;
    if (!userId) return false;
    if (kept?.userId === userId && kept.authToken !== refused) {
      await this.#login.restore();
      return true;
    }
    if (this.#unsaved.isThere()) {
      const advice = 'You are signed out. Sign in again in another tab. Then save what you entered here.';
      this.#notices.showExpired(advice, 0);
      // After a sign-out in another tab, this tab must not send anything as the former user.
      if (refused === undefined) this.#login.updateUserProperty('authToken', '');
      this.pageStays.next();
    } else if (kept?.userId && kept.userId !== userId) {
      this.#window.location.reload();
    } else {
      if (refused !== undefined) this.#notices.showExpired();
      this.redirectToLogin();
    }
    return false;
  }
}
