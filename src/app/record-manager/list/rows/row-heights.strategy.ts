import type { CdkVirtualScrollViewport, VirtualScrollStrategy } from '@angular/cdk/scrolling';
import { Injectable, signal } from '@angular/core';
import { distinctUntilChanged, Subject } from 'rxjs';

/** How far rows are drawn beyond the visible ones, in pixels. */
const fullMargin = 400;

/** Virtual scrolling over rows whose heights differ but are known: nothing is measured and nothing jumps. */
@Injectable()
export class RowHeightsStrategy implements VirtualScrollStrategy {
  readonly #firstVisible = new Subject<number>();
  readonly scrolledIndexChange = this.#firstVisible.pipe(distinctUntilChanged());
  /**
   * Where the first drawn row begins. A spacer before it holds that place, in place of the viewport's own way of moving
   * all drawn rows together: that paints every one of them again.
   */
  readonly offset = signal(0);
  #viewport: CdkVirtualScrollViewport | undefined;
  /** Where each row begins; the last entry is where the list ends. */
  #starts = [0];
  #after = 0;
  /** None at first: the rows in view are painted before the others are drawn. */
  #margin = 0;
  #widening: ReturnType<typeof setTimeout> | undefined;
  /** How far the list is scrolled, in pixels. */
  top = 0;

  /** `after` leaves room at the end, for what floats above the list. */
  setHeights(heights: number[], after = 0): void {
    this.#after = after;
    this.#starts = [0];
    let end = 0;
    for (const height of heights) this.#starts.push((end += height));
    this.#layOut();
  }

  /** The row at this distance from the top of the list, or the nearest there is. */
  rowAt(offset: number): number {
    let [from, to] = [0, Math.max(this.#starts.length - 2, 0)];
    while (from < to) {
      const middle = (from + to + 1) >> 1;
      if (this.#starts[middle]! <= offset) from = middle;
      else to = middle - 1;
    }
    return from;
  }

  attach(viewport: CdkVirtualScrollViewport): void {
    this.#viewport = viewport;
    this.#widening = setTimeout(() => this.onContentScrolled(), 200);
    this.#layOut();
  }

  detach(): void {
    clearTimeout(this.#widening);
    this.#firstVisible.complete();
    this.#viewport = undefined;
  }

  onContentScrolled(): void {
    this.#margin = fullMargin;
    this.#render();
  }

  onDataLengthChanged(): void {
    this.#layOut();
  }

  onContentRendered(): void {}

  onRenderedOffsetChanged(): void {}

  scrollToIndex(index: number, behavior: ScrollBehavior): void {
    this.#viewport?.scrollToOffset(this.#starts[index] ?? 0, behavior);
  }

  #layOut(): void {
    this.#viewport?.setTotalContentSize(this.#starts.at(-1)! + this.#after);
    this.#render();
  }

  #render(): void {
    if (!this.#viewport) return;
    const top = (this.top = this.#viewport.elementRef.nativeElement.scrollTop);
    const start = this.rowAt(top - this.#margin);
    const end = this.#starts.length > 1 ? this.rowAt(top + this.#viewport.getViewportSize() + this.#margin) + 1 : 0;
    this.#viewport.setRenderedRange({ start, end });
    this.offset.set(this.#starts[start]!);
    this.#firstVisible.next(this.rowAt(top));
  }
}
