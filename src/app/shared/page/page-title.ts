import { DOCUMENT, effect, inject } from '@angular/core';

const product = 'Tolvi';

/** Names the browser's tab for as long as the asking page is shown. The count of what waits stays before it. */
export function showAsTitle(name: () => string): void {
  const document = inject(DOCUMENT);
  const show = (title: string) => (document.title = (/^\(\d+\) /.exec(document.title)?.[0] ?? '') + title);
  effect((onCleanup) => {
    if (!name()) return;
    const title = `${name().trim().replace(/\s+/g, ' ')} · ${product}`;
    show(title);
    onCleanup(() => document.title.endsWith(title) && show(product));
  });
}
