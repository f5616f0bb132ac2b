/**
 * Inserts the text at the caret as if the user had typed it. Selected text isn't replaced. Fields without a caret stay
 * unchanged.
 */
export function insertAtCaret(box: HTMLInputElement | HTMLTextAreaElement, text: string): void {
  const caret = box.selectionStart;
  if (caret === null) return;
  box.setRangeText(text, caret, caret, 'end');
  box.dispatchEvent(new Event('input', { bubbles: true }));
  box.focus();
}
