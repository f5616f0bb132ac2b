/*
 * Shows a button for a stored label and a checkbox for a new one. The checkbox only edits the form
 * that the parent passes in, while the button goes through change, which may ask first and then
 * sends its own request. The address panel appears when the label is a building structure, or when
 * its identifier is invalid, so that the error can be reached.
 */
import { Component, computed, inject, input } from '@angular/core';
import { MatExpansionModule } from '@angular/material/expansion';

import { ManagementAddressFormComponent } from '../../companies/address-form.component';
import { NoticeService } from '../../core/notices/notice.service';
import { isOn } from '../../core/stored-values.model';
import { LabelAdminService } from '../../labels/label-admin.service';
import type { Label } from '../../labels/label.model';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { controlValue } from '../../shared/fields/field';
import { formParts } from '../../shared/forms/form-parts';
import { whatNeedsBuildings } from '../naming';
import type { LabelForm } from './label-form';

/**
 * The switch for whether the values of a label are the customer's buildings. For a stored label it is saved at once, for a new
 * one together with the label.
 */
@Component({
  selector: 'app-building-structure',
  imports: [formParts, ManagementAddressFormComponent, MatExpansionModule],
  template: `
    <section [formGroup]="form()">
      <h2>Building Structure</h2>
      <p class="note">
        The values of one label are your buildings. When you add a unit, you choose its building there.
      </p>
      @if (label(); as stored) {
        <button matButton="outlined" type="button" [disabled]="locked()" (click)="change(stored)">
          {{ isStructure() ? 'Remove building structure' : 'Set as building structure' }}
        </button>
      } @else {
        <mat-checkbox [formControl]="form().controls.buildingstructure">Building Structure</mat-checkbox>
      }
      @if (isStructure() || form().controls.addressIdent.invalid) {
        <mat-expansion-panel #panel class="mat-elevation-z0" (reveal)="panel.open()">
          <mat-expansion-panel-header><mat-panel-title>Address</mat-panel-title></mat-expansion-panel-header>
          <div class="field-row"><app-text-field label="Identifier" [control]="form().controls.addressIdent" /></div>
          <management-address-form [countries]="service.meta.countries ?? []" />
        </mat-expansion-panel>
      }
    </section>
  `,
  styleUrls: ['./editor.scss', '../inner-panel.scss'],
})
export class BuildingStructureComponent {
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  readonly service = inject(LabelAdminService);

  readonly form = input.required<LabelForm>();
  readonly label = input<Label>();
  /**
   * This disables the button of a stored label. The checkbox of a new label doesn't depend on it.
   */
  readonly locked = input(false);

  readonly #entered = controlValue(this.form);
  /**
   * A stored label counts by its own flag, because its button saves without touching the form. The
   * entered value is used as long as there is no stored label.
   */
  readonly isStructure = computed(() => isOn((this.label() ?? this.#entered()).buildingstructure));

  async change({ tagId, tagName }: Label): Promise<void> {
    const title = this.isStructure() ? 'Remove building structure?' : `Set "${tagName}" as building structure?`;
    const message = whatNeedsBuildings(this.service.customList.rows());
    // An empty message means that there is nothing to ask, so the request follows without a
    // dialog. If there is a message and the user doesn't confirm, no request is made.
    if (message && !(await this.#dialogs.confirm({ title, message }))) return;
    const request = this.isStructure()
      ? this.service.removeBuildingStructure(tagId)
      : this.service.setBuildingStructure(tagId);
    // Only a failure is handled here. The button's text follows the label input, so it changes
    // when the parent passes in the updated label.
    request.subscribe({ error: (failure: unknown) => this.#notices.failed(failure) });
  }
}
