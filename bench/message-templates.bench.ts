/*
 * Fills the store up to 500 stored messages of one customer, then measures in five rounds how fast
 * their list opens, how fast a message moves by key and how fast a search answers. Each round
 * comes from the contacts, so that the list is built anew. The medians are reported at the end.
 */
import { storedMessages } from '../server/areas/guest-messages/stored-messages.service.ts';
import { asUser, clickTime, median, report } from './bench.ts';

await asUser('manager@demo.test', async (page, server) => {
  const { store } = server.local;
  const { id: _id, ...pattern } = storedMessages(store).by('Description', 'Welcome')[0]!;
  store.transaction(() => {
    // The order continues after the existing messages: if there are 12, the copies get 12 to 499.
    for (let order = storedMessages(store).by('customerId', pattern.customerId).length; order < 500; order++)
      storedMessages(store).insert({ ...pattern, order, Description: `Template ${order}` });
  });

  /** The time in milliseconds from an event on the first of these elements until the next frame is painted. */
  const answerTime = (selector: string, key: string, typed?: string) =>
    page
      .locator(selector)
      .first()
      .evaluate(
        (element, { key, typed }) =>
          new Promise<number>((resolve) => {
            const started = performance.now();
            // Without a typed text the value stays as it is. An empty text would still be set.
            if (typed !== undefined) Object.assign(element, { value: typed });
            // An empty key selects the input event, so a caller passes either a key or a text.
            element.dispatchEvent(key ? new KeyboardEvent('keydown', { key }) : new Event('input'));
            requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - started)));
          }),
        { key, typed },
      );

  const times = { listed: [] as number[], searched: [] as number[], moved: [] as number[] };
  for (let round = 0; round < 5; round++) {
    // This click only leads away from the messages, and its time is dropped.
    await clickTime(page, 'nav a[href="/main/records/contacts"]', 'app-contact-record');
    times.listed.push(await clickTime(page, 'nav a[href="/main/manage/messages"]', 'app-messages-listing tbody tr'));
    await page.waitForTimeout(500);
    // The move comes before the search, so that it does not start from a list narrowed by the
    // search text.
    times.moved.push(await answerTime('.order-handle', 'End'));
    await page.waitForTimeout(500);
    times.searched.push(await answerTime('app-search-field input', '', 'template 4'));
  }
  // The keys of times become the last word of each line in the report, as in "500 stored messages
  // moved".
  for (const [what, measured] of Object.entries(times))
    report(`500 stored messages ${what}`, median(measured), 'ms', 100);
});
