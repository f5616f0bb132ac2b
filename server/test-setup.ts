import { afterAll, vi } from 'vitest';

// The test files of a worker share its globals (`isolate: false`). After each file, the clock is real again, and spies are gone.
afterAll(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});
