import { computed, effect, linkedSignal, signal, type WritableSignal } from '@angular/core';

import { fold } from '../../core/fold.model';
import type { ListSource } from '../../core/requests/loaded-list';
import { readStored, store } from '../../core/stored-input/preferences';

export interface ListRules<T, Filter> {
  /** The first values of the filter's controls. */
  filter?: Filter;
  /** The values that show all rows ("Show all"), if they differ from the first values. */
  all?: Partial<NoInfer<Filter>>;
  fits?(row: T, filter: Filter): boolean;
  /** The key under which the filter is stored on this device. */
  storedAs?: string;
  /** Whether a filter is stored. By default, every filter is. */
  keeps?(filter: Filter): boolean;
  /** The values to sort by, for columns whose name isn't a field of the row. */
  sortValues?: Record<string, (row: T) => unknown>;
  /** The list starts sorted by this column, and can't be unsorted. */
  alwaysSorted?: string;
  /** When the user clears the sorting, the rows keep their last order. */
  staysSorted?: boolean;
  /** For a list with pages. Each page starts again with few drawn rows. */
  pages?: { page(): number; total(): number };
  /** How many rows are drawn at a time. Set it for rows that are much higher than one line. */
  atOnce?: number;
}

export interface ColumnOrder {
  column: string;
  direction: 'ascending' | 'descending';
}

/** What the user has chosen to see. While this stays the same, the number of drawn rows is kept. */
interface DrawnFor {
  chosen: object;
  order: ColumnOrder | undefined;
  page: number | undefined;
  count: number;
}

const rowsAtOnce = 100;
/** In pixels: the smallest height above a list, and of a row. At first, only the rows that fit into the window are drawn. */
const minTop = 130;
const minRow = 45;
const names = new Intl.Collator('en', { numeric: true, sensitivity: 'base' });

/** Whether one of the texts contains the search text. Capital letters and accents make no difference. */
export function contains(search: string, ...texts: (string | number | null | undefined)[]): boolean {
  const part = fold(search.trim());
  return texts.some((text) => fold(text).includes(part));
}

/** A filtered and sorted view of a list. Its source is a `LoadedList`, or a signal of rows. */
export class ListView<T, Filter extends object = object> implements ListSource<T> {
  readonly #source: ListSource<T>;
  readonly #rules: ListRules<T, Filter>;
  readonly #order = signal<ColumnOrder | undefined>(undefined);

  /** A signal for each control of the filter: `[(text)]="list.filter.search"`. */
  readonly filter: { [Name in keyof Filter]: WritableSignal<Filter[Name]> };
  readonly #chosen = computed(
    () => Object.fromEntries(this.#controls().map(([name, held]) => [name, held()])) as Filter,
  );
  readonly order = this.#order.asReadonly();
  readonly #lastOrder = linkedSignal<ColumnOrder | undefined, ColumnOrder | undefined>({
    source: this.#order,
    computation: (order, before) => order ?? (this.#rules.staysSorted ? before?.value : undefined),
  });

  /** All rows that pass the filter, sorted. */
  readonly rows = computed(() => {
    const chosen = this.#chosen();
    return this.#sorted(this.#source.rows().filter((row) => this.#rules.fits?.(row, chosen) ?? true));
  });
  /** Whether the filter hides rows. */
  readonly narrowed = computed(() => this.rows().length < this.#source.rows().length);
  readonly #drawn = linkedSignal<DrawnFor, number>({
    source: () => ({
      chosen: this.#chosen(),
      order: this.#order(),
      page: this.#rules.pages?.page(),
      count: this.#rules.pages?.total() ?? this.rows().length,
    }),
    computation: (now, before) => {
      const isSame = (name: 'chosen' | 'order' | 'page') => before?.source[name] === now[name];
      if (!before || !isSame('chosen') || !isSame('order') || !isSame('page')) return this.#first;
      // When new rows appear at the top, as many more are drawn. Otherwise the last rows would disappear, and the page would
      // jump while somebody reads there. The number is limited, because a list can grow by thousands of rows at once.
      const added = before.value <= before.source.count ? Math.max(now.count - before.source.count, 0) : 0;
      return added < before.value + this.#atOnce ? before.value + Math.min(added, this.#atOnce) : before.value;
    },
  });
  /** The rows to draw. Their number grows while the user scrolls. */
  readonly shown = computed(() => this.rows().slice(0, this.#drawn()));

  constructor(source: ListSource<T> | (() => readonly T[]), rules: ListRules<T, Filter> = {}) {
    this.#source =
      typeof source === 'function'
        ? { rows: source, loading: () => false, failure: () => '', retry: () => undefined }
        : source;
    this.#rules = rules;
    const controls = Object.entries(rules.filter ?? {}).map(([name, first]) => [name, signal(first)]);
    this.filter = Object.fromEntries(controls) as typeof this.filter;
    if (rules.alwaysSorted) this.sortBy(rules.alwaysSorted);
    if (rules.storedAs) this.#storeFilter(rules.storedAs);
  }

  loading(): boolean {
    return this.#source.loading();
  }

  failure(): string {
    return this.#source.failure();
  }

  retry(): void {
    this.#source.retry();
  }

  showAll(): void {
    this.#choose({ ...this.#rules.filter, ...this.#rules.all });
  }

  /** Called again for the same column, it changes from ascending to descending, and then to unsorted. */
  sortBy(column: string): void {
    this.#order.update((before) => {
      if (before?.column !== column) return { column, direction: 'ascending' };
      if (before.direction === 'ascending') return { column, direction: 'descending' };
      return this.#rules.alwaysSorted ? { column, direction: 'ascending' } : undefined;
    });
  }

  /** Back to the order in which the server has sent the rows. */
  unsort(): void {
    this.#order.set(undefined);
  }

  drawMore(): void {
    this.#drawn.update((count) => count + this.#atOnce);
  }

  get #first(): number {
    return Math.min(this.#atOnce, Math.ceil(Math.max(innerHeight - minTop, minRow) / minRow));
  }

  get #atOnce(): number {
    return this.#rules.atOnce ?? rowsAtOnce;
  }

  #controls(): [string, WritableSignal<unknown>][] {
    return Object.entries(this.filter);
  }

  #choose(values: Record<string, unknown>): void {
    for (const [name, held] of this.#controls()) if (values[name] !== undefined) held.set(values[name]);
  }

  #storeFilter(key: string): void {
    const isRead = signal(false);
    void readStored<Record<string, unknown>>(key).then((stored = {}) => {
      this.#choose(stored);
      isRead.set(true);
    });
    effect(() => {
      if (isRead() && (this.#rules.keeps?.(this.#chosen()) ?? true)) void store(key, this.#chosen());
    });
  }

  /** Rows without a value come last, in both directions. */
  #sorted(rows: T[]): T[] {
    const order = this.#lastOrder();
    if (!order) return rows;
    const valueOf = this.#rules.sortValues?.[order.column] ?? ((row: T) => row[order.column as keyof T]);
    const turn = order.direction === 'ascending' ? 1 : -1;
    return rows
      .map((row) => sortable(row, valueOf(row) ?? ''))
      .sort((a, b) => Number(!a.text) - Number(!b.text) || turn * compare(a, b))
      .map(({ row }) => row);
  }
}

/** The sort key of a row. It is made once for each row, because converting texts to numbers is slower than comparing. */
const sortable = <T>(row: T, value: unknown) => ({ row, text: String(value), number: Number(value) });
type Sortable = ReturnType<typeof sortable>;

/** Compares numbers as numbers, even if they are texts. As texts, "-5" would come after "-3". */
function compare(a: Sortable, b: Sortable): number {
  const difference = a.number - b.number;
  return Number.isNaN(difference) ? names.compare(a.text, b.text) : difference;
}
