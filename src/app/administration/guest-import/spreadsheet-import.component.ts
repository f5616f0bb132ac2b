/*
 * Leads a workbook from the chosen file to the imported rows. `onFileInput` has a worker parse the
 * file, which sets either `sheets` or `unreadable`. The warnings about strays, repeated guests and
 * dates are computed from `sheets`, so they follow each new file by themselves. `completeImport`
 * then puts an `ImportRun` into `run`, whose signals provide progress and results. `reset` must
 * come before another file, since an unfinished run would otherwise be continued with the old
 * rows.
 */
import { Component, computed, DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { MatTabsModule } from '@angular/material/tabs';
import { concatMap, finalize, map, type Subscription, TimeoutError } from 'rxjs';

import { failureText } from '../../core/notices/failure-text';
import { NoticeService } from '../../core/notices/notice.service';
import { LoadedList } from '../../core/requests/loaded-list';
import { UploadService } from '../../core/requests/upload.service';
import { LoginService } from '../../core/session/login.service';
import { LabelChanges } from '../../labels/label-changes';
import { RoomsService } from '../../rooms/rooms.service';
import { keepUnsaved } from '../../shared/dialogs/may-leave';
import { SelectFieldComponent } from '../../shared/fields/select-field.component';
import { askWorker } from '../../shared/files/ask-worker';
import { FileDropComponent } from '../../shared/files/file-drop.component';
import { workbookOf } from '../../shared/files/spreadsheet';
import { preset } from '../../shared/forms/controls';
import { buttonParts } from '../../shared/page/button-parts';
import { ProgressComponent } from '../../shared/page/progress.component';
import {
  findDayFirst,
  findRepeated,
  type GuestImportTemplateFields,
  importTypes,
  plainName,
} from './guest-import.model';
import { GuestImportService } from './guest-import.service';
import { ImportRun } from './import-run';
import { SheetRowsComponent } from './sheet-rows.component';
import type { ImportSheet } from './workbook';

const noWorkbook = 'This file could not be read as a workbook. Save it as .xlsx or .xls, without a password.';
/**
 * A function, so that a worker is created only when a file is to be read. The URL is written
 * inside `new Worker` because bundlers recognize a worker's file by this pattern.
 */
const startReader = () => new Worker(new URL('./workbook.worker', import.meta.url), { type: 'module' });

/** Imports a spreadsheet in three steps: download the template, check the completed file, and see the result of each row. */
@Component({
  selector: 'app-spreadsheet-import',
  imports: [buttonParts, FileDropComponent, ProgressComponent, MatTabsModule, SelectFieldComponent, SheetRowsComponent],
  templateUrl: './spreadsheet-import.component.html',
  styleUrl: './spreadsheet-import.component.scss',
})
export class SpreadsheetImportComponent {
  readonly #service = inject(GuestImportService);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly #uploads = inject(UploadService);
  readonly #labelChanges = inject(LabelChanges);
  readonly #rooms = inject(RoomsService);
  readonly #destroyed = inject(DestroyRef);
  /**
   * Kept so that `reset` can cancel a reading that is still in progress.
   */
  #reading: Subscription | undefined;

  readonly importTypes = importTypes;
  readonly types = preset<number[]>([]);
  /**
   * `valueChanges` doesn't emit the value that the control already has, hence the initial value.
   */
  readonly chosenTypes = toSignal(this.types.valueChanges, { initialValue: [] });

  readonly fileName = signal('');
  readonly sheets = signal<ImportSheet[] | undefined>(undefined);
  readonly unreadable = signal('');
  readonly run = signal<ImportRun | undefined>(undefined);
  readonly running = computed(() => this.run()?.running() ?? false);

  /**
   * Covers all import types, whatever is chosen for the download, because the file may contain any
   * of these sheets.
   */
  readonly #template = new LoadedList(() =>
    this.#service.getTemplateFields(importTypes.map(({ value }) => value)).pipe(map(sheetsOf)),
  );
  /** Sheets and columns with values that the template doesn't contain. They won't be imported. */
  readonly strays = computed(() => {
    const template = this.#template.rows();
    // Without a template there is nothing to compare with, and each sheet would look like a stray.
    // Sheets without rows are ignored, as nothing in them could be lost.
    const filled = template.length ? (this.sheets() ?? []).filter(({ rows }) => rows.length) : [];
    return filled.flatMap(({ name, columns, rows }) => {
      // A template sheet is a pair of its name and its rows, and the first row holds the headers.
      // Both names and headers are compared in plain form, so "first  name" matches "First Name".
      const known = template.find(([sheet]) => plainName(sheet) === plainName(name))?.[1][0]!.map(plainName);
      if (!known) return `sheet "${name}"`;
      // An unknown header alone isn't reported. Rows have no keys for empty cells, so this finds
      // columns with at least one value.
      const isStray = (head: string) => !known.includes(plainName(head)) && rows.some((row) => head in row);
      return columns.filter(isStray).map((head) => `column "${head}"`);
    });
  });

  /**
   * Only the guest sheet is examined. The result is undefined if there is no such sheet or no
   * guest is repeated.
   */
  readonly repeated = computed(() => {
    const guests = this.sheets()?.find(({ name }) => plainName(name) === 'guest');
    return guests && findRepeated(guests.columns, guests.rows);
  });
  readonly unsolved = computed(() => this.sheets()?.find(({ unsolved }) => unsolved));
  /**
   * Searches all sheets together and gives the first such date as an example.
   */
  readonly dayFirst = computed(() => findDayFirst((this.sheets() ?? []).flatMap(({ rows }) => rows)));

  constructor() {
    // Returning false lets the user leave without a question, and a text is the warning to show.
    // It counts only rows that were imported, so refused ones are missing from the first number.
    keepUnsaved(() => {
      const run = this.run();
      if (!run?.running()) return false;
      const [imported, total] = [run.imported(), run.total].map((count) => count.toLocaleString('en-US'));
      return `${imported} of ${total} rows are imported so far. If you leave this page, the import stops.`;
    });
  }

  /**
   * Compares names exactly, unlike the checks above, so "guest" doesn't find "Guest".
   */
  sheetNamed(name: string): ImportSheet | undefined {
    return this.sheets()?.find((sheet) => sheet.name === name);
  }

  downloadTemplate(): void {
    const types = this.types.value;
    // The `!` requires that the control holds only values from `importTypes`. The values 1 and 3
    // lead to the file name "Excel-Import-Guest-Room-Template.xlsx".
    const names = types.map((type) => importTypes.find(({ value }) => value === type)!.text);
    this.#service
      .getTemplateFields(types)
      .pipe(concatMap((fields) => workbookOf(sheetsOf(fields))))
      .subscribe({
        next: (file) => this.#uploads.downloadFile(file, `Excel-Import-${names.join('-')}-Template.xlsx`),
        error: (failure: unknown) => this.#notices.failed(failure),
      });
  }

  onFileInput(file: File): void {
    // Comes first to cancel an earlier reading, whose late result would otherwise replace that of
    // the new file. It also clears the name, which is therefore set afterwards.
    this.reset();
    this.fileName.set(file.name);
    this.#template.load();
    this.#reading = askWorker<ImportSheet[] | undefined>(startReader, file, 60_000)
      .pipe(takeUntilDestroyed(this.#destroyed))
      .subscribe({
        // No answer and an empty list of sheets are both treated as an unreadable file.
        next: (sheets) => (sheets?.length ? this.sheets.set(sheets) : this.unreadable.set(noWorkbook)),
        // A timeout gets the same text as an unreadable workbook, while other failures are
        // described by their own text.
        error: (failure: unknown) =>
          this.unreadable.set(failure instanceof TimeoutError ? noWorkbook : failureText(failure)),
      });
  }

  reset(): void {
    this.#reading?.unsubscribe();
    this.fileName.set('');
    this.unreadable.set('');
    this.sheets.set(undefined);
    this.run.set(undefined);
  }

  completeImport(): void {
    // A second call during an import would send the waiting batches twice.
    if (this.running()) return;
    const stopped = this.run();
    // A stopped run still has its queue. If the third batch of 50 rows failed, 40 rows are done
    // and only the last 10 are sent now. After a finished run, a new one sends all rows again.
    // `sheets` must be set by then.
    const run = stopped && !stopped.finished() ? stopped : new ImportRun(this.sheets()!);
    this.run.set(run);
    // Leaving the page unsubscribes, so no further batch is sent. `finalize` runs in that case
    // too, as well as after success or failure, because some rows may have been imported each
    // time.
    run
      .sendRest((batch, related) => this.#service.excelImport(batch, related))
      .pipe(
        takeUntilDestroyed(this.#destroyed),
        finalize(() => this.#announce()),
      )
      .subscribe({ error: (failure: unknown) => this.#notices.failed(failure) });
  }

  /**
   * Reloads rooms and labels after an import, because they are normally loaded only once per session. Buildings are label
   * values.
   */
  #announce(): void {
    // The end of a session can also destroy the page and so lead here. Without a user there is
    // nothing to reload.
    if (!this.#login.user.userId) return;
    this.#labelChanges.next();
    this.#rooms.callRoomApi();
  }
}

/** The sheets of an empty template. They contain only the column headers. */
const sheetsOf = (fields: GuestImportTemplateFields): [name: string, rows: string[][]][] =>
  Object.entries(fields).map(([name, heads]) => [name, [heads.map(({ fieldname }) => fieldname)]]);
