import { inject, Injectable } from '@angular/core';
import { map, type Observable, tap } from 'rxjs';

import { AppServerService } from '../core/app-server.service';
import { LoadedList } from '../core/loaded-list';
import { LoginService } from '../core/login.service';
import { notConfirmed } from '../core/notices/failure-text';
import { NoticeService } from '../core/notices/notice.service';
import { UploadService } from '../core/upload.service';
import { versionOf } from '../core/version.model';
import type { CustomerDocument } from './document.model';

/** What the server has made an attachment of. */
interface MadeAttachment {
  messageAttachmentId?: number;
  fileName: string;
  error?: unknown;
}

/** The customer's document templates. */
@Injectable({ providedIn: 'root' })
export class DocumentsService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly #upload = inject(UploadService);

  readonly templates = new LoadedList((docStatus?: boolean | null) =>
    this.#appServer.query<CustomerDocument[]>('/documents/getCustomerDocuments', {
      customerId: this.#login.user.customerId,
      docStatus,
    }),
  );
  readonly documentList = this.templates.stream;

  get documents(): CustomerDocument[] {
    return this.documentList.value;
  }

  /** Active templates, inactive ones, or without an argument all. */
  getDocuments(docStatus: boolean | null = null): void {
    this.templates.load(docStatus);
  }

  /** The template to edit, as it is stored now: the list may be older than a colleague's save. */
  activeDocument(customerDocumentId: number): Observable<CustomerDocument | undefined> {
    const { customerId } = this.#login.user;
    return this.#appServer
      .query<CustomerDocument[]>('/documents/getCustomerDocuments', { customerDocumentId, customerId })
      .pipe(map(([template]) => template));
  }

  saveDocument(template: Partial<CustomerDocument>): Observable<CustomerDocument> {
    const { customerId } = this.#login.user;
    const sent = { ...template, customerId };
    return this.#appServer
      .save<CustomerDocument>('/documents/saveDocument', sent, template.customerDocumentId, versionOf(template))
      .pipe(
        tap((saved) => {
          if (!saved.customerDocumentId) throw new Error(notConfirmed);
          const place = this.documents.findIndex((one) => one.customerDocumentId === saved.customerDocumentId);
          this.templates.set(place < 0 ? [...this.documents, saved] : this.documents.with(place, saved));
        }),
      );
  }

  /** The template filled for the record whose fields stand beside its id; an empty list when there is nothing to show. */
  parseDocument<T extends { customerDocumentId: number }>(request: T): Observable<CustomerDocument[]> {
    const { customerId } = this.#login.user;
    return this.#appServer.blocking(
      this.#appServer.query('/documents/getCustomerDocuments', { customerId, ...request }),
    );
  }

  /** Downloads a filled document. */
  createPDFFromDocument(filled: Pick<CustomerDocument, 'documentName' | 'documentHTML'>): void {
    this.#download('/documents/createPDFFormDocument', filled, (failure) => this.#notices.failed(failure));
  }

  /** Downloads a filled-out survey, given as its journey entry. */
  createSurveyPDF(survey: object): void {
    const request = { ...survey, customerId: this.#login.user.customerId };
    this.#download(
      '/documents/getCustomerDocuments',
      request,
      () => void this.#notices.show('No document is selected for the filled out survey.'),
    );
  }

  attachDocument(filled: CustomerDocument): Observable<MadeAttachment> {
    return this.#appServer.update('/messageAttachment/attachDocument', { ...filled, inputs: [] }, undefined);
  }

  /** The file that this label holds on the recipient's record. */
  createLabelAttachment(request: { tagId: number; placeholder: string }): Observable<MadeAttachment> {
    const { customerId } = this.#login.user;
    return this.#appServer.update('/messageAttachment/createLabelAttachment', { ...request, customerId }, undefined);
  }

  attachSurveyPDF(survey: object): Observable<MadeAttachment> {
    const { customerId } = this.#login.user;
    return this.#appServer.update(
      '/documents/getCustomerDocuments',
      { ...survey, customerId, isAttachment: true },
      undefined,
    );
  }

  #download(path: string, request: object, failed: (failure: unknown) => void): void {
    this.#appServer.update<MadeAttachment>(path, request, undefined).subscribe({
      next: ({ fileName, error }) => (error || !fileName ? failed(error) : this.#upload.downloadSecureFile(fileName)),
      error: failed,
    });
  }
}
