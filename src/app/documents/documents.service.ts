import { inject, Injectable } from '@angular/core';
import { BehaviorSubject, type Observable } from 'rxjs';

import { AppServerService } from '../core/app-server.service';
import { LoginService } from '../core/login.service';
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

  readonly documentList = new BehaviorSubject<CustomerDocument[]>([]);

  constructor() {
    this.#login.sessionEnded.subscribe(() => this.documentList.next([]));
  }

  get documents(): CustomerDocument[] {
    return this.documentList.value;
  }

  /** Active templates, inactive ones, or without an argument all. */
  getDocuments(docStatus: boolean | null = null): void {
    const { customerId } = this.#login.user;
    this.#appServer.post<CustomerDocument[]>('/documents/getCustomerDocuments', { customerId, docStatus }).subscribe({
      next: (documents) => this.documentList.next(documents),
      error: (failure: unknown) => console.error(failure),
    });
  }

  /** The template filled for the record whose fields stand beside its id; an empty list when there is nothing to show. */
  parseDocument<T extends { customerDocumentId: number }>(request: T): Observable<CustomerDocument[]> {
    const { customerId } = this.#login.user;
    return this.#appServer.post('/documents/getCustomerDocuments', { customerId, ...request });
  }

  attachDocument(filled: CustomerDocument): Observable<MadeAttachment> {
    return this.#appServer.post('/messageAttachment/attachDocument', { ...filled, inputs: [] });
  }

  /** The file that this label holds on the recipient's record. */
  createLabelAttachment(request: { tagId: number; placeholder: string }): Observable<MadeAttachment> {
    const { customerId } = this.#login.user;
    return this.#appServer.post('/messageAttachment/createLabelAttachment', { ...request, customerId });
  }

  attachSurveyPDF(survey: object): Observable<MadeAttachment> {
    const { customerId } = this.#login.user;
    return this.#appServer.post('/documents/getCustomerDocuments', { ...survey, customerId, isAttachment: true });
  }
}
