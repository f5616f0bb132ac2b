import { Component, inject } from '@angular/core';
import { FormGroup } from '@angular/forms';

import { GuestsService } from '../../records/guests.service';
import type { StayRecord } from '../../records/record.model';
import { DialogComponent } from '../../shared/dialogs/dialog.component';
import { required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { injectBulk } from './bulk-form';

/** Merges the stays into the one of them that is chosen. */
@Component({
  selector: 'app-bulk-merge',
  imports: [DialogComponent, formParts],
  template: `
    <app-dialog size="large" [heading]="bulk.heading" [subheading]="bulk.subheading">
      <form [formGroup]="form" [appForm]="editor">
        <app-select-field
          hint="It keeps its own dates and unit, and takes over chat, journey, files, tasks, checks and charges. The others are removed for good."
          [label]="'Merge other ' + bulk.word + 's into'"
          [control]="form.controls.masterGuest"
          [options]="targets"
          [errors]="{ required: 'A guest must be chosen' }"
        />
      </form>
      <app-save-bar label="Submit" close="Close" [editor]="editor" />
    </app-dialog>
  `,
})
export class BulkMergeComponent {
  readonly #guests = inject(GuestsService);
  protected readonly bulk = injectBulk();

  protected readonly targets = this.bulk.guests.map((stay) => ({
    value: stay.customerguestinstanceId,
    text: describe(stay),
  }));
  readonly form = new FormGroup({ masterGuest: required<number>() });
  readonly editor = new Editor({
    form: this.form,
    save: ({ masterGuest }) =>
      this.bulk.shownInList(this.#guests.merge(masterGuest!, this.bulk.getBulkGuestIds(masterGuest))),
    saved: () => {
      this.bulk.done('Guests merged');
      this.bulk.reloadList();
    },
  });
}

function describe(stay: StayRecord): string {
  const known = (text: string | null | undefined) => text || 'N/A';
  const who = `${stay.locationNumber ?? ''} - ${stay.firstName} ${stay.lastName}`;
  const reach = `${known(stay.MobilePhone)} - ${known(stay.email)}`;
  return `${who} (${reach}) [${known(stay.loyaltyStatusDescription)}] [${known(stay.confirmationNumber)}]`;
}
