/*
 * Shows a popover that explains the marks of one dashboard view. The opener passes `rooms` or
 * `guests` as the dialog's data, and this key picks one of two fixed lists. The template draws an
 * entry with its icon, or as a small colored block if it has none. Below the line follow the guest
 * statuses, whose list comes from the dashboard service, with a place for a notice if that list
 * fails to load.
 */
import { Component, inject } from '@angular/core';
import { MatIcon } from '@angular/material/icon';

import { injectDialog } from '../shared/dialogs/dialog';
import { PopoverComponent } from '../shared/dialogs/popover.component';
import { LoadFailureComponent } from '../shared/lists/load-failure.component';
import { DashboardService } from './dashboard.service';
import { StatusLegendComponent } from './timeline/status-legend.component';

interface Entry {
  /**
   * Also the key by which the template tracks entries, so it has to be unique within one list.
   */
  text: string;
  /** The icon. Without one, the entry shows a colored square. */
  icon?: string;
  /**
   * A class that is set on the frame of the icon or on the block. An entry without an icon needs
   * one that gives a border or background, because the `i` element itself has only a size and
   * rounded corners.
   */
  look?: string;
}

/**
 * The order here is the order on the screen. The `Record` type makes the compiler demand a list
 * for each view.
 */
const entries: Record<'rooms' | 'guests', Entry[]> = {
  rooms: [
    { text: 'Task, upcoming', icon: 'task_alt', look: 'warn' },
    { text: 'Task, past due', icon: 'task_alt', look: 'alert' },
    { text: 'Task, complete', icon: 'task_alt' },
    { text: 'Previous Tasks', icon: 'checklist' },
    { text: 'Invoice due', icon: 'receipt' },
    { text: 'Message', icon: 'forward_to_inbox' },
    { text: 'Date of a label', icon: 'event' },
    { text: 'Option', look: 'option' },
    { text: 'Not available', look: 'unavailable' },
  ],
  guests: [
    { text: 'Task', icon: 'assignment' },
    { text: 'Request', icon: 'shopping_cart' },
    { text: 'Message', icon: 'chat_bubble' },
    { text: 'Feedback', icon: 'star' },
    { text: 'Note', icon: 'sticky_note_2' },
    { text: 'Complete', look: 'complete' },
    { text: 'Upcoming', look: 'upcoming' },
    { text: 'Past Due', look: 'past-due' },
  ],
};

/** Explains the icons and colors of a view. */
@Component({
  selector: 'app-dashboard-legend',
  imports: [LoadFailureComponent, MatIcon, PopoverComponent, StatusLegendComponent],
  template: `
    <app-popover heading="Legend" showsHeading>
      <div class="entries">
        @for (entry of entries; track entry.text) {
          <span>
            @if (entry.icon) {
              <span class="mark" [class]="entry.look"><mat-icon [svgIcon]="entry.icon" /></span>
            } @else {
              <i [class]="entry.look"></i>
            }
            {{ entry.text }}
          </span>
        }
      </div>
      <hr />
      <app-load-failure what="statuses" [lists]="[statuses]" />
      <app-status-legend class="entries" />
    </app-popover>
  `,
  styles: `
    @use './timeline/marks';

    .entries {
      display: grid;
      gap: 0.375rem;
      padding: 0 1.5rem 0.25rem 0.5rem;

      --legend-gap: 0.625rem;
      --legend-swatch: 20px;

      > span {
        display: flex;
        align-items: center;
        gap: var(--legend-gap);
      }
    }
    .mark {
      @include marks.mark;
    }
    hr {
      width: 100%;
      border: 0;
      border-top: 1px solid var(--mat-sys-outline-variant);
    }
    i {
      box-sizing: border-box;
      width: var(--legend-swatch);
      height: 0.75rem;
      border-radius: 0.25rem;
    }
    .option {
      border: 1px dashed #7f66ac;
    }
    .unavailable {
      @include marks.unavailable;
    }
    .complete {
      background: #2563ae;
    }
    .upcoming {
      background: #ffc800;
    }
    .past-due {
      background: #d32f2f;
    }
  `,
})
export class DashboardLegendComponent {
  /**
   * The data is the bare key of the view, not an object around it. This field must stay above
   * `entries`, whose initial value reads it.
   */
  readonly dialog = injectDialog<'rooms' | 'guests'>();
  /**
   * The name on the right is the constant above, not this field. The list is picked once, when the
   * popover is created.
   */
  protected readonly entries = entries[this.dialog.data];
  /**
   * The same list object goes to the failure notice. This component doesn't start the loading
   * itself.
   */
  protected readonly statuses = inject(DashboardService).guestStatuses;
}
