// npm run dev: `ng serve` with live reload, and beside it the local server, which starts again on every save.
import { existsSync, utimesSync, watch } from 'node:fs';
import { join } from 'node:path';

import { install, root, run, start } from './tools.mjs';

install();
// A wrong icon name is printed, but doesn't stop the development server.
const gatherIcons = () => run('node', ['scripts/icons.mjs']).catch(() => undefined);
await gatherIcons();
let pause;
/** The files that were saved before `ng serve` has reacted to a first change. */
let missed = new Set();
watch(join(root, 'src'), { recursive: true }, (_event, name) => {
  missed?.add(join(root, 'src', name));
  clearTimeout(pause);
  pause = setTimeout(gatherIcons, 200);
});

const port = Number(process.env.PORT ?? 4200);
const server = { PORT: String(port + 1), PUBLIC_URL: process.env.PUBLIC_URL ?? `http://localhost:${port}` };
const colors = process.stdout.isTTY && { FORCE_COLOR: '1' };
const consoleSettings = { PORT: String(port), LOCAL_SERVER: `http://127.0.0.1:${server.PORT}`, ...colors };
const serving = start('ng', ['serve'], consoleSettings, 'pipe');
const children = [
  start('node', ['--watch', '--watch-preserve-output', 'server/main.ts', ...process.argv.slice(2)], server),
  serving,
];
const end = (code) => {
  for (const child of children) child.kill();
  process.exit(code ?? 0);
};
for (const child of children) child.once('exit', end);
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => end(0));

// `ng serve` watches the files only after its first build. So files that were saved during that build are touched again, until
// it reacts.
function saveAgain(times = 5) {
  if (!missed) return;
  for (const path of missed) if (existsSync(path)) utimesSync(path, new Date(), new Date());
  if (times) setTimeout(saveAgain, 1000, times - 1);
  else missed = undefined;
}
serving.stdout.on('data', (output) => {
  process.stdout.write(output);
  if (output.includes('Watch mode enabled')) saveAgain();
  if (output.includes('Changes detected')) missed = undefined;
});
