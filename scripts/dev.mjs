// npm run dev: the local server and the console, both built again on every save.
import { existsSync, rmSync, utimesSync, watch } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';

import { install, root, run, start } from './tools.mjs';

install();
// A misspelt icon is named, and the work goes on.
const gatherIcons = () => run('node', ['scripts/icons.mjs']).catch(() => undefined);
await gatherIcons();
const app = join(root, 'src', 'app');
const early = new Set();
let saved;
watch(app, { recursive: true }, (_event, name) => {
  early.add(join(app, name));
  clearTimeout(saved);
  saved = setTimeout(gatherIcons, 200);
});

const children = [];
const end = (code) => {
  for (const child of children) child.kill();
  process.exit(code ?? 0);
};
const keep = (child) => children.push(child.once('exit', end));
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => end(0));

const page = join(root, 'dist', 'index.html');
rmSync(page, { force: true });
const colors = process.stdout.isTTY ? { FORCE_COLOR: '1' } : {};
const builder = start('ng', ['build', '--configuration=development', '--watch'], colors, 'pipe');
keep(builder);
builder.stdout.on('data', (text) => {
  process.stdout.write(text);
  if (text.includes('Watching for file changes')) setTimeout(touchEarly, 1000);
});
/** The builder watches from the end of its first build on: what was saved meanwhile has to look new. */
function touchEarly() {
  const now = new Date();
  for (const path of early) if (existsSync(path)) utimesSync(path, now, now);
}
// The server prints its address: below the first build, where it is seen.
while (!existsSync(page)) await pause(200);
keep(start('node', ['--watch', '--watch-preserve-output', 'server/main.ts', ...process.argv.slice(2)]));
