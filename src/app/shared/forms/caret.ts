/** Puts the text before the caret, as if it were typed there; what is selected stays. A field without a caret takes nothing. */
export function insertAtCaret(box: HTMLInputElement | HTMLTextAreaElement, text: string): void {
  const caret = box.selectionStart;
  if (caret === null) return;
  box.setRangeText(text, caret, caret, 'end');
  box.dispatchEvent(new Event('input', { bubbles: true }));
  box.focus();
}
