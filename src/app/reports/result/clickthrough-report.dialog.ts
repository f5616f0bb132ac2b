/*
 * Shows one report in a full-size dialog, with its own result for display and export and its own
 * drill-down for clicks. Both read the report from the dialog's data through a function. When a
 * click leads to another report, the same class is opened again with that child, and each dialog
 * keeps its own state. The progress indicator covers two waits: the request for a child and the
 * writing of an export.
 */
import { Component } from '@angular/core';

import { injectDialog } from '../../shared/dialogs/dialog';
import { DialogComponent } from '../../shared/dialogs/dialog.component';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { buttonParts } from '../../shared/page/button-parts';
import { ProgressComponent } from '../../shared/page/progress.component';
import type { ShownReport } from '../report-card.model';
import { DrillDown } from './drill-down';
import { ReportResult } from './report-result';
import { ReportViewComponent } from './report-view.component';

/** The drill-down report for a point or a cell. A click in it opens the next one above it. */
@Component({
  selector: 'app-clickthrough-report',
  imports: [buttonParts, DialogComponent, ProgressComponent, ReportViewComponent],
  template: `
    <app-dialog
      size="full"
      cancel="Close"
      [heading]="dialog.data.reportname"
      [subheading]="dialog.data.hasChild ? 'Click a figure to see what is behind it' : undefined"
    >
      <div class="report">
        @if (drillDown.openingChild() || result.exporting()) {
          <app-progress aria-label="Loading" />
        }
        <app-report-view [result]="result" [drillDown]="drillDown" />
      </div>
      <div dialogAside>
        <button matButton (click)="result.export()"><mat-icon svgIcon="download" />Save PDF</button>
        @if (result.table()) {
          <button matButton (click)="result.exportExcel()"><mat-icon svgIcon="list_alt" />Save Excel</button>
        }
      </div>
    </app-dialog>
  `,
  styles: `
    .report {
      --report-height: 65dvh;

      position: relative;
      min-height: var(--report-height);
      margin: -1.25rem calc(-1 * var(--dialog-edge));

      @media (width <= 48.125em) {
        --report-height: calc(100dvh - 11rem);
      }
    }
    app-progress {
      position: absolute;
      z-index: 3;
    }
  `,
})
export class ClickthroughReportDialog {
  readonly #dialogs = injectDialogs();
  readonly dialog = injectDialog<ShownReport>();

  /**
   * The place 'dialog' makes a chart's PDF page use millimetres: a canvas 758 pixels wide gives a
   * picture of 758 / 3.79 = 200 mm on a page of 230 mm.
   */
  protected readonly result = new ReportResult(() => this.dialog.data, 'dialog');
  /**
   * DrillDown calls inject() while it is built, so it must be created in a field initializer or
   * the constructor. It gets this dialog's DestroyRef, so closing the dialog drops a pending
   * request.
   */
  protected readonly drillDown: DrillDown = new DrillDown(
    () => this.dialog.data,
    (child) => this.#dialogs.open(ClickthroughReportDialog, child),
  );
}
