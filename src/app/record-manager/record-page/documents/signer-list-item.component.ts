/*
 * Shows one person of a document and works out which actions fit them. The inputs drive
 * everything: the index decides whether there is a remove button, and the document's status
 * together with the person's ids decides whether there is a resend button. Removing is left to the
 * parent, which receives the index, while resending is done here after a confirmation.
 * `resendMessage` relies on `messageTrigger` having been true, because that is what guarantees a
 * document.
 */
import { booleanAttribute, Component, computed, inject, input, output } from '@angular/core';

import { NoticeService } from '../../../core/notices/notice.service';
import {
  type DocumentInstance,
  DocumentInstanceStatus,
  type DocumentSigner,
} from '../../../documents/document-instance.model';
import { RecordDocumentsService } from '../../../documents/record-documents.service';
import { injectDialogs } from '../../../shared/dialogs/dialogs';
import { buttonParts } from '../../../shared/page/button-parts';

/**
 * A signer or a viewer in a list. With an `index`, they can be removed. With a `documentInstance`, their message can be sent
 * again.
 */
@Component({
  selector: 'app-record-document-signer-list-item',
  imports: [buttonParts],
  host: { '[class.primary]': 'signer().primarySigner' },
  template: `
    @let person = signer();
    @if (showSignatureStatus()) {
      @let state = person.signatureURL ? 'Signed' : 'Awaiting Signature';
      <mat-icon
        aria-hidden="false"
        [class.yes]="person.signatureURL"
        [svgIcon]="person.signatureURL ? 'check_circle' : 'hourglass_empty'"
        [matTooltip]="state"
        [attr.aria-label]="state"
      />
    }
    <div class="who">
      <div class="name">
        @if (person.firstName || person.lastName) {
          <span>{{ person.firstName }} {{ person.lastName }}</span>
        }
        <small>[Added As: {{ person.addedAs }}]</small>
      </div>
      <div class="address">
        @let reach = person.email ? 'Valid Email' : 'Invalid Email';
        <mat-icon
          aria-hidden="false"
          [class.yes]="person.email"
          [svgIcon]="person.email ? 'mail' : 'unsubscribe'"
          [matTooltip]="reach"
          [attr.aria-label]="reach"
        />
        <span [title]="person.email ?? ''">{{ person.email }}</span>
      </div>
    </div>
    @if (index() >= 0) {
      <button
        matIconButton
        type="button"
        class="remove"
        [attr.aria-label]="'Remove ' + person.email"
        (click)="removeSigner.emit(index())"
      >
        <mat-icon svgIcon="delete" />
      </button>
    }
    @if (messageTrigger()) {
      <button
        matIconButton
        type="button"
        matTooltip="Resend Message"
        [attr.aria-label]="'Resend Message to ' + person.email"
        (click)="resendMessage()"
      >
        <mat-icon svgIcon="send" />
      </button>
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: 0.625rem;
      margin-bottom: 0.375rem;
      padding: 0.375rem 0.625rem;
      border: 1px solid var(--mat-sys-outline-variant);
      border-radius: 0.5rem;
      overflow-wrap: anywhere;
    }
    :host(.primary) {
      border-color: var(--mat-sys-primary);
    }
    mat-icon {
      flex: none;
    }
    .who {
      flex: 1;
      min-width: 0;
    }
    .name,
    .address {
      display: flex;
      align-items: center;
      gap: 0 0.375rem;
    }
    .name {
      flex-wrap: wrap;
      justify-content: space-between;
    }
    .address {
      font: var(--mat-sys-body-small);
    }
    .address span {
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
    }
    .address mat-icon {
      width: 1rem;
      height: 1rem;
    }
    small {
      color: var(--mat-sys-on-surface-variant);
    }
    .yes {
      color: var(--mat-sys-primary);
    }
    .remove {
      --mat-icon-button-icon-color: var(--mat-sys-error);
    }
  `,
})
export class RecordDocumentSignerListItemComponent {
  readonly #dialogs = injectDialogs();
  readonly #documents = inject(RecordDocumentsService);
  readonly #notices = inject(NoticeService);

  readonly signer = input.required<DocumentSigner>();
  /**
   * The default of -1 means that the person can't be removed. Index 0 is a real position, so the
   * template compares with `>= 0` and doesn't test for a truthy value.
   */
  readonly index = input(-1);
  /**
   * The transform lets a parent write the bare attribute to switch this on.
   */
  readonly showSignatureStatus = input(false, { transform: booleanAttribute });
  readonly documentInstance = input<DocumentInstance>();
  /**
   * Carries the index and not the person, so the parent must pass the position in its own current
   * list.
   */
  readonly removeSigner = output<number>();

  /**
   * Decides whether the resend button is shown, and is worked out again when the person or the
   * document changes.
   */
  readonly messageTrigger = computed(() => {
    // Without a document the status counts as saved, which fails both tests below, so the button
    // stays hidden.
    const status = this.documentInstance()?.documentInstanceStatusId ?? DocumentInstanceStatus.saved;
    const { documentInstanceSignerId, documentInstanceAuthorizedViewerId, signatureURL } = this.signer();
    // A signer can be reminded once the document's status is past saved, until there is a
    // signature. This test comes first, so a person with a signer id is never judged as a viewer.
    if (documentInstanceSignerId) return status > DocumentInstanceStatus.saved && !signatureURL;
    // A viewer has nothing to sign, so the signature plays no part. The document has to be exactly
    // in the submitted status, and the viewer needs an id of their own; a person with neither id
    // gets no button.
    return status === DocumentInstanceStatus.submitted && Boolean(documentInstanceAuthorizedViewerId);
  });

  async resendMessage(): Promise<void> {
    // Both are read before the confirmation is awaited, so the message goes to the person named in
    // the question even if the inputs change meanwhile. The assertion on the document holds
    // because the button is hidden without one.
    const [recipient, instance] = [this.signer(), this.documentInstance()!];
    // Signers and viewers have separate messages. If a document has `customermessageId` 7 and
    // `viewerCustomerMessageId` 9, a signer is sent 7 and a viewer 9. The signer id decides, as it
    // does in `messageTrigger`.
    const customermessageId = recipient.documentInstanceSignerId
      ? instance.customermessageId
      : instance.viewerCustomerMessageId;
    // Checked before the question, so that the user isn't asked to confirm a message that can't be
    // sent.
    if (!customermessageId) return void this.#notices.show('No message is chosen for this document');
    const message = `Do you want to manually resend the automatic message to ${recipient.email}?`;
    if (!(await this.#dialogs.confirm({ title: 'Resend Message', message }))) return;
    const { customerGuestInstanceId, documentInstanceId } = instance;
    // The instance's id is optional in its type, hence the assertion; a document past the saved
    // status is expected to have one. The notice service supplies the observer that reports the
    // result.
    this.#documents
      .resendMessage({ customerGuestInstanceId, documentInstanceId: documentInstanceId!, recipient, customermessageId })
      .subscribe(this.#notices.outcome('Message sent'));
  }
}
