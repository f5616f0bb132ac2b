/*
 * Offers the ways to add to a journey or a room's history: a new note, an e-mail file, and the
 * dialog with document templates. The presence of `roomId` decides which of the two is meant, and
 * with it the size limit, the check of the file and the ids that are sent. After a successful
 * import, `added` tells the parent to reload.
 */
import { Component, computed, inject, input, output, signal } from '@angular/core';
import { MatIcon } from '@angular/material/icon';

import { NoticeService } from '../core/notices/notice.service';
import { LoginService } from '../core/session/login.service';
import { OpenRecordService } from '../records/open-record.service';
import { injectDialogs, lazyDialog } from '../shared/dialogs/dialogs';
import { FieldsToComeComponent } from '../shared/forms/fields-to-come.component';
import { JourneyActionsService } from './journey-actions.service';
import { MailDropComponent } from './mail-drop.component';
import { injectMailImport } from './mail-import';
import { NewNoteComponent } from './new-note.component';

/**
 * The dialog's code is loaded through a dynamic import, so it isn't part of this component's own
 * bundle.
 */
const previewDocumentDialog = lazyDialog(() => import('./preview-document.dialog'));

/**
 * The keys are also the `type` that is sent with the import.
 */
const mailFiles = {
  gmail: { ending: '.eml', refusal: 'Unsupported file. Gmail has file extension with .eml' },
  outlook: { ending: '.msg', refusal: 'Unsupported file. Outlook has file extension with .msg' },
};

/** The buttons and forms to add something to the journey of the open record, or to the history of a room. */
@Component({
  selector: 'app-journey-tools',
  imports: [FieldsToComeComponent, MailDropComponent, MatIcon, NewNoteComponent],
  templateUrl: './journey-tools.component.html',
  styleUrl: './journey-tools.component.scss',
})
export class JourneyToolsComponent {
  readonly #dialogs = injectDialogs();
  readonly #importMail = injectMailImport();
  readonly #notices = inject(NoticeService);
  /**
   * Read once when the component is created, so it doesn't follow a later change of the open
   * record. It may only be used where no room is given.
   */
  readonly #record = inject(OpenRecordService).record();
  protected readonly actions = inject(JourneyActionsService);
  protected readonly login = inject(LoginService);

  readonly roomId = input<number>();
  /** Emits when a note or an e-mail was added, so that the list can be reloaded. */
  readonly added = output();

  /**
   * Must match the limits in `injectMailImport`, which checks the size again.
   */
  protected readonly megabytes = computed(() => (this.roomId() ? 100 : 20));
  protected readonly newNoteOpen = signal(false);
  protected readonly dragEmail = signal(false);

  protected openDialog(): void {
    // The dialog calls the stay `guestId` and the contact `guestMasterId`.
    const { stayId: guestId, contactId: guestMasterId } = this.#record!;
    void this.#dialogs.open(previewDocumentDialog, { guestId, guestMasterId });
  }

  protected uploadFile(file: File | undefined, type: keyof typeof mailFiles): void {
    if (!file) return;
    const roomId = this.roomId();
    // For a room, the server checks the type of the file.
    if (!roomId && !file.name.endsWith(mailFiles[type].ending)) return void this.#notices.show(mailFiles[type].refusal);
    // A room excludes stay and contact: their ids are null or left out, and `customerTabletId`
    // carries the room.
    const about = roomId
      ? { customerGuestInstanceId: null, customerTabletId: roomId }
      : {
          customerGuestInstanceId: this.#record!.stayId,
          guestMasterId: this.#record!.contactId,
          customerTabletId: null,
        };
    // The callback runs only after success. If the import fails, the drop area stays open and its
    // button can repeat the import with the same file.
    this.#importMail(file, { type, ...about }, () => {
      if (type === 'outlook') this.dragEmail.set(false);
      this.added.emit();
    });
  }
}
