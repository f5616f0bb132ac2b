import { afterAll, vi } from 'vitest';

// The test files of a worker share its globals (`isolate: false`). So fake timers and mocks are removed after each file.
afterAll(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});
