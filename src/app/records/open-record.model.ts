import type { LabelValue } from '../labels/label.model';
import type { Task } from '../tasks/task.model';
import type { ContactRecord, StayRecord } from './record.model';

export type RecordKind = 'stay' | 'contact';

/** Identifies a record. Stays and contacts are numbered separately, so an id is only unique together with its kind. */
export interface RecordKey {
  readonly kind: RecordKind;
  readonly id: number;
  /** Requests send both ids; one of them is null. */
  readonly stayId: number | null;
  readonly contactId: number | null;
}

export function recordKey(kind: RecordKind, id: number | string): RecordKey {
  const number = Number(id);
  return { kind, id: number, stayId: kind === 'stay' ? number : null, contactId: kind === 'contact' ? number : null };
}

export const isSameRecord = (a: RecordKey | undefined, b: RecordKey | undefined): boolean =>
  a !== undefined && a.kind === b?.kind && a.id === b.id;

/** The parts of a record. The server sends each of them separately. */
export const RecordDataType = { general: 1, journey: 2, tasks: 3, labels: 4, chat: 5 } as const;
export type RecordDataType = (typeof RecordDataType)[keyof typeof RecordDataType];

/** The general part: the fields of a stay or a contact. It is empty until it has been loaded. */
export type RecordData = Partial<StayRecord & ContactRecord> & {
  /** The record as the server has sent it. A save sends it back, so that the server can tell which fields were edited. */
  asLoaded?: Record<string, unknown>;
  /** "YYYY-MM-DD": the booked days, if an early check-in or check-out has replaced them. */
  replacedDays?: { SessionStartDate?: string; SessionEndDate?: string };
};

/** One message between staff and the guest of a stay. */
export interface GuestChatMessage {
  communicationId: number;
  customerguestinstanceId: number;
  /** 2 for staff, any other number for the guest. */
  senderActorId: number;
  userName?: string | null;
  firstname?: string | null;
  lastname?: string | null;
  /** HTML */
  message: string;
  attachment?: string | null;
  createdDate: string;
  languageCode?: string | null;
}

export interface GuestChatDraft {
  customerguestinstanceId: number;
  message: string;
  /** The name of an uploaded file. */
  attachment?: string;
  senderActorId: 2;
}

/** One message inside a chat entry of the journey. */
export interface JourneyChatItem {
  type: 'chat';
  id: number;
  timestamp: string;
  message: string;
  documentFile?: string | null;
  sentBy: string;
  senderType: 'user' | 'guest';
  status: 1;
  languageCode?: string | null;
}

/** One answer of a survey entry. Its pictures are named by their names in the file store. */
export interface JourneyResponse {
  customerguestinstanceresponseId?: number;
  surveyName?: string | null;
  groupName?: string | null;
  /** The question. */
  Description: string;
  responseDescription: string | null;
  additionalText?: string | null;
  responseMedia?: string | null;
  additionalFile?: string | null;
  languageCode?: string | null;
}

/** One entry of a record's journey. Its type decides which of the further fields it has. */
export interface JourneyEntry {
  type: 'order' | 'chat' | 'message' | 'log' | 'group' | 'invoice' | 'comment' | 'subject' | 'response';
  id?: number | string | null;
  /** 0: open, because nobody has resolved it yet. */
  status?: number | string;
  timestamp: string;
  message?: string | null;
  subject?: string | null;
  name?: string | null;
  displayname?: string | null;
  sendAsName?: string | null;
  markedByUser?: string | null;
  orderDeliveredOn?: string | null;
  sentBy?: string;
  senderType?: 'user' | 'guest';
  documentFile?: string | null;
  languageCode?: string | null;
  /** Only set in the history of a room. */
  customerTabletId?: number;
  sourcedevice?: string | null;
  taskId?: number | null;
  /** The address of a picture, or with `mediaType` 2, of a sound recording. */
  media?: string | null;
  mediaType?: number | null;

  // Fields of an order. With a `documentInstanceId`, it is a signed document that waits for a counter-signature while it is
  // open.
  requestTime?: string | null;
  serviceItemId?: number | null;
  serviceName?: string | null;
  serviceType?: string | null;
  serviceCategory?: string | null;
  orderQty?: number | null;
  parentOrderId?: number | null;
  orderValue?: number | string | null;
  /** 1: when the order is resolved, staff are asked whether to close its task too. */
  taskComplete?: number | string | null;
  encrypted?: number | boolean | null;
  submittedDocumentId?: number | null;
  documentInstanceId?: number | null;
  unencryptedDocumentFile?: string | null;

  // Fields of a message.
  messageDelivered?: string | null;
  messageSentOn?: string | null;
  /** The text that was sent by SMS. */
  messageText?: string | null;
  textRecipients?: string | null;
  emailSubject?: string | null;
  /** HTML */
  emailText?: string | null;
  senderemail?: string | null;
  emailRecipients?: string | null;
  emailCCRecipients?: string | null;
  emailBCCRecipients?: string | null;
  /** The text that was sent to the guest's app. */
  conciergeText?: string | null;
  toGuest?: number | boolean | null;
  attachments?: { messageAttachmentId?: number | null; fileName?: string | null }[] | null;
  guestinstancemessagegroupId?: number | null;
  /** The status of its reminder task: below 3 it is open. */
  maintenancestatusId?: number | null;
  duedate?: string | null;
  history?: { messageEventTypeDescription: string; actionTypeDescription: string; createdDate: string }[] | null;

  // Fields of a survey.
  surveyId?: number | null;
  /** The entry's own id, in requests that send the survey. */
  responsegroupId?: number | string | null;
  responses?: JourneyResponse[];
  /** The guest's comment at the end of a survey, or the staff's comment on an order. */
  comment?: string | null;
  signatureUrl?: string | null;
  signatureName?: string | null;

  // Fields of an invoice.
  invoiceStatus?: string | null;
  invoiceTotal?: number | string | null;
  unpaidAmt?: number | string | null;
  payeeName?: string | null;
  invoiceDueDate?: string | null;

  group?: JourneyChatItem[];
}

/** The status "Booked" of an option: the lead gets the room. */
export const bookedOption = 3;

/** A room that is offered to a stay or a contact for a period. */
export interface Deal {
  dealId?: number;
  dealStatusId?: number;
  dealStatusName?: string | null;
  /** The place among the options of a quote. */
  dealIndex?: number;
  customerGuestInstanceId?: number | null;
  guestMasterId?: number | null;
  /** A contact whom the option is about, besides the one to whom it belongs. */
  contactId?: number | null;
  customerTabletId?: number | null;
  openedDate?: string | null;
  expirationDate?: string | null;
  closedDate?: string | null;
  estimatedSize?: number | null;
  leaseratetypeId?: number | null;
  realSize?: number | null;
  reasonRenegotiated?: string | null;
  reasonUnsuccessful?: string | null;
  notes?: string | null;
  /** The room's number and type, as a quote shows them. */
  label?: string | null;
  roomTypeName?: string | null;
  labels?: LabelValue[];
  labelValues?: LabelValue[];
  /** Set when the user has agreed that the stay shares the room with another one. */
  roomWasAsked?: true;
}

/** The open record. A part is undefined until it has been loaded. */
export interface ActiveRecord {
  data: RecordData;
  additionalFields?: LabelValue[];
  journey?: JourneyEntry[];
  tasks?: Task[];
  labels?: unknown;
  chat?: GuestChatMessage[];
  deals?: Deal[];
  /** Whether the guest has the chat open. */
  online: boolean;
}

/** A consequence of a change, which the server reports in the "Results" dialog. */
export interface RecordNotification {
  /** 1: information, 2: warning, 3: error. */
  notificationtypeId: number;
  icon?: string | null;
  text: string;
}

/** How events refer to a record: by `guestId` for a stay, by `guestMasterId` for a contact. */
export interface RecordReference {
  guestId?: number | string | null;
  guestMasterId?: number | string | null;
}

/** The event `sendGuestDetails`. It holds the parts that the console has asked for. */
export interface RecordDetails extends RecordReference {
  notifications?: RecordNotification[];
  generalinfotab?: { guestdata: RecordData; addfields: LabelValue[] };
  guestjourneytab?: JourneyEntry[];
  tasktab?: { tasks: Task[] };
  labeltab?: { labels: unknown };
  chattab?: { chatmessages: GuestChatMessage[] };
}

/** The event `sendUpdatedGuestIds`. All consoles of the customer get it. */
export type UpdatedRecord = RecordReference & { alertstatus?: number };

/** The request that saves a part of a record: the record's ids, the part's `datatype` and its fields. */
export interface RecordUpdate extends RecordReference {
  datatype: RecordDataType;
  [field: string]: unknown;
}

export interface RecordUpdateReply {
  /** The text of the notice for the user. */
  result: string;
  chargeUpdates?: unknown[];
  transactionId?: number;
}

export interface AvailabilityRequest {
  /** "YYYY-MM-DD" */
  SessionStartDate: string;
  SessionEndDate: string;
  customerTabletid: number | null | undefined;
  /** The stay that is being changed, because it doesn't clash with itself. Null for a new stay. */
  customerGuestInstanceId: number | null;
  /** The stay's new status, if that changes too. */
  statusflag?: number | null;
  /** The master stay of a new child stay. Stays of the same master may share a room. */
  masterguestinstanceId?: number | null;
  /** The contact of a new stay, if known. Two stays of the same guest that follow each other don't clash. */
  guestMasterId?: number | null;
}

export interface Availability {
  /** 1: the room is taken in this period. */
  status: number;
  /** The question for the user if the room is taken. */
  message: string;
}

/** The reply to a new record: it has a `guestMasterId` for a contact, and a `customerGuestInstanceId` for a stay. */
export interface NewRecordReply {
  result: { guestMasterId?: number; customerGuestInstanceId?: number; firstName?: string; lastName?: string };
  /** Only set for a new stay. */
  eventdata?: unknown;
}
