import { CdkVirtualScrollViewport, ScrollingModule } from '@angular/cdk/scrolling';
import {
  afterRenderEffect,
  Component,
  type ElementRef,
  inject,
  input,
  signal,
  untracked,
  viewChild,
  viewChildren,
} from '@angular/core';

import { LoginService } from '../../core/session/login.service';
import { listedIds } from '../../core/stored-values.model';
import { scaled } from '../../shared/page/text-scale';
import type { Task, TaskGroup } from '../task.model';
import { countOf } from '../with-change';
import { DragScrollDirective } from './drag-scroll.directive';
import { HeldCardsDirective } from './held-cards.directive';
import { TaskListItemComponent } from './task-list-item.component';

/** The width of a column with the gap beside it. The styles contain the same value. */
const columnWidth = scaled(392);
const cardHeight = scaled(innerWidth <= scaled(300) ? 300 : 208);

/** The task board, with a column of cards for each department. Only the columns and cards near the visible area are drawn. */
@Component({
  selector: 'task-list',
  imports: [DragScrollDirective, HeldCardsDirective, ScrollingModule, TaskListItemComponent],
  host: { '(window:resize)': 'follow()' },
  template: `
    <nav aria-label="Departments">
      @for (group of groups(); track group.departmentId) {
        <button type="button" [attr.aria-current]="group.departmentId === first()" (click)="show($index)">
          {{ group.groupName }} ({{ countOf([group]) }})
        </button>
      }
    </nav>
    <div #row class="columns" appDragScroll tabindex="0" role="group" aria-label="Board" (scroll)="follow()">
      @for (group of groups(); track group.departmentId) {
        <section [attr.aria-label]="group.groupName">
          <h2>
            {{ group.groupName }} <span>({{ countOf([group]) }})</span>
          </h2>
          @if ($index <= shownAtOnce || reached().has(group.departmentId)) {
            <cdk-virtual-scroll-viewport
              [appHeldCards]="group.tasks"
              [itemSize]="cardHeight"
              minBufferPx="200"
              maxBufferPx="300"
            >
              <task-list-item *cdkVirtualFor="let task of group.tasks; trackBy: idOf" [task]="task" />
            </cdk-virtual-scroll-viewport>
          }
        </section>
      }
    </div>
  `,
  styleUrl: './task-list.component.scss',
})
export class TaskListComponent {
  readonly #login = inject(LoginService);

  readonly groups = input.required<readonly TaskGroup[]>();

  protected readonly columns = viewChildren(CdkVirtualScrollViewport);
  protected readonly row = viewChild.required<ElementRef<HTMLElement>>('row');
  protected readonly cardHeight = cardHeight;
  protected readonly countOf = countOf;
  protected readonly shownAtOnce = Math.floor(innerWidth / columnWidth);
  /**
   * `first` is the department of the leftmost visible column, `reached` are all departments whose columns have been visible.
   * Ids are used instead of positions, because new columns can appear between the others.
   */
  protected readonly first = signal<number | undefined>(undefined);
  protected readonly reached = signal<ReadonlySet<number>>(new Set());
  /** The position of the leftmost visible column, and its distance from the edge in pixels. */
  #place = 0;
  #offset = 0;

  constructor() {
    const arrival = afterRenderEffect(() => {
      if (!this.groups().length) return;
      arrival.destroy();
      // On phones, one column fills the screen, so the board starts with the user's own department.
      const own = listedIds(this.#login.user.departmentIds);
      if (innerWidth < 1.5 * columnWidth)
        this.show(this.groups().findIndex((group) => own.includes(group.departmentId)));
      this.follow();
    });
    afterRenderEffect(() => {
      const groups = this.groups();
      untracked(() => this.#hold(groups));
    });
  }

  /** Scrolls all columns to the top, when the filter or the order has changed. */
  toTop(): void {
    for (const column of this.columns()) column.scrollToIndex(0);
  }

  protected idOf(_index: number, { maintenanceId }: Task): number {
    return maintenanceId;
  }

  protected show(index: number): void {
    this.row().nativeElement.children[index]?.scrollIntoView({ inline: 'start', block: 'nearest' });
  }

  protected follow(): void {
    const { scrollLeft, scrollWidth, clientWidth, previousElementSibling: tabs } = this.row().nativeElement;
    if (!scrollWidth) return;
    const groups = this.groups();
    const width = Math.min(scrollWidth / groups.length, scaled(500));
    const seen = groups.slice(0, Math.floor((scrollLeft + clientWidth) / width) + 1);
    if (!seen.every(({ departmentId }) => this.reached().has(departmentId)))
      this.reached.update((before) => new Set([...before, ...seen.map(({ departmentId }) => departmentId)]));
    const place = Math.round(scrollLeft / width);
    const first = groups[place]?.departmentId;
    if (first !== this.first()) tabs?.children[place]?.scrollIntoView({ inline: 'nearest', block: 'nearest' });
    this.first.set(first);
    this.#place = place;
    this.#offset = this.#leftOf(place) - scrollLeft;
  }

  /** Keeps the visible columns in place when a column to their left appears or disappears. */
  #hold(groups: readonly TaskGroup[]): void {
    const place = groups.findIndex(({ departmentId }) => departmentId === this.first());
    if (place === this.#place) return;
    const row = this.row().nativeElement;
    const isAtStart = !row.scrollLeft && innerWidth >= 1.5 * columnWidth;
    if (place >= 0 && !isAtStart) row.scrollLeft = this.#leftOf(place) - this.#offset;
    this.follow();
  }

  #leftOf(place: number): number {
    const [first, column] = [0, place].map((index) => this.row().nativeElement.children[index] as HTMLElement);
    return (column?.offsetLeft ?? 0) - (first?.offsetLeft ?? 0);
  }
}
