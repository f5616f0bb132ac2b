/** How long a finger must rest until the title appears, and how long it stays. In milliseconds, as in Material's tooltips. */
const [rest, stay] = [500, 1500];

const look = {
  position: 'fixed',
  inset: 'auto',
  boxSizing: 'border-box',
  maxWidth: 'calc(100vw - 1rem)',
  margin: '0',
  padding: '0.375rem 0.625rem',
  border: '0',
  borderRadius: '0.25rem',
  background: 'var(--mat-sys-inverse-surface)',
  color: 'var(--mat-sys-inverse-on-surface)',
  font: 'var(--mat-sys-body-medium)',
  pointerEvents: 'none',
};

/** The title of a button. For an icon without text, it is the name for screen readers. */
function titleOf(target: EventTarget | null): string {
  const named = target instanceof Element && target.closest<HTMLElement>('[title], button, a');
  if (!named || named.matches('.mat-mdc-tooltip-trigger')) return '';
  return named.title || (named.textContent.trim() ? '' : (named.ariaLabel ?? ''));
}

/** On touch screens: shows the title of a button while a finger rests on it. The button isn't pressed then. */
export function showHeldTitles(): void {
  const hint = document.createElement('div');
  hint.popover = 'manual';
  Object.assign(hint.style, look);
  let timer = 0;
  let start: PointerEvent;
  const hide = () => {
    clearTimeout(timer);
    hint.remove();
  };
  const show = (text: string) => {
    hint.textContent = text;
    document.body.append(hint);
    hint.showPopover();
    const { top, bottom } = (start.target as Element).getBoundingClientRect();
    const { offsetWidth: width, offsetHeight: height } = hint;
    const left = Math.min(Math.max(8, start.clientX - width / 2), innerWidth - width - 8);
    // At a place that the finger doesn't cover.
    const above = Math.min(top, start.clientY - 16) - height - 8;
    Object.assign(hint.style, {
      left: `${left}px`,
      top: `${above > 0 ? above : Math.max(bottom, start.clientY + 32)}px`,
    });
  };
  document.addEventListener('pointerdown', (touch) => {
    hide();
    const text = touch.pointerType === 'touch' && titleOf(touch.target);
    if (!text) return;
    start = touch;
    timer = setTimeout(show, rest, text);
  });
  document.addEventListener('pointermove', (move) => {
    if (Math.hypot(move.clientX - start?.clientX, move.clientY - start?.clientY) > 10) hide();
  });
  for (const end of ['pointerup', 'pointercancel'] as const)
    document.addEventListener(end, () => {
      clearTimeout(timer);
      timer = setTimeout(hide, stay);
    });
  const keep = (click: MouseEvent) => {
    if (!hint.isConnected || !click.detail) return;
    click.preventDefault();
    click.stopImmediatePropagation();
  };
  // In the capture phase, to run before the button's own listener.
  document.addEventListener('click', keep, { capture: true });
}
