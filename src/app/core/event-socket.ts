import { InjectionToken } from '@angular/core';
import { io, type Socket } from 'socket.io-client';

import { environment } from '../../environments/environment';
import { settled } from './replies';

/**
 * The one connection for named events. Services listen on it directly (`fromEvent(socket, 'name')`)
 * and send through `emitSocket` of `AppServerService`, which waits until the server knows who is speaking.
 */
export const EventSocket = new InjectionToken<Socket>('EventSocket', {
  providedIn: 'root',
  // Beginning with a web socket saves five requests; where there is none to be had, polling takes over.
  factory: () => {
    const transports = ['websocket', 'polling'];
    const socket = io(environment.serverURL, { withCredentials: true, transports, tryAllTransports: true });
    // It hears each event before the listeners of that event do.
    return socket.onAny((event: string, payload: unknown) => settled(payload, event));
  },
});
