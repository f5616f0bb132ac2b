/*
 * Checks how GuestViewService turns bursts of socket events into requests. The stubs record the
 * guest id of each request, or 'all' if it has none, and a fake clock drives the throttling.
 */
import { TestBed } from '@angular/core/testing';
import { NEVER, of } from 'rxjs';

import { AppServerService } from '../../core/requests/app-server.service';
import { EventSocket } from '../../core/requests/event-socket';
import { LoginService } from '../../core/session/login.service';
import { GuestViewService } from './guest-view.service';

afterEach(() => vi.useRealTimers());

// The first event is passed on at once and the others are collected for a second. Of 3 events, the
// remaining 2 are below the limit of 5 and are requested singly. Of 200, the remaining 199 cause
// one reload of all rows.
test.each([
  { added: 3, asked: [1, 2, 3] },
  { added: 200, asked: [1, 'all'] },
])('$added new stays within a second cause these requests: $asked', ({ added, asked }) => {
  vi.useFakeTimers();
  const listeners = new Map<string, (payload: unknown) => void>();
  const requests: (number | 'all')[] = [];
  const query = (_path: string, body: { customerGuestInstanceId?: number }) => {
    requests.push(body.customerGuestInstanceId ?? 'all');
    return of([]);
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: EventSocket, useValue: { on: listeners.set.bind(listeners), off: () => undefined } },
      { provide: AppServerService, useValue: { listening: NEVER, query } },
      { provide: LoginService, useValue: { user: { customerId: 1 }, sessionEnded: NEVER } },
    ],
  });
  const view = TestBed.inject(GuestViewService);
  // This load causes the first 'all' in the expected list.
  view.guests.load(view.guestViewFilter());
  const listening = view.startListeners().subscribe();

  for (let guestId = 1; guestId <= added; guestId++) listeners.get('sendNewGuestDetails')!({ guestId });
  vi.advanceTimersByTime(5000);
  listening.unsubscribe();

  expect(requests).toEqual(['all', ...asked]);
});
