/*
 * Lists the labels of the open task and lets the user add or remove them. The task comes from the
 * signal `activeTask` of `OpenTaskService`, and both changes go back through that service, so the
 * component keeps no copy of the labels. A new label travels from the adder's `added` event to
 * `add`, which either refuses it with a notice or sends it. As long as no task is open, nothing is
 * rendered.
 */
import { Component, inject } from '@angular/core';

import { NoticeService } from '../../core/notices/notice.service';
import { emptyOnceAdded } from '../../shared/forms/next-entry';
import { buttonParts } from '../../shared/page/button-parts';
import { labelInk } from '../../shared/page/colors';
import { LabelAdderComponent } from '../form/label-adder.component';
import { OpenTaskService } from '../open-task.service';
import type { Task, TaskLabelEntry } from '../task.model';

/** The tab "Labels" of a task. */
@Component({
  selector: 'task-labels',
  imports: [buttonParts, LabelAdderComponent],
  host: { class: 'sections' },
  template: `
    @if (open.activeTask(); as task) {
      <section>
        <app-label-adder #adder needsValue (added)="add(task, $event, adder)" />
        @for (tag of task.tags; track tag.tagId) {
          <div class="label">
            <mat-icon
              aria-hidden="true"
              [svgIcon]="tag.tagTypeId === 3 ? 'label' : 'settings'"
              [style.background]="tag.color || '#555'"
              [style.color]="labelInk(tag.color)"
            />
            <span>{{ tag.tagName }}{{ tag.valuebool ? '' : ' -' }} {{ tag.value }}</span>
            <button
              type="button"
              matButton
              [attr.aria-label]="'Remove ' + tag.tagName"
              (click)="open.removeLabelFromTask({ maintenanceId: task.maintenanceId, tagId: tag.tagId })"
            >
              Remove
            </button>
          </div>
        } @empty {
          <p>This task has no labels.</p>
        }
      </section>
    }
  `,
  styles: `
    .label {
      display: flex;
      align-items: center;
      gap: 0.75rem;
      min-height: 3rem;
      border-top: 1px solid var(--mat-sys-outline-variant);
    }
    mat-icon {
      flex: none;
      padding: 0.25rem;
      border-radius: 0.375rem;
    }
    span {
      flex: 1;
      overflow-wrap: anywhere;
    }
    button {
      --mat-button-text-label-text-color: var(--mat-sys-error);
    }
    p {
      margin: 0;
      color: var(--mat-sys-on-surface-variant);
    }
  `,
})
export class TaskLabelsComponent {
  readonly #notices = inject(NoticeService);
  protected readonly open = inject(OpenTaskService);
  protected readonly labelInk = labelInk;

  /**
   * The template passes the adder itself as the third argument, because its `choice` goes to
   * `emptyOnceAdded` together with the request. The default for `tags` lets a task without labels
   * take its first one.
   */
  protected add({ maintenanceId, tags = [] }: Task, { tag, value }: TaskLabelEntry, { choice }: LabelAdderComponent) {
    const { tagId, tagValueTypeId } = tag;
    // Only the ids are compared, not the values. If the task holds label 5 with the value "A",
    // adding label 5 with "B" is refused too, and the user has to remove the old one first. The
    // list above relies on this, since it tracks its rows by `tagId`.
    if (tags.some((candidate) => candidate.tagId === tagId)) void this.#notices.show('Label Already Added');
    else this.open.addLabelToTask({ maintenanceId, value, tag: { tagValueTypeId, tagId } }, emptyOnceAdded(choice));
  }
}
