import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { MatProgressBar } from '@angular/material/progress-bar';

import { RecordDataType } from '../../../records/open-record.model';
import { OpenRecordService } from '../../../records/open-record.service';
import { MomentPipe } from '../../../shared/dates/moment.pipe';

/** What is to be done for the open record. */
@Component({
  selector: 'app-record-tasks',
  imports: [MatProgressBar, MomentPipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @if (!tasks() && !failure()) {
      <mat-progress-bar mode="indeterminate" aria-label="Loading" />
    }
    @for (task of tasks(); track task.maintenanceId) {
      <div class="task">
        <span>{{ task.issueDesc }}</span>
        <small>
          {{ task.statusname }} · {{ task.Description }}
          @if (task.duedate) {
            · due {{ task.duedate | moment: 'MM/dd/yyyy @ hh:mma' }}
          }
        </small>
      </div>
    } @empty {
      @if (tasks()) {
        <p>No tasks.</p>
      }
    }
  `,
  styles: `
    .task {
      display: grid;
      padding: 0.5rem 0;

      + .task {
        border-top: 1px solid var(--mat-sys-outline-variant);
      }
    }
    small,
    p {
      margin: 0;
      color: var(--mat-sys-on-surface-variant);
    }
  `,
})
export class RecordTasksComponent {
  readonly #openRecord = inject(OpenRecordService);

  readonly failure = this.#openRecord.failure;
  readonly tasks = computed(() => this.#openRecord.activeRecord.tasks?.filter(({ archived }) => !archived));

  constructor() {
    this.#openRecord.getRecordData(RecordDataType.tasks);
  }
}
