import { ChangeDetectionStrategy, Component, computed, effect, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ReactiveFormsModule, Validators } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';

import { ConfigService } from '../../core/config.service';
import { LoginService } from '../../core/login.service';
import { TranslationService } from '../../core/translation.service';
import { AdditionalFieldsComponent } from '../../labels/additional-fields.component';
import { ArchiveFieldsComponent } from '../../labels/archive-fields.component';
import { FieldVisibilityService } from '../../labels/field-visibility.service';
import { LabelsService } from '../../labels/labels.service';
import { RecordDataType } from '../../records/open-record.model';
import { OpenRecordService } from '../../records/open-record.service';
import { injectInvalidFields } from '../../records/record-form/form-state';
import { PersonFieldsComponent } from '../../records/record-form/person-fields.component';
import {
  type RecordField,
  type RecordRules,
  type RecordValues,
  sameValue,
  setRules,
} from '../../records/record-form/record-form';
import { injectRecordLabels, titleCase } from '../../records/record-form/record-labels';
import { injectRoomCheck } from '../../records/record-form/room-check';
import { isVisible, mayUpdate, personFields, stayFields } from '../../records/record-form/shown-fields';
import { StayFieldsComponent } from '../../records/record-form/stay-fields.component';
import { dayText } from '../../shared/dates/days';
import { NoticeService } from '../../core/notices/notice.service';
import { keepUnsaved } from '../../shared/forms/unsaved-input';
import { DetailsDraft } from './details-draft';
import { detailsUpdate } from './details-update';
import { labelName } from './newer-version';

const { required } = Validators;
const rules: RecordRules = {
  email: Validators.pattern(/^[a-zA-Z0-9\s._+-]+@[a-zA-Z0-9\s.-]{2,}[.][a-zA-Z\s]{2,}$/),
  customerTabletid: required,
  SessionStartDate: required,
  SessionEndDate: required,
};
const overlap = 'Your changes overlap with an existing booking - Do you want to continue?';

/**
 * Edits the open record. What somebody else saves meanwhile comes into the form at once, but for the fields that the user
 * has changed and not saved yet.
 */
@Component({
  selector: 'app-record-details',
  imports: [
    AdditionalFieldsComponent,
    ArchiveFieldsComponent,
    MatButton,
    MatIcon,
    PersonFieldsComponent,
    ReactiveFormsModule,
    StayFieldsComponent,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './record-details.component.html',
  styleUrl: './record-details.component.scss',
})
export class RecordDetailsComponent {
  readonly #config = inject(ConfigService);
  readonly #customLabels = inject(LabelsService);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly #openRecord = inject(OpenRecordService);
  readonly #translate = inject(TranslationService);
  readonly #visibility = inject(FieldVisibilityService);
  readonly #mayTakeRoom = injectRoomCheck();

  readonly record = this.#openRecord.record()!;
  readonly data = computed(() => this.#openRecord.activeRecord.data);
  readonly draft = new DetailsDraft();
  readonly form = this.draft.form;
  readonly saving = signal(false);
  readonly history = viewChild(ArchiveFieldsComponent);

  readonly labels = injectRecordLabels();
  readonly personHeading = computed(() => `${this.#translate.items['contactDetails'] || 'Contact'} Details`);
  readonly stayHeading = computed(() =>
    titleCase(`${this.#translate.items['customerDetails'] || this.#openRecord.activeRecordType} Details`),
  );
  readonly #rulesAnswered = signal(false);
  readonly ready = computed(() => this.#rulesAnswered() && this.draft.filled());
  readonly shows = computed(() => {
    const own: RecordField[] = this.record.stayId ? stayFields(this.#config) : ['activeStatus'];
    const visible = this.#visibility.detmineFieldVisibilityForRecord(this.data());
    return new Set([...personFields(this.#config), ...own].filter((name) => isVisible(name, visible)));
  });
  readonly maySave = computed(() => mayUpdate(this.#config, this.#login.user));
  readonly confirmationReadonly = computed(() => this.#config.isOn('SETTINGS_CONFIRMATIONNUMBERREADONLY'));
  readonly #invalid = injectInvalidFields(this.form);
  readonly mistakes = computed(() => this.#names(this.#invalid()));
  readonly clashText = computed(() => this.#names(Object.keys(this.draft.clashes())));

  constructor() {
    effect(() => setRules(this.form, rules, this.shows()));
    this.#openRecord.getRecordData(RecordDataType.general);
    this.#openRecord.activeRecordData
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.draft.take(this.#openRecord.activeRecord));
    this.#visibility
      .getFieldConditions()
      .pipe(takeUntilDestroyed())
      .subscribe({ complete: () => this.#rulesAnswered.set(true), error: () => this.#rulesAnswered.set(true) });
    keepUnsaved(() => this.maySave() && this.draft.isChanged());
  }

  refreshData(): void {
    this.#openRecord.getRecordData(RecordDataType.general);
    this.#refreshHistory();
  }

  async saveRecord(): Promise<void> {
    if (this.form.invalid || this.saving()) return;
    this.saving.set(true);
    try {
      await this.#save(this.form.getRawValue(), this.draft.stored()!);
    } catch (failure) {
      this.#notices.failed(failure);
    } finally {
      this.saving.set(false);
    }
  }

  async #save(values: RecordValues, stored: RecordValues): Promise<void> {
    if (this.record.stayId && movesStay(values, stored)) {
      const { SessionStartDate: arrival, SessionEndDate: departure, customerTabletid } = values;
      const request = { SessionStartDate: dayText(arrival!), SessionEndDate: dayText(departure!), customerTabletid };
      if (!(await this.#mayTakeRoom({ ...request, customerGuestInstanceId: this.record.stayId }, overlap))) return;
    }
    const { labels, availableLabels, clashes } = this.draft;
    const update = detailsUpdate({
      record: this.record,
      data: this.data(),
      values,
      originalRoom: stored.customerTabletid,
      labels,
      availableTagIds: availableLabels,
      clashes: clashes(),
    });
    if (!(await this.#openRecord.sendUpdatedRecord({ ...update, customerId: this.#login.user.customerId }))) return;
    this.draft.saved(values, labels);
    this.#refreshHistory();
  }

  #refreshHistory(): void {
    if (this.record.stayId) this.history()?.getTransactionInfo({ customerguestinstanceId: this.record.stayId });
  }

  /** Of the form's fields and of the customer's own ones. */
  #names(fields: string[]): string {
    const own = this.#customLabels.obj.custom.map(({ tagId, tagName }) => [labelName(tagId), tagName]);
    const names = { ...this.labels(), ...Object.fromEntries(own) } as Record<string, string>;
    return [...new Set(fields.map((name) => names[name]))].join(', ');
  }
}

const movesStay = (values: RecordValues, stored: RecordValues): boolean =>
  (['customerTabletid', 'SessionStartDate', 'SessionEndDate'] as const).some(
    (name) => !sameValue(values[name], stored[name]),
  );
