/*
 * Offers details for a contact or company label and closes with the label's placeholder, extended
 * by the chosen detail. The options combine fixed fields with custom labels, which are requested
 * on opening and appear once the service's rows change. The editor passes the choice to
 * `withSubField`, and its result goes back to the opener.
 */
import { Component, computed, inject } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { of } from 'rxjs';

import { isOn } from '../core/stored-values.model';
import { type Label, LabelValueType, ModuleId } from '../labels/label.model';
import { LabelsService } from '../labels/labels.service';
import { injectDialog } from '../shared/dialogs/dialog';
import { optional } from '../shared/forms/controls';
import { Editor } from '../shared/forms/editor';
import { formParts } from '../shared/forms/form-parts';
import { companyFields, contactFields } from './sub-fields.model';
import { withSubField } from './tokens';

/**
 * What the opener passes in: `tagValueTypeId` decides which details are offered, while `value` and
 * `placeholderType` go into the resulting token.
 */
interface LabelEntry {
  title: string;
  value: string;
  tagValueTypeId: number;
  placeholderType: 'Placeholder' | 'Condition';
}

/** Chooses a detail of the contact or company in a label, such as its e-mail address. It returns the placeholder. */
@Component({
  selector: 'app-placeholder-details-popup',
  imports: [formParts],
  template: `
    <app-dialog size="small" [heading]="'Select ' + dialog.data.title + ' Details'">
      <form [formGroup]="form" [appForm]="editor">
        <app-load-failure what="labels" [lists]="[labels]" />
        <app-select-field label="Optional Detail" none="None" [control]="form.controls.detail" [options]="details()" />
      </form>
      <app-save-bar label="Insert" [editor]="editor" />
    </app-dialog>
  `,
})
export class PlaceholderDetailsPopupComponent {
  readonly dialog = injectDialog<LabelEntry, string>();
  readonly #service = inject(LabelsService);
  protected readonly labels = this.#service.custom;

  /**
   * Recomputed when the label rows change, so the fixed fields can be chosen before the labels
   * arrive. A type other than contact is treated as a company, so the opener must pass one of
   * these two.
   */
  protected readonly details = computed(() => {
    const isContact = this.dialog.data.tagValueTypeId === LabelValueType.contact;
    // For a contact, labels of the stay module count unless they are marked as guest instance. For
    // a company, the module alone decides.
    const belongs = ({ moduleId, isguestinstance }: Label) =>
      isContact ? moduleId.includes(ModuleId.stay) && !isOn(isguestinstance) : moduleId.includes(ModuleId.company);
    // Labels without an identifier can't be inserted. Dropping them here is what makes the `!`
    // below valid.
    const labels = this.labels.rows().filter((label) => label.placeholderident && belongs(label));
    return [
      ...Object.entries(isContact ? contactFields : companyFields).map(([value, text]) => ({ value, text })),
      ...labels.map(({ placeholderident, tagName }) => ({ value: placeholderident!, text: tagName })),
    ];
  });

  /**
   * The detail may stay empty, because "None" is a valid choice. `withSubField` is called in that
   * case too.
   */
  readonly form = new FormGroup({ detail: optional() });
  readonly editor = new Editor({
    form: this.form,
    save: ({ detail }) => of(withSubField(this.dialog.data.value, detail, this.dialog.data.placeholderType)),
    saved: (token) => this.dialog.close(token),
  });

  constructor() {
    this.#service.getCustomLabels();
  }
}
