/*
 * Shows one timeline mark as a round icon. The mark is the only input; icon, state, name, colors
 * and link are computed from it, and the current time decides whether an open task is due. The
 * template tries the link first, then a button for previous tasks and messages, and falls back to
 * a plain image, so a task or invoice without a link can't be clicked. Buttons call open, which
 * shows a popover at once or loads the message before its dialog.
 */
import { Component, computed, inject, input } from '@angular/core';
import { MatIcon } from '@angular/material/icon';

import { NoticeService } from '../../core/notices/notice.service';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { solidColors } from '../../shared/page/colors';
import { LinkDirective } from '../../shared/page/link.directive';
import { DashboardService } from '../dashboard.service';
import { DashboardLinks } from './links';
import type { Mark } from './marks';

const previousTasksDialog = lazyDialog(() => import('./previous-tasks.component'));
const guestJourneyPopup = lazyDialog(() => import('../../guest-journey-popup/guest-journey-popup.dialog'));

/**
 * Must have an entry for each kind of Mark, because icon looks the name up by kind.
 */
const markIcons = {
  event: 'event',
  task: 'task_alt',
  previous: 'checklist',
  message: 'forward_to_inbox',
  invoice: 'receipt',
};

/** The icon of a single event. It is a link if it leads to a page, and a button if it opens something on this page. */
@Component({
  selector: 'app-dashboard-icon',
  imports: [LinkDirective, MatIcon],
  host: { '[class]': 'state()', '[style.background]': 'colors()?.background', '[style.color]': 'colors()?.ink' },
  template: `
    @let kind = mark().kind;
    @if (link(); as address) {
      <a tabindex="-1" [appLink]="address" [title]="mark().text" [attr.aria-label]="name()"
        ><mat-icon [svgIcon]="icon()"
      /></a>
    } @else if (kind === 'previous' || kind === 'message') {
      <button type="button" tabindex="-1" [title]="mark().text" [attr.aria-label]="name()" (click)="open($event)">
        <mat-icon [svgIcon]="icon()" />
      </button>
    } @else {
      <span role="img" [title]="mark().text" [attr.aria-label]="name()"><mat-icon [svgIcon]="icon()" /></span>
    }
  `,
  styles: `
    @use './marks';

    :host {
      position: absolute;
      border-radius: 50%;
      color: #14181f;
      background: #e3e7ee;
      box-shadow: 0 0 0 1px #fff;
    }
    :host(.warn) {
      background: #ffc800;
    }
    :host(.alert) {
      color: #fff;
      background: #d32f2f;
    }
    :host(:hover) {
      opacity: 0.8;
    }
    a,
    button,
    span {
      @include marks.mark;

      color: inherit;
      background: none;
    }
    button {
      cursor: pointer;
    }
    :is(a, button)::after {
      content: '';
      position: absolute;
      inset: -2px;
    }
  `,
})
export class DashboardIconComponent {
  readonly #dashboard = inject(DashboardService);
  readonly #dialogs = injectDialogs();
  readonly #links = inject(DashboardLinks);
  readonly #notices = inject(NoticeService);

  readonly mark = input.required<Mark>();

  protected readonly icon = computed(() => markIcons[this.mark().kind]);
  /**
   * The result is both the CSS class of the host and the key for the wording in name, so the three
   * values must match in all places. It stays empty for marks other than tasks and for a task with
   * a status. A task due exactly now is already an alert: with now at 600, minute 601 gives warn
   * and minute 600 gives alert.
   */
  protected readonly state = computed(() => {
    const mark = this.mark();
    if (mark.kind !== 'task' || mark.task.status) return '';
    return mark.minute > this.#dashboard.now() ? 'warn' : 'alert';
  });
  /**
   * Puts the state into words, because the color alone tells a screen reader nothing. An open task
   * "Cleaning" whose time has passed becomes "Task: Cleaning, Past Due". Other kinds also have the
   * empty state, but their text is used without it.
   */
  protected readonly name = computed(() => {
    const { kind, text } = this.mark();
    const state = { '': 'Complete', warn: 'Upcoming', alert: 'Past Due' }[this.state()];
    return kind === 'task' ? `Task: ${text}, ${state}` : text;
  });
  /**
   * Undefined for other kinds, which leaves the inline styles unset so that the stylesheet's
   * default, warn and alert colors apply.
   */
  protected readonly colors = computed(() => {
    const mark = this.mark();
    return mark.kind === 'invoice' ? solidColors(mark.color) : undefined;
  });
  /**
   * Undefined if the id is missing or the user lacks the right to the page, and for kinds that
   * have no page. The template then goes on to its next branch.
   */
  protected readonly link = computed(() => {
    const mark = this.mark();
    if (mark.kind === 'task') return this.#links.task(mark.task.maintenanceId);
    return mark.kind === 'invoice' ? this.#links.invoice(mark.invoiceId) : undefined;
  });

  protected open(click: Event): void {
    const mark = this.mark();
    if (mark.kind === 'previous') void this.#dialogs.popover(click, previousTasksDialog, mark.tasks);
    // Ends the handling of previous tasks, and narrows the type so that mark.message can be read
    // below.
    if (mark.kind !== 'message') return;
    // The dialog needs the loaded entry, so it opens when the response arrives. If loading fails,
    // a notice appears and no dialog opens.
    this.#dashboard.getDashboardMessageInfo(mark.message.data).subscribe({
      next: (entry) => void this.#dialogs.open(guestJourneyPopup, entry),
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }
}
