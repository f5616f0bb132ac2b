/*
 * Flattens the server's reply, which groups recipients by status, into one row per recipient with
 * an icon and a CSS class. The reply arrives as the dialog's data and is read once, when the
 * component is created. The fields build on each other, so the result must be declared before the
 * rows and the summary.
 */
import { Component } from '@angular/core';
import { MatIcon } from '@angular/material/icon';

import { injectDialog } from '../shared/dialogs/dialog';
import { DialogComponent } from '../shared/dialogs/dialog.component';
import type { MessageSendResult } from './message.model';

/**
 * The order here is the order of the rows. Each `kind` is both a key of the server's result and
 * the CSS class of the row; 'undefined' is a text too.
 */
const kinds = [
  { kind: 'success', icon: 'send' },
  { kind: 'undefined', icon: 'info' },
  { kind: 'fail', icon: 'error' },
] as const;

/** Shows for each recipient whether the message was sent. */
@Component({
  selector: 'app-guest-message-result',
  imports: [DialogComponent, MatIcon],
  template: `
    <app-dialog heading="Message Result" cancel="Close" [subheading]="summary">
      <ul>
        @for (entry of entries; track $index) {
          <li [class]="entry.kind">
            <mat-icon [svgIcon]="entry.icon" aria-hidden="true" />
            <div>
              <strong>{{ entry.contact }}</strong>
              <span>{{ entry.message }}</span>
            </div>
          </li>
        }
      </ul>
    </app-dialog>
  `,
  styles: `
    ul {
      display: grid;
      gap: 0.875rem;
      margin: 0;
      padding: 0;
      list-style: none;
    }
    li {
      display: flex;
      align-items: center;
      gap: 0.875rem;
      color: var(--mat-sys-on-surface-variant);
      overflow-wrap: anywhere;
    }
    mat-icon {
      flex: none;
    }
    strong {
      display: block;
      color: var(--mat-sys-on-surface);
      font-weight: 500;
    }
    .success mat-icon {
      color: var(--mat-sys-primary);
    }
    .fail {
      color: var(--mat-sys-error);
    }
  `,
})
export class GuestMessageResultComponent {
  readonly dialog = injectDialog<MessageSendResult>();
  readonly #result = this.dialog.data.result ?? {};

  /**
   * `look` is spread last, so its `kind` and `icon` win over equally named fields of an entry. A
   * missing status adds no rows.
   */
  readonly entries = kinds.flatMap((look) => (this.#result[look.kind] ?? []).map((entry) => ({ ...entry, ...look })));
  /** The numbers of successes and failures, because failures are at the end of a long list, out of sight. */
  readonly summary = this.#result.fail?.length
    ? `${this.#result.success?.length ?? 0} sent, ${this.#result.fail.length} not sent`
    : undefined;
}
