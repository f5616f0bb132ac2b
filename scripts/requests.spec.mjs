/*
 * Runs the listing script in a child process, then looks up each printed place in the sources to
 * see that a registering call stands there.
 */
import { execFile } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { expect, test } from 'vitest';

import { root } from './tools.mjs';

test('npm run requests names the line of code that handles a request or an event', async () => {
  // Output beyond `maxBuffer` would end the child and reject the promise.
  const options = { cwd: root, maxBuffer: 10_000_000 };
  const { stdout } = await promisify(execFile)(process.execPath, ['scripts/requests.mjs'], options);
  const printed = [...stdout.matchAll(/^([A-Z]+) (\S+) \(.*\n {2}in: (.+):(\d+)$/gm)];
  expect(printed.length).toBeGreaterThan(500);
  for (const [, method, name, file, line] of printed) {
    // Printed lines count from 1, so line "12" is entry 11.
    const code = readFileSync(join(root, file), 'utf8').split('\n')[line - 1];
    const registered = method === 'EVENT' ? `events.on('${name}'` : `server.open('${method}'`;
    // Soft, so one run reports every wrong place.
    expect.soft(code.includes(registered) || code.includes(`.${method.toLowerCase()}(`), `${name}: ${code}`).toBe(true);
  }
});
