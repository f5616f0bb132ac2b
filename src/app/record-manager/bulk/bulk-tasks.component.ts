/*
 * Hands the selected stays to the task service, linked either as guests or as rooms. The stays
 * with a room are picked out once, when the form is created, and that list serves the check, the
 * hint and the handover. Submitting saves nothing on a server: the chosen link type just passes
 * through the editor to the step that closes the bulk action and hands over the list.
 */
import { Component, inject } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { of } from 'rxjs';

import { TranslationService } from '../../core/translation.service';
import type { StayRecord } from '../../records/record.model';
import { required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { TaskService } from '../../tasks/task.service';
import { injectBulk } from './bulk-form';

/** Opens the page for a new task, with the selected stays filled in. */
@Component({
  selector: 'app-bulk-tasks',
  imports: [formParts],
  template: `
    <app-dialog size="small" [heading]="bulk.heading" [subheading]="bulk.subheading">
      <form [formGroup]="form" [appForm]="editor">
        <app-select-field
          label="Link Tasks to"
          [control]="form.controls.taskLinkType"
          [options]="linkTypes"
          [hint]="hint()"
        />
      </form>
      <app-save-bar label="Submit" close="Close" [editor]="editor" />
    </app-dialog>
  `,
})
export class BulkTasksComponent {
  readonly #tasks = inject(TaskService);
  /**
   * The word for a room can be translated; an empty or missing translation falls back to "Room".
   */
  readonly #room = inject(TranslationService).items['roomAlt'] || 'Room';
  protected readonly bulk = injectBulk();

  /** The selected stays that have a room. Room "0" means "no room yet". */
  readonly #housed = this.bulk.guests.filter(
    (stay): stay is StayRecord & { customerTabletid: number } =>
      Boolean(stay.customerTabletid) && stay.locationNumber !== '0',
  );
  protected readonly linkTypes = [
    { value: 'guest', text: `${this.bulk.word}s` },
    { value: 'room', text: `${this.#room}s` },
  ];
  readonly form = new FormGroup({ taskLinkType: required<'guest' | 'room'>() });
  readonly editor = new Editor({
    form: this.form,
    // Linking to rooms needs at least one stay with a room, otherwise the list handed over would
    // be empty. Linking to guests has no such condition.
    problem: (): string =>
      this.form.value.taskLinkType === 'room' && !this.#housed.length
        ? `None of the selected guests has a ${this.#room.toLowerCase()} yet`
        : '',
    // The editor expects an observable from save, so the choice is wrapped in one that emits at
    // once.
    save: ({ taskLinkType }) => of(taskLinkType!),
    saved: (linkType) => this.addBulkTask(linkType),
  });

  /**
   * Guests are handed over in full, but for rooms only the stays that have one.
   */
  addBulkTask(linkType: 'guest' | 'room'): void {
    this.bulk.done();
    this.#tasks.handOver(
      linkType === 'guest'
        ? { type: 'bulk-link-guest', list: this.bulk.guests }
        : { type: 'bulk-link-room', list: this.#housed },
    );
  }

  /**
   * With five stays, one without a tablet id and one in room "0", the hint for rooms ends in "left
   * out: 2". It is empty if nobody is left out.
   */
  protected hint(): string {
    const leftOut = this.bulk.guests.length - this.#housed.length;
    return this.form.value.taskLinkType === 'room' && leftOut
      ? `Guests without a ${this.#room.toLowerCase()} are left out: ${leftOut}`
      : '';
  }
}
