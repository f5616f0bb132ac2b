/*
 * Lets the user choose a document template, and shows it filled in for the stay or contact in the
 * dialog's data or makes a PDF of it. Both buttons go through `#fill`, which requests the filled
 * template and hands it to the given callback. Nothing is kept between them: a download after a
 * preview requests the template again.
 */
import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';

import { NoticeService } from '../core/notices/notice.service';
import type { CustomerDocument } from '../documents/document.model';
import { DocumentsService } from '../documents/documents.service';
import { injectDialog } from '../shared/dialogs/dialog';
import { DialogComponent } from '../shared/dialogs/dialog.component';
import { SelectFieldComponent } from '../shared/fields/select-field.component';
import { optional } from '../shared/forms/controls';
import { ForeignHtmlComponent } from '../shared/html/foreign-html.component';
import { ListStateComponent } from '../shared/lists/list-state.component';

/** Shows a document template, filled in for a record. It can be downloaded as a PDF. */
@Component({
  selector: 'preview-document',
  imports: [DialogComponent, ForeignHtmlComponent, ListStateComponent, MatButton, SelectFieldComponent],
  template: `
    <app-dialog heading="Preview Document" cancel="Close" size="large">
      <app-list-state what="documents" icon="description" [list]="templates">
        <div class="choice">
          <app-select-field
            label="Document"
            optionValue="customerDocumentId"
            optionText="documentName"
            [options]="templates.rows()"
            [control]="chosen"
            (chosen)="chosen.markAsPristine()"
          />
          <button matButton="filled" [disabled]="!chosen.value" (click)="previewDocument()">Preview</button>
          <button matButton="outlined" [disabled]="!chosen.value" (click)="downloadDocument()">Download</button>
        </div>
      </app-list-state>
      @if (messagePreview() !== undefined) {
        <app-foreign-html [html]="messagePreview()" />
      }
    </app-dialog>
  `,
  styles: `
    .choice {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 0.5rem;
    }
    app-select-field {
      flex: 1 1 16rem;
    }
    app-foreign-html {
      margin-top: 1rem;
      padding: 1rem 1.5rem;
      border: 1px solid var(--mat-sys-outline-variant);
      border-radius: 0.5rem;
    }
  `,
})
export class PreviewDocumentComponent {
  readonly #documents = inject(DocumentsService);
  readonly #notices = inject(NoticeService);
  readonly dialog = injectDialog<{ guestId: number | null; guestMasterId: number | null }>();

  /**
   * The list belongs to the service, and the constructor asks the service to load it.
   */
  readonly templates = this.#documents.templates;
  /**
   * Both buttons are disabled while this is empty. The methods below rely on that when they use
   * its value without a check.
   */
  readonly chosen = optional<number>();
  /**
   * Undefined hides the preview area. An empty string still shows it, without content.
   */
  readonly messagePreview = signal<string | undefined>(undefined);

  constructor() {
    this.#documents.getDocuments(true);
  }

  previewDocument(): void {
    // Also replaces the preview of a template chosen before, so that it isn't taken for the new
    // one.
    this.messagePreview.set('loading...');
    // A result without a document leaves an empty area, whereas a failure removes the area
    // together with the loading text.
    this.#fill(
      (filled) => this.messagePreview.set(filled?.documentHTML ?? ''),
      () => this.messagePreview.set(undefined),
    );
  }

  downloadDocument(): void {
    const { guestId, guestMasterId } = this.dialog.data;
    // The name is looked up in the loaded list by the chosen id, because the control holds nothing
    // but the id.
    const { documentName } = this.templates
      .rows()
      .find(({ customerDocumentId }) => customerDocumentId === this.chosen.value)!;
    // In this request, the field can also contain the id of a contact.
    const record = { customerGuestInstanceId: guestId ?? guestMasterId };
    // If the server returns no filled template, no PDF is requested. There is no second callback,
    // as a download has no loading text to take away.
    this.#fill(
      (filled) =>
        filled && this.#documents.createPDFFromDocument({ documentName, documentHTML: filled.documentHTML, ...record }),
    );
  }

  /**
   * Requests the chosen template with the ids of the record and calls `use` with the result. If
   * the request fails, `failed` runs first to tidy up the caller's state, then the notice is
   * shown.
   */
  #fill(use: (filled: CustomerDocument | undefined) => void, failed?: () => void): void {
    const { guestId: customerGuestInstanceId, guestMasterId: GuestMasterId } = this.dialog.data;
    this.#documents
      .parseDocument({ customerDocumentId: this.chosen.value!, customerGuestInstanceId, GuestMasterId })
      .subscribe({
        // The answer is a list, of which the first element counts. For an empty list, `use` gets
        // undefined and has to handle it.
        next: ([filled]) => use(filled),
        error: (failure: unknown) => {
          failed?.();
          this.#notices.failed(failure);
        },
      });
  }
}
