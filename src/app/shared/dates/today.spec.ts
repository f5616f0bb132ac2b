import { TestBed } from '@angular/core/testing';

import { Clock } from '../../core/current/clock';
import { readPropertyZone } from '../../core/current/property-zone';
import { today } from './days';

afterEach(() => {
  vi.useRealTimers();
  readPropertyZone(() => undefined);
});

test('on a page that stays open, a day begins when it does at the property', () => {
  vi.useFakeTimers({ now: Date.parse('2031-01-01T04:58:30Z') });
  readPropertyZone(() => 'America/New_York');
  const clock = TestBed.inject(Clock);
  const begun = vi.fn();
  clock.newDay.subscribe(begun);
  const after = (minutes: number) => {
    vi.advanceTimersByTime(minutes * 60_000);
    TestBed.tick();
    return [clock.today(), today().toISODate(), begun.mock.calls.length];
  };
  expect(after(1)).toEqual(['2030-12-31', '2030-12-31', 0]);
  expect(after(1)).toEqual(['2031-01-01', '2031-01-01', 1]);
  expect(after(60)).toEqual(['2031-01-01', '2031-01-01', 1]);

  vi.setSystemTime('2031-01-02T12:00:00Z');
  document.dispatchEvent(new Event('visibilitychange'));
  expect(after(0)).toEqual(['2031-01-02', '2031-01-02', 2]);
});
