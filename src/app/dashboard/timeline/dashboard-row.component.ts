/*
 * Prepares what the row of one unit shows. The layout arrives finished, with the row's data, its
 * height and the placed items, so nothing is measured here; the look supplies the time axis. From
 * both, the class derives the shaded times and the first open day. User actions leave through the
 * router, with the unit preset for the new page, or through the fold output, which leaves
 * expanding to the parent.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { Router } from '@angular/router';
import type { DateTime } from 'luxon';

import { LoginService } from '../../core/session/login.service';
import { dayText } from '../../shared/dates/days';
import { solidColors } from '../../shared/page/colors';
import { LinkDirective } from '../../shared/page/link.directive';
import { DashboardService } from '../dashboard.service';
import { DashboardItemComponent } from './dashboard-item.component';
import { dayMinutes, placeOf, shownPart, twoDecimals } from './geometry';
import { DashboardLinks } from './links';
import { availabilityOf, type Look, type RowLayout } from './row-layout';

const childStay = 3;

/** The row of a unit. Its first cell stays visible while the days scroll, the others contain its stays and tasks. */
@Component({
  selector: 'app-dashboard-row',
  imports: [DashboardItemComponent, LinkDirective, MatIcon],
  host: {
    role: 'row',
    '[style.height.px]': 'layout().height',
    '[class.checked]': 'ticks.has(row())',
    '[class.child]': 'isChild()',
    '[class.narrow]': 'look().narrow',
    '[class.folded]': '!layout().full',
  },
  templateUrl: './dashboard-row.component.html',
  styleUrl: './dashboard-row.component.scss',
})
export class DashboardRowComponent {
  readonly #dashboard = inject(DashboardService);
  protected readonly links = inject(DashboardLinks);
  readonly #router = inject(Router);
  protected readonly login = inject(LoginService);
  /**
   * Read once when the row is created, so it must stay below the injected service and doesn't
   * notice if the service replaces the object later.
   */
  protected readonly ticks = this.#dashboard.ticks;

  readonly layout = input.required<RowLayout>();
  readonly look = input.required<Look>();
  /** The width of the period in pixels. */
  readonly periodWidth = input.required<number>();
  readonly withButtons = input(true);
  /** Emits when the user wants to expand or collapse the row. */
  readonly fold = output();

  protected readonly row = computed(() => this.layout().row);
  protected readonly isChild = computed(() => this.row().guestinstancetypeId === childStay);
  protected readonly link = computed(() => !this.row().withoutRoom && this.links.unit(this.row().customerTabletid));
  protected readonly colors = computed(() => (this.row().bgColor ? solidColors(this.row().bgColor) : undefined));
  /**
   * A missing distance counts as 0. Two decimals are kept, so 2.346 becomes 2.35.
   */
  protected readonly distance = computed(() => twoDecimals(this.row().distance ?? 0));

  /**
   * The places, in percent, of the times before and after the unit's availability. Clipping with
   * shownPart must come before placeOf, because the outer ends are infinite and would give
   * infinite widths. In a period of 10 days, a unit available from the fourth day on gets one
   * shade with x 0 and width 30. A side without a limit shrinks to width 0 and is dropped.
   */
  protected readonly shades = computed(() => {
    const [{ from, to }, { axis }] = [availabilityOf(this.row()), this.look()];
    return [
      { from: -Infinity, to: from },
      { from: to, to: Infinity },
    ]
      .map((span) => placeOf(shownPart(span, axis), axis))
      .filter(({ width }) => width > 0);
  });

  /**
   * Undefined while there is no set of option rooms, which opens treats like false.
   */
  protected readonly forOptionsOnly = computed(() => this.#dashboard.optionRooms()?.has(this.row().customerTabletid));
  /** The first day in the period on which the unit is available for a new stay. Undefined if there is none. */
  protected readonly opens = computed(() => {
    const [{ from, to }, { start, minutes }] = [availabilityOf(this.row()), this.look().axis];
    // An availability without a start is -Infinity, so the period's start is used.
    const first = Math.max(from, start);
    // The comparison is strict because the end is exclusive: a unit whose availability ends at the
    // period's start has no open day.
    const isOpen = first < Math.min(to, start + minutes) && !this.forOptionsOnly();
    // Converts the minutes back to a date: 4320 minutes after the start are 3 days.
    return isOpen ? this.#dashboard.period().start.plus({ days: (first - start) / dayMinutes }) : undefined;
  });

  /**
   * The router turns the preset object into matrix parameters of the address, so its keys are part
   * of what the target page reads.
   */
  protected addGuest(arrival: DateTime): void {
    const preset = { roomId: this.row().customerTabletid, startDate: dayText(arrival) };
    void this.#router.navigate(['/main/records/guest/new', preset]);
  }

  /**
   * The unit's id is passed as room here, not as roomId as for a new guest.
   */
  protected addTask(): void {
    void this.#router.navigate(['/main/task/new', { room: this.row().customerTabletid }]);
  }
}
