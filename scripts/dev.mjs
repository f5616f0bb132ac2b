// npm run dev: `ng serve` with live reload, and beside it the local server, which starts again on every save.
import { watch } from 'node:fs';
import { join } from 'node:path';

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

const port = Number(process.env.PORT ?? 4200);
const server = { PORT: String(port + 1), PUBLIC_URL: process.env.PUBLIC_URL ?? `http://localhost:${port}` };
const children = [
  start('node', ['--watch', '--watch-preserve-output', 'server/main.ts', ...process.argv.slice(2)], server),
  start('ng', ['serve'], { PORT: String(port), LOCAL_SERVER: `http://127.0.0.1:${server.PORT}` }),
];
const end = (code) => {
  for (const child of children) child.kill();
  process.exit(code ?? 0);
};
for (const child of children) child.once('exit', end);
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => end(0));
