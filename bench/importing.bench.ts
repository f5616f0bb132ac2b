/*
 * Measures how long the guest import page takes to read and import a workbook of 5,000 rows, and
 * the longest task that blocks the page meanwhile. The workbook is built and written first, so the
 * timer covers only choosing the file, the click and the wait for the result. The temporary folder
 * is removed at the end, even after a failure.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { utils, write } from '@e965/xlsx';

import { asUser, report } from './bench.ts';

const rowCount = 5000;
// Writes the file to the disk. Otherwise Playwright would decode it inside the page, which takes longer than the import.
const folder = mkdtempSync(join(tmpdir(), 'bench-'));
const file = join(folder, 'guests.xlsx');

await asUser('admin@demo.test', async (page) => {
  // The day runs from 1 to 28 without a leading zero: n = 27 gives 2031-03-28 and n = 28 gives
  // 2031-03-1 again.
  const rows = Array.from({ length: rowCount }, (_none, n) => ({
    'Last Name': `Guest ${n}`,
    Arrival: `2031-03-${1 + (n % 28)}`,
    Departure: '4/9/2031',
    'Confirmation #': `I-${n}`,
  }));
  writeFileSync(file, write(utils.book_new(utils.json_to_sheet(rows), 'Guest'), { type: 'buffer' }) as Buffer);
  await page.goto('/main/administration/guest-import');
  await page.getByText('Save Credentials').waitFor();
  // The array lives in the page and keeps growing. The handle lets the last line read it after the
  // import.
  const pauses = await page.evaluateHandle(() => {
    const seen: number[] = [];
    new PerformanceObserver((list) => seen.push(...list.getEntries().map(({ duration }) => duration))).observe({
      type: 'longtask',
    });
    return seen;
  });

  const started = performance.now();
  await page.locator('input[type=file]').setInputFiles(file);
  await page.getByRole('button', { name: 'Continue' }).click();
  // This text holds the number itself, so it has to change together with rowCount.
  await page.getByText('5,000 imported, 0 not imported').waitFor({ timeout: 120_000 });
  report(`reading and importing ${rowCount} guests`, performance.now() - started, 'ms');
  // The 0 covers a run without long tasks, where Math.max of nothing would give -Infinity.
  report('the longest pause of the page meanwhile', Math.max(0, ...(await pauses.jsonValue())), 'ms', 150);
}).finally(() => rmSync(folder, { recursive: true }));
