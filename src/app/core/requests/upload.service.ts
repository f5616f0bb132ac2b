import { inject, Injectable } from '@angular/core';
import { filter, fromEvent, merge, type Observable, of, tap } from 'rxjs';

import { NoticeService } from '../notices/notice.service';
import { AppServerService } from './app-server.service';
import { LoginService } from '../session/login.service';

/** `fileName` is the name under which the server has stored the file. */
export interface UploadReply {
  fileName: string;
}

export interface MessageAttachmentUpload {
  /** The contents as base64 text. */
  fileData: string;
  fileName: string;
  fileType: string;
}

/** Uploads and downloads files. */
@Injectable({ providedIn: 'root' })
export class UploadService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  /** Files that are uploaded already. They aren't uploaded again when a form has to be saved a second time. */
  readonly #stored = new WeakMap<File, UploadReply>();

  /** Emits when the connection may be back, so that failed uploads can be repeated. */
  readonly reachable: Observable<unknown> = merge(fromEvent(window, 'online'), this.#appServer.listening);

  /** Uploads any file. A secure file can be opened only by the customer's own staff. */
  uploadImage(file: File, secure = false): Observable<UploadReply> {
    return this.#send('/upload/image/', file, secure);
  }

  /** The same in the background. */
  uploadBeside(file: File): Observable<UploadReply> {
    return this.#once(file, this.#appServer.uploadBeside('/upload/image/', formWith(file, false)));
  }

  uploadFile(file: File): Observable<UploadReply> {
    return this.#send('/upload/file/', file);
  }

  getSecureFile(fileName: string): Observable<Blob> {
    return this.#appServer.getFile(`/upload/secure/${encodeURIComponent(fileName)}`);
  }

  downloadSecureFile(fileName: string, savedAs = shownFileName(fileName)): void {
    this.#save(this.getSecureFile(fileName), savedAs);
  }

  /** First step: the server mails a code for the document to the user. The second step needs this code. */
  downloadEncryptedFile1(submittedDocumentId: number | null, documentInstanceId: number | null): Observable<unknown> {
    const { customerId } = this.#login.user;
    return this.#appServer.update(
      '/documents/createEncrpytCode/',
      {
        submittedDocumentId,
        documentInstanceId,
        customerId,
      },
      undefined,
    );
  }

  downloadEncryptedFile2(
    encryptCode: string,
    submittedDocumentId: number | null,
    documentInstanceId: number | null,
  ): Observable<Blob> {
    const { userId, customerId } = this.#login.user;
    const request = { encryptCode, submittedDocumentId, documentInstanceId, userId, customerId };
    return this.#appServer.getFile('/documents/getDecryptedDocument/', request);
  }

  uploadAttachment(request: MessageAttachmentUpload): Observable<{ messageAttachmentId: number }> {
    return this.#appServer.update('/messageAttachment/addMessageAttachment', request, undefined, true);
  }

  downloadAttachment(attachment: { fileName: string }): void {
    this.#save(this.#appServer.getFile('/messageAttachment/downloadAttachment', attachment), attachment.fileName);
  }

  /** Offers the bytes to the browser as a download. */
  downloadFile(bytes: Blob, fileName?: string | null): void {
    const link = document.createElement('a');
    link.href = URL.createObjectURL(bytes);
    link.target = '_blank';
    link.download = fileName || 'unknown';
    link.click();
    // By then the browser has saved the file. Without this, the bytes would stay in memory.
    setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
  }

  /** Ends without a reply when the sign-in has run out: nothing was stored then. */
  #send(path: string, file: File, secure = false): Observable<UploadReply> {
    return this.#once(file, this.#appServer.update<UploadReply>(path, formWith(file, secure), undefined, true));
  }

  #once(file: File, upload: Observable<UploadReply>): Observable<UploadReply> {
    const stored = this.#stored.get(file);
    if (stored) return of(stored);
    return upload.pipe(
      filter(({ fileName }) => Boolean(fileName)),
      tap((reply) => this.#stored.set(file, reply)),
    );
  }

  #save(contents: Observable<Blob>, fileName: string): void {
    contents.subscribe({
      next: (bytes) => this.downloadFile(bytes, fileName),
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }
}

/** The file store puts a random part into every name, which tells nobody anything. */
export const shownFileName = (fileName: string): string =>
  fileName.replace(/-[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}/, '');

/** Whether this is the name of a picture that every browser shows. */
export const isPictureName = (fileName: string): boolean => /\.(jpe?g|bmp|png|gif|JPE?G|BMP|PNG|GIF)$/.test(fileName);

function formWith(file: File, secure: boolean): FormData {
  const form = new FormData();
  if (secure) form.set('secure', 'true');
  form.set('file', file, file.name);
  return form;
}
