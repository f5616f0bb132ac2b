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
  /** 1 by building, 2 by unit number. */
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
  /** The rows of `roomLabels` once more; the server reads these. */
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

/** A unit or a stay, with what happens there in the period. */
export interface DashboardRow {
  customerTabletid: number;
  customerGuestInstanceId?: number;
  /** Set where the row stands for a stay: 2 a master, 3 a child. */
  guestinstancetypeId?: number;
  /** The row gathers the stays that have no unit yet. */
  withoutRoom?: boolean;
  label: string;
  roomTypeName?: string | null;
  roomLabels?: NamedValue[];
  items: DashboardItem[];
  /** Miles from the searched address. */
  distance?: number;
  availabilityStart?: NamedValue[];
  availabilityEnd?: NamedValue[];
  /** The nights on which it can be had and nobody else has it, counted from the first of the period, which is 0. */
  freeNights?: number[];
  bgColor?: string;
  borderColor?: string;
  dealId?: number;
}

/** "room" is the strip with a unit's own events and tasks. */
export type DashboardItemType =
  'guest-stay' | 'option' | 'task' | 'request' | 'feedback' | 'note' | 'message' | 'invoice' | 'room';

export interface TaskEntry {
  maintenanceId: number;
  time: string;
  /** Set when it is done. */
  status: number;
  text: string;
  name?: string;
}

export interface MessageEntry {
  time: string;
  text: string;
  /** The request that fetches the message in full. */
  data: object;
}

/** A date without a zone is that time on the wall wherever it is looked at; one with a zone is a moment. */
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
  /** From when until when the stay is booked, where its bar shows other days. */
  booked?: { start: string; end: string };
  time?: string;
  customerGuestInstanceId?: number;
  guestId?: number;
  maintenanceId?: number;
  invoiceId?: number;
  /** Of a stay. */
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
  /** The id of a label. */
  listValue?: number | null;
  tagName?: string;
  colorValue?: string | null;
}

/** One thing that users decide about their dashboard. The server says which there are. */
export interface DashboardConfigurationOption {
  dashboardConfigurationId: number;
  dashboardConfigurationName: string;
  dashboardConfigurationType: 'bool' | 'list' | 'filter' | 'date' | 'date-color' | 'date-list';
  propertyName: string;
  /** 3 for labels of units; anything else for those of stays. */
  moduleId: number;
  options: OptionValue[];
}

/** A saved view. Everybody may use it; only its owner changes it. */
export interface DashboardPreset {
  lnksavedguestfilterId: number;
  savedguestfiltername: string;
  readOnly?: number | boolean;
  userId?: number | null;
  /** JSON: a configuration, or `{ config, filter }`. */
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

/** The children of a stay, and in `search` the stays that could join them. */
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
  /** In nights. */
  lengthofstay?: number;
  confirmationNumber?: string;
  guestinstancetypeId?: number;
}

/** The stay that a quote is for: a search names it by `value`. */
export interface Lead extends LeadDetails {
  value?: number;
  customerGuestInstanceId?: number;
}
