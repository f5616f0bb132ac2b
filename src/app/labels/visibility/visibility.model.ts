/** Comma-separated ids. Empty means that there is no condition. */
type Ids = string | null | undefined;

/** The conditions that a record must meet. */
export interface RecordConditions {
  guestinstancetypeId?: Ids;
  instancetypeId?: Ids;
  statusflagId?: Ids;
}

/** A visibility rule for fields, in the form in which record pages use it. */
export interface FieldRule extends RecordConditions {
  tagId?: Ids;
  standardfieldId?: Ids;
  contacttypeId?: Ids;
}

/** A visibility rule for a panel, in the form in which record pages use it. */
export interface PanelRule extends RecordConditions {
  guestpanelsname: string;
}

/** A visibility rule for fields, in the form in which the administration pages edit it. */
export interface FieldVisibilityRule {
  fieldvisibilityId?: number;
  /** 1: stays, 2: contacts. */
  recordType: number;
  tagId: number[];
  standardfieldId: number[];
  contacttypeId: number[];
  guestinstancetypeId: number[];
  instancetypeId: number[];
  statusflagId: number[];
  customerId?: number;
}

/** A visibility rule for panels, in the form in which the administration pages edit it. */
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

/** The choices for the conditions of a rule. */
export interface VisibilityConditions {
  contactTypeVal: Choice[];
  hierarchyTypeVal: Choice[];
  instacneTypeVal: Choice[];
  status: Choice[];
  contactStatus: Choice[];
}

/** The fields for which a rule can be made. */
export interface FieldChoices {
  addtionalFields: { tagId: number; tagName: string; isguestinstance: number; updateGuestDisplay: number }[];
  standardField: StandardField[];
}

/** The fields of a stay or contact that rules check. */
export interface RuledRecord {
  /** The id of the stay. Contacts have none. */
  customerGuestInstanceId?: number | null;
  guestMasterId?: number | null;
  contactType?: number[] | null;
  guestinstancetypeId?: number | null;
  instanceTypeId?: number | null;
  statusFlag?: number | null;
  /** The type of a contact. */
  contacttypeId?: number | null;
}

export interface StandardField {
  standardFieldId: number;
  standardfieldName: string;
}

/** The standard fields for which rules can be made. */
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

/** The label of a standard field. "confirmationNumber2" becomes "Confirmation Number 2". */
export const standardFieldCaption = ({ standardfieldName: name }: StandardField): string =>
  captions[name] ?? name.replace(/[A-Z\d]/g, ' $&').replace(/^./, (first) => first.toUpperCase());

/** The panels of the record page for which rules can be made. Their ids are their positions, starting with 1. */
export const recordPanels = ['Chat', 'Deals', 'Details', 'Journey', 'Labels', 'Payment', 'Tasks'];

export const panelChoices = (): Choice[] => recordPanels.map((name, index) => ({ id: index + 1, name }));

/** Whether the value is among these ids. `without` is the result if there is no condition. */
export const allows = (ids: Ids, value: number | null | undefined, without = true): boolean =>
  ids ? String(ids).split(',').includes(String(value)) : without;

/** Whether a stay meets the conditions that rules for fields and for panels have in common. */
export const stayMeets = (rule: RecordConditions, stay: RuledRecord): boolean =>
  allows(rule.guestinstancetypeId, stay.guestinstancetypeId) &&
  allows(rule.instancetypeId, stay.instanceTypeId) &&
  allows(rule.statusflagId, stay.statusFlag);

/** Whether the record meets the conditions of the rule. For contacts, only their type counts. */
export function shownOnRecord(rule: FieldRule, record: RuledRecord): boolean {
  if (!record.customerGuestInstanceId) return allows(rule.contacttypeId, record.contacttypeId);
  const types = record.contactType ?? [];
  return (!rule.contacttypeId || types.some((type) => allows(rule.contacttypeId, type))) && stayMeets(rule, record);
}
