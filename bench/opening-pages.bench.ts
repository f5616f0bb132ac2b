import { report, withConsole } from './bench.ts';

/** What is clicked, and what stands on the page once it is of use. */
const pages: [name: string, link: string, content: string][] = [
  ['the staff chat', 'nav a[href="/main/internal-chat"]', 'a[href^="/main/internal-chat/"]'],
  ['the companies', 'nav a[href="/main/manage/company"]', 'table.list tbody tr'],
  ['the contacts', 'nav a[href="/main/records/contacts"]', 'app-contact-record'],
  ['the stays', 'nav a[href="/main/records/1/list"]', 'app-stay-record'],
  ['a stay', 'app-stay-record a[href^="/main/records/guest/"]', 'app-record-journey-block'],
];

await withConsole(async (server, browser) => {
  const page = await browser.newPage({ baseURL: server.address });
  await server.signIn(page, 'admin@demo.test');
  for (const round of ['first time', 'again']) {
    for (const [name, link, content] of pages) {
      await page.locator(link).first().waitFor();
      await page.waitForLoadState('networkidle');
      report(`from the click to ${name}, ${round}`, await page.evaluate(open, { link, content }), 'ms');
    }
  }
});

/** Clicks and gives the time until the content is painted. Runs in the page. */
function open({ link, content }: { link: string; content: string }): Promise<number> {
  return new Promise((resolve) => {
    const started = performance.now();
    const look = () => {
      if (!document.querySelector(content)) requestAnimationFrame(look);
      // The frame after the next one starts when the content has been painted.
      else requestAnimationFrame(() => requestAnimationFrame(() => resolve(performance.now() - started)));
    };
    document.querySelector<HTMLElement>(link)!.click();
    requestAnimationFrame(look);
  });
}
