import { DOCUMENT, effect, inject } from '@angular/core';

const product = 'Tolvi';

/** The title for the browser's tab. It is set a moment later, because setting it is slow and would delay the page. */
let wanted = product;
let naming: ReturnType<typeof setTimeout> | undefined;

/** Sets the title of the browser's tab while the calling component exists. A count of unread items, "(3) ", stays before it. */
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
