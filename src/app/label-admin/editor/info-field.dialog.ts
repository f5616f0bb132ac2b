/*
 * Edits one additional text of a label in a small dialog, with a shared Editor that handles the
 * form. The row's id in the dialog data decides the path: with an id there is a stored row and the
 * save is an edit, without one the save is an addition. The dialog closes after a successful save.
 */
import { Component, inject } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { map } from 'rxjs';

import { basedOn } from '../../core/requests/version.model';
import { LabelAdminService } from '../../labels/label-admin.service';
import type { AdditionalInfoField } from '../../labels/label.model';
import { injectDialog } from '../../shared/dialogs/dialog';
import { required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { editedRow } from '../../shared/forms/edited-row';
import { filledIn } from '../../shared/forms/sent-values';

/** Adds or renames an additional text of a label. Each value of the label can have such a text. */
@Component({
  selector: 'app-info-field',
  imports: [formParts],
  template: `
    <app-dialog size="small" [heading]="dialog.data.infolabel ?? 'Add Text'">
      <form [formGroup]="form" [appForm]="editor">
        <app-text-field label="Label" [control]="form.controls.infolabel" [errors]="errors" />
        <app-text-field label="Placeholder" [control]="form.controls.placeholderident" [errors]="errors" />
      </form>
      <app-save-bar [editor]="editor" />
    </app-dialog>
  `,
})
export class InfoFieldDialogComponent {
  readonly #service = inject(LabelAdminService);
  readonly dialog = injectDialog<AdditionalInfoField & { tagId: number }>();

  readonly errors = { required: 'Label and Placeholder are required' };
  readonly form = new FormGroup({ infolabel: required(), placeholderident: required() });
  /**
   * For an existing text, the current rows come from the newest version of the label, and a label
   * that isn't found counts as having none.
   */
  readonly editor = new Editor({
    form: this.form,
    ...editedRow<AdditionalInfoField>(
      () => (this.dialog.data.lnktagadditionalinfoId ? this.dialog.data : undefined),
      'lnktagadditionalinfoId',
      () => this.#service.getNewestLabel(this.dialog.data.tagId).pipe(map((label) => label?.addInfo ?? [])),
    ),
    // The entered values are laid over the dialog data, because the ids of the label and the row
    // aren't in the form but are needed in the request.
    save: (values, stored) => this.submitAddInfo(basedOn(stored, { ...this.dialog.data, ...filledIn(values) })),
    saved: () => this.dialog.close(),
  });

  /**
   * An id of 0 or a missing one leads to an addition. The editor above uses the same test for a
   * stored row, so the two must stay alike.
   */
  submitAddInfo(field: AdditionalInfoField & { tagId: number }) {
    return field.lnktagadditionalinfoId
      ? this.#service.editAdditionalInfo(field)
      : this.#service.addAdditionalInfo(field);
  }
}
