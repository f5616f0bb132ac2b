import { Component, computed, inject, signal } from '@angular/core';
import { FormGroup, Validators } from '@angular/forms';
import { map, type Observable, of } from 'rxjs';

import { NoticeService } from '../../../core/notices/notice.service';
import { withRows } from '../../../core/requests/loaded-list';
import { basedOn } from '../../../core/requests/version.model';
import { LoginService } from '../../../core/session/login.service';
import {
  type DocumentInstance,
  DocumentInstanceStatus,
  type DocumentSigner,
  doubledPerson,
  viewersNeedRight,
} from '../../../documents/document-instance.model';
import { DocumentsService } from '../../../documents/documents.service';
import { RecordDocumentsService } from '../../../documents/record-documents.service';
import { GuestMessageService } from '../../../guest-messages/guest-message.service';
import { CustomerMessageType } from '../../../guest-messages/stored-message.model';
import { injectDialog } from '../../../shared/dialogs/dialog';
import { injectDialogs, lazyDialog } from '../../../shared/dialogs/dialogs';
import { optional, preset, required } from '../../../shared/forms/controls';
import { editedRow } from '../../../shared/forms/edited-row';
import { Editor } from '../../../shared/forms/editor';
import { formParts } from '../../../shared/forms/form-parts';
import { RecordDocumentSignerListItemComponent } from './signer-list-item.component';

const recordDocumentSignerDialog = lazyDialog(() => import('./record-document-signer.dialog'));

/** Prepares a document for a stay and sends it. After that, only its viewers can be changed. */
@Component({
  selector: 'app-record-document-form',
  imports: [formParts, RecordDocumentSignerListItemComponent],
  templateUrl: './record-document-form.dialog.html',
  styles: `
    .ask {
      display: flex;
      align-items: center;
      justify-content: space-between;
      gap: 1rem;
      margin-bottom: 0.5rem;
    }
    h3 {
      margin: 0;
      font: var(--mat-sys-title-small);
    }
    p {
      margin: 0 0 0.5rem;
      color: var(--mat-sys-on-surface-variant);
    }
    [alsoSaves] {
      margin-inline-end: 0.25rem;
    }
    .people app-select-field {
      display: block;
      margin-top: 1rem;
    }
  `,
})
export class RecordDocumentFormDialog {
  readonly #dialogs = injectDialogs();
  readonly #documents = inject(DocumentsService);
  readonly #instances = inject(RecordDocumentsService);
  readonly #login = inject(LoginService);
  readonly #messages = inject(GuestMessageService);
  readonly #notices = inject(NoticeService);
  readonly dialog = injectDialog<Partial<DocumentInstance> & { customerGuestInstanceId: number }>();

  protected readonly isEditable =
    (this.dialog.data.documentInstanceStatusId ?? DocumentInstanceStatus.saved) === DocumentInstanceStatus.saved;
  /** The active templates. The document's own template is included even if it was deactivated later. */
  protected readonly templates = withRows(
    this.#documents.templates,
    computed(() =>
      this.#documents.templates
        .rows()
        .filter((template) => template.active || template.customerDocumentId === this.dialog.data.customerDocumentId),
    ),
  );
  readonly docMessages = withRows(
    this.#messages.list,
    computed(() => {
      const { customermessageId, viewerCustomerMessageId } = this.dialog.data;
      return this.#messages.list
        .rows()
        .filter((message) => message.refCustomerMessageTypeId === CustomerMessageType.document)
        .filter(
          (message) =>
            Number(message.messageStatus) === 1 ||
            [customermessageId, viewerCustomerMessageId].includes(message.CustomerMessageId),
        );
    }),
  );
  readonly #chosen = signal<Partial<DocumentInstance> | undefined>(undefined);
  /** The data with which the form was filled: the stored document, or the template that the user has chosen since. */
  readonly documentInstance = computed(() => this.#chosen() ?? this.editor.stored() ?? this.dialog.data);
  protected readonly whyNoViewers = computed(() =>
    this.documentInstance().encryptDocument && !this.#login.may('encryptedDocuments') ? viewersNeedRight : '',
  );
  #sends = true;

  readonly form = new FormGroup({
    customerDocumentId: required<number>(),
    documentHTML: required(),
    primarySigner: optional<DocumentSigner>(),
    secondarySigners: preset<DocumentSigner[]>([]),
    customermessageId: required<number>(),
    documentInstanceAuthorizedViewers: preset<DocumentSigner[]>([]),
    viewerCustomerMessageId: optional<number>(),
  });
  readonly editor = new Editor<typeof this.form, Partial<DocumentInstance>, string>({
    form: this.form,
    ...editedRow<Partial<DocumentInstance>>(
      () => (this.dialog.data.documentInstanceId ? this.dialog.data : undefined),
      'documentInstanceId',
      () => this.#instances.getRecordDocuments(this.dialog.data.customerGuestInstanceId),
    ),
    captions: () => ({
      documentHTML: 'Document text',
      primarySigner: 'the primary signer',
      secondarySigners: 'the secondary signers',
      documentInstanceAuthorizedViewers: 'Authorized Viewers',
    }),
    problem: () => this.#doubled(),
    save: () => (this.isEditable ? this.saveDocumentInstance(this.#sends) : this.updateAuthorizedViewers()),
    saved: (notice) => {
      void this.#notices.show(notice);
      this.dialog.close();
    },
  });

  constructor() {
    this.#messages.get();
    if (this.isEditable) this.#documents.getDocuments();
    else for (const name of ['customerDocumentId', 'documentHTML', 'customermessageId']) this.form.get(name)!.disable();
    const { documentInstanceAuthorizedViewers: viewers, viewerCustomerMessageId: message } = this.form.controls;
    viewers.valueChanges.subscribe((people) => {
      message.setValidators(people.length ? Validators.required : null);
      message.updateValueAndValidity();
    });
  }

  /** Fills the form again from the chosen template. */
  updateDocument(): void {
    const chosen = this.form.controls.customerDocumentId.value;
    const template = this.templates.rows().find(({ customerDocumentId }) => customerDocumentId === chosen)!;
    this.#chosen.set(template);
    this.form.reset(template);
    this.form.markAsDirty();
  }

  async addSigner(primary: boolean, viewer = false): Promise<void> {
    const signer = await this.#dialogs.open(recordDocumentSignerDialog, {
      customerGuestInstanceId: this.dialog.data.customerGuestInstanceId,
      type: viewer ? 'Authorized Viewer' : 'Signer',
    });
    if (!signer) return;
    if (primary) this.form.controls.primarySigner.setValue({ ...signer, primarySigner: 1 });
    else this.#people(viewer).setValue([...this.#people(viewer).value, signer]);
    this.form.markAsDirty();
  }

  removeSigner(index: number, viewer = false): void {
    this.#people(viewer).setValue(this.#people(viewer).value.toSpliced(index, 1));
    this.form.markAsDirty();
  }

  protected async saveOnly(): Promise<void> {
    this.#sends = false;
    await this.editor.save();
    this.#sends = true;
  }

  saveDocumentInstance(sendDocument: boolean): Observable<string | false> {
    const instance = { ...this.#entered(), sendDocument };
    if (sendDocument && this.documentInstance().requireSignature && !instance.primarySigner) {
      void this.#notices.show('Select the primary signer first');
      return of(false);
    }
    return this.#instances
      .saveRecordDocument(instance)
      .pipe(map(() => (sendDocument ? 'Document Sent' : 'Document Saved')));
  }

  updateAuthorizedViewers(): Observable<string | false> {
    return this.#instances.updateAuthorizedViewers(this.#entered()).pipe(map(() => 'Authorized Viewers Updated'));
  }

  /** The document as it is entered in the form. If another template was chosen, its settings replace all stored ones. */
  #entered(): DocumentInstance {
    const { documentInstanceId, documentInstanceStatusId, customerGuestInstanceId } = this.dialog.data;
    const own = { documentInstanceId, documentInstanceStatusId, customerGuestInstanceId };
    return basedOn(this.editor.stored(), {
      ...this.documentInstance(),
      ...own,
      ...this.form.getRawValue(),
    } as DocumentInstance);
  }

  #doubled(): string {
    const { primarySigner, secondarySigners, documentInstanceAuthorizedViewers: viewers } = this.form.getRawValue();
    const signers = this.isEditable ? [primarySigner ?? [], secondarySigners].flat() : [];
    return doubledPerson(signers) ?? doubledPerson(viewers) ?? '';
  }

  #people(viewer: boolean) {
    return this.form.controls[viewer ? 'documentInstanceAuthorizedViewers' : 'secondarySigners'];
  }
}
