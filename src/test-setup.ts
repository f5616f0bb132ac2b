// Test files share their window, so none may leave a stand-in, a stopped clock or stored values behind for the next.

// Only a failure waits this long; a busy machine needs several times what a quiet one does.
vi.setConfig({ testTimeout: 180_000, hookTimeout: 180_000 });
const { waitFor } = vi;
vi.waitFor = (check, options = 120_000) => waitFor(check, options);

beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
  // The tests' window has no media queries; here none of them holds.
  const query = Object.assign(new EventTarget(), { matches: false, addListener() {}, removeListener() {} });
  vi.stubGlobal('matchMedia', () => query);
  // Nor has anything there a size.
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
      unobserve() {}
      disconnect() {}
    },
  );
});

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

// A form fetches the code of its question by itself. What is still on its way when the test's window goes never comes, also
// for the next file.
afterAll(() =>
  Promise.all([
    import('./app/shared/dialogs/dialog-stack.service'),
    import('./app/shared/dialogs/confirm-dialog.component'),
  ]),
);
