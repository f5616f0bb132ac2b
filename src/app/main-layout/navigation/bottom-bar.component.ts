/*
 * Shows shortcuts to the areas that the user may open, with their counts, and a button that asks
 * the parent for more. The parent passes in the path and the counts. The links are filtered by
 * right in allowed, while shown searches all of them for the one that fits the path, and the
 * template marks a link if both yield the same object.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { RouterLink } from '@angular/router';

import { LoginService } from '../../core/session/login.service';
import type { Right } from '../../core/session/rights.model';
import type { BadgeCounts } from '../badges/badge-counts.model';
import { CountComponent } from './count.component';

interface BarLink {
  flag: Right;
  label: string;
  path: string;
  activeIcon: string;
  icon: string;
  /**
   * The key of the number to show. The template passes the value straight to app-count, so it has
   * to be a single number.
   */
  count?: keyof Omit<BadgeCounts, 'recordViewBadgeCounts'>;
}

/**
 * The template compares these objects by identity, so allowed and shown must hand them on without
 * copying them.
 */
const links: BarLink[] = [
  {
    flag: 'recordManager',
    label: 'Records',
    path: '/main/records',
    activeIcon: 'group-fill',
    icon: 'group',
    count: 'guests',
  },
  {
    flag: 'contactManager',
    label: 'Contacts',
    path: '/main/records/contacts',
    activeIcon: 'contacts',
    icon: 'contacts',
  },
  { flag: 'taskManager', label: 'Tasks', path: '/main/task', activeIcon: 'view_list', icon: 'list', count: 'tasks' },
  {
    flag: 'chat',
    label: 'Chat',
    path: '/main/internal-chat',
    activeIcon: 'chat_bubble-fill',
    icon: 'chat_bubble',
    count: 'chat',
  },
  {
    flag: 'posts',
    label: 'Feed',
    path: '/main/posts',
    activeIcon: 'view_agenda',
    icon: 'view_stream',
    count: 'comments',
  },
  { flag: 'reports', label: 'Reports', path: '/main/reports', activeIcon: 'insert_chart-fill', icon: 'insert_chart' },
];

/** The navigation bar at the bottom of phones. "More" opens the complete navigation. */
@Component({
  selector: 'app-bottom-bar',
  imports: [CountComponent, RouterLink, MatIcon],
  template: `
    @for (link of allowed(); track link.path) {
      @let active = link === shown();
      <a [routerLink]="link.path" [class.active]="active" [attr.aria-current]="active ? 'page' : null">
        <mat-icon [svgIcon]="active ? link.activeIcon : link.icon" aria-hidden="true" />
        {{ link.label }}
        @if (link.count && counts()[link.count]; as count) {
          <app-count [value]="count" />
        }
      </a>
    }
    <button type="button" (click)="more.emit()">
      <mat-icon svgIcon="menu" aria-hidden="true" />
      More
    </button>
  `,
  styleUrl: './bottom-bar.component.scss',
  host: { role: 'navigation', 'aria-label': 'Shortcuts' },
})
export class BottomBarComponent {
  readonly #login = inject(LoginService);
  /** The path of the shown page. */
  readonly path = input.required<string>();
  readonly counts = input.required<BadgeCounts>();
  /**
   * Carries no value. Opening the navigation is up to the parent.
   */
  readonly more = output();

  readonly allowed = computed(() => links.filter(({ flag }) => this.#login.may(flag)));
  /**
   * The links, with the current one marked. Addresses of contacts start with that of the records, so they need special
   * treatment.
   */
  readonly shown = computed(() => {
    // The added slash makes only whole parts of an address match, so '/main/task' fits
    // '/main/task/12' but wouldn't fit '/main/tasks'. The address '/main/records/contact/17'
    // becomes '/main/records/contacts/17/' and so falls under Contacts.
    const shown = `${this.path()}/`.replace('/records/contact/', '/records/contacts/');
    // For '/main/records/contacts/new', both Records and Contacts fit, and the longer path wins.
    // If none fits, as for the dashboard, the result is undefined and no link is marked.
    const around = links.filter(({ path }) => shown.startsWith(`${path}/`));
    return around.reduce<BarLink | undefined>(
      (best, link) => (best && best.path.length > link.path.length ? best : link),
      undefined,
    );
  });
}
