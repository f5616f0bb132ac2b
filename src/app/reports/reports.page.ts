/*
 * Shows the user's reports one group at a time, and lets the user add and reorder them. Choosing a
 * tab sets the group here and in the service, empties the list and loads the group. The loaded
 * rows pass through `#rows`, which can open a new card, into `reports`, which handles the
 * ordering. A dialog's result goes to the service, which announces the new report through
 * `reportAdded`. If that report belongs to the open group, the page loads the list again and saves
 * its order.
 */
import { Component, computed, DestroyRef, ElementRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatMenuModule } from '@angular/material/menu';
import { MatTabLink, MatTabNav, MatTabNavPanel } from '@angular/material/tabs';
import { map, type Observable, tap, timer } from 'rxjs';

import { ConfigService } from '../core/config.service';
import { NoticeService } from '../core/notices/notice.service';
import { LoadedList, withRows } from '../core/requests/loaded-list';
import { versionOf } from '../core/requests/version.model';
import { injectDialogs, lazyDialog } from '../shared/dialogs/dialogs';
import { ListStateComponent } from '../shared/lists/list-state.component';
import { LoadFailureComponent } from '../shared/lists/load-failure.component';
import { orderParts } from '../shared/lists/orderable';
import { Ordering } from '../shared/lists/ordering';
import { buttonParts } from '../shared/page/button-parts';
import { PageComponent } from '../shared/page/page.component';
import { ReportItemComponent } from './card/report-item.component';
import { PivotReportComponent } from './pivot/pivot-report.component';
import { addOptions, ReportFramework, ReportShareStatus, type UserReport } from './report.model';
import { ReportsService } from './reports.service';

const addReportDialog = lazyDialog(() => import('./adding/add-report.dialog'));
const pivotReportDialog = lazyDialog(() => import('./adding/pivot-report.dialog'));

/** The time in milliseconds after which a new card has its full height. */
const scrollDelay = 700;

/** The page with the user's reports. It has a tab for each group, and a card for each report. */
@Component({
  selector: 'app-reports-page',
  imports: [
    buttonParts,
    ListStateComponent,
    LoadFailureComponent,
    MatMenuModule,
    MatTabLink,
    MatTabNav,
    MatTabNavPanel,
    orderParts,
    PageComponent,
    PivotReportComponent,
    ReportItemComponent,
  ],
  templateUrl: './reports.page.html',
  styleUrl: './reports.page.scss',
})
export class ReportsPageComponent {
  readonly #config = inject(ConfigService);
  /**
   * Kept as a field because `#arrived` runs outside the injection context, where
   * `takeUntilDestroyed` needs it as an argument.
   */
  readonly #destroy = inject(DestroyRef);
  readonly #dialogs = injectDialogs();
  readonly #host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #notices = inject(NoticeService);
  protected readonly service = inject(ReportsService);

  readonly #placed = new LoadedList(
    (groupId: number, saveOrder: boolean) =>
      this.service.getReportGroupListForUser(groupId).pipe(map((reports) => this.#arrived(reports, saveOrder))),
    this.service.placed,
  );

  /** The report that the user has just created. Its card opens automatically. */
  readonly #made = signal<number | undefined>(undefined);
  /**
   * The new report is copied, not changed, so the loaded row itself doesn't become pinned.
   */
  readonly #rows = computed(() =>
    this.#placed.rows().map((row) => (row.lnkreportuserId === this.#made() ? { ...row, pinned: true } : row)),
  );

  protected readonly frameworks = ReportFramework;
  protected readonly groupId = signal(0);
  protected readonly reports = new Ordering<UserReport>(
    {
      ...withRows(this.#placed, this.#rows),
      newest: () => this.service.getReportGroupListForUser(this.groupId()),
      // A new order goes to both the list and the group's cache, so that the two don't disagree.
      set: (rows) => {
        this.#placed.set(rows);
        this.service.placed.keep(this.groupId(), rows);
      },
    },
    { id: 'lnkreportuserId', save: (all, _moved, before) => this.#saveMoved(all, before) },
  );
  protected readonly offersPivots = computed(() => this.#config.isOn('SETTINGS_REPORT_ENABLENEWREPORTVERSION'));

  constructor() {
    this.service.getReportGroups();
    this.#config.get();
    // Index 0 exists even before the user's own groups have loaded, because `reportGroups` begins
    // with the general group.
    this.onTabChanged({ index: 0 });
    this.service.reportAdded.pipe(takeUntilDestroyed()).subscribe(({ reportgroupId }) => {
      // The general group can arrive as null, undefined or 0, and all three must match the 0 in
      // `groupId`. `reportAdded` repeats its last value on subscribing, so this can run at once.
      if ((reportgroupId ?? 0) === this.groupId()) this.refreshTabReports(true);
    });
  }

  onTabChanged({ index }: { index: number }): void {
    // The tabs must have the same order as `reportGroups`, because only the index identifies the
    // group.
    this.groupId.set(this.service.reportGroups()[index]!.reportgroupId);
    this.service.selectedreportgroupId = this.groupId();
    this.#placed.clear();
    this.refreshTabReports(false);
  }

  refreshTabReports(saveOrder: boolean): void {
    this.#placed.load(this.groupId(), saveOrder);
  }

  saveReportOrder(all: UserReport[], first: number, last: number, quiet = false): Observable<unknown> {
    // The positions are assigned before the slice, so they count from the start of the whole list.
    // `slice` excludes its end, hence `last + 1`.
    const orders = all.map(({ lnkreportuserId }, order) => ({ lnkreportuserId, order })).slice(first, last + 1);
    return this.service
      .saveReportOrder(orders, versionOf(all))
      .pipe(tap(() => quiet || this.#notices.show('Report Order Updated')));
  }

  /** Saves the order of the reports, from the first to the last one that has a new position. */
  #saveMoved(all: UserReport[], before: UserReport[]): Observable<unknown> {
    // Moving D in A, B, C, D, E to the second place gives A, D, B, C, E. Places 1 to 3 differ, so
    // only these are saved. If nothing differs, both searches give -1 and the slice is empty.
    const isMoved = ({ lnkreportuserId }: UserReport, place: number) =>
      lnkreportuserId !== before[place]?.lnkreportuserId;
    return this.saveReportOrder(all, all.findIndex(isMoved), all.findLastIndex(isMoved));
  }

  async addChart(): Promise<void> {
    const chosen = await this.#dialogs.open(addReportDialog, this.groupId());
    if (!chosen) return;
    const entry = { ...chosen, grid: addOptions };
    const isPivot = entry.reportframeworkId === ReportFramework.pivot;
    // A pivot report shared as itself is added as it is, while other pivot entries serve as the
    // source of a new report. Unknown frameworks add nothing.
    if (isPivot && entry.sharestatusId !== ReportShareStatus.report) this.service.createFlexmonsterReport(entry);
    else if (isPivot || entry.reportframeworkId === ReportFramework.computed) this.service.addReport(entry);
  }

  async addFlexmonsterReport(): Promise<void> {
    const request = await this.#dialogs.open(pivotReportDialog, { reportgroupId: this.groupId() });
    if (request) this.service.createFlexmonsterReport({ ...request, grid: addOptions });
  }

  #arrived(reports: UserReport[], saveOrder: boolean): UserReport[] {
    if (!reports.length) void this.#notices.show('No Reports Found', 'OK', 600);
    if (saveOrder) this.saveReportOrder(reports, 0, reports.length - 1, true).subscribe({ error: console.error });
    if (!reports.length || !this.service.isReportCreated) return reports;
    // Resetting the flag makes the scrolling and opening happen once per created report. An empty
    // reply returns earlier and leaves the flag set.
    this.service.isReportCreated = false;
    timer(scrollDelay)
      .pipe(takeUntilDestroyed(this.#destroy))
      .subscribe(() => this.#host.querySelector('.cards')?.scrollIntoView({ behavior: 'smooth', block: 'end' }));
    // Relies on the server listing the new report last.
    this.#made.set(reports.at(-1)!.lnkreportuserId);
    return reports;
  }
}
