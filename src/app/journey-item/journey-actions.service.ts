/*
 * Carries out what users do with journey entries: resolve, sign, reply, forward, download and link
 * to tasks. Resolving runs through `#completeTaks`, which sends the request and then updates the
 * local journey; messages run through `#write`, which reports success on `written`. The ids for
 * requests come from the open record when an action starts, and without one the entry's
 * `customerTabletId` stands for the room. Methods that return a boolean tell the caller whether
 * the action took effect.
 */
import { inject, Injectable, Injector } from '@angular/core';
import { firstValueFrom, from, map, type Observable, Subject, switchMap } from 'rxjs';

import { ConfigService } from '../core/config.service';
import type { ExLinkRequest } from '../core/data-share.service';
import { refusalText } from '../core/notices/failure-text';
import { NoticeService } from '../core/notices/notice.service';
import { AppServerService } from '../core/requests/app-server.service';
import { LoginService } from '../core/session/login.service';
import { DocumentsService } from '../documents/documents.service';
import { RecordDocumentsService } from '../documents/record-documents.service';
import { injectMessageDialogs } from '../guest-messages/message-dialogs';
import type { CustomMessageData } from '../guest-messages/message.model';
import { type JourneyEntry, RecordDataType, type RecordKey } from '../records/open-record.model';
import { OpenRecordService } from '../records/open-record.service';
import { injectDialogs, lazyDialog } from '../shared/dialogs/dialogs';
import type { CounterSignatureComponent } from '../shared/signature/counter-signature.component';
import { forwardText } from './forward-text';
import { completedEntries, type JourneyCompletion, taskRule } from './journey-completion';
import { isOpen } from './journey-entry';

/**
 * The dialogs are imported when first opened, which keeps their code out of the initial load.
 */
const taskResolveConfirmationDialog = lazyDialog(() => import('./task-resolve-confirmation.dialog'));
const requestCommentDialog = lazyDialog(() => import('./request-comment.dialog'));
const guestJourneyPopup = lazyDialog(() => import('../guest-journey-popup/guest-journey-popup.dialog'));
const guestRequestFormDialog = lazyDialog(() => import('./orders/guest-request-form.dialog'));

/** The actions for journey entries of the open record, or of a room's history. Errors are shown here. */
@Injectable({ providedIn: 'root' })
export class JourneyActionsService {
  readonly #appServer = inject(AppServerService);
  readonly #config = inject(ConfigService);
  readonly #dialogs = injectDialogs();
  readonly #injector = inject(Injector);
  readonly #login = inject(LoginService);
  readonly #messages = injectMessageDialogs();
  readonly #notices = inject(NoticeService);
  readonly #openRecord = inject(OpenRecordService);
  readonly #written = new Subject<void>();

  /**
   * Emits when an entry was answered or forwarded. The history of a room needs it to reload, because the server sends events
   * only about records.
   */
  readonly written = this.#written.asObservable();

  reload(): void {
    this.#openRecord.getRecordData(RecordDataType.journey);
  }

  /** Loads the newest version of an entry, from the journey of its record or the history of its room. */
  getNewest(
    { type, id, customerTabletId }: JourneyEntry,
    record: RecordKey | undefined,
  ): Observable<JourneyEntry | undefined> {
    // Without a record the entry belongs to a room, so it must have a `customerTabletId`. The
    // rooms code is imported just for this case.
    const entries = record
      ? this.#openRecord.getNewest(record, 'journey').pipe(map(({ journey }) => journey ?? []))
      : from(import('../rooms/room-types.service')).pipe(
          switchMap(({ RoomTypesService }) => this.#injector.get(RoomTypesService).getRoomHistory(customerTabletId!)),
        );
    // Ids are compared as text, so 12 matches `12`. The type must match too, so that order 12
    // isn't taken for comment 12. An entry that is gone gives undefined.
    return entries.pipe(map((all) => all.find((entry) => entry.type === type && String(entry.id) === String(id))));
  }

  /** Resolves an entry. Returns whether it is resolved now. */
  async completeItem(entry: JourneyEntry): Promise<boolean> {
    // Read before the dialog opens, so the request still goes to this record if another one is
    // opened while the user decides.
    const record = this.#openRecord.record();
    // For an order with a task, a missing or 0 `taskComplete` gives true, 1 gives `ask`, and other
    // numbers give false. Entries of other types, and orders without a task, give false.
    const rule = taskRule(entry);
    // A dismissed dialog gives no value and counts as `close`. An answer of false passes through
    // `??`, so the entry is still resolved, but its task stays open.
    const taskCompeleted =
      rule === 'ask' ? ((await this.#dialogs.open(taskResolveConfirmationDialog)) ?? 'close') : rule;
    if (taskCompeleted === 'close') return false;
    const done = await this.#completeTaks(record, [entry], {
      customerTabletId: entry.customerTabletId,
      taskCompeleted,
    });
    // Asked after success and not awaited, so the caller learns at once that the order is
    // resolved.
    if (done && entry.type === 'order' && this.#config.isOn('SETTINGS_REQUESTS_COMMENT'))
      void this.#dialogs.open(requestCommentDialog, { orderId: Number(entry.id) });
    return done;
  }

  /** Resolves all open entries except orders, because somebody still has to work on these. */
  async resolveSurveys(): Promise<void> {
    // If the journey hasn't been loaded, this is undefined and nothing happens, not even the
    // notice that no survey is open.
    const open = this.#openRecord.activeRecord.journey?.filter((entry) => entry.type !== 'order' && isOpen(entry));
    if (open && !open.length) void this.#notices.show('No survey is open');
    else if (open) await this.#completeTaks(this.#openRecord.record(), open);
  }

  /** Adds the counter-signature to a document. Returns whether the document is complete now. */
  async counterSign(entry: JourneyEntry, pad: CounterSignatureComponent | undefined): Promise<boolean> {
    const signature = pad?.getSig();
    // Both parts are required: a printed name that isn't just spaces, and a drawn signature. A
    // missing pad fails the first test.
    if (!signature?.counterSignaturePrint?.trim() || pad?.isEmpty()) {
      void this.#notices.show('Please sign and print your name');
      return false;
    }
    const documents = this.#injector.get(RecordDocumentsService);
    // `#answer` has already shown an error, so a missing reply just ends the method.
    if (!(await this.#answer(documents.saveCounterSignature({ ...entry, orderId: entry.id, ...signature }))))
      return false;
    void this.#notices.show('Document Finalized');
    this.reload();
    return true;
  }

  /**
   * Passing `journey` and `replyType` sets this apart from `replyToFeedback`, which hands over the
   * addressee alone.
   */
  sendReply(journey: JourneyEntry): void {
    void this.#write({ ...this.#addressee(journey), journey, replyType: 'message' });
  }

  replyToFeedback(entry: JourneyEntry): void {
    void this.#write(this.#addressee(entry));
  }

  forward(entry: JourneyEntry): void {
    if (entry.type === 'order' && entry.encrypted) {
      void this.#dialogs.ask({
        message:
          'This document is encrypted. To maintain security, it cannot be shared directly. Please view the document in the management portal.',
        buttons: [{ label: 'OK', value: 'OK' }],
      });
      return;
    }
    // A survey is sent along as data besides its text; an order goes as text, where its file is a
    // link placeholder.
    const survey = entry.type === 'group' ? this.#filledSurvey(entry) : undefined;
    void this.#write({ ...this.#addressee(entry), message: forwardText(entry), survey, isForwarded: true });
  }

  downloadSurvey(entry: JourneyEntry): void {
    this.#injector.get(DocumentsService).createSurveyPDF(this.#filledSurvey(entry));
  }

  openMessages(entry: JourneyEntry): void {
    void this.#dialogs.open(guestJourneyPopup, entry);
  }

  /** Opens the form for a new task about the open record, or about one of its orders. */
  async linkTask(order?: JourneyEntry): Promise<void> {
    const { data } = this.#openRecord.activeRecord;
    const { stayId = null, contactId } = this.#openRecord.record() ?? {};
    // A record opened by stay may lack a contact id, so the one in the loaded data fills in.
    const guest = { ...data, customerGuestInstanceId: stayId, guestMasterId: contactId ?? data.guestMasterId };
    (await this.#tasks()).handOver(
      (order ? { type: 'order', guest, order } : { type: 'guest', guest }) as ExLinkRequest,
    );
  }

  /** Closes the reminder task of a message. Returns whether it is closed now. */
  async closeTask(entry: JourneyEntry): Promise<boolean> {
    try {
      // A refusal or a failed import of the task code lands in the same `catch`, so the caller
      // gets false instead of an exception.
      await firstValueFrom((await this.#tasks()).closeTask(entry));
      void this.#notices.show('Task has been closed');
      return true;
    } catch (failure) {
      void this.#notices.showUntilSeen(refusalText('Error in closing task. Please try again.', failure));
      return false;
    }
  }

  async addRequest(): Promise<void> {
    const record = this.#openRecord.record();
    if (!record) return;
    const ids = { guestId: record.stayId, guestMasterId: record.contactId };
    // A cancelled form leaves the journey as it is, without a reload.
    if (await this.#dialogs.open(guestRequestFormDialog, ids)) this.reload();
  }

  async #write(message: CustomMessageData): Promise<void> {
    // A cancelled message doesn't emit, so the history of a room isn't reloaded for nothing.
    if (await this.#messages.write(message)) this.#written.next();
  }

  async #completeTaks(
    record: RecordKey | undefined,
    entries: JourneyEntry[],
    more: Partial<JourneyCompletion> = {},
  ): Promise<boolean> {
    const { userId, customerId } = this.#login.user;
    // The entries are sorted into a list for each type, and `more` adds the room and the decision
    // about the task. Both guest ids are null when no record is open.
    const done = await this.#openRecord.sendUpdatedRecord({
      datatype: RecordDataType.journey,
      guestId: record?.stayId ?? null,
      guestMasterId: record?.contactId ?? null,
      customerId,
      ...completedEntries(entries, userId),
      ...more,
    } satisfies JourneyCompletion);
    // Shows the entries as resolved without waiting for a reload. They are matched by reference,
    // so callers must pass the objects from the journey itself, not copies. Without a record there
    // is no local journey to change.
    if (done && record) {
      const resolved = (entry: JourneyEntry) => (entries.includes(entry) ? { ...entry, status: 1 } : entry);
      this.#openRecord.change(record, ({ journey }) => ({ journey: journey?.map(resolved) }));
    }
    return done;
  }

  /** This code is loaded on demand, because users rarely need it on the record page. */
  async #tasks() {
    // The module is loaded on the first call and reused later; the injector then supplies the
    // shared service.
    return this.#injector.get((await import('../tasks/task.service')).TaskService);
  }

  #addressee({ customerTabletId }: JourneyEntry) {
    return { guest: this.#openRecord.activeRecord.data, customerTabletId };
  }

  #filledSurvey(entry: JourneyEntry) {
    // A record without a stay gives null here, so that the contact id is used below.
    const { stayId = null, contactId } = this.#openRecord.record() ?? {};
    return {
      ...entry,
      responsegroupId: entry.id,
      // In this request, the field can also contain the id of a contact.
      customerGuestInstanceId: stayId ?? contactId,
    };
  }

  async #answer<T>(request: Observable<T>): Promise<T | undefined> {
    try {
      // With the default value, a request that completes without a reply gives undefined instead
      // of an error.
      const reply = await firstValueFrom(request, { defaultValue: undefined });
      // After a redirect the reply doesn't count as an answer, so the caller stops as it does
      // after a failure, but no error is shown.
      return this.#appServer.redirected ? undefined : reply;
    } catch (failure) {
      this.#notices.failed(failure);
      return undefined;
    }
  }
}
