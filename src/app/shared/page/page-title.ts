import { DOCUMENT, effect, inject } from '@angular/core';

const product = 'Tolvi';

/** What the browser's tab is to be called. It costs as much as drawing some rows, so it follows once the page is there. */
let wanted = product;
let naming: ReturnType<typeof setTimeout> | undefined;

/** Names the browser's tab for as long as the asking page is shown. The count of what waits stays before it. */
export function showAsTitle(name: () => string): void {
  const document = inject(DOCUMENT);
  const show = (title: string) => {
    wanted = title;
    clearTimeout(naming);
    naming = setTimeout(() => (document.title = (/^\(\d+\) /.exec(document.title)?.[0] ?? '') + wanted), 50);
  };
  effect((onCleanup) => {
    if (!name()) return;
    const title = `${name().trim().replace(/\s+/g, ' ')} · ${product}`;
    show(title);
    onCleanup(() => wanted === title && show(product));
  });
}
