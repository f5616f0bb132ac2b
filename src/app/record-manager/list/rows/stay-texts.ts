import type { RecordTag, StayRecord } from '../../../records/record.model';
import { endedStatuses, StayStatus, yetToCome } from '../../../records/stay-status.model';
import { daysBetween } from '../../../shared/dates/day-texts';
import { shownDate } from '../../../shared/dates/shown-date.model';

export interface StayMoment {
  text: string;
  kind: 'later' | 'arriving' | 'staying' | 'leaving' | 'overstaying' | 'absent';
}

/** The stage of a stay on this day, for example "Night 2 of 3". Undefined if it has ended or was cancelled. */
export function stayMoment(stay: StayRecord, today: string, countsDays = false): StayMoment | undefined {
  const { SessionStartDate, SessionEndDate, statusFlag } = stay;
  if (endedStatuses.includes(statusFlag ?? 0)) return undefined;
  const wait = daysBetween(today, SessionStartDate);
  const rest = daysBetween(today, SessionEndDate);
  if (rest < 0 && statusFlag === StayStatus.checkedIn)
    return { kind: 'overstaying', text: rest === -1 ? 'Departure was yesterday' : `Departure was ${-rest} days ago` };
  if (rest < 0 && statusFlag === StayStatus.reserved) return { kind: 'absent', text: 'Never arrived' };
  if (!(rest >= 0)) return undefined;
  if (wait > 0 && statusFlag === StayStatus.checkedIn) return { kind: 'staying', text: 'Early arrival' };
  if (wait > 1) return { kind: 'later', text: `In ${wait} days` };
  if (wait === 1) return { kind: 'later', text: 'Arrival tomorrow' };
  if (wait === 0 && statusFlag !== StayStatus.checkedIn) return { kind: 'arriving', text: 'Arrival today' };
  if (wait < 0 && yetToCome.includes(statusFlag ?? 0))
    return { kind: 'arriving', text: wait === -1 ? 'Due yesterday' : `Due ${-wait} days ago` };
  if (rest === 0) return { kind: 'leaving', text: 'Departure today' };
  if (!(wait <= 0)) return undefined;
  const [unit, last] = countsDays ? ['Day', 1 + rest - wait] : ['Night', rest - wait];
  return { kind: 'staying', text: `${unit} ${1 - wait} of ${last}` };
}

export const stayDates = ({ SessionStartDate, SessionEndDate }: StayRecord): string =>
  `${shownDate(SessionStartDate)} – ${shownDate(SessionEndDate)}`;

/** The room number. Empty if the stay has no room yet. */
export const roomNumber = ({ locationNumber }: StayRecord): string =>
  locationNumber && locationNumber !== '0' ? locationNumber : '';

/** Whether the guest is expected or present but has no room yet. A master stay needs no room. */
export const isRoomDue = (stay: StayRecord, moment: StayMoment | undefined): boolean =>
  !roomNumber(stay) && stay.guestinstancetypeId !== 2 && ['arriving', 'staying'].includes(moment?.kind ?? '');

export const buildingText = ({ buildingName, buildingLocation }: StayRecord): string =>
  [buildingName, buildingLocation].filter(Boolean).join(' - ');

export const companyText = ({ companyname, companytypeName }: StayRecord): string =>
  companyname ? companyname + (companytypeName ? ` (${companytypeName})` : '') : '';

export const ratingText = ({ response, responseDescription }: StayRecord): string =>
  response || responseDescription ? `${response || 'N/A'} - ${responseDescription || 'N/A'}` : '';

/** The text of a label's chip: its name, and its value unless the value is "yes". */
export function chipText(tag: RecordTag): string {
  if (tag.valuebool) return tag.tagName;
  const value =
    tag.valuestring ||
    (tag.valueint ?? '').toString() ||
    tag.valuename ||
    shownDate(tag.valuedate, 'longDay') ||
    tag.userName ||
    tag.contactName ||
    tag.companyname;
  return value ? `${tag.tagName}: ${value}` : tag.tagName;
}
