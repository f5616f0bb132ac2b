import { effect, inject, Injectable, Injector, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { DateTime } from 'luxon';
import { map, tap } from 'rxjs';

import { Clock } from '../../core/clock';
import { ConfigService } from '../../core/config.service';
import { LoadedList } from '../../core/loaded-list';
import { LabelDraft } from '../../labels/label-draft';
import type { Label, LabelValue } from '../../labels/label.model';
import { heldText } from '../../labels/label-values';
import { viewStatuses } from '../../record-views/record-view.model';
import { RecordViewService } from '../../record-views/record-view.service';
import { RoomsService } from '../../rooms/rooms.service';
import { dayText, pickedDay, today } from '../../shared/dates/days';
import { startToday } from '../../shared/dates/passing-days';
import { typedInto } from '../../shared/forms/field';
import type { RecordData, RecordDetails } from '../open-record.model';
import { OpenRecordService } from '../open-record.service';
import { formValues, recordForm } from '../record-form/record-form';
import { countsDays } from '../counts-days';
import { fullName } from '../record.model';
import { RecordsService } from '../records.service';
import { StayStatus, yetToCome } from '../stay-status.model';
import type { NewRecordDialogData } from './new-record.model';
import { forAnother, newRecord } from './new-record-request';

type StayCopy = NonNullable<RecordDetails['generalinfotab']>;

/** What a copy doesn't take over. */
const ofEachStay = ['statusflag', 'SessionStartDate', 'SessionEndDate', 'numberOfDays'];

/**
 * The record that a new-record form fills in, with its defaults. They arrive late and never replace what somebody has entered.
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
  /** Its one row is the stay to copy. Without it there is no form: what is entered there would make a second contact. */
  readonly source = new LoadedList((stayId: number) =>
    this.#openRecord.getStay(stayId, 1).pipe(
      map((copy) => [copy]),
      tap(([copy]) => this.#takeOver(copy!)),
    ),
  );
  readonly copies = signal(false);
  /** The stay that this one is a copy of, once it has arrived. */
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
      // Nobody is in the house before they arrive, whatever list the stay is made from.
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

  /** Takes over the fields and label values of another stay, for a period of its own. */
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

  /** The guest of the copied stay, where the form names somebody else. */
  renamed(): string | undefined {
    const copied = this.copied();
    if (!copied) return undefined;
    const values = this.form.getRawValue();
    const isSame = (['firstName', 'lastName'] as const).every(
      (name) => (values[name] ?? '').trim() === (copied[name] ?? '').trim(),
    );
    return isSame ? undefined : fullName(copied);
  }

  /** `isAnother`: the copy is for somebody else than the first guest, and makes a contact of its own. */
  request(isAnother = false): Record<string, unknown> {
    const { labels } = this;
    if (isAnother) {
      const theirs = new Map(labels.given().map((value) => [value.tagId, heldText(value)]));
      const isOfStay = (label: LabelValue & Partial<Label>) =>
        !label.readonly && (label.isguestinstance || heldText(label) !== theirs.get(label.tagId));
      return newRecord(...forAnother(this.form.getRawValue(), this.copied()!), labels.values().filter(isOfStay));
    }
    const [copied, held] = [labels.given(), labels.values()].map((all) => new Set(all.map(({ tagId }) => tagId)));
    // The contact keeps the value of a label that isn't sent.
    const emptied = labels.offered().filter(({ tagId }) => copied!.has(tagId) && !held!.has(tagId));
    return newRecord(this.form.getRawValue(), this.copied() ?? {}, [...labels.values(), ...emptied]);
  }

  /** Room "0" stands for "no room yet". */
  #takeDefaultRoom(): void {
    const none = this.#activeRooms().find(({ LocationNumber }) => LocationNumber === '0');
    const { customerTabletid } = this.form.controls;
    if (none && customerTabletid.value === null && !typedInto().has(customerTabletid))
      customerTabletid.setValue(none.customerTabletid);
  }
}
