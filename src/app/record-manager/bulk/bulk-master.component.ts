import { Component, inject } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { MatButton } from '@angular/material/button';

import { NoticeService } from '../../core/notices/notice.service';
import { GuestSelectComponent } from '../../records/guest-select.component';
import { GuestsService } from '../../records/guests.service';
import { injectRoomWord } from '../../rooms/room-word';
import { DialogComponent } from '../../shared/dialogs/dialog.component';
import { required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { injectBulk } from './bulk-form';

/** Puts the stays under a master stay. */
@Component({
  selector: 'app-bulk-master',
  imports: [DialogComponent, formParts, GuestSelectComponent, MatButton],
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
      <app-save-bar label="Submit" close="Close" [editor]="editor">
        @if (linked.length) {
          <button matButton type="button" (click)="endLink()">End Link</button>
        }
      </app-save-bar>
    </app-dialog>
  `,
})
export class BulkMasterComponent {
  readonly #guests = inject(GuestsService);
  readonly #notices = inject(NoticeService);
  protected readonly bulk = injectBulk();
  protected readonly room = injectRoomWord()().toLowerCase();

  readonly form = new FormGroup({ masterguestinstanceId: required<number>() });
  readonly editor = new Editor({
    form: this.form,
    save: ({ masterguestinstanceId }) =>
      this.bulk.shownInList(this.#guests.setMasterGuest(this.bulk.getBulkGuestIds(), masterguestinstanceId!)),
    saved: () => {
      this.bulk.reloadList();
      this.bulk.done(`Master ${this.bulk.word} Set`);
    },
  });
  /** Those of the chosen stays that have a master. */
  protected readonly linked = this.bulk.guests
    .filter(({ masterguestinstanceId }) => masterguestinstanceId)
    .map(({ customerguestinstanceId }) => customerguestinstanceId);

  protected endLink(): void {
    this.bulk.shownInList(this.#guests.setMasterGuest(this.linked, null)).subscribe({
      next: () => {
        this.bulk.reloadList();
        this.bulk.done(`Master ${this.bulk.word} Removed`);
      },
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }
}
