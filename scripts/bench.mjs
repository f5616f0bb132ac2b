// npm run bench [-- name …]: builds the console and runs the measurements in bench/, or only those whose name contains a text.
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { build, ended, install, root, run } from './tools.mjs';

const all = readdirSync(join(root, 'bench'))
  .flatMap((file) => /^(.+)\.bench\.ts$/.exec(file)?.[1] ?? [])
  .sort();
const asked = process.argv.slice(2);
const chosen = all.filter((name) => !asked.length || asked.some((part) => name.includes(part)));
if (!chosen.length) ended(new Error(`There is no such bench. There are: ${all.join(', ')}`));

install();
await build().catch(ended);
const folder = mkdtempSync(join(tmpdir(), 'bench-'));
const tally = join(folder, 'tally');
writeFileSync(tally, '');
const broken = [];
for (const name of chosen) {
  console.log(`\n— ${name}`);
  await run('node', [`bench/${name}.bench.ts`], { BENCH_TALLY: tally }).catch(() => broken.push(name));
}
const limits = readFileSync(tally, 'utf8')
  .split('\n')
  .filter(Boolean)
  .map((line) => JSON.parse(line));
rmSync(folder, { recursive: true });

const missed = limits.filter(({ kept }) => !kept);
console.log(missed.map(({ name }) => `\nmissed: ${name}`).join(''));
console.log(
  `${missed.length} of ${limits.length} limits missed${broken.length ? `; failed: ${broken.join(', ')}` : ''}`,
);
// A missed limit isn't a failure, only a measurement that can't run.
process.exitCode = broken.length ? 1 : 0;
