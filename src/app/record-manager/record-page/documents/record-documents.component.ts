/*
 * Lists the documents of one stay and offers the actions on them: open the form, void, and
 * download. The stay's id is read once, when the component is created, and every reload goes
 * through `refreshDocumentInstances`, which compares that id with the record open at that moment.
 * Changes to the active record, a closed form and a successful void all lead to that same reload.
 */
import { Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatMenuModule } from '@angular/material/menu';

import { NoticeService } from '../../../core/notices/notice.service';
import { LoadedList } from '../../../core/requests/loaded-list';
import { shownFileName } from '../../../core/requests/upload.service';
import { LoginService } from '../../../core/session/login.service';
import { injectDownloadFile } from '../../../documents/document-files';
import {
  type DocumentInstance,
  type DocumentInstanceFile,
  DocumentInstanceStatus,
} from '../../../documents/document-instance.model';
import { RecordDocumentsService } from '../../../documents/record-documents.service';
import { OpenRecordService } from '../../../records/open-record.service';
import { ShownDatePipe } from '../../../shared/dates/shown-date.pipe';
import { injectDialogs, lazyDialog } from '../../../shared/dialogs/dialogs';
import { ListStateComponent } from '../../../shared/lists/list-state.component';
import { buttonParts } from '../../../shared/page/button-parts';
import { EmptyStateComponent } from '../../../shared/page/empty-state.component';
import { RecordDocumentSignerListItemComponent } from './signer-list-item.component';

/**
 * The dialog's code is imported on demand, so it isn't part of what loads with this panel.
 */
const recordDocumentFormDialog = lazyDialog(() => import('./record-document-form.dialog'));

/** The panel with the open stay's documents and their signers. */
@Component({
  selector: 'app-record-documents',
  imports: [
    buttonParts,
    EmptyStateComponent,
    ListStateComponent,
    MatMenuModule,
    RecordDocumentSignerListItemComponent,
    ShownDatePipe,
  ],
  templateUrl: './record-documents.component.html',
  styleUrl: './record-documents.component.scss',
})
export class RecordDocumentsComponent {
  readonly #dialogs = injectDialogs();
  readonly #documents = inject(RecordDocumentsService);
  readonly #download = injectDownloadFile();
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly #openRecord = inject(OpenRecordService);

  /** Null on a contact's page. */
  protected readonly stayId = this.#openRecord.record()!.stayId;
  protected readonly status = DocumentInstanceStatus;
  /**
   * Icon and tone by the number of a document's status. The type includes undefined, so a status
   * without an entry, such as 7, has to be handled where this is read.
   */
  protected readonly looks: Record<number, { icon: string; tone: string } | undefined> = {
    1: { icon: 'edit_note', tone: 'unsent' },
    2: { icon: 'outgoing_mail', tone: 'waiting' },
    3: { icon: 'draw', tone: 'waiting' },
    4: { icon: 'task_alt', tone: 'good' },
    5: { icon: 'block', tone: 'bad' },
    6: { icon: 'verified', tone: 'good' },
  };
  protected readonly shownFileName = shownFileName;
  /**
   * The stay's id is an argument of the loader, so each load names the stay it is for.
   */
  readonly documentInstances = new LoadedList((stayId: number) => this.#documents.getRecordDocuments(stayId));

  constructor() {
    // `takeUntilDestroyed` without an argument needs an injection context, so this call has to
    // stay in the constructor or a field initializer. It ends the subscription together with the
    // component.
    this.#openRecord.activeRecordData.pipe(takeUntilDestroyed()).subscribe(() => this.refreshDocumentInstances());
  }

  refreshDocumentInstances(): void {
    // Another record may have been opened since this component was created. If `stayId` is 12 and
    // the open record's stay is 15, nothing is loaded. A null `stayId` stops here too, which also
    // keeps two missing ids from counting as equal.
    if (this.stayId && this.stayId === this.#openRecord.record()?.stayId) this.documentInstances.load(this.stayId);
  }

  /**
   * Without an instance, the form gets just the stay's id and so starts a new document. With one,
   * its properties are spread last and win over the id given here if both have it.
   */
  async openDocumentForm(instance?: DocumentInstance): Promise<void> {
    await this.#dialogs.open(recordDocumentFormDialog, {
      customerGuestInstanceId: this.stayId!,
      ...instance,
    });
    // The dialog's result isn't looked at, so the list is reloaded whether or not the form changed
    // anything.
    this.refreshDocumentInstances();
  }

  /**
   * Nothing is sent unless the user confirms. The list is reloaded after the server has accepted
   * the new status, so a failure leaves the rows as they were and shows a notice.
   */
  async voidDocument(instance: DocumentInstance): Promise<void> {
    if (!(await this.#dialogs.confirm({ message: `Void "${instance.documentName}"?` }))) return;
    this.#documents.updateDocumentInstanceStatus(instance, DocumentInstanceStatus.void).subscribe({
      next: () => this.refreshDocumentInstances(),
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }

  /**
   * An encrypted file is requested with the ids of its submitted document and its document
   * instance as well; for other files the file alone is enough.
   */
  documentView({ documentFile, encrypted, submittedDocumentId, documentInstanceId }: DocumentInstanceFile): void {
    if (encrypted) this.#download(documentFile, submittedDocumentId, documentInstanceId);
    else this.#download(documentFile);
  }

  /**
   * Leaves out encrypted files for users without the `encryptedDocuments` permission. With one
   * plain and one encrypted file, such a user gets one entry. A document without files gives an
   * empty list.
   */
  protected offeredFiles({ files }: DocumentInstance): DocumentInstanceFile[] {
    return (files ?? []).filter(({ encrypted }) => !encrypted || this.#login.may('encryptedDocuments'));
  }
}
