/** Listens on the window, before anything else on the page does, but not to what happens in a `data-unguarded` element. */
export function listen<K extends keyof WindowEventMap>(type: K, listener: (event: WindowEventMap[K]) => void): void {
  const isLeftAlone = ({ target }: Event) => target instanceof Element && target.closest('[data-unguarded]');
  window.addEventListener(type, (event) => isLeftAlone(event) || listener(event), { capture: true });
}

/** Nobody else gets the event, and the browser does nothing with it. */
export function drop(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}
