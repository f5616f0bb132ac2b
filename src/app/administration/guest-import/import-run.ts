/*
 * Cuts the sheets into batches, hands them to a function supplied by the caller, and merges the
 * replies by sheet name. `#waiting` is the queue and `#gathered` holds the replies. A batch leaves
 * the queue only when its reply has arrived, which is why a second call of `sendRest` resumes at
 * the right place. Progress, counts and the sorted results are signals that follow from these
 * replies.
 */
import { computed, signal } from '@angular/core';
import { concatMap, defer, finalize, from, map, type Observable } from 'rxjs';

import { type GuestImportBatch, type GuestImportSheetResult, type ImportRow, relativesIn } from './guest-import.model';
import type { ImportSheet } from './workbook';

const batchSize = 20;
/**
 * These keys are left out of the displayed columns, but stay in the row's data.
 */
const echoed = ['moduleId', 'environment', 'customerId'];

export interface GuestImportResultItem {
  /** A row with a warning has been imported. */
  type: 'error' | 'warning' | 'success';
  columns: string[];
  data: ImportRow;
}

type Send = (
  batch: GuestImportBatch,
  related?: ImportRow[],
) => Observable<Record<string, GuestImportSheetResult | undefined>>;

/** Sends the rows of a workbook in batches and collects the results. After a failure it continues with the failed batch. */
export class ImportRun {
  #waiting: { sheet: string; rows: ImportRow[]; related: ImportRow[] | undefined }[];
  /**
   * Each reply sets a new map. Changing the present one in place would not notify the computed
   * signals.
   */
  readonly #gathered = signal(new Map<string, Required<GuestImportSheetResult>>());

  readonly total: number;
  readonly sent = signal(0);
  readonly running = signal(false);
  /**
   * Also true from the start if the sheets have no rows.
   */
  readonly finished = computed(() => this.sent() === this.total);
  /**
   * Includes the rows with a warning.
   */
  readonly imported = computed(() => this.#count('successes'));
  readonly refused = computed(() => this.#count('errors'));
  readonly results = computed(() =>
    [...this.#gathered()].map(([sheet, { errors, successes }]) => ({
      sheet,
      results: [
        ...rarestFirst(errors).map((row) => itemOf('error', row)),
        ...rarestFirst(successes.filter(hasReason)).map((row) => itemOf('warning', row)),
        ...successes.filter((row) => !hasReason(row)).map((row) => itemOf('success', row)),
      ],
    })),
  );

  constructor(sheets: ImportSheet[]) {
    this.#waiting = sheets.flatMap(({ name, columns, rows }) => {
      // Built once per sheet from all its rows. It looks rows up by identity, so the batches must
      // contain the same row objects, which `slice` ensures.
      const relativesOf = relativesIn(columns, rows);
      // A batch never spans two sheets. A sheet with 41 rows gives batches of 20, 20 and 1, and an
      // empty sheet gives none.
      return Array.from({ length: Math.ceil(rows.length / batchSize) }, (_none, place) => {
        const batch = rows.slice(place * batchSize, (place + 1) * batchSize);
        return { sheet: name, rows: batch, related: relativesOf(batch) };
      });
    });
    this.total = sheets.reduce((sum, { rows }) => sum + rows.length, 0);
  }

  /** Sends the batches one after the other, because a row may refer to a record that an earlier row has created. */
  sendRest(send: Send): Observable<void> {
    // `defer` reads the queue at the time of subscription, so a retry sees only what is left.
    // `#take` replaces the array instead of shortening it, which would disturb this iteration.
    return defer(() => (this.running.set(true), from(this.#waiting))).pipe(
      concatMap(({ sheet, rows, related }) =>
        send({ [sheet]: rows }, related).pipe(map((reply) => this.#take(reply, rows.length))),
      ),
      finalize(() => this.running.set(false)),
    );
  }

  /**
   * Must run exactly once per batch, so `send` has to emit a single reply. A second one would drop
   * a batch that hasn't been sent.
   */
  #take(reply: Record<string, GuestImportSheetResult | undefined>, rowCount: number): void {
    const gathered = new Map(this.#gathered());
    for (const [sheet, result] of Object.entries(reply)) {
      // Skips entries that hold no result. Null needs its own check because its type is also
      // "object".
      if (typeof result !== 'object' || !result) continue;
      const { errors = [], successes = [] } = gathered.get(sheet) ?? {};
      gathered.set(sheet, {
        errors: errors.concat(result.errors ?? []),
        successes: successes.concat(result.successes ?? []),
      });
    }
    this.#gathered.set(gathered);
    this.#waiting = this.#waiting.slice(1);
    // Counts the rows sent, not those in the reply, so the progress reaches the total even if the
    // server reports fewer rows.
    this.sent.update((sent) => sent + rowCount);
  }

  #count(kind: keyof GuestImportSheetResult): number {
    return [...this.#gathered().values()].reduce((sum, result) => sum + result[kind].length, 0);
  }
}

const hasReason = (row: ImportRow) => 'Reason' in row;

/**
 * Sorts rows by how rare their reason is. Otherwise hundreds of rows with a harmless reason would hide a few important ones.
 */
function rarestFirst(rows: ImportRow[]): ImportRow[] {
  const counts = new Map<unknown, number>();
  for (const { Reason } of rows) counts.set(Reason, (counts.get(Reason) ?? 0) + 1);
  // The sort is stable: rows whose reasons are equally frequent keep their order, even if the
  // reasons differ.
  return rows.toSorted((a, b) => counts.get(a['Reason'])! - counts.get(b['Reason'])!);
}

const itemOf = (type: GuestImportResultItem['type'], data: ImportRow): GuestImportResultItem => ({
  type,
  columns: Object.keys(data).filter((name) => !echoed.includes(name)),
  data,
});
