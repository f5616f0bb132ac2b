import { StayStatus } from '../../../records/stay-status.model';
import type { WorkflowTimeTrigger } from '../../workflow-rule.model';

type Schedule = Pick<WorkflowTimeTrigger, 'startdateoffset' | 'enddateoffset' | 'intervaldays'> & {
  /** The names of the fields or labels that contain the dates. */
  startName: string | undefined;
  endName: string | undefined;
};

/**
 * The status that a stay usually has while a schedule runs that counts from a date of the stay. Without this condition, the rule
 * would also reach cancelled stays and leads.
 */
export function usualStatus({ startName, endName, ...schedule }: Schedule): number {
  const startOffset = schedule.startdateoffset ?? 0;
  if (startName === 'Departure' && startOffset > 0) return StayStatus.checkedOut;
  // Without an end, the schedule runs only once, unless it uses weekdays.
  const isOnce = !endName && !schedule.intervaldays?.length;
  const [last, offset] = isOnce ? [startName, startOffset] : [endName, schedule.enddateoffset ?? 0];
  return last === 'Arrival' && offset <= 0 ? StayStatus.reserved : StayStatus.checkedIn;
}
