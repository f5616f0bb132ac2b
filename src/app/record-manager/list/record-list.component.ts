import { CdkVirtualForOf, CdkVirtualScrollViewport, VIRTUAL_SCROLL_STRATEGY } from '@angular/cdk/scrolling';
import {
  afterNextRender,
  Component,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { switchMap } from 'rxjs';

import type { RecordOrder } from '../../records/filters/record-filters.model';
import type { StayRecord } from '../../records/record.model';
import { RecordsService } from '../../records/records.service';
import { injectNarrowScreen } from '../../shared/page/narrow-screen';
import { scaled } from '../../shared/page/text-scale';
import type { ListOrder } from './list-order';
import { RecordDisplay } from './record-display.service';
import { ContactRecordComponent } from './rows/contact-record.component';
import { isStay, layoutFor, recordRows, type RecordRow } from './rows/record-rows';
import { RowHeightsStrategy } from './rows/row-heights.strategy';

/** With fewer rows than this left to draw, the next page is asked for: nobody should get there before it. */
const ahead = 25;

/** The loaded records, as many as there may be: only the rows around the visible ones are drawn. */
@Component({
  selector: 'app-record-list',
  imports: [CdkVirtualForOf, CdkVirtualScrollViewport, ContactRecordComponent],
  providers: [RowHeightsStrategy, { provide: VIRTUAL_SCROLL_STRATEGY, useExisting: RowHeightsStrategy }],
  templateUrl: './record-list.component.html',
  styleUrl: './record-list.component.scss',
  host: {
    '(pointerenter)': 'fetchRecordPage()',
    '[class]': 'records.contacts ? "contacts" : "stays"',
    '[class.cards]': 'layout() === "card"',
    '[class.medium]': 'layout() === "medium"',
  },
})
export class RecordListComponent {
  readonly records = inject(RecordsService);
  readonly display = inject(RecordDisplay);
  readonly #router = inject(Router);
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly strategy = inject(RowHeightsStrategy);
  readonly viewport = viewChild.required(CdkVirtualScrollViewport);

  readonly #width = signal(0);
  readonly scrollbar = signal(0);
  readonly layout = computed(() => layoutFor(this.#width()));
  readonly #slim = injectNarrowScreen(300);
  readonly #list = toSignal(this.records.records, { requireSync: true });
  /** The stays whose cards somebody opened. */
  readonly #open = signal<ReadonlySet<number>>(new Set());
  readonly rows = computed(() =>
    recordRows(this.#list(), {
      layout: this.layout(),
      slim: this.#slim(),
      showLabels: this.display.showLabels(),
      moreLines: this.display.moreLines(),
      isOpen: ({ customerguestinstanceId }) => this.#open().has(customerguestinstanceId),
      childrenOf: (stay) => this.records.childStays(stay),
    }),
  );
  readonly #drawn = toSignal(toObservable(this.viewport).pipe(switchMap((viewport) => viewport.renderedRangeStream)));

  readonly order = input.required<ListOrder>();
  readonly orderChange = output<Partial<ListOrder>>();
  /** What stands above the columns; what can be sorted by is a button. */
  readonly heads = computed((): { name?: string; sorts?: { by: RecordOrder; name: string }[] }[] => {
    const { guest, arrived, departed, room } = this.display.words();
    const { company, messages } = this.display.shows();
    if (this.records.contacts) {
      return [{ sorts: [{ by: 'lastName', name: 'Contact' }] }, { name: 'Phone and E-mail' }, { name: 'Status' }];
    }
    return [
      {},
      { sorts: [{ by: 'lastName', name: guest }] },
      { name: 'Status' },
      {
        sorts: [
          { by: 'arrival', name: arrived },
          { by: 'departure', name: departed },
        ],
      },
      { sorts: [{ by: 'locationNumber', name: room }] },
      ...(this.layout() === 'wide' ? [{ name: company ? 'Company' : '' }] : []),
      { name: messages ? 'Messages' : '' },
    ];
  });

  constructor() {
    let isPlaced = false;
    const size = new ResizeObserver(() => {
      this.#measure();
      this.viewport().checkViewportSize();
      if (!isPlaced) this.viewport().scrollToOffset(this.records.startAt);
      isPlaced = true;
    });
    size.observe(this.#element);
    // The observer answers only after the first frame, which would show cards on a wide screen.
    afterNextRender({ read: () => this.#measure() });
    inject(DestroyRef).onDestroy(() => {
      size.disconnect();
      this.records.leftAt = this.strategy.top;
    });

    effect(() =>
      this.strategy.setHeights(
        this.rows().map(({ height }) => height),
        this.layout() === 'card' ? scaled(80) : 0,
      ),
    );
    effect(() => {
      const end = this.#drawn()?.end ?? 0;
      if (end + ahead > this.rows().length && this.records.hasMore && !this.records.loading) this.records.loadMore();
    });
    // A new list begins at its top; one that grew or was renewed, or that somebody came back to, stays where it is.
    let shown: unknown;
    effect(() => {
      this.#list();
      if (shown !== this.records.begun && !this.records.startAt) this.viewport().scrollToOffset(0);
      shown = this.records.begun;
    });
  }

  /** The list's own width follows from its layout, so the layout goes by the room that it is given. */
  #measure(): void {
    const { offsetWidth, clientWidth } = this.viewport().elementRef.nativeElement;
    this.scrollbar.set(offsetWidth - clientWidth);
    this.#width.set(this.#element.parentElement!.clientWidth - 2 - this.scrollbar());
  }

  /** A record that has changed keeps its row, and with it the focus. */
  readonly idOf = (_index: number, { record, child }: RecordRow) =>
    `${isStay(record) ? record.customerguestinstanceId : record.guestMasterId} ${child}`;

  setOpen({ record }: RecordRow, open: boolean): void {
    const { customerguestinstanceId } = record as StayRecord;
    this.#open.update((ids) => {
      const others = new Set(ids);
      if (open) others.add(customerguestinstanceId);
      else others.delete(customerguestinstanceId);
      return others;
    });
  }

  directionOf(column: RecordOrder): string {
    const { orderBy, orderType } = this.order();
    if (orderBy !== column) return '';
    return orderType === 'ASC' ? 'ascending' : 'descending';
  }

  /** Once more turns the order round. */
  sortBy(orderBy: RecordOrder): void {
    const { orderBy: before, orderType } = this.order();
    this.orderChange.emit({ orderBy, orderType: before === orderBy && orderType === 'ASC' ? 'DESC' : 'ASC' });
  }

  /** Who points at the list is about to open a record: the code of its page is fetched meanwhile. */
  fetchRecordPage(): void {
    if (navigator.onLine) import('../record-pages.routes').catch(() => undefined);
  }

  /** Opens a record without a reload. One listener for all rows: they are drawn while somebody scrolls. */
  follow(event: MouseEvent): void {
    const link = this.#linkAt(event.target as HTMLElement);
    if (!link?.pathname.startsWith('/main/') || event.button || event.ctrlKey || event.metaKey || event.shiftKey)
      return;
    event.preventDefault();
    void this.#router.navigateByUrl(link.pathname);
  }

  /** Beside its links and controls, a row opens its record, unless the user selects text or has ticked records. */
  #linkAt(place: HTMLElement): HTMLAnchorElement | null | undefined {
    if (place.closest('a, button, input, label')) return place.closest('a');
    // Who only just misses the next box would lose all ticks.
    if (this.records.checkedListArray.length || getSelection()?.type === 'Range') return undefined;
    return place.closest('app-contact-record')?.querySelector<HTMLAnchorElement>('.opens');
  }

  /** The arrow keys go from one record to the next. */
  move(event: Event, to: 'nextElementSibling' | 'previousElementSibling'): void {
    const row = (event.target as HTMLElement).closest('app-contact-record')?.[to];
    const link = row?.querySelector<HTMLElement>('.opens');
    if (!link) return;
    event.preventDefault();
    link.focus({ preventScroll: true });
    row!.scrollIntoView({ block: 'nearest' });
  }
}
