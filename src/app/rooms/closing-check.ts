import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';

import { AppServerService } from '../core/app-server.service';
import { shownDate } from '../shared/dates/shown-date.model';
import { injectDialogs } from '../shared/dialogs/dialogs';
import { inWords } from '../shared/lists/in-words';

/** `until` is the last day of a lease. */
type Place = { customerTabletid: number; endsSharingWith?: number[]; until?: string } | { tagvalueId: number };

/**
 * Before a room or a building becomes inactive, or is no longer shared with some customers, or its lease gets another end: says
 * who is booked there after that, if anybody is, and gives whether to go on.
 */
export function injectClosingCheck() {
  const appServer = inject(AppServerService);
  const dialogs = injectDialogs();
  return async (place: Place, name: string): Promise<boolean> => {
    const request = appServer.query<string[]>('/customerTablet/getBookedGuests', place);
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
