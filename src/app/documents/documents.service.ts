import { inject, Injectable } from '@angular/core';
import { map, type Observable, tap } from 'rxjs';

import { notConfirmed } from '../core/notices/failure-text';
import { NoticeService } from '../core/notices/notice.service';
import { AppServerService } from '../core/requests/app-server.service';
import { LoadedList } from '../core/requests/loaded-list';
import { UploadService } from '../core/requests/upload.service';
import { versionOf } from '../core/requests/version.model';
import { LoginService } from '../core/session/login.service';
import type { JourneyEntry } from '../records/open-record.model';
import type { CustomerDocument } from './document.model';

/** An attachment that the server has created. */
interface MadeAttachment {
  messageAttachmentId?: number;
  fileName: string;
  error?: unknown;
}

/** Loads and saves the customer's document templates, and creates PDFs and attachments from them. */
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

  /** Loads the templates: only active ones, only inactive ones, or all if it is called without an argument. */
  getDocuments(docStatus: boolean | null = null): void {
    this.templates.load(docStatus);
  }

  /** Loads the newest version of a template for its form, because a colleague may have changed it since the list was loaded. */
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
          const place = this.documents.findIndex(
            (document) => document.customerDocumentId === saved.customerDocumentId,
          );
          this.templates.set(place < 0 ? [...this.documents, saved] : this.documents.with(place, saved));
        }),
      );
  }

  /**
   * Loads a template that is filled in for the record whose id is in the request. The list is empty if there is nothing to
   * show.
   */
  parseDocument<T extends { customerDocumentId: number }>(request: T): Observable<CustomerDocument[]> {
    const { customerId } = this.#login.user;
    return this.#appServer.blocking(
      this.#appServer.query('/documents/getCustomerDocuments', { customerId, ...request }),
    );
  }

  /** Downloads a filled-in document as a PDF. */
  createPDFFromDocument(filled: Pick<CustomerDocument, 'documentName' | 'documentHTML'>): void {
    this.#download('/documents/createPDFFormDocument', filled, (failure) => this.#notices.failed(failure));
  }

  /** Downloads a submitted survey as a PDF. `survey` is its journey entry. */
  createSurveyPDF(survey: JourneyEntry): void {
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

  /** Creates an attachment from the file that the recipient's record has in this label. */
  createLabelAttachment(request: { tagId: number; placeholder: string }): Observable<MadeAttachment> {
    const { customerId } = this.#login.user;
    return this.#appServer.update('/messageAttachment/createLabelAttachment', { ...request, customerId }, undefined);
  }

  attachSurveyPDF(survey: JourneyEntry): Observable<MadeAttachment> {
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
