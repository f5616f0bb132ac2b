import { fields, stopsOf } from './stops';

/** How keys that write nothing stand in a text, and their number, which the kit reads. */
const signs: Record<string, [key: string, keyCode: number]> = {
  '\t': ['Tab', 9],
  '\n': ['Enter', 13],
  '↑': ['ArrowUp', 38],
  '↓': ['ArrowDown', 40],
};

export const signOf = (key: string) => Object.keys(signs).find((sign) => signs[sign]![0] === key);

/** Does with the first part of a text, a key or what is written between two, what the browser does. Gives what is left. */
export function play(text: string): string {
  const place = document.activeElement as HTMLElement;
  const [part] = /^(?:[\t\n↑↓]|[^\t\n↑↓]+)/.exec(text)!;
  if (signs[part]) strike(place, ...signs[part]);
  else if (place.matches(fields)) write(place, part);
  // Nobody who types answers a question.
  else return '';
  return text.slice(part.length);
}

/** Gives whether the browser would do something too. */
const send = (place: Element, key: string, keyCode = 0) =>
  place.dispatchEvent(new KeyboardEvent('keydown', { key, keyCode, bubbles: true, cancelable: true }));

function strike(place: HTMLElement, key: string, keyCode: number): void {
  if (!send((place as Partial<HTMLIFrameElement>).contentDocument?.body ?? place, key, keyCode)) return;
  if (key === 'Tab') {
    // What has been chosen there may bring the next field, or have it wait.
    const all = stopsOf(place);
    const next = all[all.indexOf(place) + 1];
    next?.focus();
    (next as Partial<HTMLIFrameElement> | undefined)?.contentDocument?.body.focus();
    if (next instanceof HTMLInputElement) next.select();
  } else if (key !== 'Enter') return;
  else if (place.matches('textarea, [contenteditable], iframe')) write(place, '\n');
  else if (place instanceof HTMLInputElement) place.form?.requestSubmit();
  else place.click();
}

function write(place: HTMLElement, text: string): void {
  // A select is no text field, and listens to the keys.
  if (place.matches('mat-select')) for (const key of text) send(place, key);
  else ((place as Partial<HTMLIFrameElement>).contentDocument ?? document).execCommand('insertText', false, text);
}
