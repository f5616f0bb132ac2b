import { inject, Injectable } from '@angular/core';

import { LoginService } from './login.service';

/** Asks the new-task page to open prefilled; it takes the request once. */
export type ExLinkRequest =
  | { type: 'guest'; guest: { customerGuestInstanceId: number; guestMasterId: number } }
  | { type: 'order'; guest: unknown; order: { id: number; timestamp: string; message: string } }
  | { type: 'bulk-link-guest'; list: { customerguestinstanceId: number }[] }
  | { type: 'bulk-link-room'; list: { customerTabletid: number }[] };

/** What one area leaves for the next. */
@Injectable({ providedIn: 'root' })
export class DataShareService {
  data: { exLink?: ExLinkRequest } = {};
  /** The address of the last finished navigation. */
  backURL = '';

  constructor() {
    inject(LoginService).sessionEnded.subscribe(() => {
      this.data = {};
      this.backURL = '';
    });
  }
}
