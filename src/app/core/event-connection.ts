import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { BehaviorSubject, map, Observable, of, Subject, switchMap, timer } from 'rxjs';

import { EventSocket } from './event-socket';
import { ExpiredSignIn } from './expired-sign-in';
import { LoginService } from './login.service';
import { NoticeService } from './notices/notice.service';

type Acknowledge = (answer: unknown) => void;

/** In milliseconds: longer than it takes to open the first page, or to find back to a server that has started anew. */
const patience = 10_000;

const countOf = (sent: unknown) => Number((Object(sent) as { asOf?: unknown }).asOf);

/** Tells the server who speaks on the event socket, and keeps what is sent until it has accepted that. */
@Injectable({ providedIn: 'root' })
export class EventConnection {
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly #router = inject(Router);
  readonly #socket = inject(EventSocket);

  /** The server's events are heard from now on; `true` when they were before, and then for a while not. See `keep-current.ts`. */
  readonly listening = new Subject<boolean>();
  #hasListened = false;
  /** The server's count of changes (`version.model.ts`): in the oldest reply, and when events were heard from. */
  #readAsOf: number | undefined;
  #heardFrom = NaN;
  /** The user was refused too often to try again, and something waits that may never leave. */
  readonly stuck = new Subject<void>();
  readonly #isOpen = new BehaviorSubject(false);
  /** Comes once the server has accepted who speaks; for who waits, that is tried again. */
  readonly accepted = new Observable<void>((asker) => {
    const go = () => asker.next();
    this.#onceAccepted(go);
    return () => (this.#waiting = this.#waiting.filter((one) => one !== go));
  });
  /** Whether what others do isn't heard of, and that not only for a moment. */
  readonly isMissing = new BehaviorSubject(false);
  attempts = 0;
  #waiting: (() => void)[] = [];
  readonly #listeners: [event: string, listener: (payload?: unknown) => void][] = [
    ['customerId', () => this.#identify()],
    ['handshake_success', (success) => this.#accepted(success)],
    ['rejected', () => this.#refused()],
    // What is sent from now on waits until the server, back again, has accepted the user.
    ['disconnect', () => this.#isOpen.next(false)],
  ];

  constructor() {
    this.#login.sessionStarted.subscribe(() => this.setUp());
    this.#login.sessionEnded.subscribe(() => {
      this.#waiting = [];
      this.#hasListened = false;
      this.#dropListeners();
      // Refused as nobody, the connection hears nothing more that is meant for the former user.
      this.identifyAnew();
    });
    inject(ExpiredSignIn).pageStays.subscribe(() => this.identifyAnew());
    this.#isOpen
      .pipe(switchMap((isOpen) => (isOpen ? of(false) : timer(patience).pipe(map(() => true)))))
      .subscribe(this.isMissing);
    this.setUp();
  }

  /** Whether the server has accepted who speaks. */
  get handshake(): boolean {
    return this.#isOpen.value;
  }

  /** Whether nothing was written between the first replies and the first event that can be heard. Not every server tells. */
  get hasAllNews(): boolean {
    return this.#heardFrom <= this.#readAsOf!;
  }

  heard(reply: unknown): void {
    const [asOf, hadAllNews] = [countOf(reply), this.hasAllNews];
    this.#readAsOf = Math.min(this.#readAsOf ?? Infinity, asOf);
    // It was read before the others, and was on its way until now.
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
    this.#identify();
  }

  /** For somebody else, or for nobody: what is sent waits until the server has accepted that. */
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
    this.#socket.connect();
    if (this.#hasGivenUp) this.attempt();
  }

  /** Refused too often, it no longer tries by itself. */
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
    if (this.#hasGivenUp) {
      if (this.#waiting.length) this.stuck.next();
      return;
    }
    void this.#notices
      .show('Connection Lost', 'Reconnecting')
      .then((notice) => notice?.afterDismissed().subscribe(() => this.attempt()));
  }

  #accepted(success: unknown): void {
    this.attempts = 0;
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

  /** These alone: others wait for the same events. */
  #dropListeners(): void {
    for (const [event, listener] of this.#listeners) this.#socket.off(event, listener);
  }
}
