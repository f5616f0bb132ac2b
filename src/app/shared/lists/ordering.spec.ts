import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { arranged } from './order.model';
import { Ordering } from './ordering';

it('leaves the rows that a filter hides in their places', () => {
  expect(arranged([...'abcde'], [...'eac']).join('')).toBe('ebadc');
});

it('saves one order after the other, and goes back to the last that was stored', async () => {
  const failed = vi.fn();
  TestBed.configureTestingModule({ providers: [{ provide: NoticeService, useValue: { failed } }] });
  const source = { rows: signal([...'abc']), loading: () => false, failure: () => '', retry: () => undefined };
  const replies: Subject<void>[] = [];
  const order = TestBed.runInInjectionContext(
    () => new Ordering<string>(source, () => (replies[replies.length] = new Subject<void>())),
  );
  const settled = () => new Promise((resolve) => setTimeout(resolve));

  for (const shown of ['bac', 'bca', 'cba']) order.move({ shown: [...shown] });
  await settled();
  expect([order.rows().join(''), replies.length]).toEqual(['cba', 1]);
  replies[0]!.complete();
  await settled();
  replies[1]!.error('The disk is full');
  await settled();
  expect([order.rows().join(''), replies.length, failed.mock.calls]).toEqual(['bac', 2, [['The disk is full']]]);

  order.move({ shown: [...'abc'] });
  await settled();
  expect(replies).toHaveLength(3);
});
