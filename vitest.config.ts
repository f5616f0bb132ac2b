import { defineConfig } from 'vitest/config';

// The server's tests; the console's run through `ng test`.
export default defineConfig({
  test: { include: ['server/**/*.spec.ts'], pool: 'forks', testTimeout: 30_000 },
});
