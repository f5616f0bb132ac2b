import { effect, inject, Injectable, Injector, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { DateTime } from 'luxon';
import { map, tap } from 'rxjs';

import { ConfigService } from '../../core/config.service';
import { Clock } from '../../core/current/clock';
import { LoadedList } from '../../core/requests/loaded-list';
import { LabelDraft } from '../../labels/label-draft';
import { heldText } from '../../labels/label-values';
import type { Label, LabelValue } from '../../labels/label.model';
import { viewStatuses } from '../../record-views/record-view.model';
import { RecordViewService } from '../../record-views/record-view.service';
import { RoomsService } from '../../rooms/rooms.service';
import { dayText, pickedDay, today } from '../../shared/dates/days';
import { startToday } from '../../shared/dates/passing-days';
import { typedInto } from '../../shared/fields/field';
import { countsDays } from '../counts-days';
import type { RecordData, RecordDetails } from '../open-record.model';
import { OpenRecordService } from '../open-record.service';
import { formValues, recordForm } from '../record-form/record-form';
import { fullName } from '../record.model';
import { RecordsService } from '../records.service';
import { StayStatus, yetToCome } from '../stay-status.model';
import { forAnother, newRecord } from './new-record-request';
import type { NewRecordDialogData } from './new-record.model';

type StayCopy = NonNullable<RecordDetails['generalinfotab']>;

/** Fields that are not copied from another stay, because each stay has its own. */
const ofEachStay = ['statusflag', 'SessionStartDate', 'SessionEndDate', 'numberOfDays'];

/**
 * The form for a new record, with its default values. Some defaults depend on requests and arrive late. They never replace what
 * the user has entered.
 */
@Injectable()
export class NewRecordDraft {
  readonly #config = inject(ConfigService);
  readonly #injector = inject(Injector);
  readonly #openRecord = inject(OpenRecordService);
  readonly #records = inject(RecordsService);
  readonly #today = inject(Clock).today;
  readonly #views = inject(RecordViewService);
  readonly #isNewLead = signal(false);
  readonly #activeRooms = toSignal(inject(RoomsService).activeRooms, { requireSync: true });

  readonly form = recordForm();
  /**
   * The stay to copy, as a list with one row. The form is hidden until it is loaded, because a record that was entered before
   * would create a duplicate contact.
   */
  readonly source = new LoadedList((stayId: number) =>
    this.#openRecord.getStay(stayId, 1).pipe(
      map((copy) => [copy]),
      tap(([copy]) => this.#takeOver(copy!)),
    ),
  );
  readonly copies = signal(false);
  /** The copied stay. Undefined until it is loaded. */
  readonly copied = signal<RecordData | undefined>(undefined);
  readonly labels = new LabelDraft((values: LabelValue[]) => values);

  constructor() {
    const { checkouttime, SessionStartDate, statusflag } = this.form.controls;
    const arrival = toSignal(SessionStartDate.valueChanges);
    effect(() => {
      const standard = this.#config.check('SETTINGS_STANDARDCHECKOUTTIME');
      if (standard && checkouttime.pristine) checkouttime.setValue(String(standard));
    });
    effect(() => {
      const view = this.#views.recordViews.find(
        ({ customerrecordviewId: id }) => id === this.#records.activeRecordViewId,
      );
      const initial = this.#isNewLead() ? StayStatus.lead : view && viewStatuses(view).initial;
      const day = arrival();
      const isLater = day && dayText(day) > this.#today();
      // A stay that begins on a later day can't be checked in yet. So it is "reserved", even if it is created from the list of
      // checked-in guests.
      const status = isLater && !yetToCome.includes(initial ?? 0) ? StayStatus.reserved : initial;
      if (statusflag.pristine) statusflag.setValue(status ?? null);
    });
    effect(() => this.#takeDefaultRoom());
  }

  start(room: number | null, day: string | undefined, data: NewRecordDialogData): void {
    const { isNewLead, parentId, parentName, parent } = data;
    const arrival = DateTime.max(pickedDay(day ?? parent?.SessionStartDate) ?? today(), today());
    const { SessionStartDate, SessionEndDate } = this.form.controls;
    startToday(SessionStartDate, { from: arrival, reckoned: [SessionEndDate], injector: this.#injector });
    this.form.patchValue({
      SessionEndDate: DateTime.max(pickedDay(parent?.SessionEndDate) ?? arrival, arrival.plus({ days: 1 })),
      numberOfDays: countsDays(this.#config) ? 2 : 1,
      sendMessages: true,
      customerTabletid: room,
    });
    if (parentId && parentName)
      this.form.patchValue({ guestName: parentName, masterguestinstanceId: Number(parentId) });
    this.#isNewLead.set(Boolean(isNewLead));
  }

  /** Fills the form with the fields and label values of another stay, except its dates and status. */
  copy(stayId: number): void {
    this.copies.set(true);
    this.source.load(stayId);
  }

  #takeOver({ guestdata, addfields }: StayCopy): void {
    const values = { ...formValues(guestdata), confirmationNumber: '' };
    const untouched = Object.entries(values).filter(
      ([name]) => !ofEachStay.includes(name) && this.form.get(name)!.pristine,
    );
    this.form.patchValue(Object.fromEntries(untouched));
    this.copied.set(guestdata);
    this.labels.open(addfields);
    this.#takeDefaultRoom();
  }

  /** The name of the copied stay's guest, if the user has entered a different name. Otherwise undefined. */
  renamed(): string | undefined {
    const copied = this.copied();
    if (!copied) return undefined;
    const values = this.form.getRawValue();
    const isSame = (['firstName', 'lastName'] as const).every(
      (name) => (values[name] ?? '').trim() === (copied[name] ?? '').trim(),
    );
    return isSame ? undefined : fullName(copied);
  }

  /**
   * Builds the request that creates the record. With `isAnother`, the copied stay is for another person, who gets a contact of
   * their own.
   */
  request(isAnother = false): Record<string, unknown> {
    const { labels } = this;
    if (isAnother) {
      const theirs = new Map(labels.given().map((value) => [value.tagId, heldText(value)]));
      const isOfStay = (label: LabelValue & Partial<Label>) =>
        !label.readonly && (label.isguestinstance || heldText(label) !== theirs.get(label.tagId));
      return newRecord(...forAnother(this.form.getRawValue(), this.copied()!), labels.values().filter(isOfStay));
    }
    const [copied, held] = [labels.given(), labels.values()].map((all) => new Set(all.map(({ tagId }) => tagId)));
    // Emptied labels must be sent too, because the server keeps the contact's value of a label that is missing in the request.
    const emptied = labels.offered().filter(({ tagId }) => copied!.has(tagId) && !held!.has(tagId));
    return newRecord(this.form.getRawValue(), this.copied() ?? {}, [...labels.values(), ...emptied]);
  }

  /** Selects room "0", which means "no room yet", unless the user has chosen a room. */
  #takeDefaultRoom(): void {
    const none = this.#activeRooms().find(({ LocationNumber }) => LocationNumber === '0');
    const { customerTabletid } = this.form.controls;
    if (none && customerTabletid.value === null && !typedInto().has(customerTabletid))
      customerTabletid.setValue(none.customerTabletid);
  }
}
