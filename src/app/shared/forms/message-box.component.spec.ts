/*
 * Checks what the message box attaches on paste and when Enter sends. Pasting calls the method
 * directly with a fake event, while the keys go through the rendered text field.
 */
import { TestBed } from '@angular/core/testing';
import { MatIconTestingModule } from '@angular/material/icon/testing';

import { MessageBoxComponent } from './message-box.component';

const note = new File(['x'], 'note.txt', { type: 'text/plain' });

function setUp() {
  TestBed.configureTestingModule({ imports: [MatIconTestingModule] });
  return TestBed.createComponent(MessageBoxComponent);
}

// Only plain text and HTML together count as copied text, whose picture is ignored. One of them
// beside a file doesn't prevent attaching it.
test.each([
  ['cells', ['text/plain', 'text/html', 'Files'], false],
  ['a picture of a page', ['text/html', 'Files'], true],
  ['a file', ['text/plain', 'Files'], true],
])('pasting %s', (_what, types, attached) => {
  const box = setUp().componentInstance;
  const preventDefault = vi.fn();
  box.paste({ clipboardData: { types, files: [note] }, preventDefault } as unknown as ClipboardEvent);
  expect([box.file() === note, preventDefault.mock.calls.length === 1]).toEqual([attached, attached]);
});

test.each([
  [{}, false, 0],
  [{ ctrlKey: true }, false, 1],
  [{}, true, 1],
  [{ shiftKey: true }, true, 0],
])('Enter with %o, where Enter alone sends: %s', (keys, sendsOnEnter, times) => {
  const fixture = setUp();
  const sent = vi.fn();
  // Without text or a file, `submit` returns before it emits.
  fixture.componentRef.setInput('text', 'Hello');
  fixture.componentRef.setInput('sendsOnEnter', sendsOnEnter);
  fixture.componentInstance.send.subscribe(sent);
  // Renders the text field, which the query below needs.
  fixture.detectChanges();
  const text = (fixture.nativeElement as HTMLElement).querySelector('textarea')!;
  text.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', ...keys }));
  expect(sent).toHaveBeenCalledTimes(times);
});
