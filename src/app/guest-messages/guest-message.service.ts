import { inject, Injectable } from '@angular/core';
import { map, type Observable } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { LoadedList } from '../core/requests/loaded-list';
import { LoginService } from '../core/session/login.service';
import type { JourneyEntry } from '../records/open-record.model';
import { sendTime } from './message-requests';
import type {
  AdditionalRecipient,
  BulkMessageSendRequest,
  CustomMessageSendRequest,
  MessagePreview,
  MessageSendRequest,
  MessageSendResult,
  MessageTarget,
  RecipientMetadata,
} from './message.model';
import { recipientChoices } from './recipient-choices';
import { type CustomerMessage, fitsAudience, fitsDepartments, type MessageMetadata } from './stored-message.model';

/** The stored message to preview. Without an id, the server uses the one for background checks. */
export type PreviewedMessage = Pick<CustomerMessage, 'CustomerMessageId' | 'customerMessageId'> & {
  overrideSendLimit?: boolean;
};

const everyStay = 4;

/** The fields with which a free message is sent, because the server expects a stored message. It has no schedule. */
const customMessageFields = {
  messageDesc: 'Custom Message',
  messageStatus: 0,
  guestStatusId: 0,
  refIntervalId: 1,
  sendInternational: 1,
  sentAfterManual: 0,
  statusFlagsList: null,
  eventStartDate: null,
  eventEndDate: null,
  isAutomaticMessage: null,
  messageTimeStart: null,
  messageTimeEnd: null,
  refScheduledDayId: null,
  refScheduledDayEndId: null,
  dateSelectorStart: null,
  dateSelectorEnd: null,
};

/** Loads the stored messages and sends messages. Pages should use `injectMessageDialogs()`, which also shows the dialogs. */
@Injectable({ providedIn: 'root' })
export class GuestMessageService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  /** The stored messages. */
  readonly list = new LoadedList(() => {
    const { customerId, userId } = this.#login.user;
    const path = `/customerMessage/getMessagesByCustomer?customerId=${customerId}&userId=${userId}`;
    return this.#appServer
      .getURL<{ customerMessages?: CustomerMessage[] }>(path)
      .pipe(map(({ customerMessages }) => customerMessages ?? []));
  });
  /** The possible recipients and labels, as a list with one row. */
  readonly metadata = new LoadedList((): Observable<RecipientMetadata[]> => {
    const { customerId, userId } = this.#login.user;
    const query = `userId=${userId}&customerId=${customerId}&tagTypeId=3&moduleId=1`;
    return this.#appServer
      .getURL<Partial<MessageMetadata>>(`/customerMessage/getMessagesMetaData/?${query}`)
      .pipe(
        map((reply) => [
          { ...reply, ...this.filterRecipients(reply.messageRecipients ?? [], reply.labelsByModule ?? []) },
        ]),
      );
  });

  /** The loaded messages and recipients. These are signals, so templates follow their changes. */
  get obj(): { all: CustomerMessage[]; meta: RecipientMetadata } {
    return { all: this.list.rows(), meta: this.metadata.rows()[0] ?? {} };
  }

  /** Loads the stored messages once per session. */
  get(): void {
    this.list.loadOnce();
  }

  /** Reloads the stored messages after one was saved. */
  reload(): void {
    this.list.load();
  }

  getMetadata(): void {
    if (this.obj.meta.ccbccRecipients?.length === 0) this.metadata.load();
    else this.metadata.loadOnce();
  }

  readonly filterRecipients = recipientChoices;

  /** The active messages for this type of stay. */
  getSendList({ guestinstancetypeId: type }: { guestinstancetypeId?: number | null }): CustomerMessage[] {
    return type
      ? this.list.rows().filter((message) => Number(message.messageStatus) === 1 && fitsAudience(message, type))
      : [];
  }

  /** The messages that can be sent to several stays. Their audience must be that of the selected stays. */
  getBulkList(audience: number): CustomerMessage[] {
    return this.list.rows().filter((message) => {
      const own = Number(message.guestinstancetypeId);
      return (!(own > 0) || own === audience || own === everyStay) && this.fitsUser(message);
    });
  }

  /** Whether one of the user's departments may use the message. */
  fitsUser(message: CustomerMessage): boolean {
    return fitsDepartments(message, String(this.#login.user.departmentIds ?? '').split(','));
  }

  previewMessage(message: PreviewedMessage, target: MessageTarget): Observable<{ result?: MessagePreview }> {
    const request = {
      customerGuestInstanceId: target.customerGuestInstanceId,
      guestMasterId: target.guestMasterId,
      customerTabletId: target.customerTabletId,
      customerMessageId: message.CustomerMessageId ?? message.customerMessageId,
      userId: this.#login.user.userId,
      messageSentOn: sendTime(),
      overrideSendLimit: message.overrideSendLimit,
      backgroundMessage: Boolean(target.backgroundMessage),
      customerId: target.customerId,
    };
    // The preview ignores the limit for repeated messages. The user is asked about it when the message is sent.
    const newest = () =>
      this.previewMessage({ ...message, overrideSendLimit: true }, target).pipe(map(({ result }) => result));
    return this.#appServer
      .blocking(this.#appServer.query<{ result?: MessagePreview }>('/guestMessages/previewMessage/', request))
      .pipe(map(({ result }) => ({ result: result && { ...result, newest } })));
  }

  sendMessageToGuest(request: MessageSendRequest): Observable<MessageSendResult> {
    const { customerId } = this.#login.user;
    return this.#appServer.post('/guestMessages/pushMessageToGuest/', { ...request, customerId });
  }

  sendCustomMessageToGuest(
    messageData: CustomMessageSendRequest['messageData'],
    sendData: CustomMessageSendRequest['sendData'],
  ): Observable<MessageSendResult> {
    const { customerId, customerName, userId } = this.#login.user;
    const emailSubject = messageData.emailSubject || `Message from ${customerName}`;
    return this.#appServer.post('/guestMessages/pushCustomMessageToGuest/', {
      messageData: { ...messageData, ...customMessageFields, emailSubject, customerId },
      sendData: { ...sendData, userId },
    });
  }

  sendBulkMessages(request: BulkMessageSendRequest): Observable<MessageSendResult> {
    return this.#appServer.post('/guestMessages/pushMessageToSelectedGuests/', request);
  }

  /** Loads the sent message to which a reminder task belongs. */
  getTaskMessages(request: {
    guestinstancemessagegroupId: number;
    timestamp?: string | null;
  }): Observable<{ result: { guestMessages: Record<string, JourneyEntry[]> } }> {
    const { customerId } = this.#login.user;
    return this.#appServer.blocking(
      this.#appServer.query('/guestMessages/getTaskMessages/', { ...request, customerId }),
    );
  }

  getContactRecipient(contactId: number): Observable<{ result?: { email?: string; MobilePhone?: string }[] }> {
    return this.#appServer.getURL(`/guest/getguestmaster/?guestmasterId=${contactId}`);
  }

  getLabelRecipient(fields: Record<string, number | null>): Observable<AdditionalRecipient> {
    const query = Object.entries(fields).map(([name, value]) => `${name}=${encodeURIComponent(String(value))}`);
    return this.#appServer.getURL(`/customerMessage/getTagRecipient/?${query.join('&')}`);
  }
}
