import { Component, computed, input, output } from '@angular/core';

import { SortHeadComponent } from '../../shared/lists/sort-head.component';
import { TableComponent } from '../../shared/lists/table.component';
import { scaled } from '../../shared/page/text-scale';
import type { ReportRow } from '../report.model';
import type { TableRows } from './table-rows';
import { injectViewport, inView } from './viewport';

const rowHeight = scaled(36);
/**
 * The space beside a text, in pixels: the padding of the cell, the sort arrow in the heading, and a gap after a column of
 * numbers.
 */
const [paddings, arrow, gap] = [24, 18, 20].map(scaled) as [number, number, number];
const widest = scaled(400);
/** Columns of text are never made narrower than this, in pixels. */
const narrowest = scaled(160);

function textWidth(): (text: string) => number {
  const context = document.createElement('canvas').getContext('2d')!;
  context.font = `${scaled(14)}px ${getComputedStyle(document.body).fontFamily}`;
  // The page's text is slightly wider than the measured text.
  return (text) => context.measureText(text.replace(/\d/g, '0')).width * 1.08;
}

const total = (widths: number[]): number => widths.reduce((all, width) => all + width, 0);

/** The table of a report. It uses virtual scrolling, so it can have any number of rows. */
@Component({
  selector: 'app-report-table',
  imports: [SortHeadComponent, TableComponent],
  host: { tabindex: '0', role: 'group', 'aria-label': 'Table' },
  templateUrl: './report-table.component.html',
  styleUrl: './report-table.component.scss',
})
export class ReportTableComponent {
  readonly #viewport = injectViewport();

  readonly table = input.required<TableRows>();
  /** The labels of the columns whose cells can be clicked. */
  readonly clickable = input.required<string[]>();
  readonly cellClicked = output<{ row: ReportRow; column: string }>();

  protected readonly rowHeight = rowHeight;
  protected readonly rows = computed(() => this.table().list.rows());
  protected readonly drawn = inView(
    () => ({ ...this.#viewport().down, count: this.rows().length, size: rowHeight }),
    5,
  );
  readonly #room = computed(() => this.#viewport().across.room);
  /**
   * The widths of the columns in pixels. They are fixed, so that the columns don't move while the table scrolls. Long texts are
   * cut off if all columns then fit.
   */
  protected readonly widths = computed(() => {
    const [{ columns }, widthOf] = [this.table(), textWidth()];
    const needed = columns.map(({ label, longest, isFigure }, index) => {
      const text = Math.max(widthOf(label) + arrow, widthOf(longest));
      return Math.min(text, widest) + paddings + (!isFigure && columns[index - 1]?.isFigure ? gap : 0);
    });
    const within = (most: number) =>
      needed.map((width, index) => (columns[index]!.isFigure ? width : Math.min(width, most)));
    if (total(within(narrowest)) > this.#room()) return needed;
    let most = Math.max(...needed);
    while (total(within(most)) > this.#room()) most -= 8;
    return within(most);
  });
  protected readonly width = computed(() => total(this.widths()));
}
