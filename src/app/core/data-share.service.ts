import { inject, Injectable } from '@angular/core';

import { LoginService } from './session/login.service';

interface Named {
  guestName?: string | null;
  firstName?: string | null;
  lastName?: string | null;
}

/** The data with which the page for a new task is prefilled. The page removes it when it opens. */
export type ExLinkRequest =
  | { type: 'guest'; guest: Named & { customerGuestInstanceId?: number | null; guestMasterId?: number | null } }
  | {
      type: 'order';
      guest: unknown;
      order: { id: number; timestamp: string; message: string; requestTime?: string | null };
    }
  | { type: 'bulk-link-guest'; list: (Named & { customerguestinstanceId: number })[] }
  | { type: 'bulk-link-room'; list: { customerTabletid: number }[] };

/** Data that one area passes to the next page. */
@Injectable({ providedIn: 'root' })
export class DataShareService {
  data: { exLink?: ExLinkRequest } = {};

  constructor() {
    inject(LoginService).sessionEnded.subscribe(() => (this.data = {}));
  }
}
