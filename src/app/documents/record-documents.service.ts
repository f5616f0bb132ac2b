/*
 * Turns each operation on a stay's documents into one request to the app server. Reading goes
 * through `query`, the change of a status through `update`, and the other changes through one
 * private method that adds the customer's id. The service keeps no documents itself, so callers
 * get the server's answer as an observable and hold the state.
 */
import { inject, Injectable } from '@angular/core';
import type { Observable } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { versionOf } from '../core/requests/version.model';
import { LoginService } from '../core/session/login.service';
import type { JourneyEntry } from '../records/open-record.model';
import type { CounterSignatureRecord } from '../shared/signature/counter-signature.model';
import type { DocumentInstance, DocumentMessageRequest, DocumentSigner, SignerChoice } from './document-instance.model';

/** Loads, saves and sends the documents that the guests of a stay sign. */
@Injectable({ providedIn: 'root' })
export class RecordDocumentsService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  getRecordDocuments(customerGuestInstanceId: number): Observable<DocumentInstance[]> {
    return this.#appServer.query('/documentInstance/getDocumentInstances', { customerGuestInstanceId });
  }

  saveRecordDocument(instance: DocumentInstance): Observable<unknown> {
    // `asOf` comes after the spread, so the version computed from the instance replaces any `asOf`
    // that it already has.
    return this.#postAsCustomer('saveDocumentInstance', { ...instance, asOf: versionOf(instance) });
  }

  updateAuthorizedViewers(instance: Partial<DocumentInstance>): Observable<unknown> {
    // The fields are picked one by one, so other changes in the given instance, such as to its
    // text, aren't sent along with the viewers.
    return this.#postAsCustomer('saveDocumentInstanceViewers', {
      documentInstanceAuthorizedViewers: instance.documentInstanceAuthorizedViewers,
      documentInstanceId: instance.documentInstanceId,
      documentInstanceStatusId: instance.documentInstanceStatusId,
      viewerCustomerMessageId: instance.viewerCustomerMessageId,
      customerGuestInstanceId: instance.customerGuestInstanceId,
      asOf: versionOf(instance),
    });
  }

  /** Asks the server which person a choice means. The request is the same for signers and viewers. */
  checkRecordDocumentSigner(choice: SignerChoice, customerGuestInstanceId: number): Observable<DocumentSigner[]> {
    // The server takes a list of signers, so the single choice is wrapped in an array. The
    // customer's id is added here because this query doesn't go through `#postAsCustomer`.
    const request = { secondarySigners: [choice], customerGuestInstanceId, customerId: this.#login.user.customerId };
    return this.#appServer.blocking(this.#appServer.query('/documentInstance/documentInstanceSignerInfo', request));
  }

  updateDocumentInstanceStatus(
    { documentInstanceId }: DocumentInstance,
    documentInstanceStatusId: number,
  ): Observable<unknown> {
    return this.#appServer.update(
      '/documentInstance/updateDocumentInstanceStatus',
      {
        documentInstanceId,
        documentInstanceStatusId,
      },
      undefined,
    );
  }

  resendMessage(request: DocumentMessageRequest): Observable<unknown> {
    return this.#postAsCustomer('sendDocumentMessage', request);
  }

  saveCounterSignature(
    request: JourneyEntry & CounterSignatureRecord & { orderId: JourneyEntry['id'] },
  ): Observable<unknown> {
    return this.#postAsCustomer('saveCounterSignature', request);
  }

  /**
   * The customer's id is read at the time of the call and placed after the body, so the logged-in
   * user's id wins: a body with `customerId: 5` is sent with 7 if the user belongs to customer 7.
   */
  #postAsCustomer<T>(operation: string, body: object): Observable<T> {
    return this.#appServer.post(`/documentInstance/${operation}`, { ...body, customerId: this.#login.user.customerId });
  }
}
