import { Component, inject } from '@angular/core';
import { FormGroup } from '@angular/forms';

import { GuestSelectComponent } from '../../records/guest-select.component';
import { GuestsService } from '../../records/guests.service';
import { injectRoomWord } from '../../rooms/room-word';
import { DialogComponent } from '../../shared/dialogs/dialog.component';
import { optional } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { injectBulk } from './bulk-form';

/** Puts the stays under a master stay. */
@Component({
  selector: 'app-bulk-master',
  imports: [DialogComponent, formParts, GuestSelectComponent],
  template: `
    <app-dialog [heading]="bulk.heading" [subheading]="bulk.subheading">
      <form [formGroup]="form" [appForm]="editor">
        <app-guest-select
          searchObserverType="records"
          [placeholder]="'Select Master ' + bulk.word"
          [hint]="'Link ' + bulk.word + ' Search: type a name, ' + room + ' or confirmation number'"
          [formControl]="form.controls.masterguestinstanceId"
        />
      </form>
      <app-save-bar label="Submit" close="Close" [editor]="editor" />
    </app-dialog>
  `,
})
export class BulkMasterComponent {
  readonly #guests = inject(GuestsService);
  protected readonly bulk = injectBulk();
  protected readonly room = injectRoomWord()().toLowerCase();

  readonly form = new FormGroup({ masterguestinstanceId: optional<number>() });
  readonly editor = new Editor({
    form: this.form,
    save: ({ masterguestinstanceId }) =>
      this.bulk.shownInList(
        this.#guests.setMasterGuest(this.bulk.getBulkGuestIds(), masterguestinstanceId ?? undefined),
      ),
    saved: () => {
      this.bulk.reloadList();
      this.bulk.done(`Master ${this.bulk.word} Set`);
    },
  });
}
