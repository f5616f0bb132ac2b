/*
 * Draws only the lines and columns of a sheet that are near the visible area. The viewport and the
 * sizes give the indexes to draw, and the sheet calculates just those cells. Headings, body, total
 * and looks all follow `drawnColumns`, so entries at the same position belong to the same column.
 * Scrolling or a new sheet updates them through the signals.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, input, output } from '@angular/core';

import { injectNarrowScreen } from '../../../shared/page/narrow-screen';
import { scaled } from '../../../shared/page/text-scale';
import type { Slice } from '../../pivot.model';
import { injectViewport, inView } from '../../result/viewport';
import type { Sheet } from '../sheet/sheet';

const lineHeight = scaled(32);

/** The table of a pivot report. It uses virtual scrolling. The headings, the first column and the totals stay in view. */
@Component({
  selector: 'app-pivot-grid',
  imports: [NgTemplateOutlet],
  host: { tabindex: '0', role: 'group', 'aria-label': 'Table' },
  templateUrl: './pivot-grid.component.html',
  styleUrl: './pivot-grid.component.scss',
})
export class PivotGridComponent {
  readonly #viewport = injectViewport();
  readonly #isNarrow = injectNarrowScreen();

  readonly sheet = input.required<Sheet>();
  /** The alignment of numbers. */
  readonly textAlign = input.required<string>();
  readonly changed = output<Slice>();

  /** The sizes in pixels. */
  protected readonly size = computed(() => ({
    line: lineHeight,
    ...(this.#isNarrow() ? { first: scaled(140), column: scaled(140) } : { first: scaled(240), column: scaled(148) }),
  }));
  /**
   * Leaves out the total line, which `total` draws separately, as it would otherwise appear twice
   * at the end. For 100 records and a total, the count is 100 and the total has index 100.
   */
  protected readonly lines = inView(() => {
    const { lineCount, hasTotal } = this.sheet();
    return { ...this.#viewport().down, count: lineCount - Number(hasTotal), size: lineHeight };
  }, 5);
  /** The visible columns, without the first one, which is always visible. */
  protected readonly columns = inView(
    () => ({ ...this.#viewport().across, count: this.sheet().columnCount - 1, size: this.size().column }),
    1,
  );
  /**
   * The indexes in `columns` start after the first column, so they are shifted by one: 0, 1, 2
   * becomes 0, 1, 2, 3 with the first column in front.
   */
  protected readonly drawnColumns = computed(() => [0, ...this.columns().map((column) => column + 1)]);

  protected readonly heads = computed(() =>
    Array.from({ length: this.sheet().headCount }, (_head, row) =>
      this.drawnColumns().map((column) => this.sheet().head(row, column)),
    ),
  );
  protected readonly body = computed(() => this.lines().map((line) => this.#line(line)));
  protected readonly total = computed(() =>
    this.sheet().hasTotal ? this.#line(this.sheet().lineCount - 1) : undefined,
  );
  protected readonly looks = computed(() =>
    this.drawnColumns().map((column) => ({
      figure: this.sheet().holdsFigures(column),
      total: this.sheet().isTotalColumn(column),
    })),
  );
  protected readonly directions = { asc: 'ascending', desc: 'descending', none: null };

  /**
   * The position of a cell in `cells` is its place among the drawn columns, not its column in the
   * sheet.
   */
  #line(line: number) {
    const sheet = this.sheet();
    return {
      line,
      isTotal: sheet.isTotalLine(line),
      cells: this.drawnColumns().map((column) => sheet.cell(line, column)),
    };
  }
}
