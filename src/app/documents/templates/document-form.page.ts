/*
 * Edits one document template, either a stored one or a new one. The id from the address decides
 * what the editor loads; the editor then fills the form, asks `prepare` before saving, and returns
 * to the list afterwards. The signature pad is separate from the form's fields: it starts with the
 * stored signature, and its result is copied into the form by `takeSignature`.
 */
import { Location } from '@angular/common';
import { Component, computed, inject, input, numberAttribute, viewChild } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { Router } from '@angular/router';

import { NoticeService } from '../../core/notices/notice.service';
import { PlaceholderInsertComponent } from '../../placeholders/placeholder-insert.component';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { optional, preset, required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { changes } from '../../shared/forms/sent-values';
import { CounterSignatureComponent } from '../../shared/signature/counter-signature.component';
import type { CounterSignatureRecord } from '../../shared/signature/counter-signature.model';
import type { CustomerDocument } from '../document.model';
import { DocumentsService } from '../documents.service';

const redactedQuestion = {
  title: 'Confirm Redacted Fields',
  message:
    'Redacted fields have been detected, but the document has not been set to Encrypted. This will result in the fields not having any effect. Would you like to continue anyway?',
};

/** The form of a document template. If the address has no id, it creates a new one. */
@Component({
  selector: 'app-document-form',
  imports: [CounterSignatureComponent, formParts, PlaceholderInsertComponent],
  templateUrl: './document-form.page.html',
  styles: `
    section {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: 0.875rem;
    }
    section h2,
    p {
      margin: 0;
    }
    p {
      color: var(--mat-sys-on-surface-variant);
    }
  `,
})
export class DocumentFormComponent {
  readonly #dialogs = injectDialogs();
  readonly #documents = inject(DocumentsService);
  readonly #location = inject(Location);
  readonly #notices = inject(NoticeService);
  readonly #router = inject(Router);

  /**
   * A missing id or one that isn't a number becomes 0, which the rest of the page treats as a new
   * template: "12" gives 12, "abc" gives 0.
   */
  readonly documentId = input(0, { transform: (id: unknown) => numberAttribute(id, 0) });

  protected readonly listAddress = '/main/manage/documents';
  private readonly pad = viewChild<CounterSignatureComponent>(CounterSignatureComponent);
  readonly form = new FormGroup({
    documentName: required(),
    documentHTML: required(),
    requireSignature: preset(true),
    multipleSigners: optional<boolean>(),
    requirePrintedName: optional<boolean>(),
    requireDate: optional<boolean>(),
    counterSign: optional<boolean>(),
    counterSignManually: optional<boolean>(),
    counterSignature: optional(),
    counterSignatureData: optional(),
    counterSignaturePrint: optional(),
    encryptDocument: optional<boolean>(),
    includeUnencrypted: optional<boolean>(),
    active: preset(true),
  });
  readonly editor = new Editor({
    form: this.form,
    // The two flags are turned into real booleans, so a missing value, null or 0 from the server
    // becomes `false` in the form.
    values: (template: CustomerDocument) => ({
      ...template,
      requireSignature: Boolean(template.requireSignature),
      active: Boolean(template.active),
    }),
    load: () => (this.documentId() ? this.#documents.activeDocument(this.documentId()) : undefined),
    // Asks only if the text contains `redacted]` and encryption is off; in all other cases the
    // expression is true without a dialog. Only the end of the marker is compared, in lower case,
    // so whatever stands before it doesn't matter.
    prepare: ({ documentHTML, encryptDocument }) =>
      !documentHTML?.includes('redacted]') || encryptDocument || this.#dialogs.confirm(redactedQuestion),
    // The changed values are laid over the stored template, so fields for which the form has no
    // control are sent back as they were. For a new template, nothing is stored and the comparison
    // is with an empty object.
    save: (values, stored) => this.#documents.saveDocument({ ...stored, ...changes(values, stored ?? {}) }),
    saved: () => {
      void this.#notices.show('Saved Document');
      void this.#router.navigateByUrl(this.listAddress);
    },
  });
  /**
   * Uses the stored name, so the heading doesn't change while the user types another one.
   */
  readonly heading = computed(
    () => this.editor.stored()?.documentName ?? (this.documentId() ? 'Document' : 'New Document'),
  );

  protected readonly showsPad = computed(() => {
    const { requireSignature, counterSign, counterSignManually } = this.editor.values();
    return Boolean(requireSignature && counterSign && !counterSignManually);
  });
  /** The stored signature, with which the signature pad starts whenever it appears. */
  protected readonly signatureData = computed((): CounterSignatureRecord => {
    // These two reads exist for their dependencies. `form.value` isn't a signal, so without them
    // the first result would be kept, even after another template is loaded or the pad appears
    // again.
    this.showsPad();
    this.editor.stored();
    const { counterSignatureData, counterSignaturePrint } = this.form.value;
    return { counterSignatureData, counterSignaturePrint };
  });

  protected takeSignature(): void {
    // Needed because `patchValue` doesn't mark a form as changed when code calls it.
    this.form.markAsDirty();
    // Requires that the pad is on the page; while it is hidden, `pad()` is undefined.
    this.form.patchValue(this.pad()!.getSig());
  }

  backClicked(): void {
    this.#location.back();
  }
}
