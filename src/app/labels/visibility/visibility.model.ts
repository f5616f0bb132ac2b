/** Comma-separated ids; empty means no condition. */
type Ids = string | null | undefined;

/** The kinds of record on which something is shown. */
export interface RecordConditions {
  guestinstancetypeId?: Ids;
  instancetypeId?: Ids;
  statusflagId?: Ids;
}

/** A rule about fields, as record pages test it. */
export interface FieldRule extends RecordConditions {
  tagId?: Ids;
  standardfieldId?: Ids;
  contacttypeId?: Ids;
}

/** A rule about one panel of the record page, as the page tests it. */
export interface PanelRule extends RecordConditions {
  guestpanelsname: string;
}

/** A rule about fields, as the administration edits it. */
export interface FieldVisibilityRule {
  fieldvisibilityId?: number;
  /** 1 stays, 2 contacts. */
  recordType: number;
  tagId: number[];
  standardfieldId: number[];
  contacttypeId: number[];
  guestinstancetypeId: number[];
  instancetypeId: number[];
  statusflagId: number[];
  customerId?: number;
}

/** A rule about panels, as the administration edits it. */
export interface PanelVisibilityRule {
  guestVisibilityId?: number;
  guestpanelsId: number[];
  guestinstancetypeId: number[];
  instancetypeId: number[];
  gueststatusId: number[];
  customerId?: number;
}

export interface Choice {
  id: number;
  name: string;
}

/** What a rule can ask of a record. */
export interface VisibilityConditions {
  contactTypeVal: Choice[];
  hierarchyTypeVal: Choice[];
  instacneTypeVal: Choice[];
  status: Choice[];
  contactStatus: Choice[];
}

/** What a rule can show. */
export interface FieldChoices {
  addtionalFields: { tagId: number; tagName: string; isguestinstance: number; updateGuestDisplay: number }[];
  standardField: StandardField[];
}

/** What the rules read of a stay or contact. */
export interface RuledRecord {
  /** Only a stay has one. */
  customerGuestInstanceId?: number | null;
  guestMasterId?: number | null;
  contactType?: number[] | null;
  guestinstancetypeId?: number | null;
  instanceTypeId?: number | null;
  statusFlag?: number | null;
  /** Of a contact. */
  contacttypeId?: number | null;
}

export interface StandardField {
  standardFieldId: number;
  standardfieldName: string;
}

/** The record's own fields that rules govern. */
export const standardFields: StandardField[] = [
  'firstName',
  'lastName',
  'email',
  'phone',
  'homeaddress1',
  'homeaddress2',
  'homecountry',
  'homepostal',
  'homecity',
  'homestate',
  'loyaltyCode',
  'rateCode',
  'arrivalDate',
  'departureDate',
  'room',
  'roomTypeCode',
  'roomRate',
  'adults',
  'children',
  'fb_revenue',
  'fb_revenue_total',
  'booking_date',
  'customerId',
  'confirmationNumber',
  'status',
  'confirmationNumber2',
  'dateOfBirth',
  'phone2',
  'phone3',
  'checkouttime',
  'roomidentifier',
  'middleName',
].map((standardfieldName, index) => ({ standardFieldId: index + 1, standardfieldName }));

const captions: Record<string, string | undefined> = {
  homeaddress1: 'Address 1',
  homeaddress2: 'Address 2',
  homecountry: 'Country',
  homepostal: 'Zip',
  homecity: 'City',
  homestate: 'State',
  fb_revenue: 'F&B Revenue',
  fb_revenue_total: 'F&B Revenue Total',
  booking_date: 'Booking Date',
  customerId: 'Customer',
  checkouttime: 'Check-out Time',
  roomidentifier: 'Room Identifier',
};

/** "confirmationNumber2" reads "Confirmation Number 2". */
export const standardFieldCaption = ({ standardfieldName: name }: StandardField): string =>
  captions[name] ?? name.replace(/[A-Z\d]/g, ' $&').replace(/^./, (first) => first.toUpperCase());

/** The panels of the record page that rules govern, by id from 1. */
export const recordPanels = ['Chat', 'Deals', 'Details', 'Journey', 'Labels', 'Payment', 'Tasks'];

export const panelChoices = (): Choice[] => recordPanels.map((name, index) => ({ id: index + 1, name }));

/** Whether the condition admits the value; `without` says what holds when there is no condition. */
export const allows = (ids: Ids, value: number | null | undefined, without = true): boolean =>
  ids ? String(ids).split(',').includes(String(value)) : without;

/** Whether a stay meets the conditions that fields and panels share. */
export const stayMeets = (rule: RecordConditions, stay: RuledRecord): boolean =>
  allows(rule.guestinstancetypeId, stay.guestinstancetypeId) &&
  allows(rule.instancetypeId, stay.instanceTypeId) &&
  allows(rule.statusflagId, stay.statusFlag);

/** Of a contact only the type counts. */
export function shownOnRecord(rule: FieldRule, record: RuledRecord): boolean {
  if (!record.customerGuestInstanceId) return allows(rule.contacttypeId, record.contacttypeId);
  const types = record.contactType ?? [];
  return (!rule.contacttypeId || types.some((type) => allows(rule.contacttypeId, type))) && stayMeets(rule, record);
}
