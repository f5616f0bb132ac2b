/**
 * Brings this into sight, and does so again as anything grows that holds it, up to the `outermost`, until the user does
 * something: then the page is theirs. Gives what ends it.
 */
export function keepInPlace(element: HTMLElement, outermost: Element, options?: ScrollIntoViewOptions): () => void {
  const growth = new ResizeObserver(() => element.scrollIntoView(options));
  for (let holder = element.parentElement; holder && outermost.contains(holder); holder = holder.parentElement)
    growth.observe(holder);
  const used = new AbortController();
  const stop = () => {
    growth.disconnect();
    used.abort();
  };
  for (const act of ['wheel', 'pointerdown', 'keydown'])
    addEventListener(act, stop, { passive: true, signal: used.signal });
  return stop;
}
