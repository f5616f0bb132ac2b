/*
 * Edits one value of a list label together with its address and its additional fields. The address
 * has no group of its own in the form: `values` spreads it among the other controls, and `save`
 * separates it again with `splitAddress`. The answers to the additional fields are kept in a
 * `LabelDraft`, which the editor handles beside the form. The complete value is sent under the
 * parent's tag id, and the first value of the answer is emitted. Additional texts have their own
 * dialog, which works on the stored value and not on what is entered here.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { MatExpansionModule, type MatExpansionPanel } from '@angular/material/expansion';
import { map } from 'rxjs';

import { possibleParents } from '../../buildings/building-tree';
import { addressControls } from '../../companies/address-controls';
import { ManagementAddressFormComponent } from '../../companies/address-form.component';
import { NoticeService } from '../../core/notices/notice.service';
import { TaxRatesComponent } from '../../invoices/tax-rates/tax-rates.component';
import { AdditionalFieldsComponent } from '../../labels/additional-fields.component';
import { LabelAdminService } from '../../labels/label-admin.service';
import { LabelDraft } from '../../labels/label-draft';
import { checkAddress, labelRefusals } from '../../labels/label-rules.model';
import { type Label, type LabelListValue } from '../../labels/label.model';
import { injectClosingCheck } from '../../rooms/closing-check';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { optional } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { editedRow } from '../../shared/forms/edited-row';
import { changes } from '../../shared/forms/sent-values';
import { splitAddress } from '../address-values';
import { ValueRoomsComponent } from './value-rooms.component';

const valueTextsDialog = lazyDialog(() => import('./value-texts.dialog'));

/** The form of a value in a list label. */
@Component({
  selector: 'app-value-form',
  imports: [
    AdditionalFieldsComponent,
    formParts,
    ManagementAddressFormComponent,
    MatExpansionModule,
    TaxRatesComponent,
    ValueRoomsComponent,
  ],
  templateUrl: './value-form.component.html',
  styleUrls: ['./pane-form.scss', '../inner-panel.scss'],
})
export class ValueFormComponent {
  readonly #dialogs = injectDialogs();
  readonly #mayClose = injectClosingCheck();
  readonly #notices = inject(NoticeService);
  readonly service = inject(LabelAdminService);

  readonly value = input.required<Partial<LabelListValue>>();
  readonly parentTag = input.required<number>();
  readonly isBuilding = input(false);
  readonly siblings = input.required<LabelListValue[]>();
  readonly describing = input.required<Label[]>();
  readonly saved = output<LabelListValue>();

  readonly statuses = [
    { value: 1, text: 'Active' },
    { value: 0, text: 'Inactive' },
  ];
  readonly form = new FormGroup({
    valuename: optional(),
    identifier: optional(),
    parenttagvalueId: optional<number>(),
    active: optional<number>(),
    addressIdent: optional(),
    ...addressControls(),
  });
  /**
   * These answers aren't controls of `form`, so the draft has to be given to the editor as well,
   * and `save` must read them from it.
   */
  readonly details = new LabelDraft((value: Partial<LabelListValue>) => value.additionalInfo ?? undefined);
  readonly editor = new Editor({
    form: this.form,
    drafts: [this.details],
    ...editedRow<Partial<LabelListValue>>(
      () => (this.value().tagvalueId ? this.value() : undefined),
      'tagvalueId',
      () => this.service.getNewestLabel(this.parentTag()).pipe(map((label) => label?.values ?? [])),
    ),
    // The value's own fields are spread after the address, so they win if a name occurs in both.
    // `active` becomes a number to match the choices 1 and 0 in `statuses`, and a missing state
    // becomes 0.
    values: ({ address, active, ...value }) => ({ ...address, ...value, active: Number(active ?? 0) }),
    // Asks the closing check only if a stored building goes from active to inactive. With 1 before
    // and 0 entered the check decides, while 0 and 0, a new value or a value that isn't a building
    // passes at once.
    prepare: ({ active }): boolean | Promise<boolean> => {
      const { tagvalueId, valuename, active: before } = this.value();
      const closes = this.isBuilding() && !active && Number(before);
      return !closes || !tagvalueId || this.#mayClose({ tagvalueId }, valuename!);
    },
    // For a new value there is no stored row, so the input is the base. Own fields are reduced to
    // their changes and laid over that base, while the address and the additional answers replace
    // the old ones as a whole.
    save: (values, stored = this.value()) => {
      const { own, address } = splitAddress(values, stored.address);
      const value = { ...stored, ...changes(own, stored), address, additionalInfo: this.details.allValues() };
      return this.service.saveValue({ values: [value], tagId: this.parentTag() });
    },
    saved: ([value]) => this.saved.emit(value!),
  });
  readonly entered = this.editor.values;
  /**
   * The definitions of the texts belong to the parent label and not to the value. If that label
   * isn't in the custom list, there are no text fields.
   */
  readonly textFields = computed(
    () => this.service.customList.rows().find(({ tagId }) => tagId === this.parentTag())?.addInfo ?? [],
  );

  readonly parents = computed(() => possibleParents(this.value().tagvalueId, this.siblings()));

  /**
   * Opens the additional texts. They are saved together with the whole value, which needs a valid address. So the user must
   * correct the address first.
   */
  setValueAddInfo(address: MatExpansionPanel): void {
    // Checks the stored address, because the dialog saves the stored value and knows nothing of
    // this form. If the user has corrected the address here but not saved it, the stored one still
    // fails while the entered one passes, so the notice asks for a save instead of a correction.
    if (!checkAddress(this.value().address ?? {})) {
      address.open();
      const isMended = checkAddress(this.entered());
      void this.#notices.show(
        isMended ? 'You have changed the address. Save the value first.' : labelRefusals.valueAddress,
      );
      return;
    }
    // The dialog needs the parent's tag id to load the newest version of the value, so it is added
    // here.
    const value = { ...(this.value() as LabelListValue), tagId: this.parentTag() };
    void this.#dialogs.open(valueTextsDialog, { value, fields: this.textFields() });
  }
}
