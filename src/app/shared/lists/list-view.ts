import { computed, effect, linkedSignal, signal, type WritableSignal } from '@angular/core';

import { fold } from '../../core/fold.model';
import type { ListSource } from '../../core/loaded-list';
import { readStored, store } from '../../core/preferences';

export interface ListRules<T, Filter> {
  /** What the list's controls hold at first. */
  filter?: Filter;
  /** What they hold when nothing is left out, where that differs from the above. */
  all?: Partial<NoInfer<Filter>>;
  fits?(row: T, filter: Filter): boolean;
  /** The key under which this device keeps the filter. */
  storedAs?: string;
  /** Whether a filter is worth keeping; any is when this is left out. */
  keeps?(filter: Filter): boolean;
  /** What a column is sorted by, where that isn't the row's field of the column's name. */
  sortValues?: Record<string, (row: T) => unknown>;
  /** The column by which it starts sorted; such a list never goes back to the order in which the rows came. */
  alwaysSorted?: string;
  /** Once the sorting is cleared, the rows stay as they were sorted last. */
  staysSorted?: boolean;
  /** Where the rows are one page of a list: each page is drawn from its start. */
  pages?: { page(): number; total(): number };
  /** How many rows are drawn in one go, where they are more than a line each. */
  atOnce?: number;
}

export interface ColumnOrder {
  column: string;
  direction: 'ascending' | 'descending';
}

/** As long as the choice is the same, a list stays drawn as far as it was. */
interface DrawnFor {
  chosen: object;
  order: ColumnOrder | undefined;
  page: number | undefined;
  count: number;
}

const rowsAtOnce = 100;
/** In pixels: what a page has above its list at the least, and a row of one line. Where more fit, the list's end asks at once. */
const headsAbove = 130;
const lowestRow = 45;
const names = new Intl.Collator('en', { numeric: true, sensitivity: 'base' });

/** Whether any of the texts has what somebody searches for, with or without its capitals and accents. */
export function contains(search: string, ...texts: (string | number | null | undefined)[]): boolean {
  const part = fold(search.trim());
  return texts.some((text) => fold(text).includes(part));
}

/** A list as the user has filtered and sorted it. Its source is a `LoadedList`, or a signal of rows that are at hand. */
export class ListView<T, Filter extends object = object> implements ListSource<T> {
  readonly #source: ListSource<T>;
  readonly #rules: ListRules<T, Filter>;
  readonly #order = signal<ColumnOrder | undefined>(undefined);

  /** One signal a control: `[(text)]="list.filter.search"`. */
  readonly filter: { [Name in keyof Filter]: WritableSignal<Filter[Name]> };
  readonly #chosen = computed(
    () => Object.fromEntries(this.#controls().map(([name, held]) => [name, held()])) as Filter,
  );
  readonly order = this.#order.asReadonly();
  readonly #lastOrder = linkedSignal<ColumnOrder | undefined, ColumnOrder | undefined>({
    source: this.#order,
    computation: (order, before) => order ?? (this.#rules.staysSorted ? before?.value : undefined),
  });

  /** All that fit the filter, in their order. */
  readonly rows = computed(() => {
    const chosen = this.#chosen();
    return this.#sorted(this.#source.rows().filter((row) => this.#rules.fits?.(row, chosen) ?? true));
  });
  /** Whether the filter leaves rows out. */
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
      // What comes on top must push nothing out at the end, or the page jumps for who reads there. So many that they push
      // out everything aren't drawn before somebody scrolls to them.
      const added = before.value <= before.source.count ? Math.max(now.count - before.source.count, 0) : 0;
      return added < before.value + this.#atOnce ? before.value + Math.min(added, this.#atOnce) : before.value;
    },
  });
  /** The rows to draw: more of them as the user scrolls. */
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
    if (rules.storedAs) this.#keepUnder(rules.storedAs);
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

  /** Ascending, then descending, then as the rows came. */
  sortBy(column: string): void {
    this.#order.update((before) => {
      if (before?.column !== column) return { column, direction: 'ascending' };
      if (before.direction === 'ascending') return { column, direction: 'descending' };
      return this.#rules.alwaysSorted ? { column, direction: 'ascending' } : undefined;
    });
  }

  /** Back to the order in which the rows came. */
  unsort(): void {
    this.#order.set(undefined);
  }

  drawMore(): void {
    this.#drawn.update((count) => count + this.#atOnce);
  }

  get #first(): number {
    return Math.min(this.#atOnce, Math.ceil(Math.max(innerHeight - headsAbove, lowestRow) / lowestRow));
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

  #keepUnder(key: string): void {
    const isRead = signal(false);
    void readStored<Record<string, unknown>>(key).then((stored = {}) => {
      this.#choose(stored);
      isRead.set(true);
    });
    effect(() => {
      if (isRead() && (this.#rules.keeps?.(this.#chosen()) ?? true)) void store(key, this.#chosen());
    });
  }

  /** Empty cells come last, either way. */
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

/** Once a row: trying a text as a number takes longer than comparing it. */
const sortable = <T>(row: T, value: unknown) => ({ row, text: String(value), figure: Number(value) });
type Sortable = ReturnType<typeof sortable>;

/** Amounts may come as texts; compared as such, "-5" would be more than "-3" and "1.5" less than "1.25". */
function compare(one: Sortable, other: Sortable): number {
  const difference = one.figure - other.figure;
  return Number.isNaN(difference) ? names.compare(one.text, other.text) : difference;
}
