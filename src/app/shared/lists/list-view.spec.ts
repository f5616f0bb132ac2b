/*
 * Runs `ListView` on a real `LoadedList`, with subjects in place of the server. `open` records one
 * subject for each request, so a test decides when and in which order the replies come, then reads
 * the result from the list's signals.
 */
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';

import { LoadedList } from '../../core/requests/loaded-list';
import { LoginService } from '../../core/session/login.service';
import { contains, ListView } from './list-view';

interface Row {
  value: string | number | null;
}

function open() {
  const sessionEnded = new Subject<void>();
  const replies: Subject<Row[]>[] = [];
  TestBed.configureTestingModule({ providers: [{ provide: LoginService, useValue: { sessionEnded } }] });
  return TestBed.runInInjectionContext(() => {
    const loaded = new LoadedList<Row>(() => (replies[replies.length] = new Subject()));
    const list = new ListView(loaded, {
      filter: { search: '' },
      fits: (row, { search }) => contains(search, row.value),
    });
    // Answers the newest request unless an index is given. The subject stays open, so one request
    // can deliver rows repeatedly.
    const answer = (values: Row['value'][], request = -1) =>
      replies.at(request)!.next(values.map((value) => ({ value })));
    return { loaded, list, replies, answer, sessionEnded, values: () => list.rows().map(({ value }) => value) };
  });
}

it('shows the newest answer, keeps it through a failure, and nothing after the session', () => {
  const { loaded, list, replies, answer, sessionEnded, values } = open();
  expect(list.loading()).toBe(true);
  loaded.load();
  loaded.load();
  answer(['new']);
  answer(['late'], 0);
  list.retry();
  replies[2]!.error('The disk is full');
  expect([values(), list.loading(), list.failure()]).toEqual([['new'], false, 'The disk is full']);

  // After the failure, the first call sends the fourth request and clears the message. The second
  // sends nothing while that one is unanswered.
  loaded.loadOnce();
  loaded.loadOnce();
  expect([replies.length, list.failure()]).toEqual([4, '']);
  sessionEnded.next();
  answer(['of the former user']);
  expect(values()).toEqual([]);
});

it.each([
  ['names', ['b', null, 'Room 10', 'A', 'room 9'], ['A', 'b', 'room 9', 'Room 10']],
  ['amounts', ['1.5', '-3', null, '1.25', 0, '-5'], ['-5', '-3', 0, '1.25', '1.5']],
])('sorts %s up, down and not at all, empty cells last', (_kind, given, ascending) => {
  const { loaded, list, answer, values } = open();
  loaded.load();
  answer(given);
  // Three calls for one column: ascending, descending, unsorted. The number 0 isn't an empty cell,
  // because its text is "0"; only null becomes ''.
  for (const expected of [[...ascending, null], [...[...ascending].reverse(), null], given]) {
    list.sortBy('value');
    expect(values()).toEqual(expected);
  }
});

it('stays drawn as far as it was when it is loaded again, but not for another search', () => {
  const { loaded, list, answer } = open();
  const many = Array.from({ length: 500 }, (_, index) => `Row ${index}`);
  loaded.load();
  answer(many);
  const first = list.shown().length;
  list.drawMore();
  answer(many);
  expect(list.shown()).toHaveLength(first + 100);
  // One more row raises the drawn number from first + 100 to first + 101, so the same row stays
  // last.
  answer(['New', ...many]);
  expect(list.shown().at(-1)).toEqual({ value: `Row ${first + 99}` });
  const drawn = list.shown().length;
  // 1000 added rows exceed the limit (drawn number + 100, at most 301 here), so nothing more is
  // drawn.
  answer([...many, ...many, 'New', ...many]);
  expect(list.shown()).toHaveLength(drawn);
  // Trimmed and folded, this still fits 1500 rows, but a changed filter starts the drawing afresh.
  list.filter.search.set(' ROW');
  expect(list.shown()).toHaveLength(first);
});
