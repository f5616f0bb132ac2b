import { defineConfig } from 'vitest/config';

// The tests of the server and of the project's own checks; the console's run through `ng test`.
export default defineConfig({
  test: {
    include: ['server/**/*.spec.ts', 'scripts/*.spec.mjs'],
    pool: 'forks',
    // Only a failure waits this long; a busy machine needs several times what a quiet one does.
    testTimeout: 180_000,
    hookTimeout: 180_000,
  },
});
