/*
 * Fills the feed with 500 posts, measures how long it takes to open for the first time and again,
 * and then checks that the posts keep their place while their pictures load.
 */
import { postReaders, posts } from '../server/areas/posts/posts.service.ts';
import { asUser, clickTime, median, report } from './bench.ts';

const count = 500;

await asUser('admin@demo.test', async (page, server) => {
  const { store } = server.local;
  store.transaction(() => {
    const pattern = posts(store).find(({ media }) => Boolean(media?.length))!;
    const readers = [...postReaders(store).by('postId', pattern.id)];
    while (posts(store).size < count) {
      // The current number of posts makes each address unique, as in ?12 and then ?13, so the
      // browser can't reuse one picture for all posts.
      const media = pattern.media!.map((media) => ({ ...media, mediaURL: `${media.mediaURL}?${posts(store).size}` }));
      const { id: postId } = posts(store).insert({ ...pattern, id: undefined, media });
      for (const reader of readers) postReaders(store).insert({ ...reader, id: undefined, postId });
    }
  });
  await page.reload();

  const times: number[] = [];
  for (let round = 0; round < 6; round++) {
    // Leaves the feed, so that each round opens it anew.
    await clickTime(page, 'nav a[href="/main/records/contacts"]', 'app-contact-record');
    times.push(await clickTime(page, 'nav a[href="/main/posts"]', 'app-post-item article'));
  }
  report(`from the click to a feed of ${count} posts, first time`, times[0]!, 'ms', 300);
  report(`from the click to a feed of ${count} posts, again`, median(times.slice(1)), 'ms', 300);

  // Holds the pictures back for 1.5 seconds, so that the position is read before they come. A held
  // request may have been dropped by then, so a failure to continue it is ignored.
  await page.route('**/files/*', (route) => void setTimeout(() => void route.continue().catch(() => undefined), 1500));
  await page.reload({ waitUntil: 'commit' });
  const fourth = page.locator('app-post-item').nth(3);
  const before = (await fourth.boundingBox())!.y;
  // The natural width is 0 until the picture has loaded.
  await page.waitForFunction(() => document.querySelector<HTMLImageElement>('app-post-item img')!.naturalWidth);
  report('how far a card moves while the pictures come', Math.abs((await fourth.boundingBox())!.y - before), 'px', 0);
});
