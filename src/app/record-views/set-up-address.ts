import { inject } from '@angular/core';

import { LoginService } from '../core/session/login.service';
import { RecordViewService } from './record-view.service';

/** Returns the address of a room's or building's page. Undefined if the user may not open it. */
export function injectSetUpAddress(page: 'room' | 'buildings') {
  const [login, views] = [inject(LoginService), inject(RecordViewService)];
  return (id: number | null | undefined): string | undefined =>
    id && login.may('admin') && views.seesWholeHouse ? `/main/administration/${page}/${id}` : undefined;
}
