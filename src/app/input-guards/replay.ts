import { fields, stopsOf } from '../shared/page/tab-stops';

/**
 * Imitates what the browser does with a key or a text in the focused control. Returns false if the control doesn't accept text.
 */
export function replay(typed: KeyboardEvent | string): boolean {
  const place = document.activeElement as HTMLElement;
  if (typeof typed !== 'string') press(place, typed);
  else if (place.matches('mat-select')) for (const key of typed) send(place, { key, bubbles: true, cancelable: true });
  else if (place.matches(fields)) write(place, typed);
  else if (typed === ' ' && place.matches('[type=checkbox], [type=radio]')) place.click();
  // A typed letter or space must not press a button, e.g. to answer a question.
  else return false;
  return true;
}

/** Sends a key event. Returns false if a listener has prevented the browser's default action. */
const send = (place: Element, key: KeyboardEventInit) => place.dispatchEvent(new KeyboardEvent('keydown', key));

/** The document inside an editor's iframe. */
const documentIn = (place: Element) => (place as Partial<HTMLIFrameElement>).contentDocument;

function press(place: HTMLElement, key: KeyboardEvent): void {
  if (!send(documentIn(place)?.body ?? place, key)) return;
  if (key.key === 'Tab') {
    const all = stopsOf(place);
    const next = all[all.indexOf(place) + (key.shiftKey ? -1 : 1)];
    next?.focus();
    if (next) documentIn(next)?.body.focus();
    if (next instanceof HTMLInputElement) next.select();
  } else if (key.key !== 'Enter') return;
  else if (place.matches('textarea, [contenteditable], iframe')) write(place, '\n');
  else if (place instanceof HTMLInputElement) place.form?.requestSubmit();
  else place.click();
}

function write(place: HTMLElement, text: string): void {
  if (place instanceof HTMLInputElement || place instanceof HTMLTextAreaElement) {
    // Browsers don't let scripts read the selection of a number field.
    if (place.selectionStart === null) place.value = text;
    else place.setRangeText(text, place.selectionStart, place.selectionEnd!, 'end');
  } else writeFormatted(documentIn(place) ?? document, text);
  const target = documentIn(place)?.body ?? place;
  target.dispatchEvent(new InputEvent('input', { bubbles: true, inputType: 'insertText', data: text }));
}

function writeFormatted(document: Document, text: string): void {
  const selection = document.getSelection();
  if (!selection?.rangeCount) return;
  const range = selection.getRangeAt(0);
  range.deleteContents();
  range.insertNode(text === '\n' ? document.createElement('br') : document.createTextNode(text));
  range.collapse();
}
