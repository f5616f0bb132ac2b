/*
 * Tests which posts `isNotification` reports to the reader with the id 7. The basic post is a
 * notification, and each case changes at most one of its fields, so a failure points to the rule
 * for that field.
 */
import type { PostItem } from './post.model';
import { isNotification } from './posts.service';

const sevenDays = 7 * 24 * 3_600_000;
/**
 * A negative number gives a time in the future.
 */
const ago = (milliseconds: number) => new Date(Date.now() - milliseconds).toISOString();
const post = (changes: Partial<PostItem>) =>
  ({ startShowing: ago(1000), clearnotification: 0, userId: 7, ...changes }) as PostItem;

// The limit is tested from both sides: a minute less than seven days still counts, exactly seven
// days no longer does.
it.each<[string, Partial<PostItem>, boolean]>([
  ['of today', {}, true],
  ['that will be shown later', { startShowing: ago(-1000) }, true],
  ['of six days ago', { startShowing: ago(sevenDays - 60_000) }, true],
  ['of seven days ago', { startShowing: ago(sevenDays) }, false],
  ['without a time', { startShowing: null }, false],
  ['whose field `clearnotification` is the text "0"', { clearnotification: '0' }, true],
  ['that was dismissed', { clearnotification: 1 }, false],
  ['without the field `clearnotification`', { clearnotification: undefined }, false],
  ['for somebody else', { userId: 8 }, false],
])('a post %s, changed by %j, is a notification under the bell: %s', (_case, changes, told) => {
  expect(isNotification(post(changes), 7)).toBe(told);
});
