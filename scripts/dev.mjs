// npm run dev: the local server and the console, both built again on every save.
import { install, run, start } from './tools.mjs';

install();
await run('node', ['scripts/icons.mjs']);
const children = [
  start('ng', ['build', '--configuration=development', '--watch']),
  start('node', ['--watch-path=server', 'server/main.ts', ...process.argv.slice(2)]),
];
for (const signal of ['SIGINT', 'SIGTERM']) {
  process.on(signal, () => {
    for (const child of children) child.kill(signal);
    process.exit(0);
  });
}
