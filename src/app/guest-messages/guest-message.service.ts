import { inject, Injectable } from '@angular/core';
import { map, type Observable } from 'rxjs';

import { AppServerService } from '../core/app-server.service';
import { LoadedList } from '../core/loaded-list';
import { LoginService } from '../core/login.service';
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

/** The stored message to preview; without an id the server takes the one for background checks. */
export type PreviewedMessage = Pick<CustomerMessage, 'CustomerMessageId' | 'customerMessageId'> & {
  overrideSendLimit?: boolean;
};

const everyStay = 4;

/** A free message travels as a stored one that has no schedule. */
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

/** The stored messages that can be sent, and the requests that send. Screens send through `injectMessageDialogs()`. */
@Injectable({ providedIn: 'root' })
export class GuestMessageService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  /** With its states: loading, failed. */
  readonly list = new LoadedList(() => {
    const { customerId, userId } = this.#login.user;
    const path = `/customerMessage/getMessagesByCustomer?customerId=${customerId}&userId=${userId}`;
    return this.#appServer
      .getURL<{ customerMessages?: CustomerMessage[] }>(path)
      .pipe(map(({ customerMessages }) => customerMessages ?? []));
  });
  /** Its one row is the reply. */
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

  /** Reading it, or the lists made of it, in a template or computation follows its changes. */
  get obj(): { all: CustomerMessage[]; meta: RecipientMetadata } {
    return { all: this.list.rows(), meta: this.metadata.rows()[0] ?? {} };
  }

  /** Loads the stored messages, once per sign-in. */
  get(): void {
    this.list.loadOnce();
  }

  /** After a stored message has been saved. */
  reload(): void {
    this.list.load();
  }

  getMetadata(): void {
    if (this.obj.meta.ccbccRecipients?.length === 0) this.metadata.load();
    else this.metadata.loadOnce();
  }

  readonly filterRecipients = recipientChoices;

  /** The active messages for a stay's type, of any kind and department. */
  getSendList({ guestinstancetypeId: type }: { guestinstancetypeId?: number | null }): CustomerMessage[] {
    return type ? this.list.rows().filter((one) => Number(one.messageStatus) === 1 && fitsAudience(one, type)) : [];
  }

  /** For a selection of stays, whose audience code has to be that of the message. */
  getBulkList(audience: number): CustomerMessage[] {
    return this.list.rows().filter((message) => {
      const own = Number(message.guestinstancetypeId);
      return (!(own > 0) || own === audience || own === everyStay) && this.fitsUser(message);
    });
  }

  /** Whether the message is open to one of the user's departments. */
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
    // The limit is asked about when it goes.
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

  /** The message that a reminder task belongs to. */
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
