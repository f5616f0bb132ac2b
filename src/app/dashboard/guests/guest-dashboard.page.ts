/*
 * Shows the days of one period and lets the user step through them, with the first day kept in the
 * address. The step buttons and the filter's moved event only navigate. The subscription to the
 * route's parameters then sets startDate and has GuestViewService load the stays. It begins once
 * the stored filter is restored, and until then the page shows neither filter nor days.
 */
import { Component, computed, DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router, RouterLink } from '@angular/router';
import type { DateTime } from 'luxon';

import { keepCurrent } from '../../core/requests/keep-current';
import { dayText, localMidnight, today } from '../../shared/dates/days';
import { goOnWithToday } from '../../shared/dates/passing-days';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { LoadFailureComponent } from '../../shared/lists/load-failure.component';
import { buttonParts } from '../../shared/page/button-parts';
import { EmptyStateComponent } from '../../shared/page/empty-state.component';
import { PageComponent } from '../../shared/page/page.component';
import { defaultPeriod } from '../dashboard.model';
import { DashboardService } from '../dashboard.service';
import { addressOf, startDay } from '../period';
import { GuestDashboardFilterComponent } from './guest-dashboard-filter.component';
import { GuestViewService } from './guest-view.service';

const legendDialog = lazyDialog(() => import('../legend.component'));

/**
 * The text is in UTC, so it can name the day before: midnight at UTC+2 becomes 22:00 of the
 * previous day.
 */
const instantOf = (day: DateTime) => new Date(localMidnight(day)).toISOString();

/**
 * The guest view of the dashboard. It loads the stays of seven days and keeps them up to date, but doesn't show them in rows.
 */
@Component({
  selector: 'app-guest-dashboard',
  imports: [
    buttonParts,
    EmptyStateComponent,
    GuestDashboardFilterComponent,
    RouterLink,
    LoadFailureComponent,
    PageComponent,
  ],
  template: `
    <app-page heading="Dashboard" [loading]="guests.loading()">
      @if (startDate(); as start) {
        <app-guest-dashboard-filter [start]="start" (moved)="goTo($event)" />
        <div class="steps">
          <button matIconButton aria-label="Back" (click)="goTo(start.minus(week))">
            <mat-icon svgIcon="chevron_left" />
          </button>
          <button matIconButton aria-label="Forward" (click)="goTo(start.plus(week))">
            <mat-icon svgIcon="chevron_right" />
          </button>
          <button matIconButton aria-label="Legend" aria-haspopup="dialog" (click)="openLegend($event)">
            <mat-icon svgIcon="info" />
          </button>
        </div>
        <ol>
          @for (day of days(); track day) {
            <li>
              <span>{{ day.slice(0, 5) }}</span>{{ day.slice(5) }}
            </li>
          }
        </ol>
        <app-load-failure what="stays" [lists]="[guests]" />
        <app-empty-state icon="calendar_today" heading="Stays are shown by unit">
          <a matButton="tonal" [routerLink]="addressOf('rooms', start)">See these days by unit</a>
        </app-empty-state>
      }
    </app-page>
  `,
  styles: `
    .steps {
      display: flex;
      margin-block: 0.5rem;

      > :last-child {
        margin-left: auto;
      }
    }
    ol {
      display: grid;
      grid-template-columns: repeat(7, minmax(5.5rem, 1fr));
      margin: 0 0 1rem;
      padding: 0;
      overflow-x: auto;
      border: 1px solid var(--mat-sys-outline-variant);
      border-radius: 0.75rem;
      background: var(--mat-sys-surface-container-lowest);
      list-style: none;
    }
    li {
      padding-block: 0.625rem;
      font: var(--mat-sys-label-medium);
      text-align: center;
    }
    li + li {
      border-left: 1px solid var(--mat-sys-outline-variant);
    }
    app-empty-state {
      flex: none;
    }
    /* On phones, all seven days fit, each on two lines. */
    @media (width <= 37.5em) {
      ol {
        grid-template-columns: repeat(7, 1fr);
      }
      li span {
        display: block;
      }
    }
  `,
})
export class GuestDashboardPage {
  readonly #destroyed = inject(DestroyRef);
  readonly #dialogs = injectDialogs();
  readonly #route = inject(ActivatedRoute);
  readonly #router = inject(Router);
  readonly #view = inject(GuestViewService);

  protected readonly addressOf = addressOf;
  protected readonly week = { days: defaultPeriod };
  protected readonly guests = this.#view.guests;
  /**
   * Set only from the address, in #followAddress(). Undefined until the first usable day is found
   * there.
   */
  protected readonly startDate = signal<DateTime | undefined>(undefined);
  /**
   * The template reads this only inside its check of startDate, so the value is present. With
   * seven days, a start on 3 March gives 3 to 9 March.
   */
  protected readonly days = computed(() =>
    Array.from({ length: defaultPeriod }, (_, days) => dayText(this.startDate()!.plus({ days }))),
  );

  constructor() {
    // This page doesn't call initialize() of DashboardService, which would otherwise load the
    // statuses.
    inject(DashboardService).guestStatuses.loadOnce();
    keepCurrent(() => this.guests.renew());
    goOnWithToday(this.startDate, (day) => this.goTo(day, true));
    // The service outlives the page, so without this limit its listeners would go on requesting
    // rows after the user has left.
    this.#view.startListeners().pipe(takeUntilDestroyed()).subscribe();
    // The filter must be restored first. An earlier load would use the default conditions and
    // could store them over the user's own.
    void this.#view.initialize().then(() => this.#followAddress());
  }

  /**
   * Loads nothing itself: the changed address does. With replaceUrl, the browser history gets no
   * additional entry.
   */
  protected goTo(start: DateTime, replaceUrl = false): void {
    void this.#router.navigate(addressOf('guests', start), { replaceUrl });
  }

  protected openLegend(click: Event): void {
    void this.#dialogs.popover(click, legendDialog, 'guests');
  }

  #followAddress(): void {
    // The user may leave while the filter is being restored. Going on would load stays for a
    // closed page or navigate back to it.
    if (this.#destroyed.destroyed) return;
    // Emits the present parameters at once and again after each change. The DestroyRef is passed
    // because this runs after a promise, outside the injection context.
    this.#route.paramMap.pipe(takeUntilDestroyed(this.#destroyed)).subscribe((address) => {
      const start = startDay(address.get('startDate') ?? undefined);
      // Without a usable day, the address is replaced by today's, and the new parameters start
      // this callback again. Replacing keeps Back from returning to an address that would only
      // redirect again.
      if (!start) return this.goTo(today(), true);
      this.startDate.set(start);
      const [startDate, { filter }] = [instantOf(start), this.#view.guestViewFilter()];
      // The service replaces the nested filter as a whole, so its other members, such as the sort
      // order, are copied here.
      this.#view.get({ startDate, endDate: instantOf(start.plus(this.week)), filter: { ...filter, startDate } });
    });
  }
}
