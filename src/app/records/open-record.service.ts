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

import { AppServerService } from '../core/app-server.service';
import { injectAsk } from '../core/ask';
import { EventSocket } from '../core/event-socket';
import { afterInterruption } from '../core/keep-current';
import { LoginService } from '../core/login.service';
import { ChangedMeanwhile, notConfirmed } from '../core/notices/failure-text';
import { NewsService } from '../core/notices/news.service';
import { NoticeService } from '../core/notices/notice.service';
import { expectNumbers } from '../core/replies';
import { PendingChanges } from '../core/pending-changes';
import { sendNow } from '../core/send-now';
import { TranslationService } from '../core/translation.service';
import { whenSeen } from '../core/when-seen';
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
import type { RecordStatus } from './record.model';
import { RecordsService } from './records.service';
import { SaveResultsService } from './save-results.service';

expectNumbers('invoiceTotal unpaidAmt status contactType autochargeCC manualSendOnly taskComplete toGuest');

/** A record that is about to be opened: what has been asked of it, and the answers so far. */
interface RecordAhead {
  record: RecordKey;
  parts: RecordDataType[];
  answers: RecordDetails[];
}

/** What is held of the record once a part has come. */
const held: Record<RecordDataType, keyof ActiveRecord> = {
  1: 'data',
  2: 'journey',
  3: 'tasks',
  4: 'labels',
  5: 'chat',
};

/** In milliseconds. Reading a guest's message changes the stay a second time, a moment after its arrival did. */
const togetherFor = 200;

const nothing = (): ActiveRecord => ({ data: {}, online: false });

/**
 * The one record that is open, and its parts, which the server sends one by one.
 *
 * `open` and `close` drop everything of the former record at once. What belongs to one record takes its `RecordKey`
 * when it is made and sends that key's ids, and ends its requests with `whileOpen()`: then no late answer and no
 * late click can reach the next record.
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
  readonly #pendingChanges = inject(PendingChanges);
  readonly #socket = inject(EventSocket);
  readonly #translate = inject(TranslationService);

  readonly #record = signal<RecordKey | undefined>(undefined);
  readonly #active = signal(nothing());
  readonly #failure = signal<unknown>(undefined);
  readonly #left = new Subject<void>();
  readonly #changes = new Subject<void>();
  readonly #asked = new Set<RecordDataType>();
  #ahead: RecordAhead | undefined;
  /** Parts that were asked for ahead: the first panel that wants one needn't ask. */
  readonly #fresh = new Set<RecordDataType>();
  /** While the open record is being saved, what is heard of its changes waits for the reply. */
  #saving: { changed: boolean } | undefined;

  /** Which record is open. Each opening gives a new object, also of the same record. */
  readonly record = this.#record.asReadonly();
  /** Why the server doesn't show the open record. */
  readonly failure = this.#failure.asReadonly();

  /** The general data of the open record; nothing until they have come. */
  readonly data = computed(() => {
    const { data } = this.#active();
    return Object.keys(data).length ? data : undefined;
  });

  readonly activeRecordChange = new BehaviorSubject<RecordKey | undefined>(undefined);
  readonly activeRecordData = new BehaviorSubject<RecordData>({});
  readonly journeySubject = new BehaviorSubject<JourneyEntry[]>([]);
  readonly activeRecordTasks = new BehaviorSubject<Task[]>([]);
  /** Fields of the open record that its user has just saved by an answer. It outdoes what stands unsaved in a form. */
  readonly answered = new Subject<string[]>();

  /** The stay that a new-record page, opened next, starts from. */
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
      const names = (record?: RecordKey) => updated.some((entry) => isSameRecord(recordOf(entry), record));
      if (names(this.#ahead?.record)) this.#ahead = undefined;
      if (names(this.#record())) this.changed();
      else {
        const alerted = updated.find(({ alertstatus }) => Number(alertstatus) === 1);
        if (!alerted) return;
        this.#audio.playAudio('assets/buhbuhbuh.wav');
        void this.#tellOf(recordOf(alerted));
      }
    });
    this.#changes
      .pipe(
        exhaustMap(() =>
          timer(togetherFor).pipe(
            switchMap(whenSeen),
            // What the user is changing would come as it was before.
            switchMap(() => this.#pendingChanges.answered),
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

  /** The parts of the open record. Reading them in a template follows their changes. */
  get activeRecord(): ActiveRecord {
    return this.#active();
  }

  /** "contact", or the customer's word for a stay. */
  get activeRecordType(): string | null {
    const record = this.#record();
    if (!record) return null;
    return record.kind === 'contact' ? 'contact' : this.#translate.stayWord;
  }

  /** Asks for parts of a record that is about to be opened. Nothing of it is shown or marked as read unless `open` follows. */
  askAhead(record: RecordKey, parts: RecordDataType[]): void {
    this.#ahead = undefined;
    if (isSameRecord(record, this.#record())) return;
    const ahead = (this.#ahead = { record, parts, answers: [] });
    for (const part of parts) {
      this.#arrival(record, part).subscribe({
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
    for (const details of ahead?.answers ?? []) this.#receive(details);
    this.getRecordData(RecordDataType.general);
  }

  close(): void {
    if (this.#record()) this.#start(undefined);
  }

  /** Ends a request when another record is opened or this one closed. */
  whileOpen<T>(): MonoTypeOperatorFunction<T> {
    return takeUntil(this.#left);
  }

  /** Asks for a part of the open record; it arrives in `activeRecord` and on the part's stream. */
  getRecordData(datatype: RecordDataType): void {
    const record = this.#record();
    if (!record || this.#fresh.delete(datatype)) return;
    this.#asked.add(datatype);
    this.#arrival(record, datatype)
      .pipe(this.whileOpen())
      .subscribe({ error: (failure: unknown) => this.#failure.set(failure) });
  }

  /** Asks again for every part that has been asked for. What is shown stays until the answers are there. */
  refresh(): void {
    this.#failure.set(undefined);
    this.#fresh.clear();
    for (const datatype of this.#asked) this.getRecordData(datatype);
  }

  /** The open record isn't what is shown any more: after changes that come together, its parts are asked for once. */
  changed(): void {
    if (this.#saving) this.#saving.changed = true;
    else this.#changes.next();
  }

  /** Changes what is held of this record, if it is (still) the open one. */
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

  /** The open record, once this part of it has come anew: what a form lays the user's changes over. */
  getNewest(part: 'data' | 'journey'): Observable<ActiveRecord> {
    const datatype = part === 'data' ? RecordDataType.general : RecordDataType.journey;
    return this.#arrival(this.#record()!, datatype).pipe(
      map(() => this.#active()),
      this.whileOpen(),
    );
  }

  /** The fields and label values of any stay, or those with which a copy of it starts. The open record stays as it is. */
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
   * Whether the part was saved; the user has been told by then. Only where a colleague was quicker, it throws that: who has
   * asked what is stored saves again.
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

  /** The same for a form: it shows what this gives, or the failure. */
  async save(update: RecordUpdate): Promise<string | false> {
    const record = recordOf(update);
    if (record && this.#record() && !isSameRecord(record, this.#record())) return false;
    const isGeneral = update.datatype === RecordDataType.general;
    const request = this.#appServer.update<RecordUpdateReply>('/guest/updateGuestDetails', update, undefined);
    const reply = await this.#saved(request, isGeneral ? record : undefined);
    if (!reply) return false;
    if (!reply.result) throw new Error(notConfirmed);
    if (isGeneral) {
      this.#contactOptions.outdate();
      // Not injected: it loads when it is made, and this service is made on every page.
      this.#injector.get(GuestStatusService).getContactStatuses();
    }
    if (record) void this.#results.offerChargeUpdates(record, reply);
    return reply.result;
  }

  /** Gives what to tell of it, like `save`. */
  async updateRecordStatus(status: RecordStatus, record = this.#record()): Promise<string | false> {
    if (!record) return false;
    const isStay = record.kind === 'stay';
    const address = isStay
      ? `/guest/updateGuestStatusFlag?customerGuestInstanceId=${record.id}&statusFlagId=${status.statusflag}`
      : `/guest/updateContactStatusFlag?gmId=${record.id}&successorId=${status.successorId}&custId=${this.#login.user.customerId}`;
    if (!(await this.#saved(this.#appServer.update(address, {}, undefined), record))) return false;
    return `${this.#translate.guestWord}${isStay ? ' status updated' : ' Contact Status Updated'}`;
  }

  /** Creates a stay at once, a contact when the caller subscribes; the caller opens what comes back. */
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

  /** Whatever record is open. */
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
    return this.#askServer('getGuestDetails', question, { answer, isHarmlessTwice: true });
  }

  /** Asks for a part. What is open has taken it when this emits. */
  #arrival(record: RecordKey, datatype: RecordDataType): Observable<boolean> {
    return this.#partOf(record, datatype, (details) => held[datatype] in receivedParts(details) || undefined);
  }

  #receive(details: RecordDetails): void {
    const record = recordOf(details);
    if (this.#ahead && isSameRecord(record, this.#ahead.record)) {
      this.#ahead.answers.push(details);
      return;
    }
    if (details.notifications?.length) void this.#results.showNotifications(details.notifications);
    if (!record) return;
    this.change(record, () => receivedParts(details));
  }

  /** A page without the list has nothing to refresh: it leads to the record. */
  async #tellOf(record: RecordKey | undefined): Promise<void> {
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
   * The reply of a save; nothing when the session has ended.
   * The record that it `changes` is asked for again once, though the server also announces the change.
   */
  async #saved<T>(request: Observable<T>, changes?: RecordKey): Promise<T | undefined> {
    const saving = { changed: false };
    this.#saving = saving;
    try {
      const reply = await firstValueFrom(request, { defaultValue: undefined });
      // A rejected credential is answered with an empty list, but a server may also send one for success.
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
