/*
 * Checks the room against the stay as it would be with the new status, and then stores the status.
 */
import type { Call } from '../../../platform/endpoint.ts';
import type { Server } from '../../../platform/server.ts';
import type { Stay } from '../../records/records.service.ts';
import { checkStillFree } from './availability.service.ts';
import { changeStay } from './change-stay.service.ts';

export function setStayStatus(server: Server, call: Call, before: Stay, statusFlag: number): void {
  // The copy leaves `before` as it is, so changeStay still gets the old status to compare with.
  checkStillFree(call, before, { ...before, statusFlag });
  changeStay(server, call, before, { statusFlag });
}
