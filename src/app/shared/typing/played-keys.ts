import { fields, stopsOf } from './stops';

/** Does with a key, or with a text, what the browser does. Gives false where nobody can have meant it. */
export function play(typed: KeyboardEvent | string): boolean {
  const place = document.activeElement as HTMLElement;
  if (typeof typed !== 'string') strike(place, typed);
  else if (place.matches(fields)) write(place, typed);
  else if (typed === ' ' && place.matches('[type=checkbox], [type=radio]')) place.click();
  // Nobody who types answers a question.
  else return false;
  return true;
}

/** Gives whether the browser would do something too. */
const send = (place: Element, key: KeyboardEventInit) => place.dispatchEvent(new KeyboardEvent('keydown', key));

function strike(place: HTMLElement, press: KeyboardEvent): void {
  if (!send((place as Partial<HTMLIFrameElement>).contentDocument?.body ?? place, press)) return;
  if (press.key === 'Tab') {
    // What has been chosen there may bring the next field, or have it wait.
    const all = stopsOf(place);
    const next = all[all.indexOf(place) + (press.shiftKey ? -1 : 1)];
    next?.focus();
    (next as Partial<HTMLIFrameElement> | undefined)?.contentDocument?.body.focus();
    if (next instanceof HTMLInputElement) next.select();
  } else if (press.key !== 'Enter') return;
  else if (place.matches('textarea, [contenteditable], iframe')) write(place, '\n');
  else if (place instanceof HTMLInputElement) place.form?.requestSubmit();
  else place.click();
}

function write(place: HTMLElement, text: string): void {
  // A select is no text field, and listens to the keys.
  if (place.matches('mat-select')) for (const key of text) send(place, { key, bubbles: true, cancelable: true });
  else ((place as Partial<HTMLIFrameElement>).contentDocument ?? document).execCommand('insertText', false, text);
}
