/*
 * Sends the requests of the public document pages and adds the guest's identity from the cookies.
 * Requests that return data go through one shared post, which shows the submit block while it runs
 * and unwraps the reply. The two downloads bypass it: they expect a blob and show no block. The
 * cookies are read again for each request, so no guest data is kept here.
 */
import { HttpClient } from '@angular/common/http';
import { DOCUMENT, inject, Injectable } from '@angular/core';
import { defer, finalize, map, type Observable } from 'rxjs';

import { environment } from '../../../environments/environment';
import { injectSubmitBlock } from '../../core/notices/submit-block.component';
import { answerOf } from '../../core/requests/reply';
import type { DocumentInputValue, PublicDocumentInstance, SubmittedDocumentFile } from '../public-document.model';

interface SignerLink {
  documentUUID: string;
  signerUUID?: string;
}

interface Submission extends SignerLink {
  displayHTML: string;
  inputs: DocumentInputValue[];
  signature: string;
  printedName?: string;
  signedDate?: string;
}

/** The requests of the public pages. No user is signed in here, but there may be cookies from the guest's own web session. */
@Injectable({ providedIn: 'root' })
export class DocumentSignService {
  readonly #document = inject(DOCUMENT);
  readonly #http = inject(HttpClient);
  readonly #cover = injectSubmitBlock();

  getDocumentInstance(link: SignerLink): Observable<PublicDocumentInstance> {
    return this.#post('getDocumentInstanceFromUUID', link);
  }

  saveDocumentInstanceSignature(submission: Submission): Observable<unknown> {
    return this.#post('saveDocumentInstanceSignature', submission);
  }

  viewDocumentByUUID(link: {
    documentInstanceUUID: string;
    documentAuthorizedViewerUUID?: string;
  }): Observable<SubmittedDocumentFile[]> {
    const files = this.#post<SubmittedDocumentFile[]>('viewDocumentByUUID', link);
    // If there are no files, the reply may be null or empty.
    return files.pipe(map((sent) => (Array.isArray(sent) ? sent : [])));
  }

  downloadNormalDocument(fileName: string): Observable<Blob> {
    // Encoding keeps a name with a slash or a question mark within one path segment.
    const address = `${environment.serverURL}/upload/secure/${encodeURIComponent(fileName)}`;
    return this.#http.get(address, { headers: this.#guest().headers, responseType: 'blob' });
  }

  downloadEncryptedDocument(request: {
    encryptCode: string;
    submittedDocumentId: number;
    documentAuthorizedViewerUUID?: string;
  }): Observable<Blob> {
    const { ids, headers } = this.#guest();
    const address = `${environment.serverURL}/documentInstance/getDecryptedDocument/`;
    // The ids come last, so they win over request fields of the same name. An id without a cookie
    // is undefined and is left out of the JSON.
    return this.#http.post(address, { ...request, ...ids }, { headers, responseType: 'blob' });
  }

  #post<T>(operation: string, fields: object): Observable<T> {
    // `defer` puts off reading the cookies and showing the block until someone subscribes. The
    // function that `#cover` returns then runs on completion, error or unsubscribing.
    return defer(() => {
      const { ids, headers } = this.#guest();
      const address = `${environment.serverURL}/documentInstance/${operation}`;
      return this.#http.post(address, { ...fields, ...ids }, { headers }).pipe(finalize(this.#cover()));
    }).pipe(map((reply) => answerOf(reply) as T));
  }

  #guest() {
    const pairs = this.#document.cookie.split('; ');
    // The equals sign is part of the comparison, so "guestId" doesn't match "guestIdOld=5". The
    // value is everything after it, including further equals signs, or undefined without such a
    // cookie.
    const cookie = (name: string) => pairs.find((pair) => pair.startsWith(`${name}=`))?.slice(name.length + 1);
    const [guestId, token] = [cookie('guestId'), cookie('guestAuthenticationToken')];
    const headers: Record<string, string> = {};
    // Needs both cookies, otherwise the request goes out without this header. For the id 42 and
    // the token "abc", the encoded text is "guestWeb&&&42&&&abc".
    if (guestId && token) headers['Authorization'] = `Bearer ${btoa(`guestWeb&&&${guestId}&&&${token}`)}`;
    return { headers, ids: { customerGuestInstanceId: guestId, customerId: cookie('customerId') } };
  }
}
