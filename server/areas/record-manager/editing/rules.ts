import { may } from '../../../../src/app/core/session/rights.model.ts';
import { isOn } from '../../../../src/app/core/stored-values.model.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { Refusal } from '../../../platform/refusal.ts';
import { companyLimit } from '../../record-views/record-view.service.ts';
import type { Contact, Stay } from '../../records/records.service.ts';
import { checkStillFree } from './availability.service.ts';

/** A setting of the customer makes all records read-only, except for users with `configOverride`. */
const isLocked = ({ customer, user }: Call): boolean =>
  isOn(customer.config['SETTINGS_DISABLEGUESTUPDATE']) && !user.configOverride;

/** Whether the user may edit stays and contacts. All others can only change a status. */
export const mayEdit = (call: Call): boolean => may(call.user, 'updateRecord') && !isLocked(call);

export function checkUnlocked(call: Call): void {
  if (isLocked(call)) throw new Refusal(403, 'Records are locked: you can not save this');
}

/** Refuses a contact without a name, and one outside the company to which the user is limited. */
export function checkContact(call: Call, { firstName, lastName, companyId }: Contact): void {
  if (!firstName && !lastName) throw new Refusal(400, 'Enter a first or a last name');
  const limit = companyLimit(call);
  if (limit && companyId !== limit) throw new Refusal(403, 'You can only choose your own company');
}

export function checkPeriod({ arrival, departure }: Pick<Stay, 'arrival' | 'departure'>): void {
  if (departure < arrival) throw new Refusal(400, 'The departure is before the arrival');
}

export function checkStayChange(call: Call, after: Stay, before: Stay): void {
  if (
    after.confirmationNumber !== before.confirmationNumber &&
    isOn(call.customer.config['SETTINGS_CONFIRMATIONNUMBERREADONLY'])
  )
    throw new Refusal(403, 'The confirmation number can not be changed');
  const isMoved = after.arrival !== before.arrival || after.departure !== before.departure;
  if (isMoved) checkPeriod(after);
  if (isMoved || after.roomId !== before.roomId) checkStillFree(call, before, after);
}
