import { availableParallelism } from 'node:os';

import { defineConfig } from '@playwright/test';

import { launchOptions } from './e2e/browser.ts';
import { sampleZone } from './server/areas/staff/sample-customers.ts';

export default defineConfig({
  testDir: 'e2e',
  testMatch: '*.e2e.ts',
  // Each test has its own server. By whole files, most workers would wait for the longest file at the end.
  fullyParallel: true,
  // Each keeps a browser and a server busy.
  workers: Math.ceil(availableParallelism() * 0.7),
  // Only a failure waits this long; a busy machine needs several times what a quiet one does.
  timeout: 600_000,
  // The run's last lines name each test that needed its second try: it shows a fault, as a rule one of the console.
  retries: 1,
  expect: { timeout: 60_000 },
  reporter: 'list',
  use: {
    viewport: { width: 1440, height: 900 },
    // Whatever the hour and the machine, the browser's today is the property's. A test of another zone names it.
    timezoneId: sampleZone,
    // Playwright pauses this long after each click and key, in milliseconds. Otherwise the next step of a test could come before
    // the page has drawn the effect of the last one. No user is that fast.
    launchOptions: { ...launchOptions, slowMo: 20 },
    // A button that stays disabled is then named, instead of the whole test running out of time.
    actionTimeout: 60_000,
    screenshot: 'only-on-failure',
  },
});
