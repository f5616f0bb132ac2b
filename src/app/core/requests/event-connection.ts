import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { BehaviorSubject, map, Observable, of, Subject, switchMap, timer } from 'rxjs';

import { NoticeService } from '../notices/notice.service';
import { LoginService } from '../session/login.service';
import { EventSocket } from './event-socket';
import { ExpiredSignIn } from './expired-sign-in';

type Acknowledge = (answer: unknown) => void;

/**
 * After this time (in milliseconds) a missing connection is reported. Opening the first page or a restart of the server is
 * quicker.
 */
const timeLimit = 10_000;

const countOf = (sent: unknown) => Number((Object(sent) as { asOf?: unknown }).asOf);

/**
 * The handshake of the event socket: it sends the user's credential, and holds back events until the server has accepted it.
 */
@Injectable({ providedIn: 'root' })
export class EventConnection {
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly #router = inject(Router);
  readonly #socket = inject(EventSocket);

  /** Emits when events can be received. It emits `true` after an interruption, in which events may have been missed. */
  readonly listening = new Subject<boolean>();
  #hasListened = false;
  /** The version of the server's data (`version.model.ts`) in the oldest reply, and at the time of the handshake. */
  #readAsOf: number | undefined;
  #heardFrom = NaN;
  /**
   * Emits when the server refuses the handshake, because the session may have expired. Further refusals are not reported until
   * a handshake has succeeded, or something new waits for one.
   */
  readonly stuck = new Subject<void>();
  #hasReported = false;
  readonly #isOpen = new BehaviorSubject(false);
  /** Emits once after the handshake has succeeded. Subscribing repeats a failed handshake. */
  readonly accepted = new Observable<void>((asker) => {
    const go = () => asker.next();
    this.#onceAccepted(go);
    return () => (this.#waiting = this.#waiting.filter((other) => other !== go));
  });
  /** Whether no events have been received for some time, so that the page may be stale. */
  readonly isMissing = new BehaviorSubject(false);
  attempts = 0;
  #waiting: (() => void)[] = [];
  readonly #listeners: [event: string, listener: (payload?: unknown) => void][] = [
    ['customerId', () => this.#identify()],
    ['handshake_success', (success) => this.#accepted(success)],
    ['rejected', () => this.#refused()],
    // After an interruption, events wait for a new handshake.
    ['disconnect', () => this.#isOpen.next(false)],
  ];

  constructor() {
    this.#login.sessionStarted.subscribe(() => this.setUp());
    this.#login.sessionEnded.subscribe(() => {
      this.#waiting = [];
      this.#hasListened = false;
      this.#dropListeners();
      // A handshake without a user makes the server stop sending events for the former user.
      this.identifyAnew();
    });
    inject(ExpiredSignIn).pageStays.subscribe(() => this.identifyAnew());
    this.#isOpen
      .pipe(switchMap((isOpen) => (isOpen ? of(false) : timer(timeLimit).pipe(map(() => true)))))
      .subscribe(this.isMissing);
    this.setUp();
  }

  /** Whether the handshake has succeeded. */
  get handshake(): boolean {
    return this.#isOpen.value;
  }

  /** Whether no data has changed between the first replies and the handshake. False if the server doesn't send versions. */
  get hasAllNews(): boolean {
    return this.#heardFrom <= this.#readAsOf!;
  }

  heard(reply: unknown): void {
    const [asOf, hadAllNews] = [countOf(reply), this.hasAllNews];
    this.#readAsOf = Math.min(this.#readAsOf ?? Infinity, asOf);
    // A slow reply can hold older data than the others, so events between it and the handshake are missing.
    if (hadAllNews && asOf < this.#heardFrom) this.listening.next(true);
  }

  setUp(): void {
    this.isMissing.next(false);
    this.#isOpen.next(false);
    this.#dropListeners();
    for (const [event, listener] of this.#listeners) this.#socket.on(event, listener);
    this.attempt();
  }

  attempt(): void {
    console.log('ATTEMPTING SOCKET CONNECTION');
    this.attempts += 1;
    // After a reload, the stored user is read later. The server would refuse a handshake without a user, and staff would see
    // "Connection Lost".
    if (this.#login.user.userId) this.#identify();
  }

  /** Repeats the handshake after the user has changed. Events wait until it has succeeded. */
  identifyAnew(): void {
    this.#isOpen.next(false);
    this.#identify();
  }

  emit(event: string, payload: object, acknowledge?: Acknowledge): void {
    const emit = () => {
      const sent = { ...payload, userId: this.#login.user.userId };
      if (acknowledge) this.#socket.emit(event, sent, acknowledge);
      else this.#socket.emit(event, sent);
    };
    this.#onceAccepted(emit);
  }

  #onceAccepted(act: () => void): void {
    if (this.handshake) return act();
    this.#waiting.push(act);
    this.#hasReported = false;
    this.#socket.connect();
    if (this.#hasGivenUp) this.attempt();
  }

  /** After three refusals, the handshake isn't repeated automatically. */
  get #hasGivenUp(): boolean {
    return this.attempts >= 3;
  }

  #identify(): void {
    const { customerId, userId, authToken } = this.#login.user;
    this.#socket.emit('customerId', { customerId, userId, userAuthenticationToken: authToken });
  }

  #refused(): void {
    console.warn('SOCKET CONNECTION REJECTED');
    this.#isOpen.next(false);
    const onLogin = !this.#router.navigated || this.#router.url.startsWith('/login');
    if (onLogin) return;
    if (!this.#hasReported) {
      this.#hasReported = true;
      this.stuck.next();
    }
    if (this.#hasGivenUp) return;
    void this.#notices
      .show('Connection Lost', 'Reconnecting')
      .then((notice) => notice?.afterDismissed().subscribe(() => this.attempt()));
  }

  #accepted(success: unknown): void {
    this.attempts = 0;
    this.#hasReported = false;
    const isNew = !this.handshake;
    if (isNew) this.#heardFrom = countOf(success);
    this.#isOpen.next(true);
    const waiting = this.#waiting;
    this.#waiting = [];
    for (const emit of waiting) emit();
    if (!isNew) return;
    const isAgain = this.#hasListened;
    this.#hasListened = true;
    this.listening.next(isAgain);
  }

  /** Removes only the listeners of this service, because others listen to the same events. */
  #dropListeners(): void {
    for (const [event, listener] of this.#listeners) this.#socket.off(event, listener);
  }
}
