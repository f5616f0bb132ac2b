/*
 * Turns one chosen stay into the target of a merge of the whole selection. The options come from
 * the stays that the shared bulk object holds. On submit, the prepare step compares the contacts
 * behind those stays and may ask for confirmation. The save step sends the target with the ids of
 * the selection, and the saved step reports the result and reloads the list.
 */
import { Component, inject } from '@angular/core';
import { FormGroup } from '@angular/forms';

import { GuestsService } from '../../records/guests.service';
import { fullName, type StayRecord } from '../../records/record.model';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { inWords } from '../../shared/lists/in-words';
import { injectBulk } from './bulk-form';

/** Merges all selected stays into one of them. */
@Component({
  selector: 'app-bulk-merge',
  imports: [formParts],
  template: `
    <app-dialog size="large" [heading]="bulk.heading" [subheading]="bulk.subheading">
      <form [formGroup]="form" [appForm]="editor">
        <app-select-field
          hint="This stay keeps its dates, room and agreed prices. It receives the chat, journey, files, tasks, checks and charges of the others. The others are then deleted for good."
          [label]="'Merge other ' + bulk.word + 's into'"
          [control]="form.controls.masterGuest"
          [options]="targets"
          [errors]="{ required: 'Choose a guest' }"
        />
      </form>
      <app-save-bar label="Submit" close="Close" [editor]="editor" />
    </app-dialog>
  `,
})
export class BulkMergeComponent {
  readonly #dialogs = injectDialogs();
  readonly #guests = inject(GuestsService);
  protected readonly bulk = injectBulk();

  protected readonly targets = this.bulk.guests.map((stay) => ({
    value: stay.customerguestinstanceId,
    text: describe(stay),
  }));
  readonly form = new FormGroup({ masterGuest: required<number>() });
  readonly editor = new Editor({
    form: this.form,
    // The control's value can be null by type; the required control is the reason for the
    // exclamation mark here and in save.
    prepare: ({ masterGuest }) => this.#mayMerge(masterGuest!),
    save: ({ masterGuest }) =>
      this.bulk.shownInList(this.#guests.merge(masterGuest!, this.bulk.getBulkGuestIds(masterGuest))),
    saved: () => {
      this.bulk.done('Guests merged');
      this.bulk.reloadList();
    },
  });

  /**
   * Asks for confirmation if the stays belong to different guests, because that is often a mistake. Merging stays of the same
   * guest is routine.
   */
  async #mayMerge(targetId: number): Promise<boolean> {
    const { guests } = this.bulk;
    // The options were built from the same list, so a chosen id has its stay here.
    const target = guests.find(({ customerguestinstanceId: id }) => id === targetId)!;
    // With contacts 7, 7 and 9, a target of contact 7 leaves one stranger, the stay of 9. With the
    // stay of 9 as the target, both others are strangers.
    const strangers = guests.filter((stay) => contactOf(stay) !== contactOf(target));
    if (!strangers.length) return true;
    const message = `The stays of ${inWords(strangers.map(fullName))} become part of the stay of ${fullName(target)}. This cannot be undone. For a family or a group, choose "Link Master" instead: each guest then keeps their own stay.`;
    return Boolean(await this.#dialogs.confirm({ title: 'Merge different guests into one?', message }));
  }
}

/**
 * A record can carry its contact's id under either spelling. The second one counts only if the
 * first is null or undefined.
 */
const contactOf = ({ guestMasterId, GuestMasterId }: StayRecord) => guestMasterId ?? GuestMasterId;

/**
 * A stay in room 12 without phone or email reads "12 - Ann Lee (N/A - N/A) [Gold] [C7]". Empty
 * texts also become N/A, while a missing room leaves the start blank.
 */
function describe(stay: StayRecord): string {
  const known = (text: string | null | undefined) => text || 'N/A';
  const who = `${stay.locationNumber ?? ''} - ${stay.firstName} ${stay.lastName}`;
  const reach = `${known(stay.MobilePhone)} - ${known(stay.email)}`;
  return `${who} (${reach}) [${known(stay.loyaltyStatusDescription)}] [${known(stay.confirmationNumber)}]`;
}
