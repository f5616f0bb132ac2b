import {
  afterNextRender,
  afterRenderEffect,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  Injector,
  linkedSignal,
  signal,
  untracked,
} from '@angular/core';

import { TranslationService } from '../../core/translation.service';
import { injectNarrowScreen } from '../../shared/page/narrow-screen';
import { OneStopDirective, reach } from '../../shared/page/one-stop.directive';
import { scaled } from '../../shared/page/text-scale';
import { DashboardService, idOf } from '../dashboard.service';
import { createCalendar } from './calendar';
import { CalendarHeaderComponent } from './calendar-header.component';
import { DashboardRowComponent } from './dashboard-row.component';
import { axisOf, dayMinutes, percentOf } from './geometry';
import { RecycledRowsDirective } from './recycled-rows.directive';
import { freeUnits, labelsInALine, layOut, type Look } from './row-layout';

/** How far beyond the window rows are drawn, in pixels. So the keyboard always finds a next row. */
const ahead = 160;
/** The minimum height of the headings of the page and the calendar, in pixels. */
const headsAbove = scaled(180);
/** The height of everything above the rows, in pixels, as it was on the last visit. */
let aboveRows = headsAbove;

/**
 * The timeline: the calendar and a row for each unit. Both scroll together, so they are always aligned. Only rows near the
 * visible area are drawn.
 */
@Component({
  selector: 'app-timeline',
  imports: [CalendarHeaderComponent, DashboardRowComponent, RecycledRowsDirective],
  hostDirectives: [OneStopDirective],
  host: {
    '[class.sideways]': 'scrollsSideways()',
    '[style.--unit-width.rem]': 'unitWidth()',
    '[style.--label-columns]': 'labelColumns()',
    '(keydown.arrowright)': 'step($event, 1)',
    '(keydown.arrowleft)': 'step($event, -1)',
    '(keydown.arrowdown)': 'stepRow($event, "nextElementSibling")',
    '(keydown.arrowup)': 'stepRow($event, "previousElementSibling")',
    '(keydown.home)': 'stepToEnd($event, 0)',
    '(keydown.end)': 'stepToEnd($event, -1)',
    '(keydown.control.home)': 'jump($event, -placed().height)',
    '(keydown.control.end)': 'jump($event, placed().height)',
    '(keydown.pageup)': 'jump($event, -pageHeight())',
    '(keydown.pagedown)': 'jump($event, pageHeight())',
  },
  templateUrl: './timeline.component.html',
  styleUrl: './timeline.component.scss',
})
export class TimelineComponent {
  readonly #dashboard = inject(DashboardService);
  readonly #injector = inject(Injector);
  readonly #host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #narrow = injectNarrowScreen(600);
  readonly #scrolled = signal(this.#dashboard.startAt.top ?? 0);
  readonly #windowHeight = signal(innerHeight);
  readonly #windowWidth = signal(innerWidth);
  readonly #axis = computed(() => axisOf(this.#dashboard.period()));
  /** The ids of the expanded rows. A new filter collapses all rows, a reload keeps them. */
  readonly #unfolded = linkedSignal(() => (this.#dashboard.roomViewFilter(), new Set<string>()));

  protected readonly translate = inject(TranslationService);
  protected readonly list = this.#dashboard.roomList;
  protected readonly isStale = this.#dashboard.isStale;
  protected readonly calendar = computed(() => createCalendar(this.#dashboard.period()));
  protected readonly look = computed<Look>(() => ({
    axis: this.#axis(),
    shown: this.#dashboard.configurationObj(),
    condensed: this.#dashboard.condensedDashboard(),
    narrow: this.#narrow(),
  }));
  protected readonly nowX = computed(() => percentOf(this.#dashboard.now(), this.#axis()));
  protected readonly today = computed(() => Math.floor((this.#dashboard.now() - this.#axis().start) / dayMinutes));
  protected readonly units = computed(() => this.list.rows().filter(({ withoutRoom }) => !withoutRoom).length);
  protected readonly free = computed(() => {
    const optionRooms = this.#dashboard.optionRooms();
    if (!optionRooms || this.isStale() || !this.calendar().byDays) return undefined;
    return freeUnits(this.list.rows(), this.#dashboard.period().periodLength, optionRooms);
  });

  protected readonly labelColumns = computed(() => {
    const rows = this.look().condensed ? [] : this.#dashboard.rooms.rows();
    return Math.min(labelsInALine, Math.max(0, ...rows.map(({ roomLabels }) => roomLabels?.length ?? 0)));
  });
  protected readonly unitWidth = computed(() => (this.#narrow() ? 8 : 12.25 + 6 * this.labelColumns()));
  /** The minimum width in rem. In a narrower window, the days scroll sideways. */
  protected readonly leastWidth = computed(() => {
    const { byDays, columns } = this.calendar();
    return this.unitWidth() + Math.max(24, columns.length * (byDays && columns.length > 14 ? 1.625 : 2.875));
  });
  protected readonly scrollsSideways = computed(() => scaled(16 * this.leastWidth()) > this.#windowWidth());
  protected readonly periodWidth = computed(
    () => Math.max(scaled(16 * this.leastWidth()), this.#windowWidth()) - scaled(16 * this.unitWidth()),
  );

  protected readonly placed = computed(() => {
    const [look, unfolded] = [this.look(), this.#unfolded()];
    let height = 0;
    const rows = this.list.rows().map((row, index) => {
      const id = idOf(row);
      const layout = layOut(row, look, unfolded.has(id));
      return { id, index, layout, top: (height += layout.height) - layout.height };
    });
    return { rows, height };
  });

  protected readonly pageHeight = computed(() => Math.max(1, this.#windowHeight() - headsAbove));

  /** The number of rows that always fills the window, wherever it is scrolled to. */
  readonly #poolSize = computed(() => {
    const lowest = this.placed().rows.reduce((least, { layout }) => Math.min(least, layout.height), Infinity);
    return Math.ceil((this.#windowHeight() + 2 * ahead) / lowest) + 1;
  });

  readonly #firstDrawn = computed(() => {
    const [{ rows }, from] = [this.placed(), this.#scrolled() - ahead];
    const reached = rows.findLastIndex(({ top }) => top <= from);
    return Math.max(0, Math.min(reached, rows.length - this.#poolSize()));
  });

  /**
   * Whether the first frame has been painted. It contains only the visible rows, without their buttons, so that it appears
   * sooner.
   */
  protected readonly isPainted = signal(false);
  /**
   * Whether loading takes longer than a moment. Only then are the rows of the former period shown, because drawing them would
   * delay a quick answer.
   */
  readonly #isWaiting = signal(false);

  protected readonly viewportItems = computed(() => {
    if (this.isStale() && !this.#isWaiting()) return [];
    const rows = this.placed().rows.slice(this.#firstDrawn(), this.#firstDrawn() + this.#poolSize());
    return this.isPainted() ? rows : rows.filter(({ top }) => top < this.#scrolled() + innerHeight - aboveRows);
  });

  constructor() {
    // Not a listener in the template, because each scroll event would then trigger change detection.
    const scroll = () => {
      const { scrollTop: top, scrollLeft: left } = this.#host;
      this.#dashboard.leftAt = { top, left };
      this.#scrolled.set(top);
    };
    this.#host.addEventListener('scroll', scroll, { passive: true });
    this.#dashboard.leftAt = this.#dashboard.startAt;
    const size = new ResizeObserver(() => {
      this.#windowHeight.set(this.#host.clientHeight);
      this.#windowWidth.set(this.#host.clientWidth);
      aboveRows = innerHeight - this.#host.clientHeight + (this.#host.querySelector('.head')?.clientHeight ?? 0);
    });
    size.observe(this.#host);
    const spareRows = setTimeout(() => this.isPainted.set(true), 150);
    const lastRows = setTimeout(() => this.#isWaiting.set(true), 50);
    inject(DestroyRef).onDestroy(() => {
      size.disconnect();
      clearTimeout(spareRows);
      clearTimeout(lastRows);
    });
    afterRenderEffect(() => {
      this.#dashboard.roomSearch();
      // Scrolling forces the browser to lay out the whole timeline, so it is avoided at the first rendering.
      const { startAt } = this.#dashboard;
      if (startAt.left || untracked(this.#scrolled)) this.#host.scrollTo({ top: 0, ...startAt });
      this.#dashboard.startAt = {};
    });
  }

  protected toggleFold(id: string): void {
    const unfolded = new Set(this.#unfolded());
    if (!unfolded.delete(id)) unfolded.add(id);
    this.#unfolded.set(unfolded);
  }

  /** The keys Left and Right move the focus within a row. */
  protected step(event: Event, by: 1 | -1): void {
    const from = event.target as HTMLElement;
    const controls = controlsIn(from.closest('app-dashboard-row'));
    reach(event, controls[controls.indexOf(from) + by]);
  }

  /** The keys Up and Down move the focus to the nearest element in the next row. */
  protected stepRow(event: Event, to: 'nextElementSibling' | 'previousElementSibling'): void {
    const from = event.target as HTMLElement;
    reach(event, nearest(from.closest('app-dashboard-row')?.[to], leftOf(from)));
  }

  /** The keys Home and End move the focus to the ends of a row. */
  protected stepToEnd(event: Event, place: 0 | -1): void {
    reach(event, controlsIn((event.target as HTMLElement).closest('app-dashboard-row')).at(place));
  }

  /**
   * Moves the focus to the row at this distance in pixels, even if it isn't drawn yet. The browser alone would only scroll
   * there, and not move the focus.
   */
  protected jump(event: Event, by: number): void {
    const from = event.target as HTMLElement;
    const { rows } = this.placed();
    const start = rows[Number(from.closest('app-dashboard-row')?.getAttribute('aria-rowindex')) - 2];
    if (!start) return;
    event.preventDefault();
    const left = leftOf(from);
    const end = start.top + by;
    const { index, top } = (by > 0 ? rows.findLast((row) => row.top <= end) : rows.find((row) => row.top >= end))!;
    this.#host.scrollTop = top;
    this.#scrolled.set(this.#host.scrollTop);
    const focus = () => reach(event, nearest(this.#host.querySelector(`[aria-rowindex="${index + 2}"]`), left));
    afterNextRender(focus, { injector: this.#injector });
  }
}

const leftOf = (element: Element): number => element.getBoundingClientRect().left;

const controlsIn = (row: Element | null | undefined) => [
  ...(row?.querySelectorAll<HTMLElement>('a[href], button, input') ?? []),
];

function nearest(row: Element | null | undefined, left: number): HTMLElement | undefined {
  const apart = (element: Element) => Math.abs(leftOf(element) - left);
  return controlsIn(row).sort((a, b) => apart(a) - apart(b))[0];
}
