/*
 * Drives a picker through its real text field, with a server search whose answers the test
 * releases by hand. Typing starts a search after a pause, and typed text becomes a choice only
 * once the answer for that same text has arrived.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';

import { LoadedList } from '../../core/requests/loaded-list';
import type { Choice } from './choice';
import { Picker } from './picker';
import { PickerComponent } from './picker.component';

const answers = new Map<string, Subject<Choice[]>>();

@Component({ imports: [PickerComponent], template: `<app-picker label="Stay" noneText="None" [picker]="this" />` })
class SearchingComponent extends Picker<Choice> {
  /**
   * Searching the same text again replaces its subject, so the second "anna" waits for a new
   * answer.
   */
  readonly list = new LoadedList((text: string) => answers.set(text, new Subject()).get(text)!);

  protected choiceOf(row: Choice) {
    return row;
  }

  protected override search(text: string): void {
    this.list.load(text);
  }
}

afterEach(() => vi.useRealTimers());

it('takes from a search on the server only what was found for the text that stands', async () => {
  vi.useFakeTimers();
  const fixture = TestBed.createComponent(SearchingComponent);
  fixture.detectChanges();
  const picker = fixture.componentInstance;
  const box = (fixture.nativeElement as Element).querySelector('input')!;
  const type = (text: string) => {
    box.focus();
    box.value = text;
    box.dispatchEvent(new Event('input'));
  };
  const answer = async (text: string, rows: Choice[]) => {
    // The picker searches 300 ms after the last input, so the subject answered below exists only
    // after this wait.
    await vi.advanceTimersByTimeAsync(400);
    answers.get(text)!.next(rows);
    fixture.detectChanges();
  };

  type('anna');
  await answer('anna', [{ id: 1, text: 'Anna Berg' }]);
  type('berg');
  // The list still holds Anna Berg, which also contains "berg", but that result belongs to "anna",
  // so leaving the field chooses nothing yet.
  box.blur();
  expect([picker.value(), picker.doubt()]).toEqual([undefined, 'The list is still loading']);
  await answer('berg', [{ id: 2, text: 'Olof Berg' }]);
  expect([picker.value(), box.value]).toEqual([2, 'Olof Berg']);

  // An arrow and Enter before the answer mean what was typed, and not the entry "None" above it.
  type('anna');
  fixture.detectChanges();
  for (const [key, keyCode] of [
    ['ArrowDown', 40],
    ['Enter', 13],
  ] as const) {
    box.dispatchEvent(new KeyboardEvent('keydown', { key, keyCode, bubbles: true, cancelable: true }));
    fixture.detectChanges();
  }
  await answer('anna', [{ id: 1, text: 'Anna Berg' }]);
  expect([picker.value(), box.value]).toEqual([1, 'Anna Berg']);
  picker.choose({ id: 2, text: 'Olof Berg' });
  fixture.detectChanges();

  type('nobody');
  await answer('nobody', []);
  // Typing "nobody" left the value at 2, so dropping the text brings back the name of that row.
  box.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
  expect([picker.value(), box.value]).toEqual([2, 'Olof Berg']);
});
