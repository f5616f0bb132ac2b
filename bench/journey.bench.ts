/*
 * Gives one stay a journey of 5,000 entries, then measures the time from the click on the stay to
 * its first entry, and how smoothly the journey scrolls. The entries go into the store before the
 * first click, so each opening has to load them.
 */
import { journeyEntries } from '../server/areas/journey/journey.service.ts';
import { asUser, clickTime, lateFrames, median, report } from './bench.ts';

const count = 5000;
const firstStay = 'app-stay-record a[href^="/main/records/guest/"]';

await asUser('admin@demo.test', async (page, { local: { store } }) => {
  // Copies the sample entries of all kinds many times to the first stay of the list.
  const subject = `stay ${(await page.locator(firstStay).first().getAttribute('href'))!.split('/').at(-1)}`;
  const sample = journeyEntries(store)
    .filter(({ status }) => status === 1)
    .slice(-200);
  store.transaction(() => {
    for (let index = 0; index < count; index++) {
      // The entries lie one hour apart and go back from now: index 24 is a day old, and the last
      // one about 208 days.
      const timestamp = new Date(Date.now() - index * 3_600_000).toISOString();
      journeyEntries(store).insert({ ...sample[index % sample.length]!, id: undefined, subject, timestamp });
    }
  });

  const times: number[] = [];
  for (let round = 0; round < 5; round++) {
    // The first round starts on the list already. No step back follows the last round, so the
    // journey is still open for the scrolling.
    if (round) await page.goBack();
    times.push(await clickTime(page, firstStay, 'app-journey-item'));
  }
  report(`from the click to a journey of ${count} entries`, median(times), 'ms', 500);
  for (const pixels of [40, 160]) {
    const late = await lateFrames(page.locator('app-record > .main'), pixels);
    report(`frames over 16 ms, a journey of ${count} entries, ${pixels} pixels a frame`, late, '%', 5);
  }
});
