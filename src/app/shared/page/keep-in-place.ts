/**
 * Scrolls to an element, and does so again whenever one of its ancestors (up to `outermost`) changes its size, for example
 * because something above the element has loaded. It ends at the user's first scroll, click or key, or when the returned
 * function is called.
 */
export function keepInPlace(element: HTMLElement, outermost: Element, options?: ScrollIntoViewOptions): () => void {
  const sizes = new ResizeObserver(() => element.scrollIntoView(options));
  for (let parent = element.parentElement; parent && outermost.contains(parent); parent = parent.parentElement)
    sizes.observe(parent);
  const ended = new AbortController();
  const stop = () => {
    sizes.disconnect();
    ended.abort();
  };
  for (const act of ['wheel', 'pointerdown', 'keydown'])
    addEventListener(act, stop, { passive: true, signal: ended.signal });
  return stop;
}
