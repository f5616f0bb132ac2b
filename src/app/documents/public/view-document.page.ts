/*
 * Fetches the list of copies behind a link and shows one of them as a PDF. An effect on the link's
 * ids requests the list. If no copy in it is encrypted, the plain one is downloaded at once;
 * otherwise the form waits for a code. Either download ends in `shown`, from which the viewer gets
 * its bytes. Failures end in `error` and `advice`, and a retry runs the effect again from an empty
 * state.
 */
import type { HttpErrorResponse } from '@angular/common/http';
import { Component, computed, effect, inject, input, signal } from '@angular/core';
import type { Subscription } from 'rxjs';

import { failureText, withTextBody } from '../../core/notices/failure-text';
import { PdfViewerComponent } from '../../shared/pdf/pdf-viewer.component';
import type { SubmittedDocumentFile } from '../public-document.model';
import { DocumentSignService } from './document-sign.service';

/**
 * The page on which an authorized viewer reads a submitted document: the unencrypted copy, or the encrypted one after entering
 * a code from an e-mail.
 */
@Component({
  selector: 'app-view-document',
  imports: [PdfViewerComponent],
  template: `
    @if (error() || encrypted()) {
      <form class="sheet" novalidate (submit)="$event.preventDefault()">
        <div class="errors" role="alert">
          @if (error()) {
            <p>{{ error() }}</p>
          }
          @if (advice()) {
            <p>{{ advice() }}</p>
          }
        </div>
        @if (encrypted(); as copy) {
          <p>
            This document is encrypted. An access code has been sent to your email. Please enter it below to view the
            document.
          </p>
          @if (plain()) {
            <p>You can also view the redacted document by clicking the button below without entering a code.</p>
          }
          <div class="fields">
            <label>Decryption Code<input #code autocomplete="one-time-code" /></label>
            <button class="primary" (click)="viewDocument(copy, code.value.trim())">View Document</button>
          </div>
          <p role="status" class="notice">{{ shown()?.isEncrypted ? 'Viewing Encrpyted Document' : '' }}</p>
        } @else {
          <button class="primary" type="button" (click)="load()">Try again</button>
        }
      </form>
    }
    @if (shown(); as file) {
      <app-pdf-viewer [src]="file.bytes" />
    }
  `,
  styles: `
    @use 'sheet';

    form.sheet {
      margin-bottom: 0.5rem;
      padding-block: 0.5rem;
    }
    .errors:has(p) {
      margin-bottom: 1rem;
    }
    .notice {
      color: var(--success);
    }
    app-pdf-viewer {
      height: 95vh;
      margin: 0.5rem;
    }
  `,
})
export class ViewDocumentComponent {
  readonly #docSign = inject(DocumentSignService);
  /**
   * The latest download of a copy. Encrypted and plain downloads share this field, so one
   * `unsubscribe` cancels whichever is running.
   */
  #request?: Subscription;

  readonly documentInstanceUUID = input.required<string>();
  readonly documentAuthorizedViewerUUID = input<string>();

  readonly #attempt = signal(0);
  readonly #files = signal<SubmittedDocumentFile[]>([]);
  readonly encrypted = computed(() => this.#files().find(({ encrypted }) => encrypted));
  readonly plain = computed(() => this.#files().find(({ encrypted }) => !encrypted));
  readonly shown = signal<{ bytes: Blob; isEncrypted: boolean } | undefined>(undefined);
  readonly error = signal('');
  /** Further advice below the error, if even the correct code wouldn't work. */
  readonly advice = signal('');

  constructor() {
    effect((onCleanup) => {
      // Read just to make the effect depend on it. `load()` can then repeat the request although
      // the link's ids are unchanged.
      this.#attempt();
      const link = {
        documentInstanceUUID: this.documentInstanceUUID(),
        documentAuthorizedViewerUUID: this.documentAuthorizedViewerUUID(),
      };
      // The state of the previous link or attempt is cleared before the new answer arrives, so
      // that an old document doesn't stay on show under a new link.
      this.#files.set([]);
      this.shown.set(undefined);
      this.#say('');
      const loading = this.#docSign.viewDocumentByUUID(link).subscribe({
        next: (files) => {
          this.#files.set(files);
          if (!files.length) this.#say("The document isn't signed yet. Open this link again when it is signed.");
          else if (!this.encrypted()) this.#showPlain();
        },
        error: (failure: unknown) => this.#say(failureText(failure)),
      });
      // Runs before the effect's next run and when the page is destroyed. The array is built only
      // then, so it holds the download that is current at that time, not the one from when the
      // effect started.
      onCleanup(() => [loading, this.#request].forEach((request) => request?.unsubscribe()));
    });
  }

  load(): void {
    this.#attempt.update((attempt) => attempt + 1);
  }

  viewDocument({ submittedDocumentId }: SubmittedDocumentFile, encryptCode: string): void {
    this.#request?.unsubscribe();
    // An empty code means the plain copy. If there is none, nothing changes on the page.
    if (!encryptCode) return this.#showPlain();
    const request = {
      encryptCode,
      submittedDocumentId,
      documentAuthorizedViewerUUID: this.documentAuthorizedViewerUUID(),
    };
    this.#request = this.#docSign.downloadEncryptedDocument(request).subscribe({
      next: (bytes) => {
        this.#say('');
        this.shown.set({ bytes, isEncrypted: true });
      },
      error: async (failure: HttpErrorResponse) => {
        const reason = failureText(await withTextBody(failure));
        // A status from 400 to 500 shows the fixed text about the code, whatever the server said.
        // Others show their own reason, such as 503, or 0 when no answer came. With 429, the
        // reason is added as advice below the fixed text.
        if (failure.status < 400 || failure.status > 500) this.#say(reason);
        else this.#say('Invlid Code Entered', failure.status === 429 ? reason : '');
      },
    });
  }

  /**
   * Downloads the first unencrypted copy, if there is one. It doesn't cancel an earlier download
   * itself: `viewDocument` and the effect's cleanup do that beforehand.
   */
  #showPlain(): void {
    const copy = this.plain();
    if (!copy) return;
    this.#request = this.#docSign.downloadNormalDocument(copy.documentFile).subscribe({
      next: (bytes) => this.shown.set({ bytes, isEncrypted: false }),
      error: async (failure: unknown) => this.#say(failureText(await withTextBody(failure))),
    });
  }

  /**
   * Sets both texts together, so advice from an earlier failure disappears unless it is passed
   * again. An empty `error` clears both.
   */
  #say(error: string, advice = ''): void {
    this.error.set(error);
    this.advice.set(advice);
  }
}
