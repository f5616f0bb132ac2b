/*
 * Draws a report's chart on a canvas and offers the same figures as a table. The chart library is
 * loaded on demand, and an effect draws the chart once the library is there and again when the
 * inputs change. The canvas is then handed to the result, which exports it as a PDF. If the
 * library can't be loaded, the table takes the chart's place. Clicks in both views end in the same
 * drill-down method, because a clicked row is translated into a point of the first series.
 */
import { Component, computed, effect, type ElementRef, input, resource, signal, viewChild } from '@angular/core';
import { MatButton } from '@angular/material/button';

import type { ChartSeries } from '../report-card.model';
import type { ReportRow } from '../report.model';
import type { DrillDown } from './drill-down';
import type { ReportResult } from './report-result';
import { ReportTableComponent } from './report-table.component';
import { TableRows } from './table-rows';

interface Scale {
  title?: { text?: string };
  ticks?: { format?: { style?: string } };
}

/** A chart. The same data is available as a table, for users of a screen reader or the keyboard. */
@Component({
  selector: 'app-report-chart',
  imports: [MatButton, ReportTableComponent],
  template: `
    <div class="chart" [class.covered]="showsFigures()">
      <canvas #canvas role="img" [attr.aria-label]="summary()"></canvas>
    </div>
    @if (showsFigures()) {
      <app-report-table
        [table]="figures().table"
        [clickable]="drillDown().leadsOn ? [figures().category] : []"
        (cellClicked)="drillDown().chartClicked([{ index: figures().rows.indexOf($event.row), datasetIndex: 0 }])"
      />
    }
    @if (library.error()) {
      <p role="alert">The chart couldn't be loaded. This table shows its figures.</p>
    } @else {
      <button matButton type="button" (click)="wantsFigures.set(!wantsFigures())">
        {{ wantsFigures() ? 'Show chart' : 'Show figures' }}
      </button>
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template: minmax(0, 1fr) auto / minmax(0, 1fr);
      height: min(var(--report-height), 30rem);
      color: var(--mat-sys-on-surface-variant);
    }
    .chart {
      position: relative;
      margin: 1rem 1rem 0;
    }
    /* The chart is only hidden and keeps its size, because the PDF needs it. */
    .covered {
      visibility: hidden;
    }
    .chart,
    app-report-table {
      grid-area: 1 / 1;
    }
    button,
    p {
      justify-self: start;
      margin: 0.25rem 0.5rem;
    }
  `,
})
export class ReportChartComponent {
  readonly result = input.required<ReportResult>();
  readonly drillDown = input.required<DrillDown>();

  protected readonly canvas = viewChild.required<ElementRef<HTMLCanvasElement>>('canvas');
  protected readonly library = resource({ loader: () => import('./chart-library') });
  protected readonly wantsFigures = signal(false);
  /**
   * A failed load shows the table whatever the user chose, and the template then replaces the
   * button with a message.
   */
  protected readonly showsFigures = computed(() => this.wantsFigures() || Boolean(this.library.error()));
  readonly #report = computed(() => this.result().report()!);

  /**
   * Labels ['A', 'B'] and a series "Sales" with [3, 5] become { Category: 'A', Sales: 3 } and {
   * Category: 'B', Sales: 5 }. The rows keep the order of the data, so a row's index in `rows` is
   * also the index of its point.
   */
  protected readonly figures = computed(() => {
    const { data, options } = this.#report();
    const datasets = data.datasets ?? [];
    const scales = Object.values((options['scales'] ?? {}) as Record<string, Scale>);
    const names = datasets.map(({ label }, place) => label || `Series ${place + 1}`);
    // The first axis without `ticks` is taken as the category axis. Its title becomes the heading
    // of the first column.
    const category = scales.find((scale) => !scale.ticks)?.title?.text ?? 'Category';
    // Without separate labels, the points of the first series must carry them. Without a series,
    // the table stays empty.
    const labels = data.labels ?? datasets[0]?.data.map((point) => pointOf(point).label ?? '') ?? [];
    const rows = labels.map((label, at): ReportRow => ({
      [category]: label,
      ...Object.fromEntries(names.map((name, place) => [name, figureOf(datasets[place]!.data[at])])),
    }));
    // One axis in a currency is enough to show the figures of all series as money.
    const isMoney = scales.some((scale) => scale.ticks?.format?.style === 'currency');
    return { category, rows, table: new TableRows([category, ...names], rows, { moneyColumns: isMoney ? names : [] }) };
  });

  protected readonly summary = computed(() => {
    const series = this.figures()
      .table.columns.slice(1)
      .map(({ label }) => label);
    return `Chart "${this.#report().reportName}": ${series.join(', ')}. "Show figures" shows the figures in a table.`;
  });

  constructor() {
    effect((onCleanup) => {
      if (!this.library.hasValue()) return;
      const [canvas, result, drillDown] = [this.canvas().nativeElement, this.result(), this.drillDown()];
      const chart = this.library
        .value()
        .drawChart(canvas, this.#report(), drillDown.leadsOn ? (points) => drillDown.chartClicked(points) : undefined);
      // The field isn't cleared when the chart goes, so the export checks that the canvas is still
      // in the page.
      result.canvas = canvas;
      onCleanup(() => chart.destroy());
    });
  }
}

type Point = ChartSeries['data'][number] | undefined;

const pointOf = (point: Point): { label?: string; x?: unknown; y?: unknown } =>
  typeof point === 'object' && point ? point : { x: point };
/**
 * `y` comes before `x`: { x: 1, y: 9 } gives 9, while a bare 5 is wrapped as { x: 5 } and gives 5.
 */
const figureOf = (point: Point): unknown => pointOf(point).y ?? pointOf(point).x;
