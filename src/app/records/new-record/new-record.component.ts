/*
 * Lets the user enter a new contact or stay, saves it, and then hands the result to the caller or
 * opens the new record. The kind comes from the dialog's data or, on a page, from the address, and
 * it decides which fields are shown and which address follows the save. The draft holds the form
 * and builds the request. The editor gets callbacks for the permission, the checks before a save,
 * the request itself and what comes after it. A page also takes over a copy that waits in the
 * open-record service.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, effect, inject, input, type OnInit } from '@angular/core';
import { Validators } from '@angular/forms';
import { Router } from '@angular/router';
import { type Observable, tap } from 'rxjs';

import { ConfigService } from '../../core/config.service';
import { notConfirmed } from '../../core/notices/failure-text';
import type { NavigationInfo } from '../../core/routing/navigation-info';
import { LoginService } from '../../core/session/login.service';
import { TranslationService } from '../../core/translation.service';
import { AdditionalFieldsComponent } from '../../labels/additional-fields.component';
import { injectDialogIfAny } from '../../shared/dialogs/dialog';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { notBlank } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { ListStateComponent } from '../../shared/lists/list-state.component';
import { GuestStatusService } from '../guest-status.service';
import type { AvailabilityRequest, NewRecordReply } from '../open-record.model';
import { OpenRecordService } from '../open-record.service';
import { PersonFieldsComponent } from '../record-form/person-fields.component';
import { type RecordField, type RecordRules, setRules } from '../record-form/record-form';
import { titleCase } from '../record-form/record-labels';
import { injectRoomCheck } from '../record-form/room-check';
import { mayUpdate, personFields, stayFields } from '../record-form/shown-fields';
import { StayFieldsComponent } from '../record-form/stay-fields.component';
import { RecordsService } from '../records.service';
import { LinkStayComponent } from './link-stay.component';
import { NewRecordDraft } from './new-record-draft';
import type { NewRecordDialogData, NewStayResult } from './new-record.model';

const { required } = Validators;
/**
 * These rules are applied together with the set of shown fields. The email stays optional, because
 * `Validators.pattern` accepts an empty value.
 */
const rules: RecordRules = {
  firstName: [required, notBlank],
  lastName: [required, notBlank],
  email: Validators.pattern(/^[a-zA-Z0-9._+-]+@[a-zA-Z0-9.-]{2,}[.][a-zA-Z]{2,}$/),
  customerTabletid: required,
  SessionStartDate: required,
  SessionEndDate: required,
  statusflag: required,
};

/** The form for a new contact or stay. It is used as a dialog and as a page of the records area. */
@Component({
  selector: 'app-new-record',
  imports: [
    AdditionalFieldsComponent,
    formParts,
    ListStateComponent,
    LinkStayComponent,
    NgTemplateOutlet,
    PersonFieldsComponent,
    StayFieldsComponent,
  ],
  providers: [NewRecordDraft],
  templateUrl: './new-record.component.html',
})
export class NewRecordComponent implements OnInit {
  readonly #config = inject(ConfigService);
  readonly #dialogs = injectDialogs();
  readonly #login = inject(LoginService);
  readonly #mayTakeRoom = injectRoomCheck();
  readonly #openRecord = inject(OpenRecordService);
  readonly records = inject(RecordsService);
  readonly #router = inject(Router);
  readonly #translate = inject(TranslationService);

  /** These inputs come from the address if the form is a page: the kind of record, the record view, the room and the day. */
  readonly type = input<string>();
  readonly id = input<string>();
  readonly roomId = input<string>();
  readonly startDate = input<string>();
  /** Undefined if the form is a page. */
  readonly dialog = injectDialogIfAny<NewRecordDialogData, NewRecordReply | NewStayResult>();
  readonly data = this.dialog?.data;

  /**
   * The component provides the draft itself, so each form has its own one and two forms never
   * share values.
   */
  readonly draft = inject(NewRecordDraft);
  readonly form = this.draft.form;
  readonly editor = new Editor({
    form: this.form,
    // A child stay may be saved without the permission that other new records need.
    maySave: () => this.data?.isChild || mayUpdate(this.#config, this.#login.user),
    // False stops the save. Any other result reaches `save` as its third argument, which reads
    // `isAnother` from it.
    prepare: async () => {
      // This question comes before the room check, because the request for that check depends on
      // the answer.
      const guest = await this.#whoseCopy();
      if (!guest) return false;
      const request = this.draft.request(guest.isAnother) as unknown as AvailabilityRequest;
      // A new stay has no id yet, so there is no stay to leave out of the check. If the room may
      // be taken, `&&` passes on the guest object, otherwise false.
      return (await this.#mayTakeRoom({ ...request, customerGuestInstanceId: null })) && guest;
    },
    save: (_values, _stored, { isAnother }) => this.saveRecord(isAnother),
    saved: (reply) => this.#finish(reply),
  });

  /**
   * The dialog's data wins over the address. In a dialog, `isChild` overrules `isContactForm`, and
   * empty data means a stay. On a page, a missing `type` means a contact, and any value other than
   * "contacts" means a stay.
   */
  readonly isContact = computed(() =>
    this.data ? Boolean(this.data.isContactForm && !this.data.isChild) : (this.type() ?? 'contacts') === 'contacts',
  );
  readonly heading = computed(() => `New ${this.isContact() ? 'Contact' : this.#translate.guestWord}`);
  readonly personHeading = computed(() => `${this.#translate.items['contactDetails'] || 'Contact'} Details`);
  readonly stayHeading = computed(() => `${titleCase(this.#openRecord.activeRecordType ?? '')} Details`);
  readonly shows = computed(() => {
    const stay: RecordField[] = this.isContact() ? [] : [...stayFields(this.#config), 'statusflag'];
    return new Set([...personFields(this.#config), ...stay]);
  });
  readonly linksStays = computed(() => this.#config.isOn('UI_GUESTMANAGER_GUESTLINK'));

  constructor() {
    // An effect is needed because the inputs have no values yet in the constructor. It also sets
    // the rules again when the kind of record changes.
    effect(() => setRules(this.form, rules, this.shows()));
    inject(GuestStatusService).getCustomerStatuses();
  }

  ngOnInit(): void {
    const copy = this.#openRecord.reservationCopyData;
    // A missing room, a text that is no number and "0" all become null: "12" gives 12, "abc" gives
    // NaN and so null.
    this.draft.start(Number(this.roomId()) || null, this.startDate(), this.data ?? {});
    // A dialog stops here, so it neither changes the list behind it nor uses up a copy that waits
    // for the page.
    if (this.data) return;
    this.records.contacts = this.isContact();
    // Without an id in the address, the view that was active before stays active.
    if (this.id()) this.records.activeRecordViewId = this.id();
    if (copy && !this.isContact()) this.draft.copy(copy.customerguestinstanceId);
    // The copy is cleared even if a contact page didn't use it, so it can't fill a later form.
    this.#openRecord.reservationCopyData = null;
  }

  /** If the name in a copy was changed, it may be a correction or another person. Only the user knows, so they are asked. */
  async #whoseCopy(): Promise<{ isAnother: boolean } | false> {
    const first = this.draft.renamed();
    if (!first) return { isAnother: false };
    const { firstName, lastName } = this.form.getRawValue();
    const answer = await this.#dialogs.ask({
      title: 'Another person?',
      message:
        `Is ${firstName} ${lastName} another person, or is this a new name for ${first}?\n\n` +
        `Another person gets a new contact with the data that you have entered here. The card, phone, email and address of ${first} are not copied.`,
      buttons: [
        { label: 'Another person', value: true },
        { label: 'New name', value: false },
      ],
    });
    // The comparison with undefined matters, because the answer "New name" is false but must not
    // stop the save: it becomes an object with `isAnother: false`. No answer gives false, which
    // cancels.
    return answer !== undefined && { isAnother: answer };
  }

  saveRecord(isAnother = false): Observable<NewRecordReply> {
    return this.#openRecord.addRecord(this.draft.request(isAnother), this.isContact()).pipe(
      tap(({ result }) => {
        // An error thrown inside `tap` becomes an error of the observable. So a reply without a
        // result counts as a failure, and `#finish` can rely on `result`.
        if (!result) throw new Error(notConfirmed);
      }),
    );
  }

  #finish(reply: NewRecordReply): void {
    const { guestMasterId, customerGuestInstanceId } = reply.result;
    // A contact dialog without `isDialog` passes both of these returns: it closes without a result
    // and opens the new record.
    if (this.isContact() && this.data?.isDialog) return this.dialog!.close(reply);
    if (this.data?.isChild) return this.dialog!.close({ refresh: true, res: reply.eventdata });
    this.dialog?.close();
    const address = this.isContact() ? ['contact', guestMasterId] : ['child', customerGuestInstanceId];
    // Dialogs with the results of the save may still open on the next page.
    const info: NavigationInfo = { redirectedFrom: this.#router.url };
    // The form's address is replaced in the history, so the Back button doesn't lead to the form
    // that has been saved.
    void this.#router.navigate(['/main/records', ...address], { replaceUrl: true, info });
  }
}
