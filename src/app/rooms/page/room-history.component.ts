/*
 * Loads the history of the room given by `roomId` and draws it in steps. Entries are added by a
 * Gmail file from a hidden file field, an Outlook mail dropped on an area, or a note typed in a
 * form. None of these inserts a row itself: they end in `reload`, which fetches the history again,
 * as does an emission of `written`. Two signals hold whether the note form and the drop area are
 * open.
 */
import { ChangeDetectionStrategy, Component, inject, input, type OnInit, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';
import { map } from 'rxjs';

import { LoadedList } from '../../core/loaded-list';
import { JourneyActionsService } from '../../journey-item/journey-actions.service';
import { entryKey } from '../../journey-item/journey-entry';
import { JourneyItemComponent } from '../../journey-item/journey-item.component';
import { MailDropComponent } from '../../journey-item/mail-drop.component';
import { injectMailImport } from '../../journey-item/mail-import';
import { NewNoteComponent } from '../../record-manager/record-page/journey/new-note.component';
import type { JourneyEntry } from '../../records/open-record.model';
import { ListEndComponent } from '../../shared/lists/list-end.component';
import { ListStateComponent } from '../../shared/lists/list-state.component';
import { ListView } from '../../shared/lists/list-view';
import { RoomTypesService } from '../room-types.service';

/** A room's notes and messages, and the ways to add to them. */
@Component({
  selector: 'app-room-history',
  imports: [
    JourneyItemComponent,
    ListEndComponent,
    ListStateComponent,
    MailDropComponent,
    MatIcon,
    MatIconButton,
    MatTooltip,
    NewNoteComponent,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <div class="tools">
      <input
        #mail
        hidden
        type="file"
        aria-label="Gmail file"
        (change)="uploadFile(mail.files?.[0], 'gmail'); mail.value = ''"
      />
      <button matIconButton type="button" matTooltip="Add Gmail" aria-label="Add Gmail" (click)="mail.click()">
        <mat-icon svgIcon="email" />
      </button>
      <button
        matIconButton
        type="button"
        matTooltip="Drag Outlook Mail"
        aria-label="Drag Outlook Mail"
        [attr.aria-expanded]="dragEmail()"
        (click)="dragEmail.set(!dragEmail())"
      >
        <mat-icon svgIcon="swap_vert" />
      </button>
      <button
        matIconButton
        type="button"
        matTooltip="Add Note"
        aria-label="Add Note"
        [attr.aria-expanded]="newNoteOpen()"
        (click)="newNoteOpen.set(!newNoteOpen())"
      >
        <mat-icon svgIcon="note_add" />
      </button>
    </div>
    @defer (when newNoteOpen()) {
      <section aria-label="New Note" [hidden]="!newNoteOpen()">
        <h3>New Note</h3>
        <app-new-note
          [roomId]="roomId()"
          [open]="newNoteOpen()"
          [megabytes]="100"
          (added)="newNoteOpen.set(false); reload()"
        />
      </section>
    }
    @if (dragEmail()) {
      <section>
        <h3>Drag Outlook Email Here</h3>
        <app-mail-drop [megabytes]="100" (dropped)="uploadFile($event, 'outlook')" />
      </section>
    }
    <app-list-state what="events" icon="timeline" emptyHeading="No notes or messages yet" [list]="roomHistory">
      @for (entry of roomHistory.shown(); track entryKey(entry)) {
        <app-journey-item [journey]="entry" (editNoteEvent)="reload()" />
      }
      @if (roomHistory.shown().length < roomHistory.rows().length) {
        <app-list-end [drawn]="roomHistory.shown().length" (reached)="roomHistory.drawMore()" />
      }
    </app-list-state>
  `,
  styles: `
    @use '../../journey-item/adding';

    .tools {
      display: flex;
      justify-content: end;
      margin: -0.5rem -0.25rem 0.25rem;
    }
    app-list-state {
      gap: 0.5rem;
    }
  `,
})
export class RoomHistoryComponent implements OnInit {
  readonly #importMail = injectMailImport();
  readonly #rooms = inject(RoomTypesService);

  readonly roomId = input.required<number>();

  /**
   * The room's id is written into the entries after the spread, so it replaces a
   * `customerTabletId` that the server may have sent.
   */
  readonly #entries = new LoadedList((customerTabletId: number) =>
    this.#rooms
      .getRoomHistory<JourneyEntry>(customerTabletId)
      .pipe(map((entries) => entries.map((entry) => ({ ...entry, customerTabletId })))),
  );
  /**
   * The template compares the drawn rows with the loaded ones. With 5 of 12 rows drawn, it adds
   * the list end, which asks for more when it is reached. With 5 of 5 it leaves it out.
   */
  protected readonly roomHistory = new ListView(this.#entries, { atOnce: 5 });
  protected readonly entryKey = entryKey;
  /**
   * The form is created when this first becomes true. After that it is only hidden, so closing it
   * doesn't destroy the component. The drop area, in contrast, is created anew each time it opens.
   */
  protected readonly newNoteOpen = signal(false);
  protected readonly dragEmail = signal(false);

  constructor() {
    // `takeUntilDestroyed` without an argument needs an injection context, so this subscription
    // belongs in the constructor.
    inject(JourneyActionsService)
      .written.pipe(takeUntilDestroyed())
      .subscribe(() => this.reload());
  }

  ngOnInit(): void {
    // A required input can't be read in the constructor yet, so the first load waits until here.
    this.reload();
  }

  reload(): void {
    this.#entries.load(this.roomId());
  }

  /**
   * The template empties the file field after this call. Otherwise, choosing the same file twice
   * in a row would fire no second change event.
   */
  protected uploadFile(file: File | undefined, type: 'gmail' | 'outlook'): void {
    if (!file) return;
    this.#importMail(file, { type, customerGuestInstanceId: null, customerTabletId: this.roomId() }, () => {
      // Only an Outlook mail comes from the drop area. After a Gmail import, an open drop area
      // stays open.
      if (type === 'outlook') this.dragEmail.set(false);
      this.reload();
    });
  }
}
