/*
 * Lets the user pick a target contact, checks whether that contact already has a card, and then
 * requests the transfer. The button, its tooltip and the click handler all rest on the same
 * computed choice, so they agree on what is allowed. The target is fetched before the request,
 * because replacing its card needs a confirmation. The dialog closes before the request is sent,
 * so success and failure are reported as notices.
 */
import { Component, computed, inject, viewChild } from '@angular/core';
import { firstValueFrom } from 'rxjs';

import { AppServerService } from '../../core/requests/app-server.service';
import { ConfigService } from '../../core/config.service';
import { ContactFieldComponent } from '../../records/contact-field/contact-field.component';
import { type RecordData, RecordDataType } from '../../records/open-record.model';
import { OpenRecordService } from '../../records/open-record.service';
import { RecordOperationsService } from '../../records/record-operations.service';
import { fullName } from '../../records/record.model';
import { NoticeService } from '../../core/notices/notice.service';
import { injectDialog } from '../../shared/dialogs/dialog';
import { DialogComponent } from '../../shared/dialogs/dialog.component';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { buttonParts } from '../../shared/page/button-parts';
import { hasCard } from '../list/rows/record-marks';

/** Moves the stored payment card of the open record's contact to another contact. */
@Component({
  selector: 'app-cc-transfer',
  imports: [buttonParts, ContactFieldComponent, DialogComponent],
  template: `
    <app-dialog heading="Transfer credit card" size="small" cancel="Close">
      <p>Please select the contact that you want to transfer the credit card to</p>
      @if (offersContacts()) {
        <app-contact-field [tag]="tag" />
      }
      <button
        dialogActions
        matButton="filled"
        disabledInteractive
        [disabled]="!isTransferEnabled()"
        [matTooltip]="transferToolTip()"
        (click)="targetContactSelected()"
      >
        Transfer
      </button>
    </app-dialog>
  `,
})
export class CcTransferComponent {
  readonly #appServer = inject(AppServerService);
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  readonly #openRecord = inject(OpenRecordService);
  readonly #operations = inject(RecordOperationsService);
  readonly #config = inject(ConfigService);
  readonly dialog = injectDialog<RecordData>();
  /**
   * The id can come under either spelling. Number makes it comparable with the picked id even if
   * one of them is a text.
   */
  readonly #sourceContact = Number(this.dialog.data.guestMasterId || this.dialog.data.GuestMasterId);

  readonly tag = { tagName: 'Contact', tagId: 'cardTarget' };
  readonly offersContacts = computed(() => this.#config.isOn('INVOICES_ENABLED'));
  /**
   * Undefined until the contact field is rendered. If contacts aren't offered it stays so, and the
   * button remains disabled.
   */
  private readonly picker = viewChild(ContactFieldComponent);
  /** The chosen contact. Null while the user is typing another name, so that the card doesn't go to the former choice. */
  readonly selectedContact = computed(() => (this.picker()?.typed() ? null : this.picker()?.row()?.guestmasterId));
  /**
   * With source 7, a choice of 9 enables the button, while 7 or no choice disables it.
   */
  readonly isTransferEnabled = computed(() => Boolean(this.selectedContact()) && !this.#isSource());
  readonly transferToolTip = computed(() => {
    if (!this.selectedContact()) return 'Please select a contact';
    return this.#isSource() ? 'You cannot transfer the credit card to the same contact' : '';
  });
  readonly #isSource = computed(() => Number(this.selectedContact()) === this.#sourceContact);

  async targetContactSelected(): Promise<void> {
    // A button with disabledInteractive still receives clicks so that its tooltip works, which is
    // why the handler has to check again.
    if (!this.isTransferEnabled()) return;
    // Both ids are fixed before the wait. The request then goes to the contact that was checked
    // and confirmed, even if the choice changes meanwhile.
    const transfer = { sourceContact: this.#sourceContact, targetContact: this.selectedContact()! };
    // A refusal or a failed check leaves the dialog open for another choice.
    if (!(await this.#mayReplaceCardOf(transfer.targetContact))) return;
    this.dialog.close();
    this.#operations.transferCustomersCC(transfer).subscribe({
      next: () => {
        void this.#notices.show('CC Transferred');
        // Loads the open record's general data again, as its card has moved away.
        this.#openRecord.getRecordData(RecordDataType.general);
      },
      error: (failure: unknown) => {
        console.error(failure);
        void this.#notices.showUntilSeen('Error transferring CC');
      },
    });
  }

  /**
   * Resolves to true at once if the target has no card; otherwise the answer of the user decides.
   * If the contact can't be loaded, the result is false, so no card is replaced unasked.
   */
  async #mayReplaceCardOf(contactId: number): Promise<boolean> {
    try {
      const target = await firstValueFrom(this.#appServer.blocking(this.#openRecord.getContact(contactId)));
      const [old, owner] = [fullName(target), fullName(this.dialog.data)];
      const message = `${old} already has a stored card. The card of ${owner} replaces it, and the old card is deleted for good. Do you want to continue?`;
      return !hasCard(target) || (await this.#dialogs.confirm({ title: 'Replace Stored Card', message }));
    } catch (failure) {
      this.#notices.failed(failure);
      return false;
    }
  }
}
