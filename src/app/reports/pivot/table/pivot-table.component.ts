/*
 * Keeps the current definition of a report and derives the table from it: the data set and the
 * slice give the records, and these give a flat or compact sheet. Changes made in this class go
 * through `change`, which merges them into the definition and emits the result. The signals then
 * recalculate what depends on it. Exports and printing use the same sheet as the screen.
 */
import { Component, computed, inject, input, linkedSignal, output, signal, untracked } from '@angular/core';
import { MatMenuModule } from '@angular/material/menu';

import { NoticeService } from '../../../core/notices/notice.service';
import { UploadService } from '../../../core/requests/upload.service';
import { buttonParts } from '../../../shared/page/button-parts';
import { EmptyStateComponent } from '../../../shared/page/empty-state.component';
import { injectNarrowScreen } from '../../../shared/page/narrow-screen';
import type { NumberFormat, PivotData, PivotReportDefinition, Slice } from '../../pivot.model';
import { CompactSheet } from '../sheet/compact-sheet';
import { DataSet } from '../sheet/data-set';
import type { ExportType } from '../sheet/exports';
import { flatSheet } from '../sheet/flat-sheet';
import { fieldsIn, listOf, zones } from '../sheet/slice';
import { PivotFieldsComponent } from './pivot-fields.component';
import { PivotGridComponent } from './pivot-grid.component';

/** A pivot table. Its definition contains its complete state. */
@Component({
  selector: 'app-pivot-table',
  imports: [buttonParts, EmptyStateComponent, MatMenuModule, PivotFieldsComponent, PivotGridComponent],
  templateUrl: './pivot-table.component.html',
  styleUrl: './pivot-table.component.scss',
})
export class PivotTableComponent {
  readonly #isNarrow = injectNarrowScreen();
  readonly #notices = inject(NoticeService);
  readonly #upload = inject(UploadService);

  readonly report = input.required<PivotReportDefinition>();
  readonly data = input.required<PivotData>();
  /** The name for exported files and spreadsheets. */
  readonly name = input.required<string>();
  /** Emits the new definition when the user has changed something. */
  readonly reportChanged = output<PivotReportDefinition>();
  readonly saveAsked = output<PivotReportDefinition>();

  /**
   * A local copy that can be changed at once, without waiting for the parent to pass the new
   * definition back. It starts over whenever `report` receives another definition.
   */
  readonly #definition = linkedSignal(() => this.report());
  /**
   * Reads the offset from the input, not from the local definition, so a local change of layout or
   * fields doesn't build the data set again.
   */
  protected readonly dataSet = computed(() => new DataSet(this.data(), this.report().options?.dateTimezoneOffset));
  protected readonly slice = computed((): Slice => this.#definition().slice ?? {});
  protected readonly format = computed((): NumberFormat => listOf(this.#definition().formats)[0] ?? {});
  protected readonly isFlat = computed(() => this.#definition().options?.grid?.type === 'flat');
  protected readonly records = computed(() => this.dataSet().select(this.slice()));
  protected readonly sheet = computed(() => {
    // Both layouts take the same arguments in this order. `as const` makes it a tuple, which
    // TypeScript needs to spread it into parameters.
    const parts = [this.dataSet(), this.records(), this.slice(), this.format()] as const;
    return this.isFlat() ? flatSheet(...parts) : new CompactSheet(...parts);
  });
  /**
   * A sheet without lines still counts as filled if it has a column beyond the first.
   */
  protected readonly isBlank = computed(() => !this.sheet().lineCount && this.sheet().columnCount < 2);
  protected readonly counted = computed(() => {
    // Gives "5 of 1,200 records" for a filtered report and "1,200 records" for a complete one. The
    // word follows the number of all records, so one record gives "1 record".
    const [shown, all] = [this.records().length, this.dataSet().count].map((count) => count.toLocaleString('en'));
    return `${shown === all ? all : `${shown} of ${all}`} ${all === '1' ? 'record' : 'records'}`;
  });
  /** Members in filters that don't exist in the data. Buildings and people can be renamed after the report was created. */
  protected readonly missing = computed(() => this.dataSet().missing(this.slice()).join(', '));
  /** Whether the list of fields is shown. It is open at first for a new report. */
  protected readonly showsFields = linkedSignal(() =>
    untracked(() => !this.#isNarrow() && !zones.some((zone) => fieldsIn(this.slice(), zone).length)),
  );
  protected readonly exporting = signal(false);
  protected readonly exportTypes = Object.entries({
    html: 'HTML',
    csv: 'CSV',
    excel: 'Excel',
    image: 'Image',
    pdf: 'PDF',
  }) as [ExportType, string][];

  getReport(): PivotReportDefinition {
    return this.#definition();
  }

  protected change(changes: PivotReportDefinition): void {
    // Merges only the top level. Whoever passes `slice`, `options` or `formats` must include the
    // former content that should stay, as the methods below do. The update comes before the event,
    // so the parent receives the merged definition.
    this.#definition.update((before) => ({ ...before, ...changes }));
    this.reportChanged.emit(this.getReport());
  }

  protected layOut(type: 'flat' | 'compact'): void {
    const { options } = this.getReport();
    // Copies the options at both levels, so that only the type of the grid changes.
    this.change({ options: { ...options, grid: { ...options?.grid, type } } });
  }

  protected foldAll(all: boolean): void {
    // Replaces `folds` completely, which discards groups that were opened or closed one by one.
    this.change({ slice: { ...this.slice(), folds: { all } } });
  }

  protected reformat(changes: NumberFormat): void {
    // Only the first format is used for the table. It takes the changes, and the others are kept
    // behind it. If none is stored, the list gets its first entry.
    this.change({ formats: [{ ...this.format(), ...changes }, ...listOf(this.getReport().formats).slice(1)] });
  }

  protected async exportTo(type: ExportType | 'print'): Promise<void> {
    this.exporting.set(true);
    try {
      // Loads the code for exports when it is first needed. A failure to load it is reported in
      // the same way as a failed export.
      const { exported, print } = await import('../sheet/exports');
      if (type === 'print') return print(this.sheet(), this.name());
      const { file, fileName } = await exported(this.sheet(), type, this.name());
      this.#upload.downloadFile(file, fileName);
    } catch (failure) {
      this.#notices.failed(failure);
    } finally {
      // Also runs after the early return for printing and after a failure, so the state never
      // stays on.
      this.exporting.set(false);
    }
  }
}
