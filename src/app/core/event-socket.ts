import { Injectable } from '@angular/core';
import { defer, exhaustMap, firstValueFrom, merge, retry, Subject } from 'rxjs';

import { environment } from '../../environments/environment';
import { injectPageSettled } from './page-settled';
import { settled } from './replies';

type Listener = (...payload: never[]) => void;

/**
 * The one connection for named events. Services listen on it directly (`fromEvent(socket, 'name')`)
 * and send through `emitSocket` of `AppServerService`, which waits until the server knows who is speaking.
 * It opens when the first page is drawn, or when something has to be sent: what it is told before is done then.
 */
@Injectable({ providedIn: 'root' })
export class EventSocket {
  readonly #needed = new Subject<void>();
  /** What the connection calls for each listener. */
  readonly #heard = new WeakMap<Listener, (payload: unknown) => void>();
  /** What has come of an event before there was somebody to hear it. */
  readonly #kept = new Map<string, unknown[]>();
  readonly #socket = firstValueFrom(
    merge(injectPageSettled(), this.#needed).pipe(exhaustMap(() => defer(open).pipe(retry({ delay: 5000 })))),
  );

  on(event: string, listener: Listener): void {
    // One server sends an empty list as null.
    const heard = (payload: unknown, ...more: unknown[]) => listener(...([payload ?? [], ...more] as never[]));
    this.#heard.set(listener, heard);
    void this.#socket.then((socket) => {
      socket.on(event, heard);
      this.#kept.get(event)?.forEach((payload) => heard(payload));
    });
  }

  /** For listeners whose code comes only with the first of these events: `load` makes them, and they hear what it was. */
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
    // Without one, the connection would drop everybody's.
    if (heard) void this.#socket.then((socket) => socket.off(event, heard));
  }

  emit(event: string, ...payload: unknown[]): void {
    void this.#socket.then((socket) => socket.emit(event, ...payload));
  }

  /** For whoever can't wait until the page is drawn. */
  connect(): void {
    this.#needed.next();
  }
}

async function open() {
  const { io } = await import('socket.io-client');
  // Beginning with a web socket saves five requests; where there is none to be had, polling takes over.
  const transports = ['websocket', 'polling'];
  const socket = io(environment.serverURL, { withCredentials: true, transports, tryAllTransports: true });
  // It hears each event before the listeners of that event do.
  return socket.onAny((event: string, payload: unknown) => settled(payload, event));
}
