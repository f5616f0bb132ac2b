/*
 * Adds a loyalty status or changes a stored one. The editor fills the form from the stored row,
 * and `save` translates the form's names into those of the request. The label uses the customer's
 * own word for loyalty if the translations have one.
 */
import { Component, inject, input } from '@angular/core';
import { FormGroup } from '@angular/forms';

import { TranslationService } from '../../core/translation.service';
import { basedOn } from '../../core/requests/version.model';
import type { LoyaltyType } from '../../rooms/room.model';
import { preset, required } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { panelEditor } from '../../shared/forms/panel-editor';
import { editedRow } from '../../shared/forms/edited-row';
import { LoyaltyService } from './loyalty.service';

@Component({
  selector: 'loyalty-form',
  imports: [formParts],
  template: `
    <form autocomplete="off" [formGroup]="form" [appForm]="editor">
      <div class="field-row">
        <app-text-field [label]="words.items['loyaltyAlt'] || 'Loyalty Status'" [control]="form.controls.description" />
        @if (loyalty()) {
          <mat-checkbox formControlName="active">Active</mat-checkbox>
        }
      </div>
      <app-save-bar label="Submit" [editor]="editor" />
    </form>
  `,
})
export class LoyaltyFormComponent {
  readonly #service = inject(LoyaltyService);
  protected readonly words = inject(TranslationService);

  /** Undefined for a new loyalty status. */
  readonly loyalty = input<LoyaltyType>();

  /**
   * The checkbox is shown just for a stored status. A new one is sent with its title alone,
   * without this preset.
   */
  readonly form = new FormGroup({ description: required(), active: preset(true) });
  readonly editor = panelEditor({
    form: this.form,
    ...editedRow<LoyaltyType>(this.loyalty, 'gueststatusid', () => this.#service.loyalty.newest()),
    name: this.form.controls.description,
    // The checkbox needs a boolean, so 1 and '1' become true and other values, such as 0, become
    // false.
    values: (status) => ({ ...status, active: Number(status.active) === 1 }),
    // For example, a stored gueststatusid 4 with the box cleared is sent as loyaltyId 4 and active
    // 0.
    save: ({ description, active }, stored) =>
      stored
        ? this.#service.editLoyaltyStatus(
            basedOn(stored, {
              loyaltyId: stored.gueststatusid,
              title: description!,
              active: Number(active),
            }),
          )
        : this.#service.addLoyaltyStatus({ title: description! }),
  });
}
