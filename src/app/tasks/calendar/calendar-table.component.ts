import { CdkDrag, type CdkDragDrop, type CdkDragMove, CdkDropList, type Point } from '@angular/cdk/drag-drop';
import {
  afterNextRender,
  Component,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  Injector,
  input,
  signal,
  viewChild,
} from '@angular/core';

import { Clock } from '../../core/current/clock';
import { dayText } from '../../shared/dates/days';
import { scaled } from '../../shared/page/text-scale';
import { runningEntry, type Task } from '../task.model';
import { personName } from '../task-texts';
import { TaskWorkService } from '../task-work.service';
import { type Drop, isTarget, type TaskCalendarCell } from './calendar-drop';
import { daysOf, type PlacedRow } from './calendar-grid';
import { OverdueLimitComponent } from './overdue-limit.component';
import { TaskCalendarItemComponent } from './task-calendar-item.component';
import { TaskCalendarService } from './task-calendar.service';

/** The heights in pixels. The styles contain the same values. A cell with more cards than fit scrolls on its own. */
const height = { card: scaled(132), count: scaled(24), limit: scaled(52), least: scaled(76), most: 4.5 * scaled(132) };
/** The minimum width of a day in pixels. Days are wider only if all of them fit into the window. */
const dayWidth = scaled(136);

type Dragged = Omit<Drop, 'to'>;

const counted = (count: number, phrase: string) => `${count} ${count > 1 ? 'Tasks' : 'Task'} ${phrase}`;

/**
 * The grid of the calendar. Cards are drawn only near the visible area. So the whole grid is a single drop target, and the cell
 * under the pointer is looked up. This also works for rows that appear while a card is dragged.
 */
@Component({
  selector: 'app-calendar-table',
  imports: [CdkDrag, CdkDropList, OverdueLimitComponent, TaskCalendarItemComponent],
  templateUrl: './calendar-table.component.html',
  styleUrl: './calendar-table.component.scss',
})
export class CalendarTableComponent {
  readonly #clock = inject(Clock);
  readonly #injector = inject(Injector);
  readonly #work = inject(TaskWorkService);
  protected readonly calendar = inject(TaskCalendarService);

  readonly rows = input.required<readonly PlacedRow[]>();

  protected readonly showsOverdue = computed(() => this.calendar.settings().showTaskOverdue);
  protected readonly days = computed(() =>
    daysOf(this.calendar.period()).map((day) => ({
      day,
      key: dayText(day),
      month: day.toFormat('MMMM', { locale: 'en' }),
      weekDayName: day.toFormat('ccc', { locale: 'en' }).slice(0, 2),
      isToday: dayText(day) === this.#clock.today(),
    })),
  );
  protected readonly months = computed(() => [...Map.groupBy(this.days(), ({ month }) => month)]);

  protected readonly lines = computed(() => {
    let top = 0;
    return this.rows().map((row, index, rows) => {
      const line = this.#lineOf(row, !rows[index - 1]?.userId);
      return { ...line, top: (top += line.height) - line.height };
    });
  });

  protected readonly view = viewChild.required<ElementRef<HTMLElement>>('view');
  /** The visible area, in pixels. It includes the area behind the sticky headings, so rows beyond the edge are drawn too. */
  readonly #shown = signal({ top: 0, bottom: 0, left: 0, right: 0 });
  /**
   * The user whose card is being dragged. Their row stays drawn when it scrolls out of view, because removing it would end the
   * drag.
   */
  protected readonly held = signal<number | undefined>(undefined);
  #lastMove: CdkDragMove<Dragged> | undefined;
  protected readonly target = signal<TaskCalendarCell | undefined>(undefined);

  constructor() {
    // Measures again when the size changes, for example when the navigation opens, and when the grid is first laid out.
    const sizes = new ResizeObserver(() => this.measure());
    sizes.observe(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement);
    inject(DestroyRef).onDestroy(() => sizes.disconnect());
    effect(() => {
      this.lines();
      this.#hoverAgain();
    });
  }

  protected scrolled(): void {
    this.measure();
    this.#hoverAgain();
  }

  /** Finds the cell under the dragged card again, because the grid may scroll or change while the pointer doesn't move. */
  #hoverAgain(): void {
    if (this.#lastMove)
      afterNextRender(() => this.#lastMove && this.hover(this.#lastMove), { injector: this.#injector });
  }

  protected measure(): void {
    const { scrollTop: top, scrollLeft: left, clientHeight, clientWidth } = this.view().nativeElement;
    this.#shown.set({ top, left, bottom: top + clientHeight, right: left + clientWidth });
  }

  protected isDrawn({ row, top, height }: { row: PlacedRow; top: number; height: number }): boolean {
    return row.userId === this.held() || (top + height >= this.#shown().top && top < this.#shown().bottom);
  }

  protected hasCards({ userId }: PlacedRow, column: number): boolean {
    const { left, right } = this.#shown();
    return userId === this.held() || ((column + 1) * dayWidth >= left && column * dayWidth < right);
  }

  /** Whether the card's comment field is open. The card can't be dragged then, so that the mouse can select text. */
  protected isCommented(task: Task): boolean {
    return Boolean(this.#work.notes()[runningEntry(task)?.maintenanceWorklogId ?? 0]?.ending);
  }

  protected hover(move: CdkDragMove<Dragged>): void {
    this.#lastMove = move;
    const { source, pointerPosition } = move;
    const to = this.#cellAt(pointerPosition);
    this.target.set(to && isTarget({ ...source.data, to }) ? to : undefined);
  }

  protected drop({ item, dropPoint }: CdkDragDrop<unknown, unknown, Dragged>): void {
    const to = this.#cellAt(dropPoint);
    this.held.set(undefined);
    this.target.set(undefined);
    this.#lastMove = undefined;
    if (to) this.calendar.handleOperations({ ...item.data, to });
  }

  #cellAt({ x, y }: Point): TaskCalendarCell | undefined {
    const { user, column } = document.elementFromPoint(x, y)?.closest<HTMLElement>('[data-column]')?.dataset ?? {};
    return this.lines().find(({ row }) => String(row.userId) === user)?.cells[Number(column)];
  }

  #lineOf(row: PlacedRow, leadsSection: boolean) {
    const overdue = this.showsOverdue() ? [{ row, day: null, tasks: row.overDueTasks, hasLimit: leadsSection }] : [];
    const days = this.days().map(({ day }, index) => ({ row, day, tasks: row.weekDays[index] ?? [], hasLimit: false }));
    const cells = [...overdue, ...days];
    const needed = cells.map(({ tasks, hasLimit }) => tasks.length * height.card + (hasLimit ? height.limit : 0));
    return {
      row,
      cells,
      title: row.userId ? personName(row) || row.userName : 'Unassigned Tasks',
      counts: [
        ...overdue.map(({ tasks }) => counted(tasks.length, row.userId ? 'Overdue' : 'Unassigned')),
        counted(row.weekDays.flat().length, row.userId ? 'due in timeframe' : 'unassinged in timeframe'),
      ],
      height: Math.min(Math.max(height.least, ...needed), height.most) + height.count,
    };
  }
}
