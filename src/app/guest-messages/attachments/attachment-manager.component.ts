import { Component, computed, inject, input, linkedSignal, output, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { firstValueFrom, map } from 'rxjs';

import { failureText } from '../../core/notices/failure-text';
import { NoticeService } from '../../core/notices/notice.service';
import { UploadService } from '../../core/requests/upload.service';
import { DocumentsService } from '../../documents/documents.service';
import { LabelValueType } from '../../labels/label.model';
import { LabelsService } from '../../labels/labels.service';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { SelectFieldComponent } from '../../shared/fields/select-field.component';
import { FileDropComponent, isTooLarge } from '../../shared/files/file-drop.component';
import { optional } from '../../shared/forms/controls';
import { LoadFailureComponent } from '../../shared/lists/load-failure.component';
import { buttonParts } from '../../shared/page/button-parts';
import { ProgressComponent } from '../../shared/page/progress.component';
import type { MessageAttachment, MessageTarget } from '../message.model';
import { refill } from '../refill';

const documentEditorDialog = lazyDialog(() => import('./document-editor.dialog'));

/** A file that is being uploaded, or whose upload has failed. */
interface Upload {
  file: File;
  failure?: string;
  mayRetry?: boolean;
}

/**
 * Edits the attachments of a message: files, documents, and the files of labels. If there is a `recipient`, documents and files
 * of labels are created at once. Otherwise only their names are stored, and the server creates them for each recipient.
 */
@Component({
  selector: 'app-attachment-manager',
  imports: [buttonParts, FileDropComponent, LoadFailureComponent, ProgressComponent, SelectFieldComponent],
  templateUrl: './attachment-manager.component.html',
  styleUrl: './attachment-manager.component.scss',
})
export class AttachmentManagerComponent {
  readonly #dialogs = injectDialogs();
  readonly #documents = inject(DocumentsService);
  readonly #labels = inject(LabelsService);
  readonly #notices = inject(NoticeService);
  readonly #uploads = inject(UploadService);

  readonly attachments = input<MessageAttachment[] | null>();
  readonly recipient = input<MessageTarget | null>();
  /** Emits the complete list after each change. Removed attachments stay in it, marked with "remove". */
  readonly attachmentsChanged = output<MessageAttachment[]>();

  readonly list = linkedSignal(() => this.attachments() ?? []);
  readonly uploads = signal<Upload[]>([]);
  readonly templates = this.#documents.templates;
  readonly documents = toSignal(this.#documents.documentList.pipe(map((all) => all.filter(({ active }) => active))), {
    initialValue: [],
  });
  readonly fileLabelList = toSignal(
    this.#labels.customerLabelsSub.pipe(
      map((all) => all.filter((label) => label.tagValueTypeId === LabelValueType.document)),
    ),
    { initialValue: [] },
  );
  readonly documentId = optional<number>();
  readonly tagId = optional<number>();
  readonly #documentId = toSignal(this.documentId.valueChanges);
  readonly #tagId = toSignal(this.tagId.valueChanges);
  readonly documentObj = computed(() =>
    this.documents().find((document) => document.customerDocumentId === this.#documentId()),
  );
  readonly fileLabel = computed(() => this.fileLabelList().find((label) => label.tagId === this.#tagId()));
  /**
   * The documents that were filled in here, by their `messageAttachmentId`, with the request to fill them in again and their
   * last content. They are used to find outdated data.
   */
  readonly #filled = new Map<number, { request: { customerDocumentId: number }; html?: string }>();
  readonly #record = computed(() => {
    const recipient = this.recipient();
    return recipient?.customerGuestInstanceId || recipient?.guestMasterId ? recipient : undefined;
  });

  constructor() {
    this.#documents.getDocuments(true);
    this.#labels.getCustomLabels();
  }

  /** The reason why the message can't be sent yet: a file or document was chosen but not attached. */
  unfinished(): string {
    const [upload] = this.uploads();
    if (upload)
      return upload.failure
        ? `The file ${upload.file.name} is not attached yet. Try again, or remove it`
        : 'A file is still being uploaded';
    const isChosen = (this.documentObj() && this.documentId.dirty) || (this.fileLabel() && this.tagId.dirty);
    return isChosen ? 'Press "Attach" to add the chosen file, or choose "None"' : '';
  }

  /**
   * Returns a warning if data has changed since the attached documents were filled in with it. Each change is reported only
   * once, so that the user can then send the documents unchanged.
   */
  async outdated(): Promise<string> {
    const found: string[] = [];
    for (const { messageAttachmentId, fileName, action } of this.list()) {
      const filled = this.#filled.get(messageAttachmentId ?? 0);
      if (!filled || action === 'remove') continue;
      const fill = async () => (await firstValueFrom(this.#documents.parseDocument(filled.request)))[0]?.documentHTML;
      const [before, now] = [filled.html, await fill()];
      if (!now || now === before) continue;
      const { news } = refill('', [before ?? '', now, (await fill()) ?? ''], 'html');
      filled.html = now;
      if (news.length)
        found.push(`In "${fileName}", ${news.join(', ')}. Remove the file and attach it again, or send it as it is.`);
    }
    return found.join(' ');
  }

  /** Uploads a file. Several files are uploaded independently. */
  async pondHandleAddFile(file: File): Promise<void> {
    if (!file.type || !file.size) return void this.#notices.show('This file is not attachable');
    if (isTooLarge(file)) return this.#show({ file, failure: 'File is too large: the limit is 20MB' });
    this.#show({ file });
    try {
      const request = { fileData: await base64Of(file), fileName: file.name, fileType: file.type };
      const { messageAttachmentId } = await firstValueFrom(this.#uploads.uploadAttachment(request));
      this.dropUpload(file);
      if (messageAttachmentId) this.#append({ messageAttachmentId, fileName: file.name });
    } catch (failure) {
      this.#show({ file, failure: failureText(failure), mayRetry: true });
    }
  }

  dropUpload(file: File): void {
    this.uploads.update((uploads) => uploads.filter((upload) => upload.file !== file));
  }

  async attachDocument(): Promise<void> {
    try {
      if (!(await this.#attachChosen())) return;
      this.documentId.markAsPristine();
      this.tagId.markAsPristine();
    } catch (failure) {
      this.#notices.failed(failure);
    }
  }

  removeAttachment(entry: MessageAttachment): void {
    this.#replace(entry, { ...entry, prevAction: entry.action, action: 'remove' });
  }

  undoRemoveAttachment(entry: MessageAttachment): void {
    this.#replace(entry, { ...entry, action: entry.prevAction });
  }

  /** Attaches the chosen document or file of a label. Returns whether it is in the list. */
  async #attachChosen(): Promise<boolean> {
    const [document, label, record] = [this.documentObj(), this.fileLabel(), this.#record()];
    const named = document
      ? { documentId: document.customerDocumentId, fileName: document.documentName }
      : label && { tagId: label.tagId, fileName: label.tagName };
    if (!named) return false;
    const key = document ? 'documentId' : 'tagId';
    const listed = this.list().find((attachment) => attachment[key] === named[key]);
    if (listed?.action === 'remove') this.undoRemoveAttachment(listed);
    if (listed) return true;
    if (!record) return this.#append(named);

    let made: MessageAttachment | undefined;
    if (document) {
      const request = { customerDocumentId: document.customerDocumentId, ...record };
      const [filled] = await firstValueFrom(this.#documents.parseDocument(request));
      made = filled && (await this.#dialogs.open(documentEditorDialog, { ...filled, ...record }));
      if (made?.messageAttachmentId)
        this.#filled.set(made.messageAttachmentId, { request, html: filled!.documentHTML });
    } else if (label?.placeholderident) {
      const request = { tagId: label.tagId, placeholder: label.placeholderident, ...record };
      made = await firstValueFrom(this.#documents.createLabelAttachment(request));
    }
    const { messageAttachmentId, fileName = '' } = made ?? {};
    return Boolean(messageAttachmentId) && this.#append({ messageAttachmentId, fileName });
  }

  #show(upload: Upload): void {
    this.dropUpload(upload.file);
    this.uploads.update((uploads) => [...uploads, upload]);
  }

  #append(entry: MessageAttachment): true {
    this.#tell([...this.list(), { ...entry, action: 'add' }]);
    return true;
  }

  #replace(entry: MessageAttachment, changed: MessageAttachment): void {
    this.#tell(this.list().map((attachment) => (attachment === entry ? changed : attachment)));
  }

  #tell(list: MessageAttachment[]): void {
    this.list.set(list);
    this.attachmentsChanged.emit(list);
  }
}

function base64Of(file: File): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve((reader.result as string).slice((reader.result as string).indexOf(',') + 1));
    reader.onerror = () => reject(new Error('This file is not attachable'));
    reader.readAsDataURL(file);
  });
}
