import { defineConfig } from 'vitest/config';

// The tests of the server and of the project's own checks; the console's run through `ng test`.
export default defineConfig({
  test: {
    include: ['server/**/*.spec.ts', 'scripts/*.spec.mjs'],
    pool: 'forks',
    testTimeout: 30_000,
    hookTimeout: 30_000,
  },
});
