import { ChangeDetectionStrategy, Component, inject } from '@angular/core';

import { RecordDataType } from '../../../records/open-record.model';
import { OpenRecordService } from '../../../records/open-record.service';
import { ShownDatePipe } from '../../../shared/dates/shown-date.pipe';
import { ListStateComponent } from '../../../shared/lists/list-state.component';
import { partList } from '../part-list';

/** What is to be done for the open record. */
@Component({
  selector: 'app-record-tasks',
  imports: [ListStateComponent, ShownDatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <app-list-state [list]="tasks" what="tasks" icon="task_alt">
      @for (task of tasks.rows(); track task.maintenanceId) {
        <div class="task">
          <span>{{ task.issueDesc }}</span>
          <small>
            {{ task.statusname }} · {{ task.Description }}
            @if (task.duedate) {
              · due {{ task.duedate | shownDate: 'moment' }}
            }
          </small>
        </div>
      }
    </app-list-state>
  `,
  styles: `
    .task {
      display: grid;
      padding: 0.5rem 0;

      + .task {
        border-top: 1px solid var(--mat-sys-outline-variant);
      }
    }
    small {
      color: var(--mat-sys-on-surface-variant);
    }
  `,
})
export class RecordTasksComponent {
  readonly #openRecord = inject(OpenRecordService);

  readonly tasks = partList(({ tasks }) => tasks?.filter(({ archived }) => !archived));

  constructor() {
    this.#openRecord.getRecordData(RecordDataType.tasks);
  }
}
