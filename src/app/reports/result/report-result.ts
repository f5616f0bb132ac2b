/*
 * Holds what the views of one report share: its table, the canvas of its chart and the state of an
 * export. The report is passed as a function, so `table` follows the signals that it reads. Both
 * exports go through #save, which runs one at a time and reports failures as a notice.
 */
import { computed, inject, signal, untracked } from '@angular/core';

import { NoticeService } from '../../core/notices/notice.service';
import { UploadService } from '../../core/requests/upload.service';
import { shownDate } from '../../shared/dates/shown-date.model';
import { spreadsheetOf } from '../../shared/files/spreadsheet';
import type { ShownReport } from '../report-card.model';
import { TableRows } from './table-rows';

/** A computed report, as it is shown and exported. */
export class ReportResult {
  readonly #notices = inject(NoticeService);
  readonly #upload = inject(UploadService);
  readonly #place: 'card' | 'dialog';

  readonly report: () => ShownReport | undefined;
  /** The canvas of the chart, while it is shown. */
  canvas: HTMLCanvasElement | undefined;
  readonly exporting = signal(false);
  /**
   * Without `untracked`, signals read while the rows are built would become dependencies and could
   * cause a rebuild, which would lose the chosen order. An empty list still gives a table, but a
   * missing one gives undefined.
   */
  readonly table = computed(() => {
    const { data, options } = this.report() ?? {};
    const rows = data?.tabledata;
    return rows ? untracked(() => new TableRows(data.labels ?? [], rows, options)) : undefined;
  });

  constructor(report: () => ShownReport | undefined, place: 'card' | 'dialog') {
    this.report = report;
    this.#place = place;
  }

  /**
   * A chart on the page takes precedence over the table.
   */
  export(): void {
    const [canvas, table] = [this.canvas, this.table()];
    const writer = () => import('./pdf');
    if (canvas?.isConnected) void this.#save('pdf', async () => (await writer()).chartPdf(canvas, this.#place));
    else if (table) {
      const isFigure = table.columns.map((column) => column.isFigure);
      void this.#save('pdf', async () => (await writer()).tablePdf(table.texts(), { isFigure }));
    }
  }

  exportExcel(): void {
    void this.#save('xlsx', () => spreadsheetOf(this.table()!.cells()));
  }

  async #save(ending: string, write: () => Promise<Blob>): Promise<void> {
    // The check and the set run before the first await, so a second click can't slip in between.
    if (this.exporting()) return;
    this.exporting.set(true);
    try {
      this.#upload.downloadFile(
        await write(),
        `${this.report()!.reportName}_${shownDate(new Date(), 'fileMoment')}.${ending}`,
      );
    } catch (failure) {
      this.#notices.failed(failure);
    } finally {
      this.exporting.set(false);
    }
  }
}
