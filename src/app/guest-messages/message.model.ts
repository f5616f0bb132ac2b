import type { Observable } from 'rxjs';

import type { Flag } from '../labels/label.model';
import type { JourneyEntry, RecordData } from '../records/open-record.model';
import type { BackgroundCheckDraft } from '../records/record-operations.service';

/**
 * An attachment of a message. For a message to a recipient it already exists (`messageAttachmentId`). A stored message can also
 * name a document or a label with a file, from which the server creates it.
 */
export interface MessageAttachment {
  messageAttachmentId?: number | null;
  documentId?: number | null;
  tagId?: number | null;
  fileName: string;
  /** Empty for an attachment that is already stored. */
  action?: 'add' | 'remove' | null;
  prevAction?: 'add' | 'remove' | null;
}

/** The stay, contact or room that a message is about. The data of a record can be used directly. */
export interface MessageTarget {
  customerGuestInstanceId?: number | null;
  guestMasterId?: number | null;
  customerTabletId?: number | null;
  customerId?: number;
  backgroundMessage?: boolean;
}

export interface RecipientChoice {
  title: string;
  value: number | string;
  type: 'user' | 'tag' | 'lastsender' | 'guest';
  isdeal?: 1;
}

export interface RecipientMetadata {
  messageRecipients?: RecipientChoice[];
  ccbccRecipients?: RecipientChoice[];
}

export interface PreviewRecipient {
  recipientIsGuest?: Flag;
  recipientisguestphone2?: Flag;
  recipientisguestphone3?: Flag;
  recipientispayee?: Flag;
  name?: string | null;
  email?: string | null;
  username?: string | null;
  mobile?: string | null;
  messagerecipienttypeId?: number | string | null;
}

/** A stay in a message to several stays. */
export interface BulkRecipient extends PreviewRecipient {
  customerguestinstanceId: number;
  Mobilephone?: string | null;
}

export interface AdditionalRecipient {
  /** The e-mail address. */
  username?: string | null;
  mobile?: string | null;
  /** The type of the recipient (To, CC, BCC). It is a text if the user has chosen it, otherwise a number. */
  messagerecipienttypeId?: number | string | null;
  guestmasterId?: number | null;
  contactRecordId?: number;
  contactLabelId?: number;
}

export interface MessageTexts {
  messageText?: string | null;
  emailSubject?: string | null;
  emailText?: string | null;
  conciergeText?: string | null;
}

/** A stored message with its placeholders filled in. The code that opens the dialog sets the fields from `guestId` on. */
export interface MessagePreview extends MessageTexts {
  customerMessageId?: number | null;
  messageSentOn?: string | null;
  sendTextMessage?: Flag;
  sendEmailMessage?: Flag;
  sendFaxMessage?: Flag;
  sendConciergeMessage?: Flag;
  emailFrom?: string | null;
  setRecipients?: (PreviewRecipient | BulkRecipient)[];
  attachmentList?: MessageAttachment[] | null;
  tasktemplateId?: number | null;
  reminder?: Flag;
  /** The due date of the reminder task, in days. */
  dueAfter?: number | null;
  customerguestinstanceId?: number | string | null;
  guestId?: number | null;
  guestMasterId?: number | null;
  customerTabletId?: number | null;
  overrideSendLimit?: boolean;
  invoiceId?: number | null;
  payeeId?: number | null;
  /** Whether the message is only shown and can't be sent. */
  btnSendMess?: boolean;
  isBackgroundCheck?: boolean;
  backgroundCheckPayload?: BackgroundCheckDraft;
  sendBulk?: boolean;
  /** Fills in the message again with the newest data. */
  newest?: () => Observable<MessagePreview | undefined>;
  /**
   * Called when the user sends the message. If it returns false, the message isn't sent. Otherwise the result is added to the
   * request.
   */
  mayGo?: () => Promise<false | Partial<MessageSendRequest>>;
}

export interface MessageSender {
  emailFromType?: string;
  emailFromId?: string;
}

export interface MessageSendRequest
  extends
    MessageSender,
    Pick<MessageTarget, 'customerGuestInstanceId' | 'guestMasterId' | 'customerTabletId'>,
    Pick<
      MessagePreview,
      | 'overrideSendLimit'
      | 'customerMessageId'
      | 'messageSentOn'
      | 'invoiceId'
      | 'attachmentList'
      | 'tasktemplateId'
      | 'dueAfter'
      | 'reminder'
    > {
  emailTextEdited?: string | null;
  emailSubjectEdited?: string | null;
  messageTextEdited?: string | null;
  conciergeTextEdited?: string | null;
  overrideRecipients?: PreviewRecipient[];
  additionalRecipients: AdditionalRecipient[];
  /** How often the invoice has been sent, as it was last loaded. */
  sentMessages?: number;
}

/** The request to send a stored message to several stays, with the user's changes. */
export type BulkMessageSendRequest = MessagePreview & { CustomerMessageId?: number };

export interface CustomMessageSendRequest {
  messageData: MessageTexts & { refNotificationTypeId: number };
  sendData: MessageSender &
    Pick<MessageTarget, 'customerGuestInstanceId' | 'guestMasterId' | 'customerTabletId'> & {
      customerMessageId: null;
      messageSentOn: string;
      additionalRecipients: AdditionalRecipient[];
      excludeGuest: boolean;
      attachmentList: MessageAttachment[] | null;
      responsegroupId?: unknown;
      responses?: unknown;
    };
}

/** The data with which the dialog for a free message opens. */
export interface CustomMessageData {
  guest: RecordData;
  /** The room. A message about a room is sent only to recipients that the user adds. */
  customerTabletId?: number | null;
  /** The journey entry. If `replyType` is "message", it is the e-mail that is answered. */
  journey?: JourneyEntry;
  replyType?: string;
  message?: string;
  attachments?: MessageAttachment[];
  /** A submitted survey that is forwarded with the message. */
  survey?: JourneyEntry;
  /** Whether something about the guest is forwarded to somebody else. */
  isForwarded?: boolean;
}

export interface RecipientOutcome {
  contact: string;
  message: string;
}

/** The results by status. The key `undefined` contains recipients for whom there was nothing to send. */
export type SendOutcomes = Record<'success' | 'undefined' | 'fail', RecipientOutcome[]>;

export interface MessageSendResult {
  result?: Partial<SendOutcomes>;
}

/** The server's error text when the message was already sent and may not be repeated automatically. */
export const alreadySent = 'Message already sent to guest';

/** The question whether to send the message again. */
export const resendQuestion = {
  title: 'Re-send Message',
  message:
    'This message is configured to be sent only once and has already been sent to this guest. Would you like to ignore this limit and send it again?',
  buttons: [
    { label: 'Cancel', value: false },
    { label: 'Send', value: true },
  ],
};
