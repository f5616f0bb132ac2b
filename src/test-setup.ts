// Test files share their window, so none may leave a stand-in or a stopped clock behind for the next.

beforeEach(() => {
  // The tests' window has no media queries; here none of them holds.
  const query = Object.assign(new EventTarget(), { matches: false, addListener() {}, removeListener() {} });
  vi.stubGlobal('matchMedia', () => query);
});

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});
