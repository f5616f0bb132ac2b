/*
 * Connects the pages for stored messages with the server. Each list is a `LoadedList` that is
 * filled when its `load` is called, which the `get…` methods do, and the forms read their choices
 * from `meta`, which is derived from the loaded metadata. Saving returns an observable to the
 * caller, and adding or updating a message also reloads the messages in `GuestMessageService`. The
 * customer's id is taken from the signed-in user and added here, so callers don't pass it.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import { from, map, type Observable, switchMap, tap } from 'rxjs';

import { ConfigService } from '../core/config.service';
import { NoticeService } from '../core/notices/notice.service';
import { AppServerService } from '../core/requests/app-server.service';
import { LoadedList, withRows } from '../core/requests/loaded-list';
import { versionOf } from '../core/requests/version.model';
import { LoginService } from '../core/session/login.service';
import { readStored } from '../core/stored-input/preferences';
import { TranslationService } from '../core/translation.service';
import { GuestMessageService } from '../guest-messages/guest-message.service';
import type {
  CustomerMessage,
  MessageFields,
  MessageMetadata,
  MessageSaveForm,
} from '../guest-messages/stored-message.model';
import type { LabelFilterRow } from '../label-filter/label-filter.model';
import type { RateCode } from '../rooms/room.model';
import { type CustomerSettings, filterRecipients, filterScheduledDay, offeredChannels } from './message-choices';
import {
  messageFilterKey,
  type MessageInterval,
  type MessageListFilter,
  type WorkflowEntry,
} from './template-lists.model';

/**
 * The list may be missing from a reply. `messagesOf` turns that into an empty list, so readers
 * needn't test for it.
 */
interface Messages {
  customerMessages?: CustomerMessage[];
}

const listPath = '/customerMessage/getMessagesByCustomer';
const messagesOf = map(({ customerMessages }: Messages) => customerMessages ?? []);

/** Loads and saves the stored messages, and loads the choices of their forms. To send messages, use `GuestMessageService`. */
@Injectable({ providedIn: 'root' })
export class CustomerMessageService {
  readonly #appServer = inject(AppServerService);
  readonly #config = inject(ConfigService);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly #sending = inject(GuestMessageService);
  readonly #words = inject(TranslationService);
  /**
   * Set from the device's storage just before the request is built, so it already describes the
   * coming list while the answer is still on its way. If nothing is stored, it is an empty object.
   */
  readonly #filter = signal<MessageListFilter>({});

  /** The filter with which the list was loaded last. */
  readonly filter = this.#filter.asReadonly();
  /** The messages that match the filter. */
  readonly customerMessage = new LoadedList(() =>
    from(readStored<MessageListFilter>(messageFilterKey)).pipe(
      tap((filter) => this.#filter.set(filter ?? {})),
      switchMap((filter) => this.#appServer.query<Messages>(listPath, { ...filter, customerId: this.#customerId })),
      messagesOf,
    ),
  );
  /**
   * Uses the same address as the filtered list but sends only the customer, so a stored filter has
   * no effect here.
   */
  readonly allMessages = new LoadedList(() =>
    this.#appServer.getURL<Messages>(`${listPath}?customerId=${this.#customerId}`).pipe(messagesOf),
  );
  readonly rateCodeList = new LoadedList(() =>
    this.#appServer.getURL<RateCode[]>(`/rateCodes/getAllRateCodes/?customerId=${this.#customerId}`),
  );
  readonly messageInterval = new LoadedList(() => this.#appServer.getURL<MessageInterval[]>('/refInterval/fetchAll'));
  readonly workFlowList = new LoadedList(() =>
    this.#appServer.getURL<WorkflowEntry[]>('/customerMessage/workflowList'),
  );
  /** The choices of the forms, as a list with one row. Use `meta` to read them. */
  readonly metaData = new LoadedList(() => {
    // Built inside the callback, so each load uses the user who is signed in at that time.
    const query = `userId=${this.#login.user.userId}&customerId=${this.#customerId}&tagTypeId=3&moduleId=1`;
    return this.#appServer
      .getURL<Partial<MessageMetadata>>(`/customerMessage/getMessagesMetaData/?${query}`)
      .pipe(map((reply) => [reply]));
  });

  /**
   * Before the metadata has arrived, the reply counts as an empty object and the filters get empty
   * lists, so forms can read this at any time.
   */
  readonly meta = computed(() => {
    const reply = this.metaData.rows()[0] ?? {};
    const labels = reply.labelsByModule ?? [];
    const settings: CustomerSettings = {
      // Wrapped in a function so that `check` is still called on the config service; passed as a
      // bare method, it would lose its `this`.
      check: (key) => this.#config.check(key),
      guestWord: this.#words.guestWord,
      roomWord: this.#words.items['roomAlt'] || 'Room',
    };
    // The order matters: the reply is spread first, so that the filtered lists replace the raw
    // ones of the same name. `scheduledDayList` has a name of its own, so the unfiltered
    // `scheduledDays` stays available beside it.
    return {
      ...reply,
      ...filterRecipients(reply.messageRecipients ?? [], labels, settings),
      notificationTypes: offeredChannels(reply.notificationTypes ?? [], settings),
      scheduledDayList: filterScheduledDay(reply.scheduledDays ?? [], labels),
    };
  });
  /** The channels that the customer can use. */
  readonly messageChannels = withRows(this.metaData, () => this.meta().notificationTypes);

  /**
   * Requests the configuration as well, because `meta` filters recipients and channels with its
   * `check`.
   */
  getMetadata(): void {
    this.#config.get();
    this.metaData.load();
  }

  getMessages(): void {
    this.allMessages.load();
  }

  /**
   * Takes no filter, because the list reads it from the device's storage. A changed filter must
   * therefore be stored under `messageFilterKey` before this is called.
   */
  getFilterMessages(): void {
    this.customerMessage.load();
  }

  getRateCodeList(): void {
    this.rateCodeList.load();
  }

  getMessageInterval(): void {
    this.messageInterval.load();
  }

  getworkflowList(): void {
    this.workFlowList.load();
  }

  /**
   * The server answers with a list here too, of which the first message is taken. An empty list
   * gives undefined, so callers must handle a message that isn't found.
   */
  getMessageById(id: number): Observable<CustomerMessage | undefined> {
    return this.#appServer.getURL<Messages>(`/customerMessage/getMessageById/${id}`).pipe(
      messagesOf,
      map(([message]) => message),
    );
  }

  addMessage(message: Partial<MessageFields> & MessageSaveForm): Observable<unknown> {
    return this.#saved(this.#appServer.post('/customerMessage/addMessage/', this.#own(message)));
  }

  /**
   * Unlike `addMessage`, this also sends the version of the message. It is read from the object
   * passed in, so a form must hand over the message with the version it was loaded with.
   */
  updateMessage(message: Partial<MessageFields> & MessageSaveForm): Observable<unknown> {
    return this.#saved(
      this.#appServer.update('/customerMessage/updateMessage/', this.#own(message), versionOf(message)),
    );
  }

  /** Saves the order of the messages. The page isn't blocked meanwhile, so that the user can continue to reorder. */
  updateMessageOrder(
    messageOrderList: { index: number; customerMessageId: number }[],
    version: number | undefined,
  ): Observable<unknown> {
    // The whole order is sent for one customer. The notice is tied to the reply, so after a
    // failure the caller gets the error and no notice appears.
    return this.#appServer
      .updateBeside('/customerMessage/updateMessageOrder', { messageOrderList, customerId: this.#customerId }, version)
      .pipe(tap(() => void this.#notices.show('Message Order Saved')));
  }

  /** @public Counts the stays that match a label filter. No page calls this function. */
  updateGuestCountForTagFilters(body: { tagFilterLines: LabelFilterRow[] }): Observable<{ guestCount: number }> {
    return this.#appServer.query('/tagging/getGuestCountForTagFilters/', body);
  }

  /** Reloads the messages that the record pages offer. */
  #saved(request: Observable<unknown>): Observable<unknown> {
    // Runs only when a reply passes through, so the caller has to subscribe, and a failed request
    // reloads nothing and hands its error on.
    return request.pipe(tap(() => this.#sending.reload()));
  }

  #own(message: object): object {
    // The id comes after the spread, so it replaces one that the message may already contain. The
    // message itself isn't changed, because the spread makes a new object.
    return { ...message, customerId: this.#customerId };
  }

  /**
   * A getter and not a field: this service lives as long as the app, so a stored id would outlast
   * a change of user.
   */
  get #customerId() {
    return this.#login.user.customerId;
  }
}
