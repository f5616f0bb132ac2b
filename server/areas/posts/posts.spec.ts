/*
 * Checks on a running test server how comments and notifications reach the readers of a post. Both
 * tests use the same server and its sample data, and what the first one stores is still there for
 * the second. Therefore they compare counts taken before and after a step instead of fixed
 * numbers.
 */
import { afterAll, expect, test } from 'vitest';

import type { PostComment, PostItem } from '../../../src/app/posts/post.model.ts';
import { startTestServer } from '../../test-client.ts';

const running = await startTestServer();
afterAll(running.close);

const unread = async (username: string) =>
  (await running.as(username).call<{ newcomments: number }>('/posts/getPosts/', { getcounts: true })).data.newcomments;

test('a comment reaches all readers of a post and is unread until they read it', async () => {
  const author = running.as('hana@demo.test');
  const post = (await author.call<PostItem[]>('/posts/getPosts/', {})).data.find(({ commentAlert }) => !commentAlert)!;
  const before = await unread('milo@demo.test');

  const console = await author.connect();
  // The echo is not compared with the userId sent here but with the id of the signed-in user.
  await console.send('postItemComment', { postItemId: post.postItemId, message: '<p>Noted</p>', userId: 1 });
  const echo = { postItemId: post.postItemId, userId: author.user.id, userName: 'Hana Sorensen' };
  expect(await console.next<PostComment>('postItemComment')).toMatchObject(echo);

  expect(await unread('milo@demo.test')).toBe(before + 1);
  await running.as('milo@demo.test').call('/posts/markPostCommentsAsRead/', { postItemId: post.postItemId });
  // The count returns to its old value only if milo had no unread comments on this post before.
  expect(await unread('milo@demo.test')).toBe(before);
});

test('a dismissed notification disappears only for its reader, and users without the right see no posts', async () => {
  const manager = running.as('manager@demo.test');
  const waiting = async (username: string) =>
    (await running.as(username).call<PostItem[]>('/posts/getPosts/', {})).data.filter(
      (post) => !post.clearnotification,
    );
  const [first] = await waiting('manager@demo.test');
  // Counted before the dismissal, so that the check below notices if it also affects another
  // reader.
  const others = (await waiting('milo@demo.test')).length;
  await manager.call('/posts/clearNotification', { clearnotification: 1, postItemId: first!.postItemId });
  expect((await waiting('manager@demo.test')).map(({ postItemId }) => postItemId)).not.toContain(first!.postItemId);
  expect(await waiting('milo@demo.test')).toHaveLength(others);
  expect(await waiting('frontdesk@demo.test')).toEqual([]);
  // A user of another customer gets 404, as if the post did not exist.
  const foreign = await running
    .as('admin@other.test')
    .call('/posts/clearNotification', { clearnotification: 1, postItemId: first!.postItemId });
  expect(foreign.status).toBe(404);
});
