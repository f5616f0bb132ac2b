import { Component, computed, input, output } from '@angular/core';

import { SortHeadComponent } from '../../shared/lists/sort-head.component';
import { TableComponent } from '../../shared/lists/table.component';
import { scaled } from '../../shared/page/text-scale';
import type { ReportRow } from '../report.model';
import type { TableRows } from './table-rows';
import { injectViewport, inView } from './viewport';

const rowHeight = scaled(36);

/** A table of any length: only the rows in view are drawn. */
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
  /** The labels of the columns whose cells lead somewhere. */
  readonly clickable = input.required<string[]>();
  readonly cellClicked = output<{ row: ReportRow; column: string }>();

  protected readonly rowHeight = rowHeight;
  protected readonly rows = computed(() => this.table().list.rows());
  protected readonly drawn = inView(
    () => ({ ...this.#viewport().down, count: this.rows().length, size: rowHeight }),
    5,
  );
  /** Fixed, so that the columns stand still while other rows come into view. */
  protected readonly widths = computed(() => this.table().columns.map(({ width }) => width + 3));
  protected readonly width = computed(() => this.widths().reduce((all, one) => all + one, 0));
}
