import { computed, inject, Injectable, Injector, signal } from '@angular/core';
import { Router } from '@angular/router';
import {
  BehaviorSubject,
  exhaustMap,
  filter,
  firstValueFrom,
  fromEvent,
  map,
  type MonoTypeOperatorFunction,
  type Observable,
  Subject,
  switchMap,
  takeUntil,
  tap,
  timer,
} from 'rxjs';

import { whenSeen } from '../core/current/when-seen';
import { notConfirmed } from '../core/notices/failure-text';
import { NewsService } from '../core/notices/news.service';
import { NoticeService } from '../core/notices/notice.service';
import { AppServerService } from '../core/requests/app-server.service';
import { injectAsk } from '../core/requests/ask';
import { EventSocket } from '../core/requests/event-socket';
import { afterInterruption } from '../core/requests/keep-current';
import { RunningSaves } from '../core/requests/running-saves';
import { sendNow } from '../core/requests/send-now';
import { ChangedMeanwhile } from '../core/requests/version.model';
import { LoginService } from '../core/session/login.service';
import { TranslationService } from '../core/translation.service';
import { daysBetween } from '../shared/dates/day-texts';
import { AudioService } from '../shared/sound/audio.service';
import type { Task } from '../tasks/task.model';
import { ContactOptionsService } from './contact-field/contact-options.service';
import { GuestStatusService } from './guest-status.service';
import {
  type ActiveRecord,
  type Availability,
  type AvailabilityRequest,
  type GuestChatMessage,
  isSameRecord,
  type JourneyEntry,
  type NewRecordReply,
  type RecordData,
  RecordDataType,
  type RecordDetails,
  type RecordKey,
  recordKey,
  type RecordUpdate,
  type RecordUpdateReply,
  type UpdatedRecord,
} from './open-record.model';
import { recordAddresses } from './record-addresses.model';
import { receivedParts, recordOf } from './record-parts';
import { fullName, type RecordStatus } from './record.model';
import { RecordsService } from './records.service';
import { SaveResultsService } from './save-results.service';

/** A record whose parts are loaded before it is opened: the requests and the answers so far. */
interface RecordAhead {
  record: RecordKey;
  parts: RecordDataType[];
  answers: RecordDetails[];
}

/** The member of `ActiveRecord` that holds each part. */
const held: Record<RecordDataType, keyof ActiveRecord> = {
  1: 'data',
  2: 'journey',
  3: 'tasks',
  4: 'labels',
  5: 'chat',
};

/** In milliseconds. Changes within this time cause one reload. A new chat message, for example, changes the stay twice. */
const reloadDelay = 200;

const nothing = (): ActiveRecord => ({ data: {}, online: false });

/**
 * The record that is open, and its parts, which the server sends one by one.
 *
 * `open` and `close` drop all data of the former record at once. Code that belongs to one record must keep its `RecordKey`,
 * send the ids of this key, and end its requests with `whileOpen()`, except for saves. Otherwise a late answer or click could
 * reach the next record (a race condition).
 */
@Injectable({ providedIn: 'root' })
export class OpenRecordService {
  readonly #appServer = inject(AppServerService);
  readonly #askServer = injectAsk();
  readonly #audio = inject(AudioService);
  readonly #contactOptions = inject(ContactOptionsService);
  readonly #injector = inject(Injector);
  readonly #news = inject(NewsService);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly #records = inject(RecordsService);
  readonly #results = inject(SaveResultsService);
  readonly #router = inject(Router);
  readonly #runningSaves = inject(RunningSaves);
  readonly #socket = inject(EventSocket);
  readonly #translate = inject(TranslationService);

  readonly #record = signal<RecordKey | undefined>(undefined);
  readonly #active = signal(nothing());
  readonly #failure = signal<unknown>(undefined);
  readonly #left = new Subject<void>();
  readonly #changes = new Subject<void>();
  readonly #asked = new Set<RecordDataType>();
  #ahead: RecordAhead | undefined;
  /** Parts that were loaded in advance. The first panel that needs one doesn't load it again. */
  readonly #fresh = new Set<RecordDataType>();
  /** While the open record is being saved, events about its changes wait for the reply. */
  #saving: { changed: boolean } | undefined;

  /** The key of the open record. Opening the same record again gives a new object. */
  readonly record = this.#record.asReadonly();
  /** The error text if the record couldn't be loaded. */
  readonly failure = this.#failure.asReadonly();

  /** The general data of the open record. Undefined until it is loaded. */
  readonly data = computed(() => {
    const { data } = this.#active();
    return Object.keys(data).length ? data : undefined;
  });

  readonly activeRecordChange = new BehaviorSubject<RecordKey | undefined>(undefined);
  readonly activeRecordData = new BehaviorSubject<RecordData>({});
  readonly journeySubject = new BehaviorSubject<JourneyEntry[]>([]);
  readonly activeRecordTasks = new BehaviorSubject<Task[]>([]);
  /**
   * Emits the names of fields that the user has just changed by answering a question. Forms then drop their own unsaved value.
   */
  readonly answered = new Subject<string[]>();

  /** The stay that the page for a new stay copies when it is opened next. */
  reservationCopyData: { customerguestinstanceId: number; iscopyreservation: 1 } | null = null;

  constructor() {
    this.#login.sessionEnded.subscribe(() => {
      this.close();
      this.#ahead = undefined;
      this.reservationCopyData = null;
    });
    this.#on<RecordDetails>('sendGuestDetails', (details) => this.#receive(details));
    this.#on<{ customerguestinstanceId: number; status: unknown }>(
      'gueststatus',
      ({ customerguestinstanceId, status }) =>
        this.change(recordKey('stay', customerguestinstanceId), () => ({ online: Boolean(status) })),
    );
    this.#on<UpdatedRecord[]>('sendUpdatedGuestIds', (updated) => {
      const isUpdated = (record?: RecordKey) => updated.some((entry) => isSameRecord(recordOf(entry), record));
      if (isUpdated(this.#ahead?.record)) this.#ahead = undefined;
      if (isUpdated(this.#record())) this.changed();
      else {
        const alerted = updated.find(({ alertstatus }) => Number(alertstatus) === 1);
        if (!alerted) return;
        this.#audio.playAudio('assets/buhbuhbuh.wav');
        void this.#showNotice(recordOf(alerted));
      }
    });
    this.#changes
      .pipe(
        exhaustMap(() =>
          timer(reloadDelay).pipe(
            switchMap(whenSeen),
            // A reload before the user's own changes are saved would bring back the old values.
            switchMap(() => this.#runningSaves.answered),
            takeUntil(this.#left),
          ),
        ),
      )
      .subscribe(() => this.refresh());
    afterInterruption(
      () => this.refresh(),
      () => Boolean(this.#failure()),
    );
  }

  /** The parts of the open record. It is a signal, so templates follow its changes. */
  get activeRecord(): ActiveRecord {
    return this.#active();
  }

  /** "contact" or the customer's word for a stay, as it is used in addresses. */
  get activeRecordType(): string | null {
    const record = this.#record();
    if (!record) return null;
    return record.kind === 'contact' ? 'contact' : this.#translate.stayWord;
  }

  /** Loads parts of a record in advance. Nothing is shown or marked as read until `open` is called. */
  askAhead(record: RecordKey, parts: RecordDataType[]): void {
    this.#ahead = undefined;
    if (isSameRecord(record, this.#record())) return;
    const ahead = (this.#ahead = { record, parts, answers: [] });
    for (const part of parts) {
      this.#loadPart(record, part).subscribe({
        error: (failure: unknown) => {
          if (this.#ahead === ahead) this.#ahead = undefined;
          else if (isSameRecord(record, this.#record())) this.#failure.set(failure);
        },
      });
    }
  }

  open(record: RecordKey): void {
    const ahead = isSameRecord(record, this.#ahead?.record) ? this.#ahead : undefined;
    this.#ahead = undefined;
    this.#start(record);
    for (const part of ahead?.parts ?? []) {
      this.#asked.add(part);
      this.#fresh.add(part);
    }
    for (const details of ahead?.answers ?? []) this.change(record, () => receivedParts(details));
    this.getRecordData(RecordDataType.general);
  }

  close(): void {
    if (this.#record()) this.#start(undefined);
  }

  /** Cancels a request when another record is opened, or when this one is closed. */
  whileOpen<T>(): MonoTypeOperatorFunction<T> {
    return takeUntil(this.#left);
  }

  /** Loads a part of the open record. It appears in `activeRecord` and on the part's stream. */
  getRecordData(datatype: RecordDataType): void {
    const record = this.#record();
    if (!record || this.#fresh.delete(datatype)) return;
    this.#asked.add(datatype);
    this.#loadPart(record, datatype)
      .pipe(this.whileOpen())
      .subscribe({ error: (failure: unknown) => this.#failure.set(failure) });
  }

  /** Reloads all loaded parts. The old data stays visible until the answers arrive. */
  refresh(): void {
    this.#failure.set(undefined);
    this.#fresh.clear();
    for (const datatype of this.#asked) this.getRecordData(datatype);
  }

  /** The shown data is stale. Several calls within a short time cause one reload. */
  changed(): void {
    if (this.#saving) this.#saving.changed = true;
    else this.#changes.next();
  }

  /** Changes the loaded data of this record, if it is still open. */
  change(record: RecordKey, change: (active: ActiveRecord) => Partial<ActiveRecord>): void {
    if (!isSameRecord(record, this.#record())) return;
    const changes = change(this.#active());
    this.#active.update((active) => ({ ...active, ...changes }));
    if (changes.data) this.activeRecordData.next(changes.data);
    if (changes.journey) this.journeySubject.next(changes.journey);
    if (changes.tasks) this.activeRecordTasks.next(changes.tasks);
  }

  /** Marks the chat of a stay as read up to this message. */
  markChatRead(stayId: number, lastreadcommunicationId: number): void {
    const { customerId } = this.#login.user;
    this.#appServer.emitSocket('setlastreadguestcommunicationId', {
      customerguestinstanceId: stayId,
      customerId,
      lastreadcommunicationId,
    });
    this.change(recordKey('stay', stayId), ({ data }) => (data.chatAlert ? { data: { ...data, chatAlert: 0 } } : {}));
  }

  /**
   * Loads the newest version of a part. Forms apply the user's changes to it (optimistic locking). It also answers if the record
   * was closed meanwhile, because the user may leave before a save has ended.
   */
  getNewest(record: RecordKey, part: 'data' | 'journey'): Observable<ActiveRecord> {
    const datatype = part === 'data' ? RecordDataType.general : RecordDataType.journey;
    return this.#loadPart(record, datatype).pipe(map((received) => ({ ...nothing(), ...received })));
  }

  /** The fields and label values of any stay, or the values for a copy of it. The open record isn't changed. */
  getStay(stayId: number, forCopy: 0 | 1 = 0): Observable<NonNullable<RecordDetails['generalinfotab']>> {
    const key = recordKey('stay', stayId);
    return this.#partOf(key, RecordDataType.general, ({ generalinfotab }) => generalinfotab, forCopy);
  }

  /** The fields of any contact. */
  getContact(contactId: number): Observable<RecordData> {
    const key = recordKey('contact', contactId);
    return this.#partOf(key, RecordDataType.general, ({ generalinfotab }) => generalinfotab?.guestdata);
  }

  getChat(stayId: number): Observable<GuestChatMessage[]> {
    return this.#partOf(
      recordKey('stay', stayId),
      RecordDataType.chat,
      ({ chattab }) => chattab && (chattab.chatmessages ?? []),
    );
  }

  /**
   * Saves a part and returns whether that has succeeded. The user has already been told. It throws only if a colleague was
   * quicker (optimistic locking), so that the caller can repeat the save.
   */
  async sendUpdatedRecord(update: RecordUpdate): Promise<boolean> {
    try {
      const result = await this.save(update);
      if (result) void this.#notices.show(result);
      return Boolean(result);
    } catch (failure) {
      if (failure instanceof ChangedMeanwhile) throw failure;
      this.#notices.failed(failure);
      return false;
    }
  }

  /** The same for a form: it returns the text to show, or throws the error. */
  async save(update: RecordUpdate): Promise<string | false> {
    const record = recordOf(update);
    const isGeneral = update.datatype === RecordDataType.general;
    const request = this.#appServer.update<RecordUpdateReply>('/guest/updateGuestDetails', update, undefined);
    const reply = await this.#saved(request, isGeneral ? record : undefined);
    if (!reply) return false;
    if (!reply.result) throw new Error(notConfirmed);
    if (isGeneral) {
      this.#contactOptions.outdate();
      // Created only here, because it loads its lists when it is created, and this service exists on every page.
      this.#injector.get(GuestStatusService).getContactStatuses();
    }
    const isLeft = !isSameRecord(record, this.#record()) || this.#router.currentNavigation() !== null;
    if (record) void this.#results.offerChargeUpdates(record, reply, isLeft ? fullName(update as RecordData) : '');
    return reply.result;
  }

  /** Returns the text to show, like `save`. */
  async updateRecordStatus(status: RecordStatus, record = this.#record()): Promise<string | false> {
    if (!record) return false;
    const isStay = record.kind === 'stay';
    const address = isStay
      ? `/guest/updateGuestStatusFlag?customerGuestInstanceId=${record.id}&statusFlagId=${status.statusflag}`
      : `/guest/updateContactStatusFlag?gmId=${record.id}&successorId=${status.successorId}&custId=${this.#login.user.customerId}`;
    const reply = await this.#saved(this.#appServer.update<RecordUpdateReply>(address, {}, undefined), record);
    if (!reply) return false;
    void this.#results.offerChargeUpdates(record, reply);
    return `${this.#translate.guestWord}${isStay ? ' status updated' : ' Contact Status Updated'}`;
  }

  /** Creates a stay at once, or a contact when the caller subscribes. The caller then opens the new record. */
  addRecord(record: Record<string, unknown>, isContact = false): Observable<NewRecordReply> {
    const { customerId } = this.#login.user;
    const entered = tap<NewRecordReply>(() => this.#contactOptions.outdate());
    if (isContact)
      return this.#appServer
        .post<NewRecordReply>('/guestMaster/addGuestMaster/', { ...record, customerId })
        .pipe(entered);
    const [arrival, departure] = [record['SessionStartDate'], record['SessionEndDate']] as string[];
    const request = this.#appServer.post<NewRecordReply>('/guest/addNewGuest/', {
      ...record,
      customerId,
      lengthOfStay: daysBetween(arrival, departure) || 0,
      locationNumber: record['locationNumber'] || '0',
      additionalFields: null,
      additionalFieldValues: null,
    });
    return sendNow(request.pipe(entered), (failure) => this.#notices.failed(failure));
  }

  checkReservationAvailable(request: AvailabilityRequest): Observable<Availability> {
    const { customerId } = this.#login.user;
    return this.#appServer.blocking(
      this.#appServer.query(recordAddresses.checkAvailability, { ...request, customerId }),
    );
  }

  #start(record: RecordKey | undefined): void {
    this.#left.next();
    this.#asked.clear();
    this.#fresh.clear();
    this.#failure.set(undefined);
    this.#active.set(nothing());
    this.#record.set(record);
    this.activeRecordData.next(this.#active().data);
    this.journeySubject.next([]);
    this.activeRecordTasks.next([]);
    this.activeRecordChange.next(record);
  }

  /** Loads a part of any record. */
  #partOf<T>(
    record: RecordKey,
    datatype: RecordDataType,
    part: (details: RecordDetails) => T | undefined,
    iscopyreservation: 0 | 1 = 0,
  ): Observable<T> {
    const answer = fromEvent(this.#socket, 'sendGuestDetails').pipe(
      filter((details) => isSameRecord(recordOf(details as RecordDetails), record)),
      map((details) => part(details as RecordDetails)),
      filter((received) => received !== undefined),
    );
    const question = {
      customerId: this.#login.user.customerId,
      guestId: record.stayId,
      customerguestinstanceId: record.stayId,
      guestMasterId: record.contactId,
      datatype,
      guestArchivedTask: true,
      showArchived: true,
      iscopyreservation,
    };
    return this.#askServer('getGuestDetails', question, { answer, isIdempotent: true });
  }

  /** Loads a part. If the record is open, the part is in `activeRecord` when it is emitted. */
  #loadPart(record: RecordKey, datatype: RecordDataType): Observable<Partial<ActiveRecord>> {
    return this.#partOf(record, datatype, (details) => {
      const received = receivedParts(details);
      return held[datatype] in received ? received : undefined;
    });
  }

  #receive(details: RecordDetails): void {
    // Notifications are about the user's last change, so they are shown at once, even if the record isn't open yet.
    if (details.notifications?.length) void this.#results.showNotifications(details.notifications);
    const record = recordOf(details);
    if (!record) return;
    if (this.#ahead && isSameRecord(record, this.#ahead.record)) {
      this.#ahead.answers.push(details);
      return;
    }
    this.change(record, () => receivedParts(details));
  }

  /** Tells the user about a changed record. On a page without the list, the notice leads to the record. */
  async #showNotice(record: RecordKey | undefined): Promise<void> {
    const view = this.#records.activeRecordViewId;
    const isElsewhere = record && !this.#appServer.currentRoute.startsWith('/main/records');
    const notice = await this.#news.show('Record Updates available', isElsewhere ? 'View' : 'Refresh', 10_000);
    notice?.onAction().subscribe(() => {
      if (!isElsewhere) return this.#records.getRecords({ customerrecordviewId: view });
      const type = record.kind === 'stay' ? 'guest' : 'contact';
      void this.#router.navigate(['/main/records', type, record.id]);
    });
  }

  /**
   * The reply of a save. Undefined if the session has expired. The changed record is reloaded only once, although the server
   * also sends an event about the change.
   */
  async #saved<T>(request: Observable<T>, changes?: RecordKey): Promise<T | undefined> {
    const saving = { changed: false };
    this.#saving = saving;
    try {
      const reply = await firstValueFrom(request, { defaultValue: undefined });
      // An expired session gives an empty list. Some servers send an empty list for success too.
      if (!reply || this.#appServer.redirected) return undefined;
      saving.changed ||= isSameRecord(changes, this.#record());
      return reply;
    } finally {
      if (this.#saving === saving) this.#saving = undefined;
      if (saving.changed) this.changed();
    }
  }

  #on<T>(event: string, handle: (payload: T) => void): void {
    fromEvent(this.#socket, event).subscribe((payload) => handle(payload as T));
  }
}
