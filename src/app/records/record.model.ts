import type { Flag, LabelValue } from '../labels/label.model';

/** 1: a single stay, 2: a master stay with child stays, 3: a child stay. */
export type GuestInstanceType = 1 | 2 | 3;

/** The personal fields of a stay or a contact. */
export interface PersonFields {
  guestTitle?: string | null;
  firstName: string;
  middleName?: string | null;
  lastName: string;
  email?: string | null;
  MobilePhone?: string | null;
  mobilePhone2?: string | null;
  mobilePhone3?: string | null;
  mobileVerificationStatusId?: number | null;
  mobileVerificationStatusId2?: number | null;
  mobileVerificationStatusId3?: number | null;
  dateOfBirth?: string | null;
  address1_home?: string | null;
  city_home?: string | null;
  state_home?: string | null;
  postal_home?: string | null;
  country_home?: string | null;
  defaultNotificationTypeId?: number | null;
}

/** The verification status of a phone number that has been verified. */
export const verifiedPhone = 2;

export const fullName = ({ firstName, middleName, lastName }: Partial<PersonFields>): string =>
  [firstName, middleName, lastName].filter(Boolean).join(' ');

/** What the console knows about the payee's card or bank account. The full numbers are never sent to it. */
export interface PaymentMarks {
  cctype?: string | null;
  ccdigits?: string | null;
  ccexp?: string | null;
  stripeCustomer?: Flag;
  worldNetStoreCardRef?: Flag;
  stripeBankAccount?: Flag;
  linkedPayeeHasCC?: Flag;
}

/** A label value that the list shows as a chip. */
export interface RecordTag extends LabelValue {
  tagName: string;
  color?: string | null;
  valuename?: string | null;
  userName?: string | null;
  contactName?: string | null;
  companyname?: string | null;
}

/** A stay. Lists contain some of these fields, the open record most of them. */
export interface StayRecord extends PersonFields, PaymentMarks {
  /** The id, as lists, searches and chat messages name it. */
  customerguestinstanceId: number;
  /** The same id, as the open record, options and new records name it. */
  customerGuestInstanceId?: number;
  /** The id of the stay's contact. */
  GuestMasterId?: number;
  guestMasterId?: number;
  guestinstancetypeId: GuestInstanceType;
  masterguestinstanceId?: number | null;
  parentCount?: number;
  childCount?: number;
  instanceTypeId?: number | null;
  contactType?: number[];
  companyId?: number | null;
  companyname?: string | null;
  companytypeName?: string | null;
  statusFlag?: number;
  statusFlagDesc?: string;
  /** "YYYY-MM-DD" */
  SessionStartDate?: string | null;
  SessionEndDate?: string | null;
  numberOfDays?: number;
  lengthOfStay?: number;
  checkouttime?: string | null;
  customerTabletid?: number | null;
  /** The room number. "0" if the stay has no room. */
  locationNumber?: string | null;
  roomType?: number | null;
  roomTypeName?: string | null;
  buildingName?: string | null;
  /** The building's city and state. */
  buildingLocation?: string | null;
  confirmationNumber?: string | null;
  rateCode?: string | null;
  loyaltyStatusDescription?: string | null;
  response?: number | null;
  responseDescription?: string | null;
  unbrandedConcierge?: Flag;
  sendMessages?: Flag;
  guestAlert?: Flag;
  chatAlert?: Flag;
  childalertstatus?: Flag;
  arrivalcnt?: number;
  inhousecnt?: number;
  chkoutcnt?: number;
  welcomeMessage?: Flag;
  readyroomMessage?: Flag;
  oversatMessage?: Flag;
  thankyouMessage?: Flag;
  tags?: RecordTag[];
  invoiceMessageId?: number | null;
  manualSendOnly?: Flag;
  autochargeCC?: Flag;
  additionalFields?: LabelValue[] | null;
  additionalFieldValues?: LabelValue[] | null;
}

/** A contact. See also `StayRecord`, which contains some of the same fields. */
export interface ContactRecord extends PersonFields, PaymentMarks {
  guestMasterId: number;
  /** The same id, as option lists and some replies name it. */
  guestmasterId?: number;
  GuestMasterId?: number;
  statusFlagDesc?: string;
  contacttypeId?: number | null;
  /** The ids of the contact's types, comma-separated. */
  contactTypes?: string | null;
  companyId?: number | null;
  companyname?: string | null;
  activeStatus?: number;
  alert?: Flag;
  guestAlert?: Flag;
  chatAlert?: Flag;
  childalertstatus?: Flag;
  tags?: RecordTag[];
}

/** A status of stays. If it has a `successorId`, it is a status of contacts. */
export interface RecordStatus {
  statusflag: number;
  statusFlagDesc: string;
  defaultstatus?: number;
  successorId?: number;
}
