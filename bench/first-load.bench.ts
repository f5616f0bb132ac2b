import type { Page } from '@playwright/test';

import { report, withConsole } from './bench.ts';

/** Counts what the page receives, compressed, in kB. */
function received(page: Page): () => number {
  let bytes = 0;
  page.on(
    'requestfinished',
    (request) => void request.sizes().then(({ responseBodySize }) => (bytes += responseBodySize)),
  );
  return () => bytes / 1000;
}

await withConsole(async (server, browser) => {
  const page = await browser.newPage({ baseURL: server.address });
  const untilLogin = received(page);
  await page.goto('/login');
  await page.getByLabel('Username').fill('a');
  await page.waitForLoadState('networkidle');
  report('compressed until the login page works', untilLogin(), 'kB', 120);

  await server.signIn(page, 'admin@demo.test');
  const storageState = await page.context().storageState();
  const fresh = await browser.newPage({ baseURL: server.address, storageState });
  const untilList = received(fresh);
  await fresh.goto('/main/records');
  await fresh.waitForLoadState('networkidle');
  report('compressed until the first record list shows', untilList(), 'kB', 280);
});
