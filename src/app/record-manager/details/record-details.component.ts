/*
 * Shows the details of the open record in a form and saves the user's changes. Most of the work is
 * wiring for one Editor: the callbacks passed to it read the stored values, fetch the newest data,
 * ask about a moved stay, send the update and react to the result. The record comes from
 * OpenRecordService, which the constructor asks for the general data. The visibility conditions
 * decide which fields are shown, and that set in turn drives the validation rules.
 */
import { Component, computed, effect, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Validators } from '@angular/forms';
import { from, type Observable } from 'rxjs';

import { ConfigService } from '../../core/config.service';
import { NoticeService } from '../../core/notices/notice.service';
import { LoginService } from '../../core/session/login.service';
import { TranslationService } from '../../core/translation.service';
import { AdditionalFieldsComponent } from '../../labels/additional-fields.component';
import { ArchiveFieldsComponent } from '../../labels/history/archive-fields.component';
import { LabelDraft } from '../../labels/label-draft';
import { FieldVisibilityService } from '../../labels/visibility/field-visibility.service';
import { type ActiveRecord, RecordDataType } from '../../records/open-record.model';
import { OpenRecordService } from '../../records/open-record.service';
import { PersonFieldsComponent } from '../../records/record-form/person-fields.component';
import {
  formValues,
  type RecordField,
  recordForm,
  type RecordRules,
  type RecordValues,
  setRules,
} from '../../records/record-form/record-form';
import { injectRecordLabels, titleCase } from '../../records/record-form/record-labels';
import { injectRoomCheck } from '../../records/record-form/room-check';
import { isVisible, mayUpdate, personFields, stayFields } from '../../records/record-form/shown-fields';
import { StayFieldsComponent } from '../../records/record-form/stay-fields.component';
import { RecordsService } from '../../records/records.service';
import { dayText } from '../../shared/dates/days';
import { asText } from '../../shared/forms/draft';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { detailsUpdate } from './details-update';

const { required } = Validators;
/**
 * An empty email passes, because Angular's pattern validator ignores empty values. Whitespace is
 * accepted in every part of the address. At least two characters must stand between the @ and the
 * last dot, so a single letter there is refused.
 */
const rules: RecordRules = {
  email: Validators.pattern(/^[a-zA-Z0-9\s._+-]+@[a-zA-Z0-9\s.-]{2,}[.][a-zA-Z\s]{2,}$/),
  customerTabletid: required,
  SessionStartDate: required,
  SessionEndDate: required,
};
const overlap = 'Your changes overlap with an existing booking - Do you want to continue?';

/**
 * The form for the details of the open record. Changes by colleagues appear at once, except in fields that the user has edited
 * and not saved yet.
 */
@Component({
  selector: 'app-record-details',
  imports: [AdditionalFieldsComponent, ArchiveFieldsComponent, formParts, PersonFieldsComponent, StayFieldsComponent],
  templateUrl: './record-details.component.html',
  styleUrl: './record-details.component.scss',
})
export class RecordDetailsComponent {
  readonly #config = inject(ConfigService);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly #openRecord = inject(OpenRecordService);
  readonly #translate = inject(TranslationService);
  readonly #visibility = inject(FieldVisibilityService);
  /**
   * Injection works only while the component is being created, so the check is obtained here and
   * called later from #mayMove.
   */
  readonly #mayTakeRoom = injectRoomCheck();

  /**
   * Read once, so this instance keeps the record that was open at its creation. A record must
   * already be open at that moment.
   */
  readonly record = this.#openRecord.record()!;
  readonly data = computed(() => this.#openRecord.activeRecord.data);
  /** The record view, because it can exclude labels. Contacts don't belong to a view. */
  readonly recordViewId = this.record.stayId && inject(RecordsService).activeRecordViewId;
  readonly form = recordForm();
  readonly labels = new LabelDraft((record: ActiveRecord) => record.additionalFields);
  readonly editor = new Editor({
    form: this.form,
    drafts: [this.labels],
    values: ({ data }: ActiveRecord) => formValues(data),
    derived: ['numberOfDays'],
    captions: injectRecordLabels(),
    // Data without keys means that nothing has been loaded yet, so the editor gets undefined
    // instead of an empty record.
    shown: () => (Object.keys(this.data()).length ? this.#openRecord.activeRecord : undefined),
    load: () => this.#openRecord.getNewest(this.record, 'data'),
    maySave: () => mayUpdate(this.#config, this.#login.user),
    // A change of the email alone makes #moves false, so the result is true at once and no room
    // check runs. A new room or date leads to the promise of #mayMove instead.
    prepare: (values, stored) => !this.#moves(values, stored!) || this.#mayMove(values),
    save: (values, stored) => this.saveRecord(values, stored!),
    // The notice isn't awaited, so the history is refreshed without waiting for it.
    saved: (result) => {
      void this.#notices.show(result);
      this.#refreshHistory();
    },
  });
  /**
   * Undefined while the template doesn't render the history, so #refreshHistory calls it with
   * "?.".
   */
  readonly history = viewChild(ArchiveFieldsComponent);

  readonly personHeading = computed(() => `${this.#translate.items['contactDetails'] || 'Contact'} Details`);
  readonly stayHeading = computed(() =>
    titleCase(`${this.#translate.items['customerDetails'] || this.#openRecord.activeRecordType} Details`),
  );
  /**
   * Becomes true when the request for the conditions completes and also when it fails, so a
   * failure can't leave anything waiting for it.
   */
  readonly rulesAnswered = signal(false);
  /**
   * A stay has person fields and stay fields, a contact has person fields and the active status.
   * The names that the current data hides are then removed.
   */
  readonly shows = computed(() => {
    const own: RecordField[] = this.record.stayId ? stayFields(this.#config) : ['activeStatus'];
    const visible = this.#visibility.detmineFieldVisibilityForRecord(this.data());
    return new Set([...personFields(this.#config), ...own].filter((name) => isVisible(name, visible)));
  });
  readonly confirmationReadonly = computed(() => this.#config.isOn('SETTINGS_CONFIRMATIONNUMBERREADONLY'));

  constructor() {
    // Runs again whenever the set of shown fields changes, because the rules have to be matched
    // against the current set.
    effect(() => setRules(this.form, rules, this.shows()));
    this.#openRecord.getRecordData(RecordDataType.general);
    this.#openRecord.answered.pipe(takeUntilDestroyed()).subscribe((names) => this.editor.giveUp(names));
    this.#visibility
      .getFieldConditions()
      .pipe(takeUntilDestroyed())
      .subscribe({ complete: () => this.rulesAnswered.set(true), error: () => this.rulesAnswered.set(true) });
  }

  refreshData(): void {
    this.#openRecord.getRecordData(RecordDataType.general);
    this.#refreshHistory();
  }

  /**
   * Contacts have no stayId and therefore never count as moved. The stored data goes through
   * formValues first, so that both sides have the form's shape.
   */
  #moves(values: RecordValues, { data }: ActiveRecord): boolean {
    return Boolean(this.record.stayId) && movesStay(values, formValues(data));
  }

  /**
   * Both dates must be filled in here, which the required rules above ask for. The stay's own id
   * goes along with the new days and room, and the overlap text is the question for the user.
   */
  #mayMove({ SessionStartDate, SessionEndDate, customerTabletid }: RecordValues): Promise<boolean> {
    const days = { SessionStartDate: dayText(SessionStartDate!), SessionEndDate: dayText(SessionEndDate!) };
    return this.#mayTakeRoom({ ...days, customerTabletid, customerGuestInstanceId: this.record.stayId! }, overlap);
  }

  /**
   * Labels without offered values are sent as an empty list. The customerId of the logged-in user
   * comes last in the spread, so it wins over one in the update.
   */
  saveRecord(values: RecordValues, { data }: ActiveRecord): Observable<string | false> {
    const { record, labels } = this;
    const update = detailsUpdate({
      record,
      data,
      values,
      labels: labels.offeredValues() ?? [],
      availableTagIds: labels.offeredIds(),
    });
    return from(this.#openRecord.save({ ...update, customerId: this.#login.user.customerId }));
  }

  /**
   * Does nothing for contacts, or while the history isn't rendered.
   */
  #refreshHistory(): void {
    if (this.record.stayId) this.history()?.getTransactionInfo({ customerguestinstanceId: this.record.stayId });
  }
}

/**
 * The values are compared as text because two date objects for the same day would differ under
 * "!==". One differing field of the three is enough.
 */
const movesStay = (values: RecordValues, stored: RecordValues): boolean =>
  (['customerTabletid', 'SessionStartDate', 'SessionEndDate'] as const).some(
    (name) => asText(values[name]) !== asText(stored[name]),
  );
