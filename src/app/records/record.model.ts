import type { Flag, LabelValue } from '../labels/label.model';

/** 1 single, 2 master with child stays, 3 child of a master. */
export type GuestInstanceType = 1 | 2 | 3;

/** The person of a stay or contact. */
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

export const fullName = ({ firstName, middleName, lastName }: Partial<PersonFields>): string =>
  [firstName, middleName, lastName].filter(Boolean).join(' ');

/** What is known of the payee's means of payment. */
export interface PaymentMarks {
  cctype?: string | null;
  ccdigits?: string | null;
  ccexp?: string | null;
  stripeCustomer?: Flag;
  worldNetStoreCardRef?: Flag;
  stripeBankAccount?: Flag;
  linkedPayeeHasCC?: Flag;
}

/** A label value as a chip of the list. */
export interface RecordTag extends LabelValue {
  tagName: string;
  color?: string | null;
  valuename?: string | null;
  userName?: string | null;
  contactName?: string | null;
  companyname?: string | null;
}

/** One stay. Lists carry a part of this, the open record most of it. */
export interface StayRecord extends PersonFields, PaymentMarks {
  /** The id as lists, searches and chat messages spell it. */
  customerguestinstanceId: number;
  /** The same id as the open record, options and new records spell it. */
  customerGuestInstanceId?: number;
  /** The contact. */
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
  /** The room number, "0" when there is none. */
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

/** One contact. */
export interface ContactRecord extends PersonFields, PaymentMarks {
  guestMasterId: number;
  /** The same id as option lists and some replies spell it. */
  guestmasterId?: number;
  GuestMasterId?: number;
  statusFlagDesc?: string;
  contacttypeId?: number | null;
  /** Comma-separated. */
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

/** A status of stays, or (with `successorId`) of contacts. */
export interface RecordStatus {
  statusflag: number;
  statusFlagDesc: string;
  defaultstatus?: number;
  successorId?: number;
}
