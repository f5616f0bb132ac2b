// The child process of `confined.ts`: it loads one module and runs its default export once for each message.
import { pathToFileURL } from 'node:url';
import { Worker } from 'node:worker_threads';

import type { Outcome } from './confined.ts';
import { Refusal } from './refusal.ts';

const [module, megabytes, seconds] = process.argv.slice(2);

// A watchdog for memory and processor time. It runs in a thread of its own, because the work may block the main thread
// for ever. It also ends this process when the server that started it was killed.
const watchdog = `
  const worked = () => process.cpuUsage().user + process.cpuUsage().system;
  let mostWork = Infinity;
  const { parentPort } = require('node:worker_threads');
  parentPort.on('message', (begins) => (mostWork = begins ? worked() + ${Number(seconds) * 1e6} : Infinity));
  setInterval(() => {
    const takesTooMuch = process.memoryUsage.rss() > ${Number(megabytes) * 1e6} || worked() > mostWork;
    if (takesTooMuch || process.ppid !== ${process.ppid}) process.kill(process.pid, 'SIGKILL');
  }, 20);
`;
const watcher = new Worker(watchdog, { eval: true });
watcher.unref();

async function answer(work: () => unknown): Promise<void> {
  const say = (outcome: Outcome) => {
    watcher.postMessage(false);
    process.send!(outcome);
  };
  try {
    say({ value: await work() });
  } catch (failure) {
    if (failure instanceof Refusal) say({ status: failure.status, message: failure.message });
    else say({ failure: String(failure).slice(0, 300) });
  }
}

let run: (...input: unknown[]) => unknown;
process.on('message', (input: unknown[]) => {
  watcher.postMessage(true);
  void answer(() => run(...input));
});
await answer(async () => void (run = (await import(pathToFileURL(module!).href)).default));
