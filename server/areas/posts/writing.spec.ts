/*
 * Tests how posts are written: who sees them, who may be chosen as a reader, when a notification
 * can be sent again and which survey answers are accepted. Most steps save a post through one
 * helper and then look for it in the feeds of several users. All tests share one server, so
 * changes to customers, users and posts last until the end, and some tests change the store
 * directly to set up a case.
 */
import { afterAll, expect, test } from 'vitest';

import type { PostItem } from '../../../src/app/posts/post.model.ts';
import { customers, users } from '../../platform/accounts.ts';
import { startTestServer } from '../../test-client.ts';

const { server, as, close } = await startTestServer();
afterAll(close);
const [author, hana, milo, stranger] = [
  as('manager@demo.test'),
  as('hana@demo.test'),
  as('milo@demo.test'),
  as('admin@other.test'),
];

type Who = typeof author;
/**
 * A negative number gives a time in the past: -0.5 is thirty minutes ago.
 */
const inHours = (hours: number) => new Date(Date.now() + hours * 3_600_000).toISOString();
const to = (...readers: Who[]) => ({ customerwithuser: readers.map(({ user }) => ({ userId: user.id })) });
/**
 * The defaults make a post that started an hour ago and is therefore visible at once. Fields of
 * the given post override them, so a post returned by an earlier save can be passed in again to
 * edit it.
 */
const save = (post: object, by = author) =>
  by.call<PostItem>('/posts/savePostItem', {
    title: 'News',
    postTypeId: 1,
    active: 1,
    allowComments: 1,
    startShowing: inHours(-1),
    customerIds: [1],
    ...post,
  });
const feedOf = async (who: Who) => (await who.call<PostItem[]>('/posts/getPosts/', {})).data;
/**
 * Gives undefined if the post isn't in the feed of this user, which the tests use as the sign that
 * it is hidden.
 */
const copyOf = async (who: Who, { postItemId }: PostItem) =>
  (await feedOf(who)).find((item) => item.postItemId === postItemId);

test('only the audience and the author of a post see it and its comments', async () => {
  const { data: post } = await save(to(hana));
  const { postItemId } = post;
  // Saving the returned post again must not make its audience larger.
  expect(post.userIds).toEqual([{ userId: hana.user.id, customerId: 1 }]);
  // A reader doesn't learn who else got the post.
  expect(await copyOf(hana, post)).not.toHaveProperty('customerwithuser');
  // All three connect before the comment is sent, because the test depends on what each of them
  // hears from then on.
  const [writer, reader, other] = await Promise.all([author.connect(), hana.connect(), milo.connect()]);
  await reader.send('postItemComment', { postItemId, message: 'Seen' });
  // Waits until the comment has arrived at the author. Otherwise, the check of what milo heard
  // could run before anything was sent out.
  await writer.next('postItemComment');
  expect(await other.send('postItemComment', { postItemId, message: 'Me too' })).toHaveProperty('error');
  expect(other.heard.map(({ event }) => event)).not.toContain('postItemComment');
  for (const outsider of [milo, stranger]) {
    expect(await copyOf(outsider, post)).toBeUndefined();
    expect((await outsider.call(`/posts/getPost/?postItemId=${postItemId}`)).status).toBe(404);
  }
  expect((await save({ ...post, title: 'Mine' }, hana)).status).toBe(403);
  // Replaces hana by milo. He then also sees the comment that was written before he became a
  // reader.
  await save({ ...post, ...to(milo) });
  expect([await copyOf(hana, post), await copyOf(milo, post)]).toMatchObject([
    undefined,
    { comments: [{ message: 'Seen' }] },
  ]);
});

// The third window ends half an hour ago. That is still after the default start an hour ago, so
// the post can be saved and is merely over.
test.each([{ startShowing: null }, { startShowing: inHours(1) }, { stopShowing: inHours(-0.5) }])(
  'outside of its time window, only the author sees a post: %j',
  async (window) => {
    const { data: post } = await save({ ...to(hana), ...window });
    expect([await copyOf(hana, post), await copyOf(author, post)]).toMatchObject([undefined, { title: 'News' }]);
  },
);

test('a post can reach staff of another customer only in the same group', async () => {
  expect((await save(to(stranger))).status).toBe(400);
  expect((await author.call('/employee/getUserListByCustomerIds', { customerId: [2] })).status).toBe(400);
  // Puts customer 2 into the group of customer 1. The same save that was refused above now
  // succeeds.
  customers(server.store).update(2, { masterCustomerId: 1 });
  expect(await copyOf(stranger, (await save(to(stranger))).data)).toBeDefined();
});

test("a user who is limited to a company can't choose users of other companies as readers", async () => {
  const limited = as('travel@northwind.test');
  users(server.store).update(limited.user.id, { security: { posts: 1 } });
  // Moves a user of the author's own customer to company 2, so that the company is what keeps the
  // limited user from choosing them.
  const { id } = users(server.store).update(as('new@demo.test').user.id, { companyId: 2 });
  const isOffered = async ({ call }: Who) =>
    (await call<{ userId: number }[]>('/employee/getUserListByCustomerIds', {})).data.some(
      ({ userId }) => userId === id,
    );
  expect([await isOffered(author), await isOffered(limited)]).toEqual([true, false]);
  expect((await save({ customerwithuser: [{ userId: id }] }, limited)).status).toBe(400);
  const { data: post } = await save(to(hana), limited);
  // Hana becomes a user whom the limited author can't choose any more. The edit must still succeed
  // and reach her, because she already is a reader.
  users(server.store).update(hana.user.id, { companyId: 2 });
  expect((await save({ ...post, title: 'Later' }, limited)).status).toBe(200);
  expect(await copyOf(hana, post)).toMatchObject({ title: 'Later' });
  // Undoes the move, because later tests use hana too.
  users(server.store).update(hana.user.id, { companyId: null });
});

test('the attachment of a comment can be opened at another customer only by readers of the post', async () => {
  customers(server.store).update(2, { masterCustomerId: 1 });
  const { fileName: attachment } = server.files.addSample(Buffer.from('{}'), 'plan.json', 1, true);
  const { data: post } = await save(to(stranger));
  await (await author.connect()).send('postItemComment', { postItemId: post.postItemId, attachment });
  // Sends a new request each time, so the second check sees the effect of the changed audience.
  const opens = async () => (await stranger.call(`/upload/secure/${attachment}`)).status;
  expect(await opens()).toBe(200);
  await save({ ...post, ...to(hana) });
  expect(await opens()).toBe(404);
});

test('sending a notification again shows it again without changing the post, and each reader has their own order', async () => {
  // The two saves run one after the other, so the older post is stored first.
  const [{ data: older }, { data: newer }] = [await save(to(hana, milo)), await save(to(hana, milo))];
  await hana.call('/posts/clearNotification', { postItemId: older.postItemId, clearnotification: 1 });
  // The changed title must be ignored: sending a notification again keeps the stored post.
  await save({ ...older, title: 'Stale', forceNotification: true });
  expect(await copyOf(hana, older)).toMatchObject({ title: 'News', clearnotification: 0 });

  const ids = [older.postItemId, newer.postItemId];
  await hana.call('/posts/sortPosts/', { orderedPosts: ids.map((postItemId, index) => ({ postItemId, index })) });
  const orderOf = async (who: Who) =>
    (await feedOf(who)).map(({ postItemId }) => postItemId).filter((id) => ids.includes(id));
  // Hana gets the order she chose, while milo still sees the newer post first.
  expect([await orderOf(hana), await orderOf(milo)]).toEqual([ids, ids.toReversed()]);
});

// The last case started eight days ago, one day more than a notification looks back.
test.each([{ active: 0 }, { startShowing: null }, { stopShowing: inHours(-0.5) }, { startShowing: inHours(-8 * 24) }])(
  'a notification that nobody would see is refused: %j',
  async (unseen) => {
    // Saving such a post is allowed. Only the request to notify again must fail.
    const { data: post } = await save({ ...to(hana), ...unseen });
    expect((await save({ ...post, forceNotification: true })).status).toBe(400);
  },
);

test('a survey accepts only valid answers, and a restricted one only once', async () => {
  const survey = (await feedOf(milo)).flatMap((post) => post.surveys!).find(({ questions }) => questions.length === 1)!;
  const { customerquestionId } = survey.questions[0]!;
  const statuses = [];
  // No answer and the unknown answer 99 are refused. Two answers to the one question are accepted,
  // and after that even a valid single answer is one too many.
  for (const responses of [[], [99], [1, 3], [1]]) {
    const guestresponse = responses.map((response) => ({ customerquestionId, response }));
    statuses.push(
      (await milo.call('/posts/submitPostSurvey/', { surveyId: survey.questionsurveyId, guestresponse })).status,
    );
  }
  expect(statuses).toEqual([400, 400, 200, 409]);

  const surveys = [{ questionsurveyId: survey.questionsurveyId, restrictSubmission: 1 }];
  const { data: next } = await save({ ...to(milo), surveys });
  // The same survey in a new post is open again, although milo has just answered it elsewhere.
  expect((await copyOf(milo, next))!.surveys).toMatchObject([{ submitted: false }]);
  const guestresponse = [{ customerquestionId, response: 1 }];
  const again = { surveyId: survey.questionsurveyId, postItemId: next.postItemId, guestresponse };
  expect((await milo.call('/posts/submitPostSurvey/', again)).status).toBe(200);
  expect((await milo.call('/posts/submitPostSurvey/', again)).status).toBe(409);
});
