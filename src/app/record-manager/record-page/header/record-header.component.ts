/*
 * Derives what the header shows from the data of the open record, and opens the dialogs that
 * belong to it. The computed values follow the active record, so a refresh of that record updates
 * names, marks and facts together. Whether the record is a contact is read only once, on creation,
 * and decides which facts are built. Once the name is painted, a request finds out whether a stay
 * has related stays, and its answer controls the button that lists them. The helper functions at
 * the end turn a record into a request or into labelled facts.
 */
import { Component, computed, inject, output } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { catchError, filter, map, of, switchMap } from 'rxjs';

import { LoginService } from '../../../core/session/login.service';
import { GuestSendMessageComponent } from '../../../guest-messages/guest-send-message.component';
import { FindRecordsService, type RelatedStaysRequest } from '../../../records/find-records.service';
import { type RecordData, RecordDataType } from '../../../records/open-record.model';
import { OpenRecordService } from '../../../records/open-record.service';
import { fullName, type StayRecord } from '../../../records/record.model';
import { nights, pickedDay } from '../../../shared/dates/days';
import { shownPeriod } from '../../../shared/dates/shown-date.model';
import { injectDialogs, lazyDialog } from '../../../shared/dialogs/dialogs';
import { buttonParts } from '../../../shared/page/button-parts';
import { injectPainted } from '../../../shared/page/painted';
import { RecordDisplay } from '../../list/record-display.service';
import { alertMarks, labelChips, type Mark, paymentMarks } from '../../list/rows/record-marks';
import { companyText, isRoomDue, roomNumber } from '../../list/rows/stay-texts';
import { SlotLayoutService } from '../slot-layout.service';
import { GuestUpdateStatusComponent } from './guest-update-status.component';
import { RecordTypeComponent } from './record-type.component';

/**
 * The dynamic imports keep both dialogs out of the header's static imports, so their code can be
 * loaded separately.
 */
const ccTransferDialog = lazyDialog(() => import('../../details/cc-transfer.dialog'));
const linkedInstancesDialog = lazyDialog(() => import('./linked-instances.dialog'));

/** The header of the open record: its name, marks, room, dates, contact details, means of payment and status. */
@Component({
  selector: 'app-record-header',
  imports: [buttonParts, GuestSendMessageComponent, GuestUpdateStatusComponent, RecordTypeComponent],
  templateUrl: './record-header.component.html',
  styleUrl: './record-header.component.scss',
})
export class RecordHeaderComponent {
  readonly #dialogs = injectDialogs();
  readonly #openRecord = inject(OpenRecordService);
  readonly #find = inject(FindRecordsService);
  readonly #display = inject(RecordDisplay);

  readonly #user = inject(LoginService).user;
  /**
   * The permission is checked once, on creation, and not again for each record update.
   */
  readonly #mayReadLabels = inject(LoginService).may('recordLabels');

  /**
   * Whether the name has been painted. The actions and everything below follow one frame later, so that the name appears
   * sooner.
   */
  readonly isPainted = injectPainted();

  /** Only super-administrators can move a stored card to another contact. */
  readonly ccTransferEnabled = this.#user.superAdmin;
  /**
   * This is a plain value and not a signal: it doesn't change if another kind of record is opened
   * while this instance lives.
   */
  readonly isContact = this.#openRecord.record()?.kind === 'contact';
  readonly shows = this.#display.shows;
  readonly words = this.#display.words;
  readonly data = computed(() => this.#openRecord.activeRecord.data);
  readonly name = computed(() => fullName(this.data()));
  /**
   * Takes the first character of each trimmed name. A missing or blank part adds nothing, so "
   * Ana" without a last name gives "A", and two empty names give an empty text.
   */
  readonly initials = computed(() => {
    const { firstName, lastName } = this.data();
    return [firstName, lastName].map((part) => part?.trim()[0] ?? '').join('');
  });
  /** Without the journey, a mark is only a text. */
  protected readonly hasJourney = inject(SlotLayoutService).hasJourney;
  /** Emits the mark that the user has clicked, to find its entry in the journey. */
  readonly sought = output<Mark>();
  /**
   * The marks of the record come first, and the missing room is added last. The room's word comes
   * from the display settings, in lower case, because it stands within a sentence.
   */
  readonly alerts = computed((): Mark[] => {
    const record = this.data() as StayRecord;
    const noRoom = { icon: 'no_meeting_room', text: `No ${this.words().room.toLowerCase()} yet` };
    return [...alertMarks(record), ...(isRoomDue(record, this.moment()) ? [noRoom] : [])];
  });
  /**
   * Without the permission to read labels the list is empty, so the template needs no check of its
   * own.
   */
  readonly chips = computed(() => (this.#mayReadLabels ? labelChips(this.data() as StayRecord) : []));
  readonly payments = computed(() => paymentMarks(this.data()));
  /**
   * The alerts use this moment too, to decide whether a room is due.
   */
  readonly moment = computed(() => this.#display.momentOf(this.data() as StayRecord));
  readonly facts = computed(() => (this.isContact ? contactFacts(this.data()) : this.#stayFacts(this.data())));

  /** If this can't be loaded, the button is shown. Its dialog then loads the stays itself. */
  readonly #hasRelated = toSignal(
    toObservable(this.isPainted).pipe(
      filter(Boolean),
      switchMap(() => this.#openRecord.activeRecordData),
      filter(({ customerGuestInstanceId }) => Boolean(customerGuestInstanceId)),
      switchMap((stay) =>
        this.#find.getRelatedGuestList(relatedStays(stay)).pipe(
          map(({ length }) => length > 0),
          catchError(() => of(true)),
        ),
      ),
    ),
  );
  /**
   * A contact has the button at once. For a stay, the signal is undefined until the first answer
   * arrives, so the button stays hidden until then and appears only if the list isn't empty or the
   * request failed.
   */
  readonly viewRelatedIcon = computed(() => this.isContact || this.#hasRelated());

  /**
   * Hands over the data as it is at the time of the click. Later updates of the record don't
   * replace the object that the dialog was given.
   */
  ccDetails(): void {
    void this.#dialogs.open(ccTransferDialog, this.data());
  }

  /**
   * If the open record has a contact id, the dialog lists the stays of that contact. Otherwise it
   * lists those related to the open stay, with the same request that decided whether to show the
   * button.
   */
  openRelated(): void {
    const contact = this.#openRecord.record()?.contactId;
    const data = contact ? { guestmasterId: contact } : relatedStays(this.data());
    void this.#dialogs.open(linkedInstancesDialog, { ...data, closeOnNavigation: true });
  }

  /**
   * Asks for the journey again only if the active record already holds one. Otherwise there is
   * nothing on screen to bring up to date, and no request is sent.
   */
  refreshJourney(): void {
    if (this.#openRecord.activeRecord.journey) this.#openRecord.getRecordData(RecordDataType.journey);
  }

  /**
   * Builds the rows in the order in which they appear. Rows without a text are dropped by
   * present(), so each row may simply pass an empty or missing value.
   */
  #stayFacts(stay: RecordData) {
    const { room, confirmation } = this.words();
    const [arrival, departure] = [pickedDay(stay.SessionStartDate), pickedDay(stay.SessionEndDate)];
    // If either day is missing, the count is null and its row disappears. A count of 5 is shown as
    // 5 nights or as 6 days, because days include the day of departure. The checks below compare
    // with null, since a stay of 0 nights must still show "0".
    const count = arrival && departure && nights(arrival, departure);
    return present([
      [room, [roomNumber(stay as StayRecord) || 'Not assigned', stay.roomTypeName].filter(Boolean).join(' · ')],
      ['Stay', shownPeriod(stay.SessionStartDate, stay.SessionEndDate)],
      this.#display.countsDays()
        ? ['Days', count === null ? '' : String(count + 1)]
        : ['Nights', count === null ? '' : String(count)],
      [confirmation, stay.confirmationNumber],
      ['Company', companyText(stay as StayRecord)],
    ]);
  }
}

/**
 * The getRelatedGuest key is also what the dialog looks for when it chooses its request, so it
 * must stay in the object. These constants stand below the class, which works because they are
 * first used when an instance runs, after the module has been evaluated.
 */
const relatedStays = ({ masterguestinstanceId, customerGuestInstanceId }: RecordData): RelatedStaysRequest => ({
  getRelatedGuest: true,
  parentId: masterguestinstanceId,
  guestId: customerGuestInstanceId,
});

/**
 * City and country are joined only if both exist, so a lone city has no trailing comma.
 */
const contactFacts = (contact: RecordData) =>
  present([
    ['Company', contact.companyname],
    ['City', [contact.city_home, contact.country_home].filter(Boolean).join(', ')],
  ]);

/**
 * Drops facts whose text is empty, null or undefined. The text "0" is kept, because a non-empty
 * string is truthy.
 */
const present = (facts: [label: string, text: string | null | undefined][]) =>
  facts.filter(([, text]) => text).map(([label, text]) => ({ label, text }));
