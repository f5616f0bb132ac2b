import {
  type DashboardGuestFilter,
  type DashboardRoomFilter,
  defaultPeriod,
  longestPeriod,
  type RoomConditions,
  showRoomsChoices,
  type StayConditions,
} from '../../../src/app/dashboard/dashboard.model.ts';
import { dayPlus } from '../../platform/days.ts';
import { field, type FieldsOf, read, readPlain, type Sent } from '../../platform/fields.ts';
import { labelFilter, labelTest } from '../labels/label-filter.service.ts';
import type { KeptFilter } from './kept-filters.ts';

const hour = 3_600_000;

/** A period of days ("YYYY-MM-DD"). `end` is the day after the last one. */
export interface Period {
  start: string;
  end: string;
}

export const periodOf = (start: string, days: number): Period => ({ start, end: dayPlus(start, { days }) });

/**
 * The first day of the dashboard. It is sent as midnight in the user's time zone. In UTC, the time zone is lost, so the nearest
 * day is taken.
 */
const firstDay = field
  .text(40)
  .map((text) => {
    const moment = text.endsWith('Z') ? new Date(Date.parse(text) + 13 * hour).toJSON() : text;
    return readPlain(field.day(), moment, 'startDate');
  })
  .like('2030-01-15T00:00:00+01:00')
  .optional();

const id = field.id().optional();
const ids = field.list(field.id());
const checkedFilter = labelFilter.map((rows) => (labelTest(rows), rows));

export const stayConditions = {
  guestStatus: ids,
  instanceTypeId: id,
  payeeId: id,
  companyId: id,
  labels: checkedFilter,
} satisfies FieldsOf<StayConditions>;

const roomConditions = {
  customerTabletId: ids,
  roomType: ids,
  showRooms: field.oneOf(showRoomsChoices.map(({ value }) => value)).or('all'),
  roomStatus: field.oneOf([0, 1]).optional(),
  buildingStatus: field.list(field.oneOf([0, 1, 2])),
  sort: field.oneOf([1, 2]).or(1),
  guestFilter: field.group(stayConditions).optional(),
} satisfies FieldsOf<RoomConditions, 'startDate'>;

const place = { lat: field.number(-90, 90).optional(), long: field.number(-180, 180).optional() };

/** The console's filter has more fields, which only the console reads. */
const roomFilter = {
  startDate: firstDay,
  periodLength: field.wholeNumber(1, longestPeriod).or(defaultPeriod),
  filter: field
    .group(roomConditions)
    .optional()
    .map((sent) => sent ?? readPlain(roomConditions, {})),
  labels: checkedFilter,
  buildingFilter: ids,
  locationFilter: field.group({ locationProvided: field.flag(), data: field.group(place).optional() }).optional(),
} satisfies FieldsOf<
  DashboardRoomFilter,
  | 'endDate'
  | 'selectedPeriod'
  | 'customDays'
  | 'customDate'
  | 'roomLabels'
  | 'buildingStructure'
  | 'customerId'
  | 'userId'
>;

/** The filter of the rooms view: validated, and also as it was sent, to store it. */
export const roomRequest = field
  .keptAsSent()
  .map((sent, asker) => ({ ...read(asker, roomFilter, sent), asSent: sent as KeptFilter }))
  .like({ startDate: '2030-01-15', periodLength: 7, filter: { sort: 1, buildingStatus: [1] }, labels: [] });

export type RoomFilter = Sent<typeof roomRequest>;

/** An event names its stay by the id, or several as `{ guestId }`. It can also contain contacts, which are ignored here. */
const namedStay = field
  .unread()
  .map((sent) => (typeof sent === 'object' ? readPlain({ guestId: id }, sent).guestId : readPlain(field.id(), sent)))
  .like(1);

const guestConditions = {
  sort: field.oneOf(['firstName', 'lastName']).or('firstName'),
} satisfies FieldsOf<DashboardGuestFilter['filter'], 'startDate'>;

export const guestRequest = {
  startDate: firstDay,
  filter: field.group(guestConditions).optional(),
  labels: checkedFilter,
  buildingFilter: ids,
  stayIds: field.list(namedStay).sentAs('customerGuestInstanceId'),
  maintenanceId: id,
} satisfies FieldsOf<DashboardGuestFilter, 'endDate' | 'guestLabels' | 'buildingStructure'>;
