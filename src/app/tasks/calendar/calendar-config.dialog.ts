/*
 * Shows the calendar's settings as switches that read from and write to the calendar service
 * directly, so the dialog keeps no copy of its own. A switch passes just the setting that it
 * changes, and the field for the overdue limit appears only while overdue tasks are shown.
 */
import { Component, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatSlideToggle } from '@angular/material/slide-toggle';

import { injectDialog } from '../../shared/dialogs/dialog';
import { DialogComponent } from '../../shared/dialogs/dialog.component';
import { OverdueLimitComponent } from './overdue-limit.component';
import { TaskCalendarService } from './task-calendar.service';

/**
 * The settings of the task calendar. Each change is stored at once. The caller reloads the calendar when the dialog is closed.
 */
@Component({
  selector: 'app-calendar-config',
  imports: [DialogComponent, MatButton, MatSlideToggle, OverdueLimitComponent],
  template: `
    @let settings = calendar.settings();
    <app-dialog heading="Configure Calendar" size="small" cancel="Close">
      <div>
        <p>Use the following controls to configure the task calendar</p>
        <mat-slide-toggle
          [checked]="settings.showTaskOverdue"
          (change)="calendar.setCalendarControls({ showTaskOverdue: $event.checked })"
        >
          Show Tasks Overdue
        </mat-slide-toggle>
        @if (settings.showTaskOverdue) {
          <app-overdue-limit />
        }
        <mat-slide-toggle
          [checked]="settings.showUnassignedTasks"
          (change)="calendar.setCalendarControls({ showUnassignedTasks: $event.checked })"
        >
          Show Unassigned Tasks
        </mat-slide-toggle>
      </div>
      <button dialogActions matButton="filled" type="button" (click)="dialog.close()">Apply</button>
    </app-dialog>
  `,
  styles: `
    div {
      display: grid;
      gap: 1.25rem;
    }
    p {
      margin: 0;
    }
  `,
})
export class CalendarConfigDialog {
  /**
   * Nothing is left to save when "Apply" is clicked, so the button only closes the dialog. Closing
   * it in another way doesn't undo a change either.
   */
  readonly dialog = injectDialog();
  /**
   * The template reads `settings()` as its single source, so a stored change is what shows or
   * hides the overdue limit.
   */
  protected readonly calendar = inject(TaskCalendarService);
}
