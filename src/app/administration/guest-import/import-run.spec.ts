/*
 * Runs `ImportRun` with senders that answer at once, so the results can be checked directly after
 * subscribing.
 */
import { of } from 'rxjs';

import type { ImportRow } from './guest-import.model';
import { ImportRun } from './import-run';

test('lists refused rows before imported ones, and within each group the rarest reasons first', () => {
  const row = (Name: string, Reason?: string): ImportRow => (Reason ? { Reason, Name } : { Name });
  const there = 'There already';
  const answers = [
    { errors: [row('a', there), row('b', there), row('c', 'No date')], successes: [row('d'), row('e', 'Taken')] },
    { errors: [row('f', there), row('g', 'No room')] },
  ];
  // 25 rows make two batches, of 20 and 5, so both answers are used. The rows' content doesn't
  // matter, because the results come from the answers.
  const run = new ImportRun([{ name: 'Guest', columns: ['Name'], rows: Array(25).fill(row('')) }]);
  run.sendRest(() => of({ Guest: answers.shift() })).subscribe();
  expect(
    run
      .results()[0]!
      .results.map(({ data }) => data['Name'])
      .join(''),
  ).toBe('cgabfed');
});

test('sends related rows with each batch if the rows of a guest or booking are in several batches', () => {
  // The batches hold rows 0 to 19, 20 to 39, and 40. Rows 1 and 25 share a booking number, and
  // rows 25 and 40 share a name.
  const rows = Array.from({ length: 41 }, (_none, n): ImportRow => ({ 'last name': `Guest ${n}` }));
  Object.assign(rows[1]!, { 'Confirmation #': 7 });
  Object.assign(rows[25]!, { 'Confirmation #': '7' });
  rows[40] = { 'last name': 'guest 25' };
  const sent: unknown[] = [];
  const run = new ImportRun([{ name: 'Guest', columns: ['last name', 'Confirmation #'], rows }]);
  run
    .sendRest(
      (_batch, related) => (sent.push(related?.filter((row) => [1, 25, 40].includes(rows.indexOf(row)))), of({})),
    )
    .subscribe();
  // Relations aren't followed further: row 1 brings in row 25, but not row 40, which is related
  // only to row 25.
  expect(sent).toEqual([
    [rows[1], rows[25]],
    [rows[1], rows[25], rows[40]],
    [rows[25], rows[40]],
  ]);
});
