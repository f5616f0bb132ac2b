import { inject } from '@angular/core';
import { defer, fromEvent, merge, mergeMap, NEVER, Observable, of, take, takeUntil, throwError, timeout } from 'rxjs';

import { AppServerService } from '../core/app-server.service';
import { EventSocket } from '../core/event-socket';
import { LoginService } from '../core/login.service';
import { unreachable } from '../core/notices/failure-text';

/** In milliseconds. */
const patience = { connection: 4000, answer: 15_000 };

/**
 * Sends an event and gives the event that answers it. It fails with the server's refusal, or when nothing comes: on a phone
 * without reception nobody may wait for ever, and what was given up must not be sent later by itself.
 */
export function injectAsk() {
  const appServer = inject(AppServerService);
  const login = inject(LoginService);
  const socket = inject(EventSocket);
  const lost = () => throwError(() => unreachable);

  return <T>(event: string, payload: object, answer: Observable<T>, refusal?: string): Observable<T> => {
    const refused = refusal ? fromEvent(socket, refusal).pipe(mergeMap((text) => throwError(() => text))) : NEVER;
    const sent = new Observable<never>((asker) =>
      appServer.emitSocket(event, payload, (acknowledgement) => {
        const { error } = Object(acknowledgement) as { error?: unknown };
        if (error) asker.error(error);
      }),
    );
    const dropped = fromEvent(socket, 'disconnect').pipe(mergeMap(lost));
    return defer(() => (appServer.handshake ? of(true) : fromEvent(socket, 'handshake_success'))).pipe(
      take(1),
      timeout({ first: patience.connection, with: lost }),
      mergeMap(() => merge(answer, refused, dropped, sent).pipe(timeout({ first: patience.answer, with: lost }))),
      take(1),
      takeUntil(login.sessionEnded),
    );
  };
}
