import { Component, computed, inject, input, output } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { delay, skip } from 'rxjs';

import { withRows } from '../../core/requests/loaded-list';
import { LoginService } from '../../core/session/login.service';
import { contactPage } from '../../core/session/rights.model';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { Picker, type PickerTag } from '../../shared/pickers/picker';
import { PickerComponent } from '../../shared/pickers/picker.component';
import { contactName, type ContactOption, hasContactType } from './contact-option.model';
import { ContactOptionsService } from './contact-options.service';

const newRecordDialog = lazyDialog(() => import('../new-record/new-record.component'));

const same = (a: unknown, b: unknown) => String(a) === String(b);

/**
 * A picker for one contact, which can also create a new contact. Use it as a form control, or with `selectedGuest` and
 * `contactSelected`.
 */
@Component({
  selector: 'app-contact-field',
  imports: [PickerComponent],
  template: `
    <app-picker
      label="Contact"
      noneText="None"
      icon="person"
      linkText="View Contact"
      [picker]="this"
      [link]="opensContacts && '/main/records/contact/' + row()?.guestmasterId"
      [hint]="hint()"
      [createText]="offersNew() ? 'New Contact' : ''"
      (create)="create()"
    />
  `,
})
export class ContactFieldComponent extends Picker<ContactOption, PickerTag & { contactTypeId?: number | null }> {
  readonly #contacts = inject(ContactOptionsService);
  readonly #dialogs = injectDialogs();
  readonly #login = inject(LoginService);
  protected readonly opensContacts = this.#login.may(contactPage);

  readonly selectedGuest = input<{ guestmasterId?: number | null } | null>();
  /** The contact of the record that is being edited. It is not offered. */
  readonly CurrentGuestMasterId = input<number | string | null>();
  /** Only contacts with a value in each of these fields are offered. */
  readonly requiredValues = input<'email'[]>([]);
  readonly companyFilter = input<number[] | null>();
  /**
   * With a company filter, the hint always takes up a line, also while it is empty. Otherwise the fields below would move when
   * a company is chosen, and a click could miss its target.
   */
  protected readonly hint = computed(() => {
    const filter = this.companyFilter();
    return filter?.length ? 'Filtered by company' : filter === undefined ? this.note() : '\u00a0';
  });
  /** What the chosen contact is for. */
  readonly note = input('');
  /** Whether a new contact can be created here. Filters switch this off, because no record belongs to a new contact yet. */
  readonly offersNew = input(true);
  readonly contactSelected = output<number | null>();
  readonly contactNameSelected = output<string | null>();

  readonly list = withRows(
    this.#contacts.contactList,
    computed(() =>
      this.#contacts.contactList
        .rows()
        .filter(({ guestmasterId }) => !same(guestmasterId, this.CurrentGuestMasterId())),
    ),
  );

  constructor() {
    super();
    this.#contacts.getGuestForContactField();
    this.follow(() => (this.selectedGuest() === undefined ? undefined : (this.selectedGuest()?.guestmasterId ?? null)));
    toObservable(this.companyFilter)
      .pipe(skip(1), delay(0), takeUntilDestroyed())
      .subscribe((companies) => {
        const contact = this.row();
        if (companies && contact && !companies.some((id) => same(id, contact.companyId))) this.choose(null);
      });
  }

  protected choiceOf(contact: ContactOption) {
    const { guestmasterId, guestName, email, MobilePhone, companyName, typeList } = contact;
    const name = contactName(contact);
    const lines = [
      typeList ? `${name} (${typeList})` : name,
      [email, MobilePhone].filter(Boolean).join(' - '),
      companyName ?? '',
    ];
    return {
      id: guestmasterId,
      text: guestName,
      name,
      words: `${guestName} ${companyName ?? ''}`,
      lines: lines.filter(Boolean),
    };
  }

  protected override offers(contact: ContactOption): boolean {
    if (this.whyNot(contact)) return false;
    const [type, companies] = [this.tag()?.contactTypeId, this.companyFilter() ?? []];
    if (type && !hasContactType(contact, type)) return false;
    return !companies.length || companies.some((id) => same(id, contact.companyId));
  }

  protected override whyNot(contact: ContactOption): string {
    return this.requiredValues().every((field) => contact[field])
      ? ''
      : `${contactName(contact)} has no e-mail address`;
  }

  protected override picked(contact: ContactOption | null): void {
    this.contactSelected.emit(contact?.guestmasterId ?? null);
    this.contactNameSelected.emit(contact && contactName(contact));
  }

  protected async create(): Promise<void> {
    const data = { isDialog: true, isContactForm: true };
    const reply = await this.#dialogs.open(newRecordDialog, data);
    if (!reply || !('result' in reply)) return;
    const { guestMasterId, firstName, lastName } = reply.result;
    const created = { guestmasterId: guestMasterId!, guestName: `${firstName} ${lastName}` };
    this.choose(created);
    this.#contacts.getGuestForContactField();
  }
}
