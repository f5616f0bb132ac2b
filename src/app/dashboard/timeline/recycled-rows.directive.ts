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
 * Draws a run of rows; the view of one that has left it is used for one that has come.
 * Those that stay aren't touched, and so keep the focus: `@for` would move them all when the run goes up by several.
 */
@Directive({ selector: '[appRecycledRows][appRecycledRowsOf]' })
export class RecycledRowsDirective<Row extends { index: number }> implements OnChanges {
  readonly #container = inject(ViewContainerRef);
  readonly #template = inject<TemplateRef<{ $implicit: Row }>>(TemplateRef);
  #views: EmbeddedViewRef<{ $implicit: Row }>[] = [];

  /** In the order of their `index`. */
  readonly appRecycledRowsOf = input.required<Row[]>();

  ngOnChanges(): void {
    const rows = this.appRecycledRowsOf();
    const drawn = new Map(this.#views.map((view) => [view.context.$implicit.index, view]));
    const spare = this.#views.filter(({ context }) => !rows.some(({ index }) => index === context.$implicit.index));
    for (const view of spare) this.#container.detach(this.#container.indexOf(view));

    this.#views = rows.map((row, place) => {
      const view = drawn.get(row.index) ?? spare.pop() ?? this.#template.createEmbeddedView({ $implicit: row });
      view.context.$implicit = row;
      if (!drawn.has(row.index)) this.#container.insert(view, place);
      return view;
    });
    for (const view of spare) view.destroy();
  }

  static ngTemplateContextGuard<Row extends { index: number }>(
    _directive: RecycledRowsDirective<Row>,
    _context: unknown,
  ): _context is { $implicit: Row } {
    return true;
  }
}
