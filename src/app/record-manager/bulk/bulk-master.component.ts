/*
 * Links the selected stays to the master stay chosen in the form, or ends the links that they
 * have. Before linking, it looks for child stays that would come along unnoticed and asks the user
 * about them. Both ways use the same request, with null as the master to end a link. After
 * success, the list is reloaded and the dialog closes.
 */
import { Component, inject } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { firstValueFrom } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { GuestSelectComponent } from '../../records/guest-select.component';
import { GuestsService } from '../../records/guests.service';
import { fullName } from '../../records/record.model';
import { injectRoomWord } from '../../rooms/room-word';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { inWords } from '../../shared/lists/in-words';
import { injectBulk } from './bulk-form';

/** Makes the selected stays children of a master stay. */
@Component({
  selector: 'app-bulk-master',
  imports: [formParts, GuestSelectComponent],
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
  readonly #dialogs = injectDialogs();
  readonly #guests = inject(GuestsService);
  readonly #notices = inject(NoticeService);
  protected readonly bulk = injectBulk();
  /**
   * The word is read once on creation, so a later change of it wouldn't show in this dialog.
   */
  protected readonly room = injectRoomWord()().toLowerCase();

  readonly form = new FormGroup({ masterguestinstanceId: required<number>() });
  readonly editor = new Editor({
    form: this.form,
    prepare: () => this.#mayTakeAlong(),
    save: ({ masterguestinstanceId }) =>
      this.bulk.shownInList(this.#guests.setMasterGuest(this.bulk.getBulkGuestIds(), masterguestinstanceId!)),
    saved: () => {
      this.bulk.reloadList();
      this.bulk.done(`Master ${this.bulk.word} Set`);
    },
  });
  /** The selected stays that already have a master stay. */
  protected readonly linked = this.bulk.guests
    .filter(({ masterguestinstanceId }) => masterguestinstanceId)
    .map(({ customerguestinstanceId }) => customerguestinstanceId);

  /**
   * If a selected stay is itself a master, its child stays get the new master too. "End Link" doesn't undo this for them, so
   * the user is asked first.
   */
  async #mayTakeAlong(): Promise<boolean> {
    const ids = this.bulk.getBulkGuestIds();
    const masters = this.bulk.guests.filter(({ guestinstancetypeId }) => guestinstancetypeId === 2);
    // Without a master among the selected stays, nothing comes along, so neither a request nor a
    // question is needed.
    if (!masters.length) return true;
    const question = this.#guests.getSubTenants(masters.map(({ customerguestinstanceId }) => customerguestinstanceId));
    // A failed request gives undefined, which is kept apart from an empty list: the user is still
    // asked, only without names.
    const all = await firstValueFrom(question).catch(() => undefined);
    // Child stays that are selected themselves need no mention. If 10 and 11 are selected and 10
    // has the children 11 and 12, only 12 is named.
    const along = all?.filter(({ customerguestinstanceId }) => !ids.includes(customerguestinstanceId));
    if (along && !along.length) return true;
    const who = along
      ? `These sub tenants are linked too: ${inWords(along.map(fullName))}.`
      : 'Their sub tenants are linked too. The names of the sub tenants could not be loaded.';
    const message = `${who} "End Link" later removes only the guests that you select.`;
    // Closing the question without an answer counts as no.
    return Boolean(await this.#dialogs.confirm({ title: 'Link the sub tenants too?', message }));
  }

  /**
   * Sends only the selected stays that have a master. It runs outside the editor, so it works
   * without a chosen master and has to report its own failures. After a failure the dialog stays
   * open.
   */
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
