import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';

import { AppServerService } from '../core/app-server.service';
import { injectDialogs } from '../shared/dialogs/dialogs';
import { inWords } from '../shared/lists/in-words';

type Place = { customerTabletid: number; endsSharingWith?: number[] } | { tagvalueId: number };

/** Before a room or a building becomes inactive, or is no longer shared with some customers: says who is booked there, if anybody is, and gives whether to go on. */
export function injectClosingCheck() {
  const appServer = inject(AppServerService);
  const dialogs = injectDialogs();
  return async (place: Place, name: string): Promise<boolean> => {
    const request = appServer.query<string[]>('/customerTablet/getBookedGuests', place);
    const guests = await firstValueFrom(request).catch(() => undefined);
    if (guests && !guests.length) return true;
    const message = guests
      ? `Booked there: ${inWords(guests)}. They stay booked.`
      : 'Who is booked there could not be found out.';
    const title = 'endsSharingWith' in place ? `End the sharing of ${name}?` : `Make ${name} inactive?`;
    return Boolean(await dialogs.confirm({ title, message }));
  };
}
