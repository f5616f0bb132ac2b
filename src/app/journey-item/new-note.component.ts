import { afterRenderEffect, Component, ElementRef, inject, input, output, signal } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';

import { NoticeService } from '../core/notices/notice.service';
import { UploadService } from '../core/upload.service';
import { OpenRecordService } from '../records/open-record.service';
import { RecordOperationsService } from '../records/record-operations.service';
import { FileDropComponent } from '../shared/files/file-drop.component';
import { preset, required } from '../shared/forms/controls';
import { Editor } from '../shared/forms/editor';
import { formParts } from '../shared/forms/form-parts';

/** Adds a note to the journey of the open record or of a room, and is empty again afterwards. */
@Component({
  selector: 'app-new-note',
  imports: [FileDropComponent, formParts, MatIcon, MatIconButton],
  template: `
    <form [formGroup]="form" [appForm]="editor">
      <app-text-field label="Subject" [control]="form.controls.notesubject" />
      <app-text-field label="Note" fromLines="2" lines="12" [control]="form.controls.newNote" />
      @if (fileName()) {
        <p>
          <mat-icon svgIcon="attach_file" /><span>{{ fileName() }}</span>
          <button matIconButton type="button" aria-label="Remove File" (click)="keepFile('', '')">
            <mat-icon svgIcon="close" />
          </button>
        </p>
      } @else {
        <app-file-drop [megabytes]="megabytes()" (added)="upload($event)" />
      }
      <app-save-bar label="Add Note" [editor]="editor" />
    </form>
  `,
  styles: `
    p {
      display: flex;
      align-items: center;
      gap: 0.5rem;
      margin: 0;
    }
    span {
      flex: 1;
      overflow-wrap: anywhere;
    }
  `,
})
export class NewNoteComponent {
  readonly #notices = inject(NoticeService);
  readonly #operations = inject(RecordOperationsService);
  readonly #record = inject(OpenRecordService).record();
  readonly #upload = inject(UploadService);

  readonly roomId = input<number>();
  readonly open = input(true);
  /** The largest file that it takes. */
  readonly megabytes = input(20);
  /** Whether the next one has been begun meanwhile. */
  readonly added = output<boolean>();

  readonly fileName = signal('');
  readonly form = new FormGroup({ notesubject: required(), newNote: preset(''), noteFile: preset('') });
  readonly editor = new Editor({
    form: this.form,
    save: ({ notesubject, newNote, noteFile }) =>
      this.#operations.addLog({
        ...(this.roomId()
          ? { customerTabletId: this.roomId() }
          : { guestId: this.#record!.stayId, guestMasterId: this.#record!.contactId }),
        comment: newNote,
        subject: notesubject!,
        file: noteFile,
      }),
    next: () => ({}),
    saved: () => {
      void this.#notices.show('Note Added');
      this.fileName.set('');
      this.added.emit(this.form.dirty);
    },
  });

  constructor() {
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    afterRenderEffect(() => this.open() && nativeElement.querySelector('input')?.focus());
  }

  upload(file: File): void {
    this.#upload.uploadImage(file, true).subscribe({
      next: ({ fileName }) => this.keepFile(fileName, file.name),
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }

  keepFile(stored: string, shown: string): void {
    this.form.markAsDirty();
    this.form.controls.noteFile.setValue(stored);
    this.fileName.set(shown);
  }
}
