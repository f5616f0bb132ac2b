import { DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { finalize } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import type { ShownReport } from '../report-card.model';
import type { ClickThroughParam, ReportRow, UserReport } from '../report.model';
import { ReportsService } from '../reports.service';

/** A point of a chart, by the index of its category and of its series. */
export interface ChartPoint {
  index: number;
  datasetIndex: number;
}

/** Returns the complete address, or undefined if it would run a script with the rights of the console. */
export function safeAddress(redirectTo: string): string | undefined {
  const address = URL.parse(redirectTo, document.baseURI);
  return address && !['javascript:', 'vbscript:', 'data:', 'blob:'].includes(address.protocol)
    ? address.href
    : undefined;
}

/** Opens the details of a clicked point or cell. They can be a web address or another report. */
export class DrillDown {
  readonly #destroy = inject(DestroyRef);
  readonly #notices = inject(NoticeService);
  readonly #service = inject(ReportsService);
  readonly #report: () => ShownReport | undefined;
  readonly #show: (child: ShownReport) => unknown;

  readonly openingChild = signal(false);

  constructor(report: () => ShownReport | undefined, show: (child: ShownReport) => unknown) {
    this.#report = report;
    this.#show = show;
  }

  get leadsOn(): boolean {
    return Boolean(this.#report()?.hasChild || this.#report()?.urlTemplate);
  }

  chartClicked([point]: ChartPoint[]): void {
    if (!point) return;
    const { labels, datasets } = this.#report()!.data;
    const label = labels?.[point.index];
    const value = datasets?.[point.datasetIndex]?.data[point.index];
    const named = Object(value) as { label?: string; x?: unknown };
    this.clickThroughReport([label ? { label, value } : { label: named.label, value: named.x }]);
  }

  tableClicked(row: ReportRow, column: string): void {
    if (!this.#report()!.clickableColumns.includes(column)) return;
    this.clickThroughReport(
      Object.entries(row).map(([label, value]) => ({ label, value })),
      column,
    );
  }

  parentParameters(): ClickThroughParam[] {
    return (
      this.#report()?.parameters?.map((parameter) => ({
        label: parameter.placeholder,
        value: parameter.selectedvalue,
      })) ?? []
    );
  }

  clickThroughReport(params: ClickThroughParam[], columnName?: string): void {
    if (!this.leadsOn || this.openingChild()) return;
    this.openingChild.set(true);
    this.#service
      .clickThroughReport({
        reportId: this.#report()!.reportId,
        columnName,
        params: [...params, ...this.parentParameters()],
      })
      .pipe(
        finalize(() => this.openingChild.set(false)),
        takeUntilDestroyed(this.#destroy),
      )
      .subscribe({
        next: (reply) => {
          if (reply.redirectTo) this.#open(reply.redirectTo);
          else if (reply.reportId) this.#show(this.#service.processReportData(reply as UserReport).report);
        },
        error: (failure: unknown) => this.#notices.failed(failure),
      });
  }

  #open(redirectTo: string): void {
    const address = safeAddress(redirectTo);
    // Safari blocks new tabs that open after a request. Then the address opens in this tab.
    if (address) (window.open(address, '_blank') ?? window.open(address, '_self')!).opener = null;
    else this.#notices.failed("This address can't be opened");
  }
}
