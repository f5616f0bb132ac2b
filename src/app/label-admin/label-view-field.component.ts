/*
 * Offers the label views that fit the given modules, and writes the choice to the control of the
 * surrounding form. The views come from the shared service, so after the dialog for editing them,
 * the list is requested again and the options follow.
 */
import { Component, computed, inject, input } from '@angular/core';
import type { FormControl } from '@angular/forms';

import { LabelAdminService } from '../labels/label-admin.service';
import { injectDialogs, lazyDialog } from '../shared/dialogs/dialogs';
import { formParts } from '../shared/forms/form-parts';

const labelViewEditorDialog = lazyDialog(() => import('./label-view-editor.dialog'));

/** Chooses the label views that contain a label. A button opens the list of all views. */
@Component({
  selector: 'app-label-view-field',
  imports: [formParts],
  template: `
    <app-select-field
      multiple
      label="Label View"
      [control]="control()"
      [options]="offered()"
      optionValue="labelviewId"
      optionText="labelviewname"
      [hint]="offered().length ? '' : 'No view for these modules'"
    >
      <button
        fieldEnd
        matIconButton
        type="button"
        title="Manage Label Views"
        aria-label="Manage Label Views"
        (click)="$event.stopPropagation(); openLabelViewEditor()"
      >
        <mat-icon svgIcon="settings" />
      </button>
    </app-select-field>
  `,
})
export class LabelViewFieldComponent {
  readonly #dialogs = injectDialogs();
  readonly #service = inject(LabelAdminService);

  readonly control = input.required<FormControl>();
  readonly modules = input.required<readonly number[]>();

  /**
   * One common module is enough: a view with the modules 1 and 4 is offered for 4 and 5, but not
   * for 2. Without modules nothing is offered, and the field shows its hint.
   */
  readonly offered = computed(() =>
    this.#service.viewList.rows().filter(({ moduleIds }) => moduleIds.some((id) => this.modules().includes(id))),
  );

  async openLabelViewEditor(): Promise<void> {
    await this.#dialogs.open(labelViewEditorDialog);
    // Waits for the dialog first, because a request sent earlier could miss the views saved in it.
    this.#service.getLabelViews();
  }
}
