/*
 * Shows a loaded report as a chart, a table or both, or an empty state if it has neither. A chart
 * needs points in its first series, and a table needs at least one row. The report must be there
 * before this view is rendered, because the template reads it without a check.
 */
import { Component, input } from '@angular/core';

import { EmptyStateComponent } from '../../shared/page/empty-state.component';
import type { DrillDown } from './drill-down';
import { ReportChartComponent } from './report-chart.component';
import type { ReportResult } from './report-result';
import { ReportTableComponent } from './report-table.component';

/** The chart and the table of a loaded report. The host element sets their height with `--report-height`. */
@Component({
  selector: 'app-report-view',
  imports: [EmptyStateComponent, ReportChartComponent, ReportTableComponent],
  template: `
    @let report = result().report()!;
    @let hasChart = report.data.datasets?.[0]?.data?.length;
    @if (hasChart) {
      <app-report-chart [result]="result()" [drillDown]="drillDown()" />
    }
    @if (report.data.tabledata?.length) {
      <app-report-table
        [table]="result().table()!"
        [clickable]="report.clickableColumns"
        (cellClicked)="drillDown().tableClicked($event.row, $event.column)"
      />
    } @else if (!hasChart) {
      <app-empty-state icon="search_off" heading="Nothing to show" text="No record fits this report." />
    }
  `,
  styles: ':host { display: block; }',
})
export class ReportViewComponent {
  /**
   * Its table() is defined whenever the report has rows, so the template can rely on it.
   */
  readonly result = input.required<ReportResult>();
  readonly drillDown = input.required<DrillDown>();
}
