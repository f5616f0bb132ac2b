import { HttpClient, type HttpErrorResponse, type HttpEvent, HttpEventType } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import {
  catchError,
  defer,
  filter,
  finalize,
  map,
  type Observable,
  of,
  takeUntil,
  tap,
  throwError,
  timeout,
} from 'rxjs';

import { EventConnection } from './event-connection';
import { ExpiredSignIn, isExpired } from './expired-sign-in';
import { OwnChanges } from './last-answers';
import { bearer, LoginService } from './login.service';
import { isWithoutAnswer, NoAnswer, refusalOf } from './notices/failure-text';
import { injectSubmitBlock } from './notices/submit-block.component';
import { UploadProgress } from './notices/upload-progress';
import { persistently } from './persistently';
import { Presses } from './presses';
import { answerOf } from './replies';
import { SaveOrder } from './save-order';
import { Unanswered } from './unanswered';

/** In milliseconds: as long as most gateways wait. While a file goes up, from one sign of progress to the next. */
const patience = 60_000;

type Options = ReturnType<AppServerService['getHeaders']>;

/**
 * The only road from the signed-in console to the application server: requests and events.
 * Once the sign-in has ended, a request gives `[]`, whatever its reply would be, while the login page opens. Where the page
 * holds unsaved input, it fails instead.
 */
@Injectable({ providedIn: 'root' })
export class AppServerService {
  readonly #http = inject(HttpClient);
  readonly #login = inject(LoginService);
  readonly #presses = inject(Presses);
  readonly #events = inject(EventConnection);
  readonly #expired = inject(ExpiredSignIn);
  readonly #router = inject(Router);
  readonly #saveOrder = inject(SaveOrder);
  readonly #ownChanges = inject(OwnChanges);
  readonly #unanswered = inject(Unanswered);
  readonly #uploadProgress = inject(UploadProgress);
  readonly #cover = injectSubmitBlock();

  /** See `event-connection.ts`. */
  readonly listening = this.#events.listening;
  readonly newsMissing = this.#events.isMissing;
  readonly accepted = this.#events.accepted;
  currentRoute = '';
  /** By what was given a value: its newest request. */
  readonly #given = new Map<string, object>();

  constructor() {
    this.#router.events
      .pipe(filter((event) => event instanceof NavigationEnd))
      .subscribe((event) => (this.currentRoute = event.urlAfterRedirects));
    // Any request tells whether the sign-in has ended.
    this.#events.stuck.subscribe(() =>
      this.getURL(`/userConfig/get/${this.#login.user.userId}`).subscribe({ error: () => undefined }),
    );
  }

  getURL<T = unknown>(path: string): Observable<T> {
    const separator = path.includes('?') ? '&' : '?';
    const address = path.includes('userId=') ? path : `${path}${separator}userId=${this.#login.user.userId}`;
    return this.#call(path, (options) => this.#http.get(this.#base + address, options).pipe(persistently()));
  }

  /**
   * For what would be there twice if it were done twice: what makes, sends or books something. Its button is busy until
   * the answer is there; after a lost one, the user is asked before it is sent again. `raw` sends the body exactly as it is, as
   * form data needs it.
   */
  post<T = unknown>(path: string, body: object, raw = false): Observable<T> {
    const change = raw ? body : this.#signed(body);
    return this.#change(path, change, (sent, options) =>
      this.#unanswered.guard(path, sent, this.#changing(this.#send(path, sent, options))),
    );
  }

  /** A `post` that covers nothing: its page shows how far it is. */
  postBeside<T = unknown>(path: string, body: object): Observable<T> {
    return this.#change(path, this.#signed(body), (sent, options) =>
      this.#unanswered.guard(path, sent, this.#send(path, sent, options)),
    );
  }

  /** A `post` that changes or removes what is there: the user can send it again without harm. */
  update<T = unknown>(path: string, body: object, raw = false): Observable<T> {
    return this.#change(path, raw ? body : this.#signed(body), (sent, options) =>
      this.#changing(this.#send(path, sent, options)),
    );
  }

  /** Saves what has an `id` once it is stored: an `update` for one that is there, a `post` for a new one. */
  save<T = unknown>(path: string, body: object, id: unknown): Observable<T> {
    return id ? this.update(path, body) : this.post(path, body);
  }

  /** A `post` that asks whether the user is let in. A no is an answer; it fails only when the server couldn't tell. */
  admission<T = unknown>(path: string, body: object): Observable<T | 'refused'> {
    const refused = (failure: HttpErrorResponse) =>
      failure.status >= 400 && failure.status < 500 && !isExpired(failure) ? of('refused') : throwError(() => failure);
    return this.#call(path, (options) =>
      this.blocking(this.#repeated(path, body, options).pipe(inTime(), catchError(refused))),
    );
  }

  /** An `update` for which nobody waits, like an order of rows: after a lost answer it is sent again by itself. */
  updateBeside<T = unknown>(path: string, body: object): Observable<T> {
    return this.#change(path, body, (sent, options) => this.#repeated(path, sent, options));
  }

  /**
   * For questions that need a body. After a lost answer it is sent again by itself. Input stays free meanwhile: an answer that
   * fills a form or opens something is waited for in `blocking`.
   */
  query<T = unknown>(path: string, body: object): Observable<T> {
    return this.#call(path, (options) => this.#repeated(path, body, options));
  }

  /**
   * An `updateBeside` for switches and the like, which gives one thing a value: `about` says which thing. Once the same thing
   * has been given a newer value, it isn't sent again, and its answer would put back what is shown: only a refusal is still
   * told. By `sentAt`, a server can tell "off", "on" and "off" from a repeated "off".
   */
  set<T = unknown>(path: string, about: object, value: object): Observable<T> {
    const change = { ...about, ...value, sentAt: Date.now() };
    return this.#change(path, change, (sent, options) =>
      this.#giving(path + JSON.stringify(about), (isNewest) => this.#repeated(path, sent, options, isNewest)),
    );
  }

  /** Like `set`: `about` names the thing that gets a value. */
  put<T = unknown>(path: string, body: unknown, about = path): Observable<T> {
    return this.#call(path, (options) =>
      this.#giving(about, (isNewest) =>
        this.#http.put(this.#base + path, body, options).pipe(inTime(), persistently(isNewest)),
      ),
    );
  }

  /** For a file that goes up while the user works on: nothing waits for it, and its field shows how far it is. */
  uploadBeside<T = unknown>(path: string, form: FormData): Observable<T> {
    return this.#call(path, (options) => this.#send(path, form, options));
  }

  /** @public No page asks for this. */
  delete<T = unknown>(path: string): Observable<T> {
    return this.#call(path, (options) => this.#http.delete(this.#base + path, options));
  }

  getFile(path: string, body?: unknown): Observable<Blob> {
    return defer(() => {
      const options = { ...this.getHeaders(), responseType: 'blob' as const };
      return body === undefined
        ? this.#http.get(this.#base + path, options)
        : this.#http.post(this.#base + path, body, options);
    });
  }

  getHeaders(): { headers: { Authorization: string } } {
    const { userId, customerId, authToken } = this.#login.user;
    return { headers: { Authorization: bearer(userId, customerId, authToken) } };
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

  /** By the first `listening`, see `event-connection.ts`. */
  get hasAllNews(): boolean {
    return this.#events.hasAllNews;
  }

  get submitCount(): number {
    return this.#saveOrder.covering;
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

  /** Sends the event as the signed-in user, once the server has accepted who that is. */
  emitSocket(...event: Parameters<EventConnection['emit']>): void {
    this.#events.emit(...event);
  }

  get #base(): string {
    return this.#login.user.appServer ?? '';
  }

  /**
   * Until it ends, the button that it was pressed on is busy, and where that takes long, the whole page. It counts from when
   * the request leaves: one that is never sent must not block anybody.
   */
  blocking<T>(request: Observable<T>): Observable<T> {
    return this.#presses.during(
      defer(() => {
        this.#saveOrder.covering += 1;
        const uncover = this.#cover();
        return request.pipe(
          finalize(() => {
            this.#saveOrder.covering -= 1;
            uncover();
          }),
        );
      }),
    );
  }

  #changing<T>(request: Observable<T>): Observable<T> {
    return this.blocking(this.#saveOrder.awaited(request));
  }

  #signed(body: object): object {
    return { ...body, userId: this.#login.user.userId };
  }

  #giving(about: string, request: (isNewest: () => boolean) => Observable<unknown>): Observable<unknown> {
    const mark = {};
    this.#given.set(about, mark);
    const isNewest = () => this.#given.get(about) === mark;
    return this.#saveOrder.awaited(request(isNewest)).pipe(filter(isNewest));
  }

  #repeated(path: string, body: object, options: Options, wanted?: () => boolean): Observable<unknown> {
    return this.#http.post(this.#base + path, this.#signed(body), options).pipe(inTime(), persistently(wanted));
  }

  #send(path: string, body: object, options: Options): Observable<unknown> {
    const sent =
      body instanceof FormData
        ? this.#upload(path, body, options)
        : this.#http.post(this.#base + path, body, options).pipe(inTime());
    const tell = () => this.#ownChanges.next();
    return this.#presses.during(sent.pipe(tap({ next: tell, finalize: tell })), true);
  }

  #upload(path: string, form: FormData, options: Options): Observable<unknown> {
    return this.#http.post(this.#base + path, form, { ...options, observe: 'events', reportProgress: true }).pipe(
      inTime(),
      tap((event: HttpEvent<unknown>) => {
        if (event.type === HttpEventType.UploadProgress)
          this.#uploadProgress.set(event.loaded / (event.total || Infinity));
      }),
      filter((event) => event.type === HttpEventType.Response),
      map(({ body }) => body),
      finalize(() => this.#uploadProgress.set(undefined)),
    );
  }

  #change<T>(path: string, body: object, request: (sent: object, options: Options) => Observable<unknown>) {
    return this.#saveOrder.based(body, (sent) => this.#call<T>(path, (options) => request(sent, options)));
  }

  /** An answer that comes after the sign-out belongs to nobody and is dropped. */
  #call<T>(path: string, request: (options: Options) => Observable<unknown>): Observable<T> {
    return defer(() => {
      const token = this.#login.user.authToken;
      const { asking } = this.#saveOrder;
      const resume = this.#presses.resumed();
      return request(this.getHeaders()).pipe(
        takeUntil(this.#login.sessionEnded),
        tap({ next: resume, error: resume, complete: resume }),
        tap((reply) => {
          asking?.heard(reply);
          this.#events.heard(reply);
        }),
        map((reply) => answerOf(reply, path) as T),
        catchError((failure: HttpErrorResponse) =>
          this.handleError(failure, token, () => this.#call<T>(path, request)),
        ),
      );
    });
  }

  /** Turns a failed call into one value for the caller, or makes it `again` when only its sign-in was out of date. */
  handleError<T = never>(
    failure: HttpErrorResponse,
    token = this.#login.user.authToken,
    again = (): Observable<T> => of([] as T),
  ): Observable<T> {
    if (isWithoutAnswer(failure)) return throwError(() => (failure instanceof NoAnswer ? failure : new NoAnswer()));
    const body: unknown = failure.error;
    if (typeof body === 'object' && body !== null && 'error' in body && body.error) {
      const { error } = body;
      const message = typeof error === 'object' && 'message' in error && error.message;
      return throwError(() => refusalOf(message || error));
    }
    if (isExpired(failure)) return this.#expired.recover(token, again, [] as T);
    return throwError(() => (typeof failure === 'string' ? failure : JSON.stringify(failure)));
  }
}

/** Ends the wait for an answer that doesn't come. */
export const inTime = <T>() =>
  timeout<T, Observable<never>>({ each: patience, with: () => throwError(() => new NoAnswer()) });
