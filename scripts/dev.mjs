// npm run dev: the local server and the console, both built again on every save.
import { existsSync, rmSync, watch } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';

import { install, root, run, start } from './tools.mjs';

install();
// A misspelt icon is named, and the work goes on.
const gatherIcons = () => run('node', ['scripts/icons.mjs']).catch(() => undefined);
await gatherIcons();
let saved;
watch(join(root, 'src', 'app'), { recursive: true }, () => {
  clearTimeout(saved);
  saved = setTimeout(gatherIcons, 200);
});

const children = [];
const end = (code) => {
  for (const child of children) child.kill();
  process.exit(code ?? 0);
};
const keep = (name, parameters) => children.push(start(name, parameters).once('exit', end));
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => end(0));

const page = join(root, 'dist', 'index.html');
rmSync(page, { force: true });
keep('ng', ['build', '--configuration=development', '--watch']);
// The server prints its address: below the first build, where it is seen.
while (!existsSync(page)) await pause(200);
keep('node', ['--watch', '--watch-preserve-output', 'server/main.ts', ...process.argv.slice(2)]);
