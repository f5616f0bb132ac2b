import type { LabelFilterRow } from '../label-filter/label-filter.model';
import type { Flag } from '../labels/label.model';
import type { MessageAttachment, MessageTexts } from './message.model';

export const CustomerMessageType = { guest: 1, task: 2, invoice: 3, noRecord: 4, room: 5, document: 6 } as const;

export const MessageSendLimit = { perStay: 0, perDay: 1, none: 2, perGuest: 3, perAddress: 4 } as const;

/** Whether a message is for all stays, or only for those without or with a room. */
export const RoomAssignment = { any: 1, unassigned: 2, assigned: 3 } as const;

/** When a scheduled message goes out that has no time of day. It must not wake up anybody. */
export const usualStartTime = '09:00 AM';

const weeks = 2;

/** Converts an offset in days or weeks to days. */
export const offsetInDays = (offset: unknown, unit: unknown): number => Number(offset ?? 0) * (unit === weeks ? 7 : 1);

export const MessageRecipientType = { to: 1, cc: 2, bcc: 3 } as const;

/** The stay's flags for the marks on its card. The index is `workflowId` minus one. */
export const messageMarks = ['welcomeMessage', 'readyroomMessage', 'oversatMessage', 'thankyouMessage'] as const;

export const longestTextMessage = 1500;

/** Why a message can only be sent by hand. Empty if it may be sent automatically. */
export function needsHand({ messageText, emailSubject, emailText, conciergeText }: MessageTexts): string {
  const isOpen = [messageText, emailSubject, emailText, conciergeText].some((text) => /\[manual\]/i.test(text ?? ''));
  return isOpen ? '[Manual] Placeholders can not be used in automatic messages' : '';
}

/** The kinds of text that a channel sends. */
export function channelParts(channelId: number | null | undefined) {
  const among = (...ids: number[]) => ids.includes(Number(channelId));
  return {
    text: among(1, 2, 5, 6, 8, 9, 10),
    email: among(1, 3, 5, 7, 8, 9, 11),
    push: among(1, 4, 6, 7, 10, 11),
    fax: among(12),
  };
}

/** Whether a message has no text for any of its channels. A picture counts as text. */
export function hasNoText(message: MessageTexts & { refNotificationTypeId: number | null }): boolean {
  const by = channelParts(message.refNotificationTypeId);
  const texts = [
    by.text && message.messageText,
    (by.email || by.fax) && message.emailText,
    by.push && message.conciergeText,
  ];
  return texts.every((text) => !text || !text.replace(/<(?!img)[^>]*>|&nbsp;/g, '').trim());
}

export type MessageRecipientKind = 'lastsender' | 'payee' | 'guest' | 'guestphone2' | 'guestphone3' | 'user' | 'tag';

/** One recipient of a stored message, as it is saved. */
export interface MessageRecipient {
  /** The id of the recipient: the value of the choice without its first letter. */
  id: string;
  type: MessageRecipientKind;
  messagerecipienttypeId: number;
  isdeal?: number | null;
}

/** One choice of the form's recipient lists. */
export interface MessageRecipientOption {
  title: string;
  /** A letter for the kind of recipient, followed by an id, for example "c0", "p1", "u12", "t5" or "d5". */
  value: string;
  type: MessageRecipientKind;
  isdeal?: 1;
  module?: string;
  moduleId?: number[];
  tagValueTypeId?: number;
}

/** A day from which a schedule counts: one of the server's, or a date label. */
export interface ScheduledDayOption {
  id: number;
  title: string;
  isTag: '0' | '1';
}

/** When a scheduled message is sent, and to which stays. */
export interface MessageSchedule {
  refIntervalId?: number | null;
  timeframeStartDate?: string | null;
  timeframeEndDate?: string | null;
  dateSelectorStartDate?: string | null;
  numberNightsOperatorId?: number | null;
  numberNightsFilter?: number | null;
  numberNightsFilterMax?: number | null;
  /** Limits the message to stays of this company. If `negation` is 1, these stays are excluded. */
  companyFilter?: { negation: number; companyId: number }[];
  eventTime?: string | null;
  eventEndTime?: string | null;
  /** The id of the day from which the schedule counts. "-" means none. */
  refScheduledDayId?: number | string | null;
  /** "1" if `refScheduledDayId` is the id of a date label. */
  isTag?: '0' | '1' | null;
  startDateOffset?: number | null;
  /** The unit of the offset. 1: days, 2: weeks. */
  startDateOffsetTypeId?: number | null;
  fixedEndDate?: number | null;
  refScheduledDayIdEnd?: number | string | null;
  isTagEnd?: '0' | '1' | null;
  endDateOffset?: number | null;
  endDateOffsetTypeId?: number | null;
  /** The earliest time of day, for example "09:00 AM". */
  messageTimeStart?: string | null;
  messageTimeEnd?: string | null;
  rateCodeFilterType?: number | string | null;
}

/** The fields that all variants of a stored message have. */
export interface MessageFields extends MessageSchedule {
  Description: string;
  refCustomerMessageTypeId: number;
  /** 1: staff can choose the message to send it by hand. */
  messageStatus: number;
  /** The number of the mark on the card of a stay that shows whether this message was sent, from 1 to 4. */
  workflowId?: number | null;
  isAutomaticMessage?: Flag;
  customerEventId?: number | null;
  /** The departments that can use the message. Empty means all. */
  departmentIds?: number[] | null;
  refNotificationTypeId: number;
  messageText?: string | null;
  emailSubject?: string | null;
  emailText?: string | null;
  mjmlText?: string | null;
  conciergeText?: string | null;
  attachments?: MessageAttachment[];
  emailFromType?: string | null;
  emailFromId?: string | null;
  sentAfterManual?: number | null;
  /** A `RoomAssignment`. */
  guestassignedstatusId?: number | null;
  /** The types of stay for which the message is. See `fitsAudience`. */
  guestinstancetypeId?: number | null;
  sendInternational?: number | null;
  tasktemplateId?: number | null;
  forceinvoicestatus?: Flag;
  autoChargeInvoice?: Flag;
}

/** The additional fields that are calculated when the message is saved. */
export interface MessageSaveForm {
  recipientList: MessageRecipient[];
  rateCodeList?: { rateCodeId: number; part?: number | string | null }[];
  tagFilterLines?: LabelFilterRow[];
}

/** A stored message, as the server sends it. */
export interface CustomerMessage extends MessageFields {
  /** The id, as lists name it. */
  CustomerMessageId?: number;
  /** The same id, as the complete message names it. */
  customerMessageId?: number | null;
  customerId?: number;
  weruleassigned?: Flag;
  transactionworkflowname?: string | null;
  lastModifiedDate?: string | null;
  modifiedBy?: string | null;
  /** The sender: missing for the default, "sender", "guest", or a type and an id such as "user:12". */
  emailFrom?: string | null;
  messageRecipients?: string[];
  messageCC?: string[];
  messageBCC?: string[];
  notificationRecipients?: unknown[];
  rateCodeList?: number[];
  tagFilterLines?: { labels: LabelFilterRow[] };
  sendTextMessage?: Flag;
  sendEmailMessage?: Flag;
  sendFaxMessage?: Flag;
  sendConciergeMessage?: Flag;
}

export interface MetadataUser {
  userId: number;
  firstname?: string | null;
  lastName?: string | null;
  userName: string;
}

export interface MetadataLabel {
  tagId: number;
  tagName: string;
  moduleId: number[] | number;
  tagValueTypeId: number;
}

/** The choices for the forms about messages. */
export interface MessageMetadata {
  messageRecipients: MetadataUser[];
  labelsByModule: MetadataLabel[];
  labelsByType: MetadataLabel[];
  messageTypes: { refCustomerMessageTypeId: number; Description: string }[];
  guestInstanceTypes: { guestinstancetypeId: number; Description: string }[];
  scheduledDays: { refScheduledDayId: number; messageToBeSentOn: string }[];
  notificationTypes: { refNotificationTypeId: number; refNotificationTypeDescription: string }[];
  departments: { refDepartmentid: number; Description: string }[];
  roomTypes: { roomTypeId: number; roomTypeName: string }[];
}

const audiences: Record<number, number[]> = { 4: [1, 2, 3], 5: [1, 2], 6: [1, 3], 7: [2, 3] };

/** Whether a message is for stays of this type. 1: single, 2: master, 3: child. */
export function fitsAudience(message: Pick<MessageFields, 'guestinstancetypeId'>, stayType: number): boolean {
  const audience = Number(message.guestinstancetypeId);
  return !(audience > 0) || (audiences[audience] ?? [audience]).includes(Number(stayType));
}

export function fitsDepartments(
  { departmentIds }: Pick<MessageFields, 'departmentIds'>,
  usersDepartments: readonly (number | string)[],
): boolean {
  return !departmentIds?.length || usersDepartments.some((id) => departmentIds.map(Number).includes(Number(id)));
}
