import { defineConfig } from 'vitest/config';

// The tests of the server and of the project's own checks; the console's run through `ng test`.
export default defineConfig({
  test: {
    include: ['server/**/*.spec.ts', 'scripts/*.spec.mjs'],
    pool: 'forks',
    // Each worker loads the server once, not for each file. That halves the processor time.
    isolate: false,
    setupFiles: 'server/test-setup.ts',
    // Servers log a lot in tests that pass, which would bury a failure.
    silent: 'passed-only',
    // Only a failure waits this long; a busy machine needs several times what a quiet one does.
    testTimeout: 180_000,
    hookTimeout: 180_000,
  },
});
