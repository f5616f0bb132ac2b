/*
 * Shows one report on a card, loads it on demand and opens the dialogs for its settings and
 * removal. The input provides the report until the first reply arrives; then the loaded version
 * takes its place. Loading starts when the card is opened, which happens at once for a pinned
 * report, and again when the service announces that this report was saved.
 */
import { Component, computed, DestroyRef, inject, input, linkedSignal, type OnInit, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { Subscription } from 'rxjs';

import { failureText } from '../../core/notices/failure-text';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { buttonParts } from '../../shared/page/button-parts';
import type { ShownReport } from '../report-card.model';
import type { UserReport } from '../report.model';
import { ReportsService } from '../reports.service';
import { DrillDown } from '../result/drill-down';
import { ReportResult } from '../result/report-result';
import { ReportViewComponent } from '../result/report-view.component';
import { removalQuestion } from './removal';
import { ReportFrameComponent } from './report-frame.component';

/**
 * The dynamic imports defer loading the code of the two dialogs until it is needed.
 */
const clickthroughReportDialog = lazyDialog(() => import('../result/clickthrough-report.dialog'));
const reportSettingsDialog = lazyDialog(() => import('../settings/report-settings.dialog'));

/** The card of a chart or a table. The content of its element, for example a drag handle, appears before the title. */
@Component({
  selector: 'app-report-item',
  imports: [buttonParts, ReportFrameComponent, ReportViewComponent],
  templateUrl: './report-item.component.html',
  styles: `
    :host {
      display: block;
    }
    .coming {
      height: min(var(--report-height), 30rem);
    }
  `,
})
export class ReportItemComponent implements OnInit {
  readonly #destroy = inject(DestroyRef);
  readonly #dialogs = injectDialogs();
  readonly #service = inject(ReportsService);
  /**
   * The latest request, kept so that the next one can cancel it.
   */
  #request: Subscription | undefined;

  readonly reportData = input.required<UserReport>();
  readonly showReport = signal(false);

  protected readonly loaded = signal<ShownReport | undefined>(undefined);
  protected readonly report = computed(() => this.loaded() ?? this.reportData());
  /**
   * Can be overwritten locally, but returns to the report's own title as soon as `report` changes.
   */
  protected readonly title = linkedSignal({ source: this.report, computation: ({ title }) => title ?? '' });
  protected readonly loading = signal(false);
  protected readonly failure = signal('');
  protected readonly result = new ReportResult(this.loaded, 'card');
  protected readonly drillDown = new DrillDown(this.loaded, (child) =>
    this.#dialogs.open(clickthroughReportDialog, child),
  );

  constructor() {
    // Without an argument, `takeUntilDestroyed` works only in an injection context such as this
    // constructor. `refreshReport` also runs later and therefore passes `#destroy`.
    this.#service.reportSaved.pipe(takeUntilDestroyed()).subscribe((id) => {
      if (id === this.reportData().lnkreportuserId) this.refreshReport();
    });
  }

  /**
   * The required input isn't available in the constructor, so the pinned state is checked here.
   */
  ngOnInit(): void {
    if (this.reportData().pinned) this.toggleShowReport();
  }

  toggleShowReport(): void {
    this.showReport.update((isShown) => !isShown);
    // Opening the card reloads the report even if it was loaded before. Closing it neither cancels
    // a request nor discards the result.
    if (this.showReport()) this.refreshReport();
  }

  /** Reloads the report. It uses the reply instead of the shared event, because the same report can be on several cards. */
  refreshReport(): void {
    // Keeps a late reply from replacing a newer one. Cancelling also runs the old request's
    // teardown, which sets `loading` to false, so this must happen before `loading` is set to
    // true.
    this.#request?.unsubscribe();
    this.failure.set('');
    this.loading.set(true);
    this.#request = this.#service
      .refreshReport(this.report())
      .pipe(takeUntilDestroyed(this.#destroy))
      .subscribe({
        next: ({ report }) => this.loaded.set(report),
        // The version loaded before stays in `loaded`.
        error: (failure: unknown) => this.failure.set(failureText(failure)),
      });
    // Runs on success, failure and cancellation alike, and immediately if the request has already
    // ended.
    this.#request.add(() => this.loading.set(false));
  }

  async openSettings(): Promise<void> {
    const { lnkreportuserId, parameters = [], reportgroupId } = this.report();
    // The dialog changes this object in place, which is why the title is read from it afterwards.
    // The parameters are copied one by one, so that abandoned changes don't reach the report on
    // the card.
    const settings = {
      title: this.title(),
      reportgroupId,
      parameters: parameters.map((parameter) => ({ ...parameter })),
    };
    const isSaved = await this.#dialogs.open(reportSettingsDialog, settings);
    // A title that isn't saved is shown until the next reload. A saved one appears when the server has stored it.
    if (isSaved) this.#service.saveReport({ lnkreportuserId, grid: {}, ...settings });
    else this.title.set(settings.title);
  }

  async removeReport(): Promise<void> {
    // The question names the report by its title, or by `reportname` if the title is empty.
    if (await this.#dialogs.confirm(removalQuestion(this.title() || (this.report().reportname ?? ''))))
      this.#service.removeReport(this.report().lnkreportuserId);
  }
}
