// npm run dev: the local server and the console, both built again on every save.
import { existsSync, readdirSync, rmSync, statSync, utimesSync, watch } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';

import { install, root, run, start } from './tools.mjs';

install();
// A misspelt icon is named, and the work goes on.
const gatherIcons = () => run('node', ['scripts/icons.mjs']).catch(() => undefined);
await gatherIcons();
const source = join(root, 'src');
let saved;
watch(join(source, 'app'), { recursive: true }, () => {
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
const started = Date.now();
const builder = start('ng', ['build', '--configuration=development', '--watch'], colors, 'pipe');
keep(builder);
let isWatching = false;
builder.stdout.on('data', (text) => {
  process.stdout.write(text);
  isWatching ||= text.includes('Changes detected');
  if (text.includes('Watching for file changes')) void catchUp();
});
/**
 * The builder watches only some time after its first build, and doesn't say from when on: one file is touched until it notices.
 * What was saved before that has to look new.
 */
async function catchUp() {
  const first = join(source, 'main.ts');
  const touch = (path) => utimesSync(path, new Date(), new Date());
  while (!isWatching) {
    touch(first);
    await pause(500);
  }
  for (const name of readdirSync(source, { recursive: true })) {
    const path = join(source, name);
    const file = statSync(path, { throwIfNoEntry: false });
    if (file?.isFile() && file.mtimeMs > started && path !== first) touch(path);
  }
}
// The server prints its address: below the first build, where it is seen.
while (!existsSync(page)) await pause(200);
keep(start('node', ['--watch', '--watch-preserve-output', 'server/main.ts', ...process.argv.slice(2)]));
