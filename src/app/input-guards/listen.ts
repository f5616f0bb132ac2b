/** Listens on the window in the capture phase, so before all other listeners. Ignores events in `data-unguarded` elements. */
export function listen<K extends keyof WindowEventMap>(type: K, listener: (event: WindowEventMap[K]) => void): void {
  const isLeftAlone = ({ target }: Event) => target instanceof Element && target.closest('[data-unguarded]');
  window.addEventListener(type, (event) => isLeftAlone(event) || listener(event), { capture: true });
}

/** Stops an event completely: no other listener receives it, and the browser's default action is prevented. */
export function drop(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}
