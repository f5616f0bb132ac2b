/*
 * Loads the newest version of a note into a form and saves the changed subject, text and file as
 * an edit of that log entry. `Editor` drives the sequence: `load` fetches the stored entry,
 * `values` turns it into form values, `save` builds the request from both, and `saved` tells the
 * user and the parent.
 */
import { Component, inject, input, output, untracked } from '@angular/core';
import { FormGroup } from '@angular/forms';

import { NoticeService } from '../../core/notices/notice.service';
import { basedOn } from '../../core/requests/version.model';
import type { JourneyEntry } from '../../records/open-record.model';
import { OpenRecordService } from '../../records/open-record.service';
import { RecordOperationsService } from '../../records/record-operations.service';
import { optional, required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { asTyped } from '../../shared/html/typed-text';
import { JourneyActionsService } from '../journey-actions.service';

/** Edits a note of the journey. The note keeps its file unless the user chooses another one. */
@Component({
  selector: 'app-note-edit',
  imports: [formParts],
  template: `
    <form [formGroup]="form" [appForm]="editor">
      <app-text-field label="Subject" [control]="form.controls.editSubject" />
      <app-text-field label="Note" lines="12" [control]="form.controls.editMessage" />
      <app-file-select-upload autoUpload secureUpload [formControl]="form.controls.noteFile" />
      <app-save-bar label="Edit Note" [editor]="editor" />
    </form>
  `,
  styles: `
    form {
      margin-top: 0.5rem;
    }
  `,
})
export class NoteEditComponent {
  readonly #actions = inject(JourneyActionsService);
  readonly #notices = inject(NoticeService);
  readonly #operations = inject(RecordOperationsService);
  /**
   * Read once at creation, so the editor stays with the record that was open then. If it is
   * undefined, `getNewest` looks in the history of the note's room instead.
   */
  readonly #record = inject(OpenRecordService).record();

  readonly note = input.required<JourneyEntry>();
  readonly saved = output();

  readonly form = new FormGroup({ editSubject: required(), editMessage: optional(), noteFile: optional() });
  /**
   * Must stay below `note` and `form`, because field initializers run in order and this one reads
   * both.
   */
  readonly editor = new Editor({
    form: this.form,
    row: this.note,
    // `untracked`, because the form must not start again when the same note is reloaded.
    load: () => untracked(() => this.#actions.getNewest(this.note(), this.#record)),
    // `noteFile` is left out on purpose of the loaded values: an empty control then means that no
    // new file was chosen, which `save` relies on.
    values: ({ subject, message }) => ({ editSubject: subject, editMessage: asTyped(message) }),
    // `stored` is the loaded entry. With no new file and a stored `a.pdf`, the request carries
    // `a.pdf`; if neither exists, the null becomes undefined. The subject can't be missing here
    // because its control is required.
    save: ({ editSubject, editMessage, noteFile }, stored) =>
      this.#operations.editLog(
        basedOn(stored, {
          guestLogId: Number(stored!.id),
          comment: editMessage ?? '',
          subject: editSubject!,
          file: noteFile ?? stored!.documentFile ?? undefined,
        }),
      ),
    saved: () => {
      void this.#notices.show('Note Edited');
      this.saved.emit();
    },
  });
}
