// The process behind `confined`: loads one module and answers calls of its default export.
import { pathToFileURL } from 'node:url';
import { Worker } from 'node:worker_threads';

import type { Outcome } from './confined.ts';
import { Refusal } from './refusal.ts';

const [module, megabytes] = process.argv.slice(2);

// In a thread, since the work may never let go of this one. It also ends a process whose server was killed.
const watch = `
  setInterval(() => {
    const tooLarge = process.memoryUsage.rss() > ${Number(megabytes) * 1e6};
    if (tooLarge || process.ppid !== ${process.ppid}) process.kill(process.pid, 'SIGKILL');
  }, 20);
`;
new Worker(watch, { eval: true }).unref();

async function answer(work: () => unknown): Promise<void> {
  const say = (outcome: Outcome) => process.send!(outcome);
  try {
    say({ value: await work() });
  } catch (failure) {
    if (failure instanceof Refusal) say({ status: failure.status, message: failure.message });
    else say({ failure: String(failure).slice(0, 300) });
  }
}

let run: (...input: unknown[]) => unknown;
process.on('message', (input: unknown[]) => void answer(() => run(...input)));
await answer(async () => void (run = (await import(pathToFileURL(module!).href)).default));
