/*
 * Shows a single pivot report in a card, loads it and sends its changes to the server.
 * `reportData` seeds `report`, which is then replaced by the server's answer and by each local
 * change. A load waits for `#saved`, refreshes the report, parses its definition and fetches the
 * data, and `loaded` receives definition and data together. A save goes the other way: it cancels
 * a running load, updates `report` and joins the queue in `#saved`.
 */
import { Component, computed, DestroyRef, inject, input, linkedSignal, type OnInit, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { from, lastValueFrom, map, type Subscription, switchMap, throwError } from 'rxjs';

import { failureText, refusalText } from '../../core/notices/failure-text';
import { NoticeService } from '../../core/notices/notice.service';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { buttonParts } from '../../shared/page/button-parts';
import { removalQuestion } from '../card/removal';
import { ReportFrameComponent } from '../card/report-frame.component';
import { parsedDefinition, type PivotData, type PivotReportDefinition } from '../pivot.model';
import { addOptions, type UserReport } from '../report.model';
import { ReportsService } from '../reports.service';
import { injectPivotData } from './pivot-data';
import { PivotTableComponent } from './table/pivot-table.component';

const pivotReportDialog = lazyDialog(() => import('../adding/pivot-report.dialog'));
const pivotReportSettingsDialog = lazyDialog(() => import('./pivot-report-settings.dialog'));

/**
 * The card of a pivot report. Each change of the table is saved at once. The content of its element, for example a drag handle,
 * appears before the title.
 */
@Component({
  selector: 'app-report-flexmonster',
  imports: [buttonParts, PivotTableComponent, ReportFrameComponent],
  templateUrl: './pivot-report.component.html',
  styles: `
    :host {
      display: block;
    }
    .area {
      height: var(--report-height);
    }
  `,
})
export class PivotReportComponent implements OnInit {
  /**
   * Kept in a field because `refreshReport` runs outside an injection context, where
   * `takeUntilDestroyed` can't find the `DestroyRef` by itself.
   */
  readonly #destroy = inject(DestroyRef);
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  readonly #pivotData = injectPivotData();
  readonly #service = inject(ReportsService);
  /**
   * The latest load. It is kept so that a newer load or a save can cancel it.
   */
  #request: Subscription | undefined;
  /** The last save. Saves run one after the other, so that the last change wins. */
  #saved = Promise.resolve();

  readonly reportData = input.required<UserReport>();
  readonly showReport = signal(false);

  /**
   * Writable, unlike a computed signal: changes made here hold until the parent passes a new
   * `reportData`, which then replaces them.
   */
  protected readonly report = linkedSignal(() => this.reportData());
  protected readonly name = computed(() => this.report().reportName || this.report().reportdescription || '');
  /**
   * The loaded report. Undefined until both its definition and its data are loaded, so that an incomplete report is never
   * saved.
   */
  protected readonly loaded = signal<{ definition: PivotReportDefinition; data: PivotData; at: string } | undefined>(
    undefined,
  );
  protected readonly loading = signal(false);
  protected readonly failure = signal('');

  /**
   * A required input can't be read in the constructor yet, so a pinned report is opened here.
   */
  ngOnInit(): void {
    if (this.reportData().pinned) this.toggleShowReport();
  }

  toggleShowReport(): void {
    this.showReport.update((isShown) => !isShown);
    if (this.showReport()) this.refreshReport();
  }

  /**
   * Cancelling the earlier request also runs its teardown, which sets `loading` to false. It must
   * therefore come before `loading` is set to true.
   */
  refreshReport(): void {
    this.#request?.unsubscribe();
    this.failure.set('');
    this.loading.set(true);
    // Waits for the saves queued so far, so that the answer contains them. `this.report()` is read
    // after this wait, not when the reload was requested.
    this.#request = from(this.#saved)
      .pipe(
        switchMap(() => this.#service.refreshFlexmonsterReport(this.report())),
        switchMap((report) => this.loadReport(report)),
        takeUntilDestroyed(this.#destroy),
      )
      .subscribe({
        next: (loaded) => this.loaded.set(loaded),
        error: (failure: unknown) => this.failure.set(failureText(failure)),
      });
    // The teardown runs on success, failure and cancellation alike, so `loading` can't stay true
    // after a cancelled request.
    this.#request.add(() => this.loading.set(false));
  }

  /**
   * Takes over the server's report before its definition is parsed, so the name is up to date even
   * if the definition can't be read.
   */
  loadReport(report: UserReport) {
    this.report.set(report);
    const stored = parsedDefinition(report.reportJSON);
    if (!stored) {
      // Other failures keep the table that was loaded before. Here it is dropped, because it no
      // longer matches `report`.
      this.loaded.set(undefined);
      return throwError(() => "The definition of this report can't be read.");
    }
    const definition = this.#pivotData.forDisplay(stored);
    return this.#pivotData.load(definition).pipe(map((data) => ({ definition, data, at: new Date().toISOString() })));
  }

  saveHandler(reportJSON: PivotReportDefinition, fromToolbar: 0 | 1): void {
    const { reportId } = this.report();
    // Cancels a reload, because its answer wouldn't contain this change.
    this.#request?.unsubscribe();
    // Updates the local copy without waiting for the server, so that `copyReport` and
    // `openSettings` work with the latest definition.
    this.report.update((report) => ({ ...report, reportJSON: JSON.stringify(reportJSON) }));
    // The failure is caught inside the callback, so `#saved` is still fulfilled and the next save
    // runs after a failed one.
    this.#saved = this.#saved.then(async () => {
      try {
        // Without the default value, `lastValueFrom` would reject when the request completes
        // without an answer, and the save would be reported as failed.
        await lastValueFrom(this.#service.saveFlexReportJson({ reportId, reportJSON }), { defaultValue: undefined });
        if (fromToolbar) void this.#notices.show('Report  saved successfully');
      } catch (failure) {
        void this.#notices.showUntilSeen(refusalText('Report not saved, please try again.', failure));
      }
    });
  }

  async copyReport(): Promise<void> {
    const { reportgroupId, reportId, reportJSON, dataobjectId1, dataobjectId2, dataobjectId3 } = this.report();
    const request = await this.#dialogs.open(pivotReportDialog, {
      reportgroupId: reportgroupId ?? 0,
      copyReportId: reportId,
      reportType: parsedDefinition(reportJSON)?.options?.grid?.type || 'compact',
      dataobject: dataobjectId1,
      subdataobject: dataobjectId2,
      subsubdataobject: dataobjectId3,
      iscopy: true,
    });
    // The copy refers to the report by its id, so pending changes must have been sent before it is
    // requested.
    await this.#saved;
    if (request) this.#service.createFlexmonsterReport({ ...request, grid: addOptions });
  }

  async openSettings(): Promise<void> {
    const settings = await this.#dialogs.open(pivotReportSettingsDialog, this.report());
    if (!settings) return;
    // The reload starts after the settings are stored. It fetches the definition and the data
    // again.
    this.#service.saveSettingsFlexmonsterReport(settings).subscribe({
      next: () => this.refreshReport(),
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }

  async removeReport(): Promise<void> {
    if (await this.#dialogs.confirm(removalQuestion(this.name())))
      this.#service.removeReport(this.report().lnkreportuserId);
  }
}
