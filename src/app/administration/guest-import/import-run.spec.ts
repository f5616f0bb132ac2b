import { of } from 'rxjs';

import type { ImportRow } from './guest-import.model';
import { ImportRun } from './import-run';

test('the reasons that few rows share come before those of many, and every refusal before what was imported', () => {
  const row = (Name: string, Reason?: string): ImportRow => (Reason ? { Reason, Name } : { Name });
  const there = 'There already';
  const answers = [
    { errors: [row('a', there), row('b', there), row('c', 'No date')], successes: [row('d'), row('e', 'Taken')] },
    { errors: [row('f', there), row('g', 'No room')] },
  ];
  const run = new ImportRun([{ name: 'Guest', columns: ['Name'], rows: Array(25).fill(row('')) }]);
  run.sendRest(() => of({ Guest: answers.shift() })).subscribe();
  expect(
    run
      .results()[0]!
      .results.map(({ data }) => data['Name'])
      .join(''),
  ).toBe('cgabfed');
});
