/*
 * Checks how a list combines answers, events and renewals, and when cached or unchanged rows are
 * reused. Each request is a Subject held by the test, which so decides when an answer arrives or
 * fails. The length of `answers` tells how many requests were sent.
 */
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';

import { LoginService } from '../session/login.service';
import { AnswerCache, OwnChanges } from './answer-cache';
import { LoadedList } from './loaded-list';
import { reuseRows } from './reuse-rows';

function setUp() {
  const answers: Subject<string[]>[] = [];
  TestBed.configureTestingModule({
    providers: [{ provide: LoginService, useValue: { sessionEnded: new Subject<void>() } }],
  });
  const list = TestBed.runInInjectionContext(
    () => new LoadedList(() => (answers.push(new Subject()), answers.at(-1)!)),
  );
  const answer = (...rows: string[]) => {
    answers.at(-1)!.next(rows);
    // Renewals run one after another, so the next `renew` would send nothing until this request
    // completes.
    answers.at(-1)!.complete();
  };
  return { list, answers, answer };
}

it('what is heard while an answer is on its way holds for that answer too, and for no later one', () => {
  const { list, answer } = setUp();
  const done = (rows: string[]) => rows.map((row) => row.replace('open', 'done'));
  list.load();
  list.change(done);
  answer('open 1');
  expect(list.rows()).toEqual(['done 1']);
  // No request is running now, so this changes only the rows, and the next answer replaces them
  // unaltered.
  list.change((rows) => [...rows, 'open 2']);
  list.renew();
  answer('open 1', 'open 2');
  expect(list.rows()).toEqual(['open 1', 'open 2']);
});

it('is renewed after the first answer, without a word unless that has failed', () => {
  const { list, answers, answer } = setUp();
  // Nothing subscribes to renewals before the first `load`, so this one is dropped, not queued.
  list.renew();
  expect(answers).toHaveLength(0);
  list.load();
  list.renew();
  expect(answers).toHaveLength(1);
  // The failure ends the first request, which lets the waiting renewal send the second.
  answers[0]!.error('No');
  expect([answers.length, list.failure()]).toEqual([2, 'No']);
  answer('there');
  expect([list.failure(), list.rows()]).toEqual(['', ['there']]);
  list.renew();
  expect(list.loading()).toBe(false);
  // The state is still "answered" from the second request, so this failure is swallowed.
  answers[2]!.error('No');
  expect([list.failure(), list.rows()]).toEqual(['', ['there']]);
});

it('shows what was last answered to the same question, until the newer answer comes', () => {
  setUp();
  const answers: Subject<string[]>[] = [];
  const ask = (_filter: string) => (answers.push(new Subject()), answers.at(-1)!);
  const [last, opened] = TestBed.runInInjectionContext(() => {
    const kept = new AnswerCache<string[]>();
    return [kept, () => TestBed.runInInjectionContext(() => new LoadedList(ask, kept))];
  });
  const list = opened();
  list.load('open');
  answers[0]!.next(['one']);
  const again = opened();
  again.load('all');
  expect(again.rows()).toEqual([]);
  // The rows are still empty, which is the condition for showing the kept answer.
  again.load('open');
  expect([again.rows(), again.loading()]).toEqual([['one'], true]);
  answers[2]!.next(['one', 'two']);
  expect([again.rows(), last.to('open')]).toEqual([
    ['one', 'two'],
    ['one', 'two'],
  ]);
  TestBed.inject(OwnChanges).next();
  expect(last.to('open')).toBeUndefined();
});

it('keeps each row that is as it was, wherever it stands now', () => {
  const before = [
    { id: 1, lines: ['one'] },
    { id: 2, lines: [] },
  ];
  const now = reuseRows<object>(before, [{ id: 3 }, { id: 1, lines: ['one'] }, { id: 2, lines: ['new'] }]);
  // Row 1 is found at its old index 0 although it moved; row 3 is new and row 2 has other lines,
  // so both give -1.
  expect(now.map((row) => before.findIndex((known) => known === row))).toEqual([-1, 0, -1]);
  // With equal content throughout, even the old array itself is returned.
  expect(reuseRows(before, structuredClone(before))).toBe(before);
});
