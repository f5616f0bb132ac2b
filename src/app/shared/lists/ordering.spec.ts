/*
 * Checks how moves of rows are carried over to lists that have changed meanwhile. Each letter is
 * the id of a row, so an order reads as a word. The first tests call the pure functions; the later
 * ones drive an `Ordering` whose saves end only when the test completes or fails a Subject, so the
 * rows can be inspected between the steps.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { map, of, Subject } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { Gone } from '../../core/requests/newest';
import { arranged } from './order.model';
import { moveStep, Ordering } from './ordering';

interface Row {
  id: string;
  isOn?: boolean;
}

const list = (ids: string): Row[] => [...ids].map((id) => ({ id }));
const text = (rows: readonly Row[]) => rows.map(({ id }) => id).join('');
const moved = (id: string, shown: string) => ({ row: { id }, shown: list(shown) });

it('leaves the rows that a filter hides in their places', () => {
  // Only the places of a, c and e are refilled, in the order e, a, c; b and d stay second and
  // fourth.
  expect(arranged([...'abcde'], [...'eac']).join('')).toBe('ebadc');
});

it.each([
  ['behind the row that it was put behind', 'adbc', 'bcad', 'bcad'],
  ['behind the next one above when that is gone', 'abdc', 'xacd', 'xadc'],
  ['to the top', 'dabc', 'cxbad', 'dxcba'],
  ['to the end, though the last one is no longer there', 'abcd', 'cadb', 'cabd'],
  ['nowhere when it is gone itself', 'dabc', 'cba', 'cba'],
])('makes a move again in a newer order: %s', (_case, shown, newest, expected) => {
  const step = moveStep('id', moved('d', shown));
  const rows = step(list(newest));
  // `Ordering` applies a step again to rows that may already contain the move, so a second pass
  // must alter nothing.
  expect([text(rows), text(step(rows))]).toEqual([expected, expected]);
});

describe('saves one change after the other', () => {
  const source = { rows: signal(list('abc')), loading: () => false, failure: () => '', retry: () => undefined };
  const settled = () => new Promise((resolve) => setTimeout(resolve));

  it('over what a colleague has stored, and goes back to the last that was stored', async () => {
    const failed = vi.fn();
    TestBed.configureTestingModule({ providers: [{ provide: NoticeService, useValue: { failed } }] });
    // Read when a request is subscribed to, not when `move` calls `newest`, so a waiting move sees
    // later values.
    let stored = 'abc';
    const sent: string[] = [];
    const replies: Subject<void>[] = [];
    const order = TestBed.runInInjectionContext(
      () =>
        new Ordering<Row>(
          { ...source, newest: () => of(null).pipe(map(() => list(stored))) },
          {
            id: 'id',
            save: (rows) => {
              sent.push(text(rows));
              return (replies[replies.length] = new Subject<void>());
            },
          },
        ),
    );

    order.move(moved('b', 'bac'));
    order.move(moved('c', 'bca'));
    order.move(moved('c', 'cba'));
    await settled();
    expect([text(order.rows()), sent]).toEqual(['cba', ['bac']]);
    stored = 'xbac';
    replies[0]!.complete();
    await settled();
    // The second move puts c behind b in xbac and sends xbca; the third is still waiting, but its
    // c is already shown before b.
    expect([text(order.rows()), sent]).toEqual(['xcba', ['bac', 'xbca']]);
    replies[1]!.error('The disk is full');
    await settled();
    // The failure drops the third move too, so nothing more is sent, and xbac, the list read
    // before the failed save, is shown.
    expect([text(order.rows()), sent.length, failed.mock.calls]).toEqual(['xbac', 2, [['The disk is full']]]);

    stored = 'xb';
    order.move(moved('a', 'axbc'));
    await settled();
    expect([text(order.rows()), sent.length, failed.mock.calls[1]]).toEqual(['xb', 2, [new Gone()]]);
  });

  it.each(['is asked for', 'is on its way'])('and leaves what is done to the rows while an order %s', async (when) => {
    const rows = signal(list('abc'));
    const [asked, saved] = [new Subject<Row[]>(), new Subject<void>()];
    const order = TestBed.runInInjectionContext(
      () =>
        new Ordering<Row>(
          { ...source, rows, newest: () => asked, set: (newer) => rows.set(newer) },
          { id: 'id', save: () => saved },
        ),
    );
    const act = () =>
      rows.update((all) => [
        ...all.filter(({ id }) => id !== 'c').map((row) => (row.id === 'a' ? { ...row, isOn: true } : row)),
        { id: 'd' },
      ]);
    order.move(moved('b', 'bac'));
    if (when === 'is asked for') act();
    // A Subject doesn't replay, so `move` must have subscribed by now. This answer still has c and
    // lacks d, yet the page's changes win.
    asked.next(list('xabc'));
    if (when === 'is on its way') act();
    saved.complete();
    expect([text(rows()), order.rows()[2]]).toEqual(['xbad', { id: 'a', isOn: true }]);
  });
});
