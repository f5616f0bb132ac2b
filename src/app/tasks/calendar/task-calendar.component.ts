/*
 * Connects the calendar's page with the router and TaskCalendarService, which holds the period,
 * the settings and the tasks. A new day reaches the service through #go, which also writes it into
 * the address, or through #open, which reacts to an address that changed by other means. The
 * search only filters rows that are already loaded, while a new period or day loads the tasks
 * again.
 */
import { Component, computed, DestroyRef, effect, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatButtonToggleModule } from '@angular/material/button-toggle';
import { ActivatedRoute, Router } from '@angular/router';
import type { DateTime } from 'luxon';

import { fold } from '../../core/fold.model';
import { keepCurrent } from '../../core/requests/keep-current';
import { withRows } from '../../core/requests/loaded-list';
import { dayText, pickedDay, today } from '../../shared/dates/days';
import { goOnWithToday } from '../../shared/dates/passing-days';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { DateFieldComponent } from '../../shared/fields/date-field.component';
import { optional } from '../../shared/forms/controls';
import { listParts } from '../../shared/lists/list-parts';
import { TaskNews } from '../task-news.service';
import { personName } from '../task-texts';
import { periodLengthOptions } from './calendar-grid';
import { CalendarTableComponent } from './calendar-table.component';
import { TaskCalendarService } from './task-calendar.service';

const calendarConfigDialog = lazyDialog(() => import('./calendar-config.dialog'));

/** The task calendar, with a row for each user and a column for each day. The address contains the first day. */
@Component({
  selector: 'task-calendar',
  imports: [CalendarTableComponent, DateFieldComponent, listParts, MatButtonToggleModule],
  templateUrl: './task-calendar.component.html',
  styleUrl: './task-calendar.component.scss',
})
export class TaskCalendarComponent {
  readonly #destroyed = inject(DestroyRef);
  readonly #dialogs = injectDialogs();
  readonly #router = inject(Router);
  protected readonly calendar = inject(TaskCalendarService);

  protected readonly startDateJS = optional<DateTime>();
  protected readonly periodLengthOptions = periodLengthOptions;
  /** The rows that match the search. The row with unassigned tasks is always shown. */
  protected readonly rows = computed(() => {
    const { searchStr, showUnassignedTasks } = this.calendar.settings();
    // Each word has to occur somewhere in the person's name or user name, in any order. An empty
    // search text gives one empty word, which every name includes, so all users stay.
    const words = fold(searchStr).split(' ');
    return this.calendar.tasksForCalendar().filter((row) => {
      const names = fold(`${personName(row)} ${row.userName}`);
      return row.userId ? words.every((word) => names.includes(word)) : showUnassignedTasks;
    });
  });
  protected readonly source = withRows(this.calendar.list, this.rows);
  /** The day that this component is writing into the address. It tells this change apart from the user's own navigation. */
  #going: string | undefined;

  constructor() {
    keepCurrent(() => this.calendar.list.renew());
    goOnWithToday(
      () => this.calendar.period().startDate,
      (day) => void this.#go(day),
    );
    // This runs in the constructor because takeUntilDestroyed without an argument needs an
    // injection context. It ends the subscription together with the component.
    inject(TaskNews)
      .moved.pipe(takeUntilDestroyed())
      .subscribe(() => this.calendar.list.renew());
    effect(() => this.startDateJS.reset(this.calendar.period().startDate));
    // The parameters are emitted on subscribing too, so this also opens the first period. If the
    // day equals #going, the change comes from #go, which has already started loading, and nothing
    // more is done.
    inject(ActivatedRoute)
      .params.pipe(takeUntilDestroyed())
      .subscribe(({ startDate }) => (this.#going && startDate === this.#going) || void this.#open(startDate));
  }

  protected changeDate(direction: 'back' | 'forward' | 'today'): void {
    const { startDate, periodLength } = this.calendar.period();
    // A step is a whole period: with 7 days from 4 March 2024, back leads to 26 February and
    // forward to 11 March.
    const days = direction === 'back' ? -periodLength : periodLength;
    void this.#go(direction === 'today' ? today() : startDate.plus({ days }));
  }

  protected startDateUpdated(): void {
    const day = this.startDateJS.value;
    // An empty field isn't a day to go to, so it gets the present first day back.
    if (day) void this.#go(day);
    else this.startDateJS.reset(this.calendar.period().startDate);
  }

  protected changePeriod(periodLength: number): void {
    this.calendar.setCalendarControls({ periodLength });
    this.calendar.getUserGroupedReqsWithFilter();
  }

  protected async openCalendarConfig(): Promise<void> {
    await this.#dialogs.open(calendarConfigDialog);
    // The dialog can outlive this component. If the user has left the calendar by then, nothing is
    // loaded.
    if (!this.#destroyed.destroyed) this.calendar.getUserGroupedReqsWithFilter();
  }

  /**
   * Opens the period. Without a day in the address, it starts today. With one, the day that is stored on the device comes
   * first.
   */
  async #open(inAddress: string | undefined): Promise<void> {
    // This also applies the stored settings, so it has to finish before startOn. That method
    // stores the present settings along with the day, and would otherwise overwrite the stored
    // ones with the defaults.
    const stored = await this.calendar.getCalendarControls();
    if (this.#destroyed.destroyed) return;
    if (inAddress) this.calendar.startOn(stored ?? pickedDay(inAddress) ?? today());
    else await this.#go(today());
  }

  async #go(day: DateTime): Promise<void> {
    this.calendar.startOn(day);
    // The mark has to be set before navigating, because the parameters change while the navigation
    // is still running. Replacing the address keeps paging through periods out of the browser's
    // history.
    const startDate = (this.#going = dayText(day));
    await this.#router.navigate(['/main/task/manager', { startDate }], { replaceUrl: true });
    // A second call can start while the first is still navigating. The first one then leaves the
    // mark alone, because it now belongs to the newer day.
    if (this.#going === startDate) this.#going = undefined;
  }
}
