/*
 * Lists the tasks that the opener passes as dialog data, each with its due date. A task is a link
 * if the user may open it, and plain text otherwise. Following a link also closes the popover.
 */
import { Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';

import { ShownDatePipe } from '../../shared/dates/shown-date.pipe';
import { injectDialog } from '../../shared/dialogs/dialog';
import { PopoverComponent } from '../../shared/dialogs/popover.component';
import type { TaskEntry } from '../dashboard.model';
import { DashboardLinks } from './links';

/** The tasks that were due before the period. */
@Component({
  selector: 'app-previous-tasks',
  imports: [RouterLink, PopoverComponent, ShownDatePipe],
  template: `
    <app-popover heading="Previous Tasks" showsHeading>
      @for (task of dialog.data; track $index) {
        <p>
          @if (links.task(task.maintenanceId); as link) {
            <a [routerLink]="link" (click)="dialog.close()">{{ task.text || task.name }}</a>
          } @else {
            {{ task.text || task.name }}
          }
          <small>Due {{ task.time | shownDate: 'moment' }}</small>
        </p>
      }
    </app-popover>
  `,
  styles: `
    p {
      display: grid;
      max-width: 22rem;
      margin: 0 0.5rem 0.5rem;
    }
    small {
      color: var(--mat-sys-on-surface-variant);
    }
  `,
})
export class PreviousTasksComponent {
  /**
   * The tasks appear in the order received, without sorting or filtering. DashboardIconComponent
   * passes the list of its mark, which marksOf creates only if there is at least one task.
   */
  readonly dialog = injectDialog<TaskEntry[]>();
  /**
   * The template asks for a link per task, since one without a maintenanceId has none even if the
   * user may open tasks.
   */
  protected readonly links = inject(DashboardLinks);
}
