import { inject, Injectable } from '@angular/core';

import { LoginService } from './login.service';

interface Named {
  guestName?: string | null;
  firstName?: string | null;
  lastName?: string | null;
}

/** Asks the new-task page to open prefilled; it takes the request once. */
export type ExLinkRequest =
  | { type: 'guest'; guest: Named & { customerGuestInstanceId?: number | null; guestMasterId?: number | null } }
  | {
      type: 'order';
      guest: unknown;
      order: { id: number; timestamp: string; message: string; requestTime?: string | null };
    }
  | { type: 'bulk-link-guest'; list: (Named & { customerguestinstanceId: number })[] }
  | { type: 'bulk-link-room'; list: { customerTabletid: number }[] };

/** What one area leaves for the next. */
@Injectable({ providedIn: 'root' })
export class DataShareService {
  data: { exLink?: ExLinkRequest } = {};

  constructor() {
    inject(LoginService).sessionEnded.subscribe(() => (this.data = {}));
  }
}
