import type { Call } from '../../../platform/endpoint.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { transactions } from '../../history/history.service.ts';
import type { Stay } from '../../records/records.service.ts';
import { changeStay } from '../change-stay.service.ts';
import { stayStatus } from '../record-fields.ts';
import { checkStillFree } from './availability.service.ts';

export function setStayStatus(server: Server, call: Call, before: Stay, statusFlag: number): void {
  checkStillFree(call, before, { ...before, statusFlag });
  changeStay(server, call, before, { statusFlag });
}

/** Whether somebody has changed the status of the stay after the given time. */
export const hasNewStatus = (store: Store, stayId: number, since: string): boolean =>
  transactions(store)
    .by('subject', `stay ${stayId}`)
    .some(({ at, details }) => at > since && details.some(({ fieldname }) => fieldname === stayStatus.parts.title));
