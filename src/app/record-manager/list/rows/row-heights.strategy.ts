import type { CdkVirtualScrollViewport, VirtualScrollStrategy } from '@angular/cdk/scrolling';
import { Injectable, signal } from '@angular/core';
import { distinctUntilChanged, Subject } from 'rxjs';

/** How far beyond the visible area rows are drawn, in pixels. */
const fullMargin = 400;

/** Virtual scrolling for rows of different, known heights. Nothing is measured, so the list doesn't jump. */
@Injectable()
export class RowHeightsStrategy implements VirtualScrollStrategy {
  readonly #firstVisible = new Subject<number>();
  readonly scrolledIndexChange = this.#firstVisible.pipe(distinctUntilChanged());
  /**
   * The position of the first drawn row. A spacer of this height stands before it. The default way, a CSS transform of all
   * drawn rows, would paint all of them again.
   */
  readonly offset = signal(0);
  #viewport: CdkVirtualScrollViewport | undefined;
  /** The start position of each row, in pixels. The last entry is the end of the list. */
  #starts = [0];
  #after = 0;
  /** How far beyond the visible area rows are drawn. 0 at first, so that the visible rows appear sooner. */
  #margin = 0;
  #widening: ReturnType<typeof setTimeout> | undefined;
  /** The scroll position in pixels. */
  top = 0;

  /** Sets the heights of all rows. `after` adds space at the end, so that floating buttons don't cover the last row. */
  setHeights(heights: number[], after = 0): void {
    this.#after = after;
    this.#starts = [0];
    let end = 0;
    for (const height of heights) this.#starts.push((end += height));
    this.#layOut();
  }

  /** The index of the row at this position, or of the nearest row. */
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
