/*
 * Collects one recipient and hands it to the parent through `added`. The chosen source decides
 * which fields count: typed addresses are emitted directly, while a contact or label is first
 * looked up on the server. The same reading of the fields serves both adding and the check for
 * input that was left behind. After a recipient is emitted the fields are cleared, but the chosen
 * source stays.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormGroup } from '@angular/forms';
import { map, type Observable } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { LabelValueType } from '../../labels/label.model';
import { LabelsService } from '../../labels/labels.service';
import { ContactFieldComponent } from '../../records/contact-field/contact-field.component';
import { optional } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { GuestMessageService } from '../guest-message.service';
import type { AdditionalRecipient, MessagePreview } from '../message.model';
import { emailTypes } from './recipient-lines';

const [manual, contact, label] = [1, 2, 3];

/** Adds a recipient. Users type an address. With `lookUpFor`, they can also choose a contact or a label of that record. */
@Component({
  selector: 'app-add-recipient',
  imports: [ContactFieldComponent, formParts],
  host: { '(keydown.enter)': 'addOnEnter($event)' },
  templateUrl: './add-recipient.component.html',
})
export class AddRecipientComponent {
  readonly #labels = inject(LabelsService);
  readonly #messages = inject(GuestMessageService);
  readonly #notices = inject(NoticeService);

  readonly byEmail = input.required<boolean>();
  readonly byText = input.required<boolean>();
  readonly lookUpFor = input<MessagePreview>();
  readonly added = output<AdditionalRecipient>();

  readonly emailTypes = emailTypes;
  readonly sources = [
    { value: manual, text: 'Manual', button: 'Add' },
    { value: contact, text: 'Contact Record', button: 'Add Contact Recipient' },
    { value: label, text: 'Label', button: 'Add Label Recipient' },
  ];
  readonly recipientFrom = optional<number>();
  readonly #from = toSignal(this.recipientFrom.valueChanges);
  /**
   * Without a record to look up in, the source is always manual. With one, it's undefined until
   * the user chooses, and nothing counts as entered until then.
   */
  readonly source = computed(() =>
    this.sources.find(({ value }) => value === (this.lookUpFor() ? this.#from() : manual)),
  );
  readonly rec = new FormGroup({
    username: optional(),
    mobile: optional(),
    messagerecipienttypeId: optional(),
    contactRecordId: optional<number>(),
    contactLabelId: optional<number>(),
  });
  /**
   * Undefined until the labels first arrive. Only labels of the contact type are offered.
   */
  readonly contactLabels = toSignal(
    this.#labels.customerLabelsSub.pipe(
      map((all) => all.filter((other) => other.tagValueTypeId === LabelValueType.contact)),
    ),
  );

  constructor() {
    this.#labels.getCustomLabels();
  }

  /** The reason why the message can't be sent yet: a recipient was entered but not added. */
  unfinished(): string {
    // In contact mode an invalid form counts as input too, although there is no contact id yet
    // that `#entered` could find.
    const isTyped = this.source()?.value === contact && this.rec.invalid;
    // The source is certainly set here, since both conditions need one.
    return this.#entered() || isTyped
      ? `Press "${this.source()!.button}" to add the recipient that you entered, or clear the field`
      : '';
  }

  addRecipients(): void {
    const entered = this.#entered();
    // The email type counts only if the message goes out by email; an old choice in the field is
    // ignored otherwise.
    const type = (this.byEmail() && this.rec.value.messagerecipienttypeId) || undefined;
    if (!entered) return this.#say('Email or Phone Required');
    // A typed recipient needs an email type only if an email address was typed, so a phone number
    // alone will do. For a contact or label the address isn't known before the lookup, so the type
    // is asked for whenever the message goes by email.
    const isMailed = this.source()?.value === manual ? entered.username : this.byEmail();
    if (isMailed && !type) return this.#say('Please choose an email type');

    const entry = { ...entered, messagerecipienttypeId: type };
    if (this.source()?.value === manual) return this.#add(entry);
    this.#lookUp(entered).subscribe({
      next: (found) => {
        // The addresses found are added to the entry, which keeps the contact or label id and the
        // email type.
        if (found) this.#add({ ...entry, ...found });
        else this.#say(entered.contactLabelId ? 'This label has no value' : 'This contact is no longer there');
      },
      // The fields aren't cleared after a failure, so the user can try again without entering
      // anything anew.
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }

  /** The Enter key adds the recipient. Otherwise it would send the message without them. */
  protected addOnEnter(event: Event): void {
    // Enter on a button still presses that button, and a key press that another handler has
    // already dealt with is left alone.
    if (!(event.target instanceof HTMLInputElement) || event.defaultPrevented) return;
    event.preventDefault();
    this.addRecipients();
  }

  /** The recipient in the visible fields. Undefined if they are empty. */
  #entered(): AdditionalRecipient | undefined {
    const { contactRecordId, contactLabelId, ...typed } = this.rec.value;
    // Spaces alone count as empty, and so does a field whose channel the message doesn't use, even
    // if it still holds a value.
    const username = (this.byEmail() && typed.username?.trim()) || undefined;
    const mobile = (this.byText() && typed.mobile?.trim()) || undefined;
    const from = this.source()?.value;
    // One address is enough. The ids of the other sources are left out, so a leftover choice from
    // another source can't slip in.
    if (from === manual && (username || mobile)) return { username, mobile };
    if (from === contact && contactRecordId) return { contactRecordId };
    return from === label && contactLabelId ? { contactLabelId } : undefined;
  }

  #lookUp({ contactRecordId, contactLabelId }: AdditionalRecipient): Observable<AdditionalRecipient | undefined> {
    if (contactRecordId) {
      // Takes the first contact of the answer. An empty or missing result becomes undefined, which
      // the caller reports as a contact that is gone.
      return this.#messages.getContactRecipient(contactRecordId).pipe(
        map(({ result }) => result?.[0]),
        map((found) => found && { username: found.email, mobile: found.MobilePhone, guestmasterId: contactRecordId }),
      );
    }
    // This point is reached only for a label, and that source exists only with `lookUpFor` set.
    // Missing ids are sent as null.
    const { guestId = null, guestMasterId = null, customerTabletId = null } = this.lookUpFor()!;
    return this.#messages
      .getLabelRecipient({ tagId: contactLabelId!, customerGuestInstanceId: guestId, guestMasterId, customerTabletId })
      .pipe(
        map(({ username, mobile, guestmasterId = null }) =>
          username || mobile ? { username, mobile, guestmasterId } : undefined,
        ),
      );
  }

  #add(recipient: AdditionalRecipient): void {
    this.added.emit(recipient);
    // Clearing the fields also stops `unfinished` from reporting the recipient that was just
    // added.
    this.rec.reset();
  }

  #say(text: string): void {
    void this.#notices.show(text, 'Dismiss');
  }
}
