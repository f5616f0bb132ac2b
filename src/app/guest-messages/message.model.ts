import type { Observable } from 'rxjs';

import type { Flag } from '../labels/label.model';
import type { JourneyEntry, RecordData } from '../records/open-record.model';

/** With a recipient it is made at once (`messageAttachmentId`); a stored message may only name a document or a file label. */
export interface MessageAttachment {
  messageAttachmentId?: number | null;
  documentId?: number | null;
  tagId?: number | null;
  fileName: string;
  /** Empty for one that was stored already. */
  action?: 'add' | 'remove' | null;
  prevAction?: 'add' | 'remove' | null;
}

/** What a message is about: the data of a stay or contact will do. */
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

/** One of the stays of a send to many. */
export interface BulkRecipient extends PreviewRecipient {
  customerguestinstanceId: number;
  Mobilephone?: string | null;
}

export interface AdditionalRecipient {
  /** An e-mail address. */
  username?: string | null;
  mobile?: string | null;
  /** Text where somebody chose it, else a number. */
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

/** A stored message as it will go out. The members from `guestId` on are set by whoever opens the dialog. */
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
  /** In days. */
  dueAfter?: number | null;
  customerguestinstanceId?: number | string | null;
  guestId?: number | null;
  guestMasterId?: number | null;
  customerTabletId?: number | null;
  overrideSendLimit?: boolean;
  invoiceId?: number | null;
  payeeId?: number | null;
  /** Only to look at. */
  btnSendMess?: boolean;
  isBackgroundCheck?: boolean;
  backgroundCheckPayload?: object;
  sendBulk?: boolean;
  /** Fills it in as of now. */
  newest?: () => Observable<MessagePreview | undefined>;
  /** Asked as the user sends it: false keeps it back, anything else goes with the request. */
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
  /** How often the invoice has been sent, as far as the user knows. */
  sentMessages?: number;
}

/** A stored message as the list carries it, with the edits and the stays. */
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

/** What a free message starts from. */
export interface CustomMessageData {
  guest: RecordData;
  /** A message about a room goes to the added recipients only. */
  customerTabletId?: number | null;
  /** With `replyType` "message": the mail that is answered. */
  journey?: JourneyEntry;
  replyType?: string;
  message?: string;
  attachments?: MessageAttachment[];
  /** A submitted survey that is forwarded. */
  survey?: JourneyEntry;
  /** It is about the guest, for somebody else. */
  isForwarded?: boolean;
}

export interface RecipientOutcome {
  contact: string;
  message: string;
}

/** `undefined` is the name of those that are neither sent nor failed. */
export type SendOutcomes = Record<'success' | 'undefined' | 'fail', RecipientOutcome[]>;

export interface MessageSendResult {
  result?: Partial<SendOutcomes>;
}

/** The server's answer when the send limit is reached. */
export const alreadySent = 'Message already sent to guest';

/** Whoever sends it may do so all the same. */
export const resendQuestion = {
  title: 'Re-send Message',
  message:
    'This message is configured to be sent only once and has already been sent to this guest. Would you like to ignore this limit and send it again?',
  buttons: [
    { label: 'Cancel', value: false },
    { label: 'Send', value: true },
  ],
};
