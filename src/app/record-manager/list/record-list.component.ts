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

/**
 * The next page is loaded when fewer than this number of rows remain below the drawn ones. So users rarely reach the end before
 * it arrives.
 */
const ahead = 25;

/** The list of the loaded records. It uses virtual scrolling: only the visible rows and those near them are drawn. */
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
  /** The stays whose cards the user has expanded. */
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
  /** The column headings. A heading that can sort the list is a button. */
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
    // The observer reports the size only after the first frame, which would briefly show cards on a wide screen.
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
    // A different list starts at the top. The scroll position is kept when the same list gets more rows, is reloaded, or is
    // opened again.
    let shown: unknown;
    effect(() => {
      this.#list();
      if (shown !== this.records.begun && !this.records.startAt) this.viewport().scrollToOffset(0);
      shown = this.records.begun;
    });
  }

  /** The layout depends on the width of the parent, because the list's own width depends on the layout. */
  #measure(): void {
    const { offsetWidth, clientWidth } = this.viewport().elementRef.nativeElement;
    this.scrollbar.set(offsetWidth - clientWidth);
    this.#width.set(this.#element.parentElement!.clientWidth - 2 - this.scrollbar());
  }

  /** Identifies a row by its record, so that the row and its focus survive a reload. */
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

  /** Sorts the list by this column. A second click reverses the order. */
  sortBy(orderBy: RecordOrder): void {
    const { orderBy: before, orderType } = this.order();
    this.orderChange.emit({ orderBy, orderType: before === orderBy && orderType === 'ASC' ? 'DESC' : 'ASC' });
  }

  /** Preloads the code of the record page when the pointer is over the list, because the user will probably open a record. */
  fetchRecordPage(): void {
    if (navigator.onLine) import('../record-pages.routes').catch(() => undefined);
  }

  /**
   * Opens a record without reloading the page. All rows share one listener, because a listener for each row would slow down
   * scrolling.
   */
  follow(event: MouseEvent): void {
    const link = this.#linkAt(event);
    if (!link?.pathname.startsWith('/main/') || event.button || event.ctrlKey || event.metaKey || event.shiftKey)
      return;
    event.preventDefault();
    void this.#router.navigateByUrl(link.pathname);
  }

  /**
   * The link for a click. A click on an empty part of a row opens its record, unless the user is selecting text or has selected
   * records.
   */
  #linkAt({ target, clientX }: MouseEvent): HTMLAnchorElement | null | undefined {
    const place = target as HTMLElement;
    if (place.closest('a, button, input, label')) return place.closest('a');
    // A click that just misses a checkbox would otherwise leave the page and lose the selection.
    if (this.records.checkedListArray.length || getSelection()?.type === 'Range') return undefined;
    const row = place.closest('app-contact-record');
    const name = row?.querySelector('.name');
    // The checkboxes are on the left of the names.
    if (name && row?.querySelector('.select') && clientX < name.getBoundingClientRect().left) return undefined;
    return name?.querySelector<HTMLAnchorElement>('.opens');
  }

  /** Moves the focus to the next or the previous record, for the arrow keys. */
  move(event: Event, to: 'nextElementSibling' | 'previousElementSibling'): void {
    const row = (event.target as HTMLElement).closest('app-contact-record')?.[to];
    const link = row?.querySelector<HTMLElement>('.opens');
    if (!link) return;
    event.preventDefault();
    link.focus({ preventScroll: true });
    row!.scrollIntoView({ block: 'nearest' });
  }
}
