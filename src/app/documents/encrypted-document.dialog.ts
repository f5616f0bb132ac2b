/*
 * Exchanges the code that the user types for the document and shows it in the same dialog.
 * Submitting the form passes the code and the ids from the dialog's data to the upload service.
 * The blob that comes back goes into a signal, which makes the template swap the form for the
 * viewer. A failure only fills the error text, so the form stays and another code can be tried.
 */
import { Component, DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormGroup } from '@angular/forms';
import { finalize } from 'rxjs';

import { failureText, withTextBody } from '../core/notices/failure-text';
import { UploadService } from '../core/requests/upload.service';
import { injectDialog } from '../shared/dialogs/dialog';
import { preset } from '../shared/forms/controls';
import { formParts } from '../shared/forms/form-parts';
import { PdfViewerComponent } from '../shared/pdf/pdf-viewer.component';

/** Asks for the code that the user has got by e-mail, and shows the encrypted document. It can't be saved or printed. */
@Component({
  selector: 'app-encrypted-document',
  imports: [formParts, PdfViewerComponent],
  template: `
    @let file = documentFile();
    <app-dialog heading="Encrypted Document" [size]="file ? 'large' : 'small'" [cancel]="file ? 'Close' : 'Cancel'">
      @if (file) {
        <app-pdf-viewer [src]="file" [toolbar]="false" />
      } @else {
        <form id="encrypt-code" autocomplete="off" [formGroup]="form" (submit)="downloadDocument()">
          <p>Additional Security has been enabled to protect the contents of the this document.</p>
          <p>Please check your email and enter the code sent to you below:</p>
          <app-text-field label="Code" [control]="form.controls.encryptCode" />
          <p class="error" role="alert">{{ error() }}</p>
        </form>
      }
      @if (!file) {
        <button dialogActions matButton="filled" form="encrypt-code" [disabled]="!form.value.encryptCode?.trim()">
          View
        </button>
      }
    </app-dialog>
  `,
  styles: `
    app-pdf-viewer {
      height: 65vh;
    }
    p {
      margin: 0 0 1rem;
    }
    .error {
      margin: 0.5rem 0 0;
      color: var(--mat-sys-error);
    }
  `,
})
export class EncryptedDocumentComponent {
  readonly #destroyed = inject(DestroyRef);
  readonly #upload = inject(UploadService);
  /**
   * True while a request runs. The button depends only on the typed text and stays enabled
   * meanwhile, so this flag is what stops a second submit.
   */
  #isAsking = false;
  /**
   * `injectDownloadFile` opens the dialog only if at least one of the two ids is set.
   */
  readonly dialog = injectDialog<{ fileName: string; documentId: number | null; documentInstanceId: number | null }>();

  readonly form = new FormGroup({ encryptCode: preset('') });
  readonly error = signal('');
  readonly documentFile = signal<Blob | undefined>(undefined);

  downloadDocument(): void {
    const code = this.form.getRawValue().encryptCode.trim();
    if (!code || this.#isAsking) return;
    this.#isAsking = true;
    // The code doesn't count as unsaved input, so closing the dialog doesn't ask about it.
    this.form.markAsPristine();
    const { documentId, documentInstanceId } = this.dialog.data;
    // `finalize` also runs after an error, or when closing the dialog ends the subscription, so
    // the flag can't stay set and block the next attempt.
    this.#upload
      .downloadEncryptedFile2(code, documentId, documentInstanceId)
      .pipe(
        takeUntilDestroyed(this.#destroyed),
        finalize(() => (this.#isAsking = false)),
      )
      .subscribe({
        next: (bytes) => this.documentFile.set(bytes),
        // The failure's body is made readable through a promise, so the text appears slightly
        // after the request has failed.
        error: (failure: unknown) =>
          void withTextBody(failure).then((readable) => this.error.set(failureText(readable))),
      });
  }
}
