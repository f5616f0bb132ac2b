import { CdkVirtualScrollViewport, ScrollingModule } from '@angular/cdk/scrolling';
import {
  afterRenderEffect,
  Component,
  type ElementRef,
  inject,
  input,
  signal,
  viewChild,
  viewChildren,
} from '@angular/core';

import { LoginService } from '../../core/login.service';
import { listedIds } from '../../core/stored-values.model';
import { scaled } from '../../shared/page/text-scale';
import type { Task, TaskGroup } from '../task.model';
import { DragScrollDirective } from './drag-scroll.directive';
import { HeldCardsDirective } from './held-cards.directive';
import { TaskListItemComponent } from './task-list-item.component';

/** With the gap to the next. The styles say the same. */
const columnWidth = scaled(392);
const cardHeight = scaled(innerWidth <= scaled(300) ? 300 : 208);

/** The board: a column of cards for each department. Only the columns and the cards near the view are drawn. */
@Component({
  selector: 'task-list',
  imports: [DragScrollDirective, HeldCardsDirective, ScrollingModule, TaskListItemComponent],
  host: { '(window:resize)': 'follow()' },
  template: `
    <nav aria-label="Departments">
      @for (group of groups(); track group.departmentId) {
        <button type="button" [attr.aria-current]="$index === first()" (click)="show($index)">
          {{ group.groupName }} ({{ group.tasks.length }})
        </button>
      }
    </nav>
    <div #row class="columns" appDragScroll tabindex="0" role="group" aria-label="Board" (scroll)="follow()">
      @for (group of groups(); track group.departmentId) {
        <section [attr.aria-label]="group.groupName">
          <h2>
            {{ group.groupName }} <span>({{ group.tasks.length }})</span>
          </h2>
          @if ($index <= reached()) {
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
  /** The column at the left, and the last that has come into view. */
  protected readonly first = signal(0);
  protected readonly reached = signal(Math.floor(innerWidth / columnWidth));

  constructor() {
    const arrival = afterRenderEffect(() => {
      if (!this.groups().length) return;
      arrival.destroy();
      // On a phone, one column fills the screen.
      const own = listedIds(this.#login.user.departmentIds);
      if (innerWidth < 1.5 * columnWidth)
        this.show(this.groups().findIndex((group) => own.includes(group.departmentId)));
      this.follow();
    });
  }

  /** Other tasks are coming, or in another order: they are read from the first. */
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
    const width = Math.min(scrollWidth / this.groups().length, scaled(500));
    this.reached.update((before) => Math.max(before, Math.floor((scrollLeft + clientWidth) / width)));
    const first = Math.round(scrollLeft / width);
    if (first !== this.first()) tabs?.children[first]?.scrollIntoView({ inline: 'nearest', block: 'nearest' });
    this.first.set(first);
  }
}
