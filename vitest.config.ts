import { defineConfig } from 'vitest/config';

import manifest from './package.json' with { type: 'json' };

// An editor may start the tests on the machine's own Node.js, which may be too old for them.
const oldest = manifest.devDependencies.node.replace('^', '');
if (process.versions.node.localeCompare(oldest, 'en', { numeric: true }) < 0) {
  throw new Error(
    `The tests need Node.js ${oldest} or newer, and this is ${process.versions.node}. Use node_modules/.bin/node.`,
  );
}

// The tests of the server and of the project's own checks; the console's run through `ng test`.
export default defineConfig({
  test: {
    include: ['server/**/*.spec.ts', 'scripts/*.spec.mjs'],
    pool: 'forks',
    // Each worker loads the server once, not for each file. That halves the processor time.
    isolate: false,
    setupFiles: 'server/test-setup.ts',
    // A server whose clock is not at the property's time shows where the two are confused.
    env: { TZ: 'America/New_York' },
    // Servers log a lot in tests that pass, which would bury a failure.
    silent: 'passed-only',
    // Only a failure waits this long; a busy machine needs several times what a quiet one does.
    testTimeout: 180_000,
    hookTimeout: 180_000,
  },
});
