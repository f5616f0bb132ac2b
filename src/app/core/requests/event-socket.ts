import { Injectable } from '@angular/core';
import { defer, exhaustMap, firstValueFrom, merge, retry, Subject } from 'rxjs';

import { environment } from '../../../environments/environment';
import { injectPageSettled } from '../current/page-settled';

type Listener = (...payload: never[]) => void;

/**
 * The event socket. Services listen to it directly (`fromEvent(socket, 'name')`) and send events with `injectAsk` or with
 * `emitSocket` of `AppServerService`. To keep the start quick, it connects only after the first page is drawn, or when an event
 * has to be sent. Listeners can be added before that.
 */
@Injectable({ providedIn: 'root' })
export class EventSocket {
  readonly #needed = new Subject<void>();
  /** For each listener, the function that was registered at the socket. */
  readonly #heard = new WeakMap<Listener, (payload: unknown) => void>();
  /** Events that arrived before the code of their listener was loaded. */
  readonly #kept = new Map<string, unknown[]>();
  readonly #socket = firstValueFrom(
    merge(injectPageSettled(), this.#needed).pipe(exhaustMap(() => defer(open).pipe(retry({ delay: 5000 })))),
  );

  on(event: string, listener: Listener): void {
    // Some servers send null instead of an empty list.
    const heard = (payload: unknown, ...more: unknown[]) => listener(...([payload ?? [], ...more] as never[]));
    this.#heard.set(listener, heard);
    void this.#socket.then((socket) => {
      socket.on(event, heard);
      this.#kept.get(event)?.forEach((payload) => heard(payload));
    });
  }

  /**
   * Loads the code of a listener at the first of these events. The new listener also gets the events that came in the meantime.
   */
  keepFor(events: string[], load: () => Promise<unknown>): void {
    const stops = events.map((event) => {
      const listener = (payload: unknown) => {
        this.#kept.set(event, [...(this.#kept.get(event) ?? []), payload]);
        void load()
          .then(() => stops.forEach((stop) => stop()), console.warn)
          .finally(() => this.#kept.delete(event));
      };
      this.on(event, listener);
      return () => this.off(event, listener);
    });
  }

  off(event: string, listener: Listener): void {
    const heard = this.#heard.get(listener);
    // `off` without a function would remove all listeners of the event.
    if (heard) void this.#socket.then((socket) => socket.off(event, heard));
  }

  emit(event: string, ...payload: unknown[]): void {
    void this.#socket.then((socket) => socket.emit(event, ...payload));
  }

  /** Connects at once. */
  connect(): void {
    this.#needed.next();
  }
}

async function open() {
  const { io } = await import('socket.io-client');
  // Starting with a WebSocket saves five requests. If that is impossible, polling is used.
  const transports = ['websocket', 'polling'];
  return io(environment.serverURL, { withCredentials: true, transports, tryAllTransports: true });
}
