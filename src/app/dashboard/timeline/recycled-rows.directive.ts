import {
  Directive,
  type EmbeddedViewRef,
  inject,
  input,
  type OnChanges,
  TemplateRef,
  ViewContainerRef,
} from '@angular/core';

/**
 * Draws the rows near the visible area, and reuses the DOM elements of rows that have left it. Rows that stay aren't moved in
 * the DOM, so they keep the focus. `@for` would move them when the list scrolls up. Rows are identified by their `id`, so this
 * also works after a reload.
 */
@Directive({ selector: '[appRecycledRows][appRecycledRowsOf]' })
export class RecycledRowsDirective<Row extends { id: string }> implements OnChanges {
  readonly #container = inject(ViewContainerRef);
  readonly #template = inject<TemplateRef<{ $implicit: Row }>>(TemplateRef);
  #views: EmbeddedViewRef<{ $implicit: Row }>[] = [];

  readonly appRecycledRowsOf = input.required<Row[]>();

  ngOnChanges(): void {
    const rows = this.appRecycledRowsOf();
    const drawn = new Map(this.#views.map((view) => [view.context.$implicit.id, view]));
    const spare = this.#views.filter(({ context }) => !rows.some(({ id }) => id === context.$implicit.id));
    for (const view of spare) this.#container.detach(this.#container.indexOf(view));

    this.#views = rows.map((row, place) => {
      const view = drawn.get(row.id) ?? spare.pop() ?? this.#template.createEmbeddedView({ $implicit: row });
      view.context.$implicit = row;
      if (this.#container.indexOf(view) !== place) this.#container.insert(view, place);
      return view;
    });
    for (const view of spare) view.destroy();
  }

  static ngTemplateContextGuard<Row extends { id: string }>(
    _directive: RecycledRowsDirective<Row>,
    _context: unknown,
  ): _context is { $implicit: Row } {
    return true;
  }
}
