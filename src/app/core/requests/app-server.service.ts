import { HttpClient, HttpContext, type HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { catchError, defer, filter, finalize, type Observable, of, tap, throwError } from 'rxjs';

import { isWithoutAnswer, NoAnswer } from '../notices/failure-text';
import { NoticeService } from '../notices/notice.service';
import { injectSubmitBlock } from '../notices/submit-block.component';
import { LoginService } from '../session/login.service';
import { OwnChanges } from './answer-cache';
import { appServerCall } from './app-server.interceptors';
import { EventConnection } from './event-connection';
import { ExpiredSignIn, isExpired } from './expired-sign-in';
import { LostAnswers } from './lost-answers';
import { answerOf } from './reply';
import { RunningSaves } from './running-saves';
import { refusalOf } from './version.model';

/**
 * Sends all requests and events of the signed-in console. After the sign-in has expired, a request gives `[]` (see
 * `expired-sign-in.ts`).
 */
@Injectable({ providedIn: 'root' })
export class AppServerService {
  readonly #http = inject(HttpClient);
  readonly #login = inject(LoginService);
  readonly #events = inject(EventConnection);
  readonly #expired = inject(ExpiredSignIn);
  readonly #router = inject(Router);
  readonly #runningSaves = inject(RunningSaves);
  readonly #ownChanges = inject(OwnChanges);
  readonly #lostAnswers = inject(LostAnswers);
  readonly #notices = inject(NoticeService);
  readonly #cover = injectSubmitBlock();

  /** See `event-connection.ts`. */
  readonly listening = this.#events.listening;
  readonly newsMissing = this.#events.isMissing;
  readonly accepted = this.#events.accepted;
  /** The newest request for each thing that gets its value by `set` or `put`. */
  readonly #newestRequests = new Map<string, object>();

  constructor() {
    // The event socket was refused. A request shows whether the session has expired.
    this.#events.stuck.subscribe(() =>
      this.getURL(`/userConfig/get/${this.#login.user.userId}`).subscribe({ error: () => undefined }),
    );
  }

  getURL<T = unknown>(path: string): Observable<T> {
    const separator = path.includes('?') ? '&' : '?';
    const address = path.includes('userId=') ? path : `${path}${separator}userId=${this.#login.user.userId}`;
    return this.#request('GET', address, undefined, always);
  }

  /**
   * A request that isn't idempotent: it creates, sends or books something. If its answer is lost, the user is asked before it
   * is sent again. With `raw`, the body is sent as it is, without the user id (for form data).
   */
  post<T = unknown>(path: string, body: object, raw = false): Observable<T> {
    const sent = raw ? body : this.#withUserId(body);
    return this.#lostAnswers.guard(path, sent, this.#saving(this.#change<T>(path, sent)));
  }

  /** A `post` that doesn't block the page. The page itself must show the progress. */
  postBeside<T = unknown>(path: string, body: object): Observable<T> {
    const sent = this.#withUserId(body);
    return this.#lostAnswers.guard(path, sent, this.#change<T>(path, sent));
  }

  /**
   * An idempotent request that changes or removes a record: the user can send it again without harm. `version` is the version
   * of the record from which the body was made (optimistic locking, see `newest.ts`). Pass `undefined` if the body holds only
   * the change.
   */
  update<T = unknown>(path: string, body: object, version: number | undefined, raw = false): Observable<T> {
    return this.#saving(this.#change<T>(path, withVersion(raw ? body : this.#withUserId(body), version)));
  }

  /** Saves a record: an `update` if it has an id, or a `post` for a new one. */
  save<T = unknown>(path: string, body: object, id: unknown, version: number | undefined): Observable<T> {
    return id ? this.update(path, body, version) : this.post(path, body);
  }

  /** Asks whether the user may open a page. A refusal gives 'refused'. It fails only if the server can't be reached. */
  admission<T = unknown>(path: string, body: object): Observable<T | 'refused'> {
    const refused = (failure: HttpErrorResponse) =>
      failure.status >= 400 && failure.status < 500 ? of('refused' as const) : this.handleError(failure);
    return this.blocking(this.#send<T>('POST', path, this.#withUserId(body), always).pipe(catchError(refused)));
  }

  /** An `update` in the background, for example of the order of rows. After a lost answer, it is repeated automatically. */
  updateBeside<T = unknown>(path: string, body: object, version: number | undefined): Observable<T> {
    return this.query(path, withVersion(body, version));
  }

  /**
   * Reads data by a POST request. After a lost answer, it is repeated automatically. The page isn't blocked. If the answer
   * fills a form or opens something, wrap the request in `blocking`.
   */
  query<T = unknown>(path: string, body: object): Observable<T> {
    return this.#request('POST', path, this.#withUserId(body), always);
  }

  /**
   * Sets one value in the background, for example of a switch. `about` says to which thing the value belongs. When the user
   * sets a newer value, the older request isn't repeated any more, and its answer is ignored unless it is an error. With
   * `sentAt`, the server can tell a repeated request from a new one.
   */
  set<T = unknown>(path: string, about: object, value: object): Observable<T> {
    const change = this.#withUserId({ ...about, ...value, sentAt: Date.now() });
    return this.#newestOnly(path + JSON.stringify(about), (isNewest) =>
      this.#request<T>('POST', path, change, isNewest),
    );
  }

  /** The same as a PUT request. `about` says to which thing the value belongs. */
  put<T = unknown>(path: string, body: unknown, about = path): Observable<T> {
    return this.#newestOnly(about, (isNewest) => this.#request<T>('PUT', path, body, isNewest));
  }

  /** Uploads a file in the background. Its form field shows the progress. */
  uploadBeside<T = unknown>(path: string, form: FormData): Observable<T> {
    return this.#change(path, form);
  }

  /** @public No page asks for this. */
  delete<T = unknown>(path: string): Observable<T> {
    return this.#request('DELETE', path);
  }

  getFile(path: string, body?: unknown): Observable<Blob> {
    const context = new HttpContext().set(appServerCall, {});
    const method = body === undefined ? 'GET' : 'POST';
    return this.#http.request(method, path, { body, context, responseType: 'blob' });
  }

  /** @public For a request that is sent by other code. */
  getHeaders(): { headers: { Authorization: string } } {
    return { headers: { Authorization: this.#login.credential } };
  }

  /** Turns a failed request into the error text for the caller. An expired session gives an empty list. */
  handleError<T = never>(failure: HttpErrorResponse): Observable<T> {
    const empty = [] as T;
    if (isExpired(failure)) return this.#expired.recover(this.#login.user.authToken, () => of(empty), empty);
    return throwError(() => reasonOf(failure));
  }

  /** The address of the last finished navigation. */
  get currentRoute(): string {
    return String(this.#router.lastSuccessfulNavigation()?.finalUrl ?? '');
  }

  get redirected(): boolean {
    return this.#expired.redirected;
  }

  /** @public Ends the signed-in period. */
  redirectToLogin(): void {
    this.#expired.redirectToLogin();
  }

  get handshake(): boolean {
    return this.#events.handshake;
  }

  /** See `event-connection.ts`. Read it at the first `listening`. */
  get hasAllNews(): boolean {
    return this.#events.hasAllNews;
  }

  get submitCount(): number {
    return this.#runningSaves.covering;
  }

  get socketConnectionAttempts(): number {
    return this.#events.attempts;
  }

  setupSocket(): void {
    this.#events.setUp();
  }

  attemptConnection(): void {
    this.#events.attempt();
  }

  /** Sends an event as the signed-in user. It waits until the handshake has succeeded. */
  emitSocket(...event: Parameters<EventConnection['emit']>): void {
    this.#events.emit(...event);
  }

  /** Blocks the page with "Please wait" if the request takes long. It counts from the subscription. */
  blocking<T>(request: Observable<T>): Observable<T> {
    return defer(() => {
      this.#runningSaves.covering += 1;
      const uncover = this.#cover();
      return request.pipe(
        finalize(() => {
          this.#runningSaves.covering -= 1;
          uncover();
        }),
      );
    });
  }

  /** Blocks the page during a save. Other saves and the user's next page can wait for it. */
  #saving<T>(request: Observable<T>): Observable<T> {
    return this.blocking(this.#runningSaves.track(request));
  }

  #withUserId(body: object): object {
    return { ...body, userId: this.#login.user.userId };
  }

  /** Ignores the answer if a newer value for the same thing was sent in the meantime. */
  #newestOnly<T>(about: string, request: (isNewest: () => boolean) => Observable<T>): Observable<T> {
    const mark = {};
    this.#newestRequests.set(about, mark);
    const isNewest = () => this.#newestRequests.get(about) === mark;
    return this.#runningSaves.track(request(isNewest)).pipe(filter(isNewest));
  }

  #change<T>(path: string, body: object): Observable<T> {
    const tell = () => this.#ownChanges.next();
    return this.#request<T>('POST', path, body).pipe(tap({ next: tell, finalize: tell }));
  }

  #request<T>(method: string, path: string, body?: unknown, isWanted?: () => boolean): Observable<T> {
    return this.#send<T>(method, path, body, isWanted).pipe(catchError((failure) => this.handleError<T>(failure)));
  }

  /** The interceptors do most of the work. With `isWanted`, they repeat the request after a lost answer. */
  #send<T>(method: string, path: string, body?: unknown, isWanted?: () => boolean): Observable<T> {
    return defer(() => {
      const unwrap = (reply: unknown) => {
        this.#events.heard(reply);
        for (const remark of (Object(reply) as { remarks?: string[] }).remarks ?? []) this.#notices.remark(remark);
        return answerOf(reply);
      };
      const context = new HttpContext().set(appServerCall, { unwrap, isWanted });
      return this.#http.request<T>(method, path, { body, context });
    });
  }
}

const always = () => true;

const withVersion = (body: object, asOf: number | undefined) => (asOf === undefined ? body : { ...body, asOf });

function reasonOf(failure: HttpErrorResponse): unknown {
  if (isWithoutAnswer(failure)) return failure instanceof NoAnswer ? failure : new NoAnswer();
  const { error } = Object(failure.error) as { error?: unknown };
  if (error) return refusalOf((Object(error) as { message?: unknown }).message || error);
  return typeof failure === 'string' ? failure : JSON.stringify(failure);
}
