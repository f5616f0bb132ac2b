/*
 * Shows a button that opens a menu for one journey entry, with rows chosen by the entry's type,
 * its files and the user's rights. The menu body is a lazy `matMenuContent` template, so it is
 * rendered when the menu opens, not with each card. Most clicks hand the entry to
 * `JourneyActionsService`; a linked task is a router link, and files go through `downloadFile`. A
 * group counts as a survey when it has a `surveyId`, which adds the Forward and Download rows.
 */
import { Component, inject, input } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { MatMenuModule } from '@angular/material/menu';
import { RouterLink } from '@angular/router';

import { shownFileName } from '../../core/requests/upload.service';
import { LoginService } from '../../core/session/login.service';
import { injectDownloadFile } from '../../documents/document-files';
import type { JourneyEntry } from '../../records/open-record.model';
import { JourneyActionsService } from '../journey-actions.service';

/** The menu of a journey entry, with less common actions. */
@Component({
  selector: 'app-entry-menu',
  imports: [RouterLink, MatIcon, MatMenuModule],
  template: `
    <button
      type="button"
      class="more"
      aria-label="More actions"
      [attr.aria-describedby]="describedBy()"
      [matMenuTriggerFor]="menu"
    >
      <mat-icon svgIcon="more_horiz" />
    </button>
    <mat-menu #menu xPosition="before">
      <ng-template matMenuContent>
        @let item = entry();
        @let isSurvey = item.type === 'group' && item.surveyId;
        @if (item.media) {
          <button mat-menu-item (click)="actions.openMessages(item)"><mat-icon svgIcon="image" />View Media</button>
        }
        @if (login.may('taskManager')) {
          @if (item.taskId) {
            <a mat-menu-item [routerLink]="['/main/task', item.taskId]"><mat-icon svgIcon="visibility" />View Task</a>
          } @else if (item.type === 'order') {
            <button mat-menu-item (click)="actions.linkTask(item)"><mat-icon svgIcon="link" />Link Task</button>
          }
        }
        @if (item.documentFile; as file) {
          @if (!item.encrypted) {
            <button mat-menu-item (click)="downloadFile(file)">
              <mat-icon svgIcon="download" />{{ shownFileName(file) }}
            </button>
          } @else if (login.may('encryptedDocuments')) {
            <button mat-menu-item (click)="downloadFile(file, item.submittedDocumentId, item.documentInstanceId)">
              <mat-icon svgIcon="lock" />{{ shownFileName(file) }}
            </button>
          }
        }
        @if (item.unencryptedDocumentFile; as file) {
          <button mat-menu-item (click)="downloadFile(file)">
            <mat-icon svgIcon="lock_open" />{{ shownFileName(file) }}
          </button>
        }
        @if (item.type === 'order' || isSurvey) {
          <button mat-menu-item (click)="actions.forward(item)"><mat-icon svgIcon="forward" />Forward</button>
        }
        @if (isSurvey) {
          <button mat-menu-item (click)="actions.downloadSurvey(item)"><mat-icon svgIcon="download" />Download</button>
        }
      </ng-template>
    </mat-menu>
  `,
  styles: `
    @use './parts';

    .more {
      @include parts.action;

      display: flex;
      padding: 0 0.25rem;
      color: var(--mat-sys-on-surface-variant);
    }
  `,
})
export class EntryMenuComponent {
  readonly entry = input.required<JourneyEntry>();
  /** The id of the element that describes the entry, for screen readers. */
  readonly describedBy = input.required<string>();

  protected readonly actions = inject(JourneyActionsService);
  /**
   * Without the `taskManager` right, neither task row appears. With it, an entry whose `taskId` is
   * 5 links to `/main/task/5`, while Link Task needs an order without a task.
   */
  protected readonly login = inject(LoginService);
  /**
   * An encrypted file is downloaded with two document ids besides its name; other files need just
   * the name.
   */
  protected readonly downloadFile = injectDownloadFile();
  /**
   * A template can reach members of its class but not imports, so the function is repeated here as
   * a field.
   */
  protected readonly shownFileName = shownFileName;
}
