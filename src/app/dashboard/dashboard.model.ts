import type { LabelFilter, LabelFilterRow } from '../label-filter/label-filter.model.ts';

export const defaultPeriod = 7;
export const longestPeriod = 366;

export type SelectedPeriod = number | 'custom' | 'customDate';

export const showRoomsChoices = [
  { value: 'all', text: 'Show All' },
  { value: 'guestsDuring', text: 'Guests During Range' },
  { value: 'arrivingWithin', text: 'Guests Arriving Within Range' },
  { value: 'departingWithin', text: 'Guests Departing Within Range' },
  { value: 'dueWithin', text: 'Tasks Due Within range' },
  { value: 'vacant', text: 'Vacant Units Within Range' },
] as const;

export type ShowRooms = (typeof showRoomsChoices)[number]['value'];

export interface StayConditions extends LabelFilter {
  guestStatus?: number[];
  instanceTypeId?: number;
  payeeId?: number | null;
  companyId?: number | null;
}

export interface RoomConditions {
  customerTabletId?: number[];
  roomType?: number[];
  showRooms?: ShowRooms;
  roomStatus?: '0' | '1' | null;
  buildingStatus: number[];
  /** The order of the rows. 1: by building, 2: by unit number. */
  sort: number;
  startDate?: string;
  guestFilter?: StayConditions;
}

export interface Location {
  lat: number;
  long: number;
}

export interface DashboardRoomFilter {
  startDate?: string;
  /** The first day after the period. */
  endDate?: string;
  periodLength?: number;
  selectedPeriod?: SelectedPeriod;
  customDays?: number;
  customDate?: string;
  filter: RoomConditions;
  roomLabels: LabelFilter;
  /** The same rows as in `roomLabels`. The server reads this field. */
  labels?: LabelFilterRow[];
  buildingFilter?: number[];
  buildingStructure: unknown[];
  locationFilter?: { locationProvided: boolean; data?: Partial<Location> };
  customerId?: number;
  userId?: number;
}

export interface DashboardGuestFilter {
  startDate?: string;
  endDate?: string;
  filter: { sort: 'firstName' | 'lastName'; startDate?: string };
  guestLabels: LabelFilter;
  labels?: LabelFilterRow[];
  buildingFilter?: number[];
  buildingStructure: unknown[];
}

export interface NamedValue {
  name: string;
  value: string;
}

/** A row of the timeline: a unit or a stay, with its items in the period. */
export interface DashboardRow {
  customerTabletid: number;
  customerGuestInstanceId?: number;
  /** Only set if the row is a stay. 2: master stay, 3: child stay. */
  guestinstancetypeId?: number;
  /** Whether this is the row with the stays that have no unit yet. */
  withoutRoom?: boolean;
  label: string;
  roomTypeName?: string | null;
  roomLabels?: NamedValue[];
  items: DashboardItem[];
  /** The distance from the searched address, in miles. */
  distance?: number;
  availabilityStart?: NamedValue[];
  availabilityEnd?: NamedValue[];
  /** The nights in which the unit is available and free. 0 is the first night of the period. */
  freeNights?: number[];
  bgColor?: string;
  borderColor?: string;
  dealId?: number;
}

/** The type of an item. "room" is the line with the events and tasks of the unit itself. */
export type DashboardItemType =
  'guest-stay' | 'option' | 'task' | 'request' | 'feedback' | 'note' | 'message' | 'invoice' | 'room';

export interface TaskEntry {
  maintenanceId: number;
  time: string;
  /** Set when the task is closed. */
  status: number;
  text: string;
  name?: string;
}

export interface MessageEntry {
  time: string;
  text: string;
  /** The body of the request that loads the complete message. */
  data: object;
}

/**
 * An item of the timeline. A date without a time zone is local time at the property, wherever the user is. A date with a time
 * zone is a point in time.
 */
export interface DashboardItem {
  type: DashboardItemType;
  display: 'range' | 'point';
  itemId?: number;
  text?: string;
  colordashboard?: string;
  start?: string;
  end?: string;
  billTo?: string;
  blockedFrom?: string;
  blockedUntil?: string;
  /** The booked dates, if the bar shows different ones. */
  booked?: { start: string; end: string };
  time?: string;
  customerGuestInstanceId?: number;
  guestId?: number;
  maintenanceId?: number;
  invoiceId?: number;
  /** The status of a stay. */
  status?: number;
  dealStatusId?: number;
  companyname?: string;
  confirmationNumber?: string;
  noadults?: number;
  nochildren?: number;
  guestLabels?: NamedValue[];
  guestEvents?: NamedValue[];
  roomEvents?: NamedValue[];
  tasksItem?: TaskEntry[];
  oldTasksItem?: TaskEntry[];
  messagesItem?: MessageEntry[];
  invoicesItem?: { time: string; text: string; colordashboard?: string }[];
}

export interface OptionValue extends LabelFilter {
  boolValue?: number | boolean;
  listValue?: number | null;
  tagName?: string;
  colorValue?: string | null;
}

/** An option of the user's dashboard configuration. The server defines which options exist. */
export interface DashboardConfigurationOption {
  dashboardConfigurationId: number;
  dashboardConfigurationName: string;
  dashboardConfigurationType: 'bool' | 'list' | 'filter' | 'date' | 'date-color' | 'date-list';
  propertyName: string;
  /** 3: the option uses labels of units. Any other value: labels of stays. */
  moduleId: number;
  options: OptionValue[];
}

/** A saved view. All users can use it, but only its owner can change it. */
export interface DashboardPreset {
  lnksavedguestfilterId: number;
  savedguestfiltername: string;
  readOnly?: number | boolean;
  userId?: number | null;
  /** A configuration, or `{ config, filter }`, as JSON text. */
  savedguestfilterobject: string;
}

export interface LegendStatus {
  statusFlagDesc: string;
  colordashboard: string;
}

export interface ChildStay {
  value: number;
  label: string;
}

/** The child stays of a master stay. `search` contains the stays that could become its children. */
export interface MasterGuestInfo {
  search: ChildStay[];
  children: ChildStay[];
}

export interface LeadDetails {
  firstName?: string;
  lastName?: string;
  email?: string | null;
  MobilePhone?: string | null;
  SessionStartDate?: string;
  SessionEndDate?: string;
  /** The length of the stay in nights. */
  lengthofstay?: number;
  confirmationNumber?: string;
  guestinstancetypeId?: number;
}

/** The stay for which a quote is made. Search results have its id in `value`. */
export interface Lead extends LeadDetails {
  value?: number;
  customerGuestInstanceId?: number;
}
