import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import type { Store } from '../../../platform/store.ts';
import { stays, type Stay } from '../../records/records.service.ts';

export const confirmedStatuses: number[] = [StayStatus.reserved, StayStatus.checkedIn];

/** Whether the confirmation number looks like a generated one (see `confirmationNumberOf`). */
export const isOwnNumber = ({ confirmationNumber }: Stay): boolean => /^C\d{6,}$/.test(confirmationNumber);

/** The confirmation number of a stay. A stay that is booked without one gets a generated number. */
export function confirmationNumberOf(
  store: Store,
  { id, statusFlag, confirmationNumber }: Pick<Stay, 'id' | 'statusFlag' | 'confirmationNumber'>,
): string {
  if (confirmationNumber || !confirmedStatuses.includes(statusFlag)) return confirmationNumber;
  let number = 100_000 + id;
  while (stays(store).by('confirmationNumber', `C${number}`).length) number++;
  return `C${number}`;
}
