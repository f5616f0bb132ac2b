import { Component, inject } from '@angular/core';
import { FormGroup } from '@angular/forms';

import type { CustomerDocument } from '../../documents/document.model';
import { DocumentsService } from '../../documents/documents.service';
import { injectDialog } from '../../shared/dialogs/dialog';
import { preset } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import type { MessageAttachment } from '../message.model';

/** Shows a document that was filled in for the recipient. Users can edit it before it is attached. */
@Component({
  selector: 'app-document-editor',
  imports: [formParts],
  template: `
    <app-dialog size="full" [heading]="dialog.data.documentName">
      <form [formGroup]="form" [appForm]="editor">
        <app-rich-text label="Document" formControlName="documentHTML" />
      </form>
      <app-save-bar [editor]="editor" />
    </app-dialog>
  `,
  styles: 'form { max-width: none; }',
})
export class DocumentEditorComponent {
  readonly #documents = inject(DocumentsService);
  readonly dialog = injectDialog<CustomerDocument, MessageAttachment>();

  readonly form = new FormGroup({ documentHTML: preset(this.dialog.data.documentHTML ?? '') });
  readonly editor = new Editor({
    form: this.form,
    save: (values) => this.#documents.attachDocument({ ...this.dialog.data, ...values }),
    saved: (attached) => this.dialog.close(attached),
  });
}
