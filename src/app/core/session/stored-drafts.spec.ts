/*
 * Follows one draft through three texts and checks that it counts as kept input only while its
 * text is filled.
 */
import { TestBed } from '@angular/core/testing';

import { keepsInput, readInputOwner } from '../stored-input/preferences';
import { StoredDrafts } from './stored-drafts';

it('counts for input only what has been written', async () => {
  const notes = TestBed.runInInjectionContext(
    () => new StoredDrafts<{ text: string; ending: string }>('notes', ({ text }) => text),
  );
  readInputOwner(() => 5);
  const kept = (text: string) => {
    notes.set(3, { text, ending: 'complete' });
    // `set` returns before its queued write is done, so the check is repeated until the device
    // agrees.
    return vi.waitFor(async () => expect(await keepsInput()).toBe(Boolean(text)));
  };
  for (const text of ['', 'Done', '']) await kept(text);
  expect(notes.all()[3]).toEqual({ text: '', ending: 'complete' });
});
