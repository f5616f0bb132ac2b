/** A switch. The server sends 1 or true for "on". */
export type Flag = number | boolean | null;

/** The type of a label's value. It decides how the value is edited, and which field of `LabelValue` holds it. */
export const LabelValueType = {
  yesNo: 1,
  text: 2,
  number: 3,
  list: 4,
  buildingList: 5,
  email: 6,
  phone: 7,
  date: 8,
  user: 9,
  contact: 10,
  image: 11,
  company: 12,
  document: 13,
} as const;

const valueFields = {
  [LabelValueType.yesNo]: 'valuebool',
  [LabelValueType.text]: 'valuestring',
  [LabelValueType.number]: 'valueint',
  [LabelValueType.list]: 'valuelist',
  [LabelValueType.buildingList]: 'valuelist',
  [LabelValueType.email]: 'valuestring',
  [LabelValueType.phone]: 'valuestring',
  [LabelValueType.date]: 'valuedate',
  [LabelValueType.user]: 'valueuser',
  [LabelValueType.contact]: 'valuecontact',
  [LabelValueType.image]: 'valuestring',
  [LabelValueType.company]: 'valuecompany',
  [LabelValueType.document]: 'valuestring',
} as const;

/** The field of `LabelValue` that holds the value of a label of this type. */
export const valueFieldOf = (valueType: number) => valueFields[valueType as keyof typeof valueFields] ?? 'valuestring';

/** The comparisons of a label filter (`valueOperatorId`). */
export const ValueOperator = {
  equal: 0,
  greater: 1,
  atLeast: 2,
  less: 3,
  atMost: 4,
  between: 5,
  empty: 10,
  like: 13,
} as const;

/** The kinds of records to which labels, expenses and rules refer. */
export const ModuleId = {
  stay: 1,
  task: 2,
  room: 3,
  post: 4,
  invoice: 5,
  company: 6,
  label: 7,
  building: 8,
  contact: 9,
  option: 11,
} as const;

export const isList = (valueType: number | null | undefined): boolean =>
  valueType === LabelValueType.list || valueType === LabelValueType.buildingList;

/** Whether the label's values can be the customer's buildings. */
export const canHoldBuildings = (label: { tagValueTypeId?: number | null; moduleId?: number[] | null }): boolean =>
  isList(label.tagValueTypeId) && Boolean(label.moduleId?.includes(ModuleId.room));

export const fitsModules = (valueType: number, modules: readonly number[]): boolean =>
  !modules.includes(ModuleId.post) || valueType === LabelValueType.yesNo || valueType === LabelValueType.list;

/** Whether stored values stay valid when the label's type changes. */
export const keepsValues = (from: number, to: number): boolean =>
  from === to ||
  (isList(from) && isList(to)) ||
  (to === LabelValueType.text && (from === LabelValueType.email || from === LabelValueType.phone));

/** The value of one label on one record. The label's type decides which of these fields holds it (`valueFieldOf`). */
export interface LabelValue {
  tagId: number;
  valuebool?: Flag;
  valuestring?: string | null;
  valueint?: number | null;
  valuedate?: string | null;
  valueuser?: number | null;
  valuelist?: number | null;
  valuecontact?: number | null;
  valuecompany?: number | null;
  value?: unknown;
  functionalValue?: string | null;
  customerguestinstanceId?: number | null;
  customertabletId?: number | null;
}

export interface AddressRecord {
  addressIdent?: string | null;
  buildingName?: string | null;
  streetAddress1?: string | null;
  streetAddress2?: string | null;
  streetAddress3?: string | null;
  streetAddress4?: string | null;
  city?: string | null;
  state?: string | null;
  postal?: string | null;
  zip?: string | null;
  countryId?: number | null;
  weathercelcius?: Flag;
}

/** An additional text field that each value of a label has. */
export interface AdditionalInfoField {
  lnktagadditionalinfoId?: number;
  tagId?: number;
  infolabel?: string;
  placeholderident?: string;
  index?: number;
  infovalue?: string;
  lnkadditionalinfotagvalueId?: number;
}

/** One choice of a label with a list. The choices of the building label are the customer's buildings. */
export interface LabelListValue {
  tagvalueId: number;
  /** The same id in another spelling, which some replies use. */
  tagValueId?: number;
  valuename: string;
  active: Flag;
  identifier?: string | null;
  parenttagvalueId?: number | null;
  valueOrder?: number | null;
  address?: AddressRecord | null;
  additionalInfo?: LabelValue[] | null;
  addInfo?: AdditionalInfoField[] | null;
  discounttemplateId?: number | null;
}

/** A field that a customer defines for its own records. */
export interface Label {
  tagId: number;
  tagName: string;
  placeholderident?: string;
  tagGroupId?: number | null;
  tagGroupName?: string | null;
  order?: number;
  moduleId: number[];
  moduleNames?: string;
  tagValueTypeId: number;
  values?: LabelListValue[] | null;
  active?: Flag;
  /** Whether the label is bound to a standard field. Only super-administrators can change its definition. */
  systemTag?: Flag;
  refsystemfieldId?: number | null;
  /** With 1, the label is a field in the record's form. Otherwise it is a chip that users put on records in lists. */
  updateGuestDisplay?: number;
  importantField?: Flag;
  showInGuestRow?: Flag;
  readonly?: Flag;
  /** With 1, the value belongs to the stay, otherwise to the contact. */
  isguestinstance?: Flag;
  /** The kinds of stay whose forms show the label. */
  guestinstancetypeId?: number | null;
  contactTypeId?: number | null;
  companyTypeId?: number | null;
  buildingstructure?: Flag;
  color?: string | null;
  labelViewIds?: number[];
  isFunctionalLabel?: Flag;
  functionallabeltypeId?: number | null;
  priceTypeId?: number | null;
  priceTypeLabelId?: number | null;
  startDateArrival?: Flag;
  startDateLabelId?: number | null;
  endDateDeparture?: Flag;
  endDateLabelId?: number | null;
  rateTypeId?: number | null;
  rateSubTypeId?: number | null;
  expense?: Flag;
  companyId?: number | null;
  address?: AddressRecord | null;
  addInfo?: AdditionalInfoField[] | null;
  additionalInfo?: Label[] | null;
  /** 1: synced with another account, 2: changed here. Only for labels of synced fields. */
  syncstatus?: number;
  customerId?: number;
}

/** A room that belongs to a building. */
export interface BuildingRoom {
  customertabletId: number;
  LocationNumber: string;
  roomTypeName: string | null;
  TabletStatus: number;
  valuelist: number;
  /** The room with which the booking widget opens. */
  baseroom: number | null;
  /** JSON text of the room's values for labels that are bound to system fields. */
  tagValues?: string;
}

/** The system fields for the first and last day on which the customer has the room (its lease). */
export const leaseFields = { start: 516, end: 515 };

/** The system fields for days before and after a stay on which its room is blocked for others. */
export const blockedFields = { from: 517, until: 518 };

/** A standard field that a label can be bound to. */
export interface SystemField {
  refsystemfieldId: number;
  systemFieldName: string;
}

export interface LabelGroup {
  tagGroupId: number;
  tagGroupName: string;
}

/** A named selection of labels. */
export interface LabelView {
  labelviewId: number;
  labelviewname: string;
  moduleIds: number[];
}

/** A predefined label. Customers can switch it on. */
export interface SystemLabel {
  tagId: number;
  tagName: string;
  tagValueTypeId?: number;
  description?: string;
  selected: Flag;
  color?: string | null;
}

/** The sync state of one field of a room or building whose data comes from another customer's account. */
export interface SyncEntry {
  destinationtagId?: number | null;
  /** A standard field of the room or building. */
  fieldname?: string | null;
  interfacefieldId?: number | null;
  /** 1: the value comes from the original, 2: it was changed here. */
  syncstatus: number;
}

/** The choices for the forms of the label administration. */
export interface LabelMetadata {
  modules: { moduleId: number; moduleName: string }[];
  valueTypes: { tagValueTypeId: number; tagValueTypeName: string }[];
  guestTypes: { guestinstancetypeId: number; guestinstancetypeName: string }[];
  contactTypes: { contacttypeId: number; contacttypename: string }[];
  companyTypes: { companytypeId: number; companytypeName: string }[];
  functionalLabelTypes: { functionallabeltypeId: number; functionalLabelTypeName: string }[];
  countries: { countryId: number; countryName: string }[];
}

/** A label with its value on one record. */
export type ValuedLabel = Label & Omit<LabelValue, 'tagId'>;

/** The chosen colour. White means that no colour was chosen. */
export const chosenColor = (color: string | null | undefined): string | null =>
  color && !/^#(fff){1,2}$/i.test(color) ? color : null;
