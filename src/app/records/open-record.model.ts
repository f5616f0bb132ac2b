import type { LabelValue } from '../labels/label.model';
import type { Task } from '../tasks/task.model';
import type { ContactRecord, StayRecord } from './record.model';

export type RecordKind = 'stay' | 'contact';

/** Which record: stays and contacts are numbered separately, so a number alone names nobody. */
export interface RecordKey {
  readonly kind: RecordKind;
  readonly id: number;
  /** The two ids that requests about a record carry: one is null. */
  readonly stayId: number | null;
  readonly contactId: number | null;
}

export function recordKey(kind: RecordKind, id: number | string): RecordKey {
  const number = Number(id);
  return { kind, id: number, stayId: kind === 'stay' ? number : null, contactId: kind === 'contact' ? number : null };
}

export const isSameRecord = (one: RecordKey | undefined, other: RecordKey | undefined): boolean =>
  one !== undefined && one.kind === other?.kind && one.id === other.id;

/** The parts of a record that the server sends one by one. */
export const RecordDataType = { general: 1, journey: 2, tasks: 3, labels: 4, chat: 5 } as const;
export type RecordDataType = (typeof RecordDataType)[keyof typeof RecordDataType];

/** The general part: a stay's fields or a contact's, none before it has arrived. */
export type RecordData = Partial<StayRecord & ContactRecord> & {
  /** The server's own copy of what it sent. A save hands it back, so that only what was edited changes. */
  asLoaded?: Record<string, unknown>;
  /** "YYYY-MM-DD": the booked days in whose place an early check-in or check-out has put its own. */
  replacedDays?: { SessionStartDate?: string; SessionEndDate?: string };
};

/** One message between staff and the guest of a stay. */
export interface GuestChatMessage {
  communicationId: number;
  customerguestinstanceId: number;
  /** 2 is staff, everything else the guest. */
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

/** One entry of a record's timeline; which further fields it has depends on its type. */
export interface JourneyEntry {
  type: 'order' | 'chat' | 'message' | 'log' | 'group' | 'invoice' | 'comment' | 'subject' | 'response';
  id?: number | string | null;
  /** 0 is open: nobody has resolved it yet. */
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
  /** Set in the history of a room only. */
  customerTabletId?: number;
  sourcedevice?: string | null;
  taskId?: number | null;
  /** The whole address of a picture, or with `mediaType` 2 of a recording. */
  media?: string | null;
  mediaType?: number | null;

  // An order; with a `documentInstanceId` a signed document, which waits for a counter-signature while it is open.
  requestTime?: string | null;
  orderQty?: number | null;
  parentOrderId?: number | null;
  orderValue?: number | string | null;
  /** 1: staff are asked whether its task is closed with it. */
  taskComplete?: number | string | null;
  encrypted?: number | boolean | null;
  submittedDocumentId?: number | null;
  documentInstanceId?: number | null;
  unencryptedDocumentFile?: string | null;

  // A message.
  messageDelivered?: string | null;
  messageSentOn?: string | null;
  /** As it was sent by SMS. */
  messageText?: string | null;
  textRecipients?: string | null;
  emailSubject?: string | null;
  /** HTML */
  emailText?: string | null;
  senderemail?: string | null;
  emailRecipients?: string | null;
  emailCCRecipients?: string | null;
  emailBCCRecipients?: string | null;
  /** As it was sent to the guest's app. */
  conciergeText?: string | null;
  toGuest?: number | boolean | null;
  attachments?: { messageAttachmentId?: number | null; fileName?: string | null }[] | null;
  guestinstancemessagegroupId?: number | null;
  /** The status of its reminder task: below 3 it is open. */
  maintenancestatusId?: number | null;
  duedate?: string | null;
  history?: { messageEventTypeDescription: string; actionTypeDescription: string; createdDate: string }[] | null;

  // A survey.
  surveyId?: number | null;
  responses?: JourneyResponse[];
  /** The guest's closing words; of an order, those of the staff. */
  comment?: string | null;
  signatureUrl?: string | null;
  signatureName?: string | null;

  // An invoice.
  invoiceStatus?: string | null;
  invoiceTotal?: number | string | null;
  unpaidAmt?: number | string | null;
  payeeName?: string | null;
  invoiceDueDate?: string | null;

  group?: JourneyChatItem[];
  [field: string]: unknown;
}

/** The status of an option with which a lead takes its room. */
export const bookedOption = 3;

/** A room that is offered to a stay or a contact for a period. */
export interface Deal {
  dealId?: number;
  dealStatusId?: number;
  dealStatusName?: string | null;
  customerGuestInstanceId?: number | null;
  guestMasterId?: number | null;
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
  /** The user has been asked whether the stay is to share the room that is booked with this. */
  roomWasAsked?: true;
  [field: string]: unknown;
}

/** The open record. A part is undefined until it has arrived. */
export interface ActiveRecord {
  data: RecordData;
  additionalFields?: LabelValue[];
  journey?: JourneyEntry[];
  tasks?: Task[];
  labels?: unknown;
  chat?: GuestChatMessage[];
  deals?: Deal[];
  /** The guest is in the chat. */
  online: boolean;
}

/** What the server did because of a change, for the "Results" dialog. */
export interface RecordNotification {
  /** 1 information, 2 warning, 3 error */
  notificationtypeId: number;
  icon?: string | null;
  text: string;
}

/** How a message names its record: `guestId` for a stay, else `guestMasterId`. */
export interface RecordReference {
  guestId?: number | string | null;
  guestMasterId?: number | string | null;
}

/** The event `sendGuestDetails`: the parts that were asked for. */
export interface RecordDetails extends RecordReference {
  notifications?: RecordNotification[];
  generalinfotab?: { guestdata: RecordData; addfields: LabelValue[] };
  guestjourneytab?: JourneyEntry[];
  tasktab?: { tasks: Task[] };
  labeltab?: { labels: unknown };
  chattab?: { chatmessages: GuestChatMessage[] };
}

/** The event `sendUpdatedGuestIds`, to every console of the customer. */
export type UpdatedRecord = RecordReference & { alertstatus?: number };

/** What a save of a part sends: the record's ids, the part's `datatype` and its fields. */
export interface RecordUpdate extends RecordReference {
  datatype: RecordDataType;
  [field: string]: unknown;
}

export interface RecordUpdateReply {
  /** A sentence for the user. */
  result: string;
  chargeUpdates?: unknown[];
  transactionId?: number;
}

export interface AvailabilityRequest {
  /** "YYYY-MM-DD" */
  SessionStartDate: string;
  SessionEndDate: string;
  customerTabletid: number | null | undefined;
  /** The stay that is being changed, which doesn't clash with itself; null for a new one. */
  customerGuestInstanceId: number | null;
  /** The status that the stay is to have; left out where that stays as it is. */
  statusflag?: number | null;
  /** The stay that a new one belongs to: who lives together doesn't clash. */
  masterguestinstanceId?: number | null;
  /** The contact of a new one, where that is known: a guest's stay that goes over into the next one doesn't clash. */
  guestMasterId?: number | null;
}

export interface Availability {
  /** 1: the room is taken in that period. */
  status: number;
  /** The question to ask then. */
  message: string;
}

/** A new contact's reply has a `guestMasterId`, a new stay's a `customerGuestInstanceId`. */
export interface NewRecordReply {
  result: { guestMasterId?: number; customerGuestInstanceId?: number; firstName?: string; lastName?: string };
  /** Names a new stay. */
  eventdata?: unknown;
}
