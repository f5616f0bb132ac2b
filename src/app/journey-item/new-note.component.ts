/*
 * Lets the user write a note with a subject and an optional file, and adds it to a room's history
 * or to the journey of the open record. The form's values go through the editor to the operations
 * service. After success, a notice appears and the parent learns whether the form already contains
 * new input.
 */
import { afterRenderEffect, Component, ElementRef, inject, input, output } from '@angular/core';
import { FormGroup } from '@angular/forms';

import { NoticeService } from '../core/notices/notice.service';
import { OpenRecordService } from '../records/open-record.service';
import { RecordOperationsService } from '../records/record-operations.service';
import { FileDropComponent } from '../shared/files/file-drop.component';
import { optional, preset, required } from '../shared/forms/controls';
import { Editor } from '../shared/forms/editor';
import { formParts } from '../shared/forms/form-parts';

/**
 * The form for a new note in the journey of the open record or the history of a room. It is cleared after the note was added.
 */
@Component({
  selector: 'app-new-note',
  imports: [FileDropComponent, formParts],
  template: `
    <form [formGroup]="form" [appForm]="editor">
      <app-text-field label="Subject" [control]="form.controls.notesubject" />
      <app-text-field label="Note" fromLines="2" lines="12" [control]="form.controls.newNote" />
      <app-file-select-upload
        #file
        autoUpload
        secureUpload
        buttonText=""
        [hidden]="!file.fileName()"
        [formControl]="form.controls.noteFile"
      />
      @if (!file.fileName()) {
        <app-file-drop [megabytes]="megabytes()" (added)="file.choose($event)" />
      }
      <app-save-bar label="Add Note" [editor]="editor" />
    </form>
  `,
  styles: `
    [hidden] {
      display: none;
    }
  `,
})
export class NewNoteComponent {
  readonly #notices = inject(NoticeService);
  readonly #operations = inject(RecordOperationsService);
  /**
   * Taken once at creation. For a room it isn't used, so it may be missing there.
   */
  readonly #record = inject(OpenRecordService).record();

  readonly roomId = input<number>();
  /**
   * Parents that keep the form in the page while it is hidden can set this, so that the focus
   * follows each opening.
   */
  readonly open = input(true);
  /** The maximum size of a file. */
  readonly megabytes = input(20);
  /** Emits when the note was added, and whether the user has already started the next one. */
  readonly added = output<boolean>();

  /**
   * Only the subject is required. The file control holds a string and not the file itself, and
   * that string is what is sent.
   */
  readonly form = new FormGroup({ notesubject: required(), newNote: preset(''), noteFile: optional<string>() });
  readonly editor = new Editor({
    form: this.form,
    // A room id takes the place of the stay and contact ids, so a note belongs to one or the
    // other. Without a file, an empty string is sent.
    save: ({ notesubject, newNote, noteFile }) =>
      this.#operations.addLog({
        ...(this.roomId()
          ? { customerTabletId: this.roomId() }
          : { guestId: this.#record!.stayId, guestMasterId: this.#record!.contactId }),
        comment: newNote,
        subject: notesubject!,
        file: noteFile ?? '',
      }),
    // Carries no values over from the added note to the next one.
    next: () => ({}),
    saved: () => {
      void this.#notices.show('Note Added');
      // The form is dirty here if the user has typed again in the meantime. The parent can then
      // avoid closing it over the new text.
      this.added.emit(this.form.dirty);
    },
  });

  constructor() {
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    // Waits for rendering, because the field doesn't exist in the constructor yet. As the effect
    // reads `open`, it runs again when that changes, and focuses the first input if it is true.
    afterRenderEffect(() => this.open() && nativeElement.querySelector('input')?.focus());
  }
}
