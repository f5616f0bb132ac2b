/*
 * Shows a live list of notifications in a dialog, each coloured by its severity. The caller owns
 * the list and passes it as a signal, so entries may come and go while the dialog is open. The
 * template reads the signal for the rows, and an effect watches the same signal to close the
 * dialog.
 */
import { Component, effect, type Signal } from '@angular/core';
import { MatIcon } from '@angular/material/icon';

import { injectDialog } from '../shared/dialogs/dialog';
import { DialogComponent } from '../shared/dialogs/dialog.component';
import type { RecordNotification } from './open-record.model';

/**
 * The index is the `notificationtypeId`, and the text serves both as the CSS class and as the
 * visible prefix: 2 gives "warning". The empty first entry keeps the numbers aligned, because the
 * types start at 1.
 */
const severities = ['', 'information', 'warning', 'error'];

/**
 * The "Results" dialog. It lists the consequences of a save, for example a room move or a warning. It closes when its list
 * becomes empty.
 */
@Component({
  selector: 'app-notification-list',
  imports: [DialogComponent, MatIcon],
  template: `
    <app-dialog heading="Results" cancel="OK">
      <ul>
        @for (notification of dialog.data(); track $index) {
          <li [class]="severities[notification.notificationtypeId]">
            @if (notification.icon) {
              <mat-icon [svgIcon]="notification.icon" aria-hidden="true" />
            }
            <span>
              @if (notification.notificationtypeId > 1) {
                <b>{{ severities[notification.notificationtypeId] }}:</b>
              }
              {{ notification.text }}
            </span>
          </li>
        }
      </ul>
    </app-dialog>
  `,
  styles: `
    ul {
      display: grid;
      gap: 0.5rem;
      margin: 0;
      padding: 0;
    }
    li {
      display: flex;
      align-items: center;
      gap: 0.75rem;
      padding: 0.625rem 0.875rem;
      border-radius: 0.5rem;
      color: var(--mat-sys-on-surface);
      background: var(--mat-sys-surface-container);
    }
    b {
      text-transform: capitalize;
    }
    mat-icon {
      flex: none;
    }
    .information {
      color: var(--mat-sys-on-secondary-container);
      background: var(--mat-sys-secondary-container);
    }
    .warning {
      color: var(--warning);
      background: var(--warning-container);
    }
    .error {
      color: var(--mat-sys-on-error-container);
      background: var(--mat-sys-error-container);
    }
  `,
})
export class NotificationListComponent {
  readonly dialog = injectDialog<Signal<RecordNotification[]>>();
  /**
   * A template can only reach members of its class, not constants of the module.
   */
  readonly severities = severities;

  constructor() {
    // With two entries the length is 2 and nothing happens; at 0 the right side runs. This also
    // closes a dialog that was opened with an empty list.
    effect(() => this.dialog.data().length || this.dialog.close());
  }
}
