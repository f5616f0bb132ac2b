import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { RunningSaves } from '../core/requests/running-saves';
import { shownDate } from '../shared/dates/shown-date.model';
import { injectDialogs } from '../shared/dialogs/dialogs';
import { inWords } from '../shared/lists/in-words';

/** A room or a building. `until` is the last day of a lease. */
type Place = { customerTabletid: number; endsSharingWith?: number[]; until?: string } | { tagvalueId: number };

/**
 * Warns before guests lose their room: when a room or building becomes inactive, is no longer shared, or its lease ends on
 * another day. Lists the guests who are booked there after that day. Returns whether to continue.
 */
export function injectClosingCheck() {
  const appServer = inject(AppServerService);
  const dialogs = injectDialogs();
  const runningSaves = inject(RunningSaves);
  return async (place: Place, name: string): Promise<boolean> => {
    // Counts as a running save, so that leaving the page waits for it.
    const request = runningSaves.track(appServer.query<string[]>('/customerTablet/getBookedGuests', place));
    const guests = await firstValueFrom(request).catch(() => undefined);
    if (guests && !guests.length) return true;
    const until = 'until' in place && place.until;
    const after = until ? ' after that' : '';
    const message = guests
      ? `These guests are booked there${after}: ${inWords(guests)}. Their bookings stay as they are.`
      : `The bookings there${after} could not be loaded.`;
    const title = until
      ? `End the lease of ${name} on ${shownDate(until)}?`
      : 'endsSharingWith' in place
        ? `End the sharing of ${name}?`
        : `Make ${name} inactive?`;
    return Boolean(await dialogs.confirm({ title, message }));
  };
}
