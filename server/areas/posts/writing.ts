/*
 * Lets authors find possible readers, save posts and send a notification again. The form first
 * limits the sent ids to what the user may refer to. Then a save checks the author, the audience
 * and the dates, stores the post and finally brings its reader entries in line with the audience.
 * These entries hold what each reader has read and dismissed, so an edit must change them one by
 * one instead of creating them anew.
 */
import {
  type AudienceMember,
  type AudienceUser,
  MediaType,
  ordinaryPost,
  postTypes,
  videoId,
} from '../../../src/app/posts/post.model.ts';
import { type Customer, customers, users } from '../../platform/accounts.ts';
import { isAtWork } from '../../platform/credentials.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { relatedCustomers } from '../core/related-customers.service.ts';
import { ownServiceItems } from '../guest-services/services.service.ts';
import { ownLabels, ownListValues } from '../labels/labels.service.ts';
import { shownTo } from '../staff/staff.service.ts';
import { ownQuestions, ownSurveys } from '../surveys/surveys.service.ts';
import { findReader, isInWindow, reader, shownPost } from './feed.ts';
import { postReaders, posts, type StoredPost } from './posts.service.ts';

const bellKeepsFor = 7 * 24 * 3_600_000;

/** The customers whose staff can get this user's posts: their own and the related ones. */
function reachable({ store, user }: Asker): Customer[] {
  const own = customers(store).get(user.customerId)!;
  return [own, ...relatedCustomers(store, own)];
}

const isReachable = (customerId: number, asker: Asker) => reachable(asker).some(({ id }) => id === customerId);

const customerIds = field.list(field.id().must('a customer of your group', isReachable), 500);

/**
 * Repeated users are dropped, and the customer of each comes from the store, not from the request.
 * For example, the user ids 5, 5 and 7 give two members.
 */
const members = field
  .list({
    userId: field.id().must('a user of your group', (id, asker) => {
      // An unknown id is refused in the same way as a user outside the group.
      const user = users(asker.store).get(id);
      return user && isReachable(user.customerId, asker);
    }),
  })
  .map((sent, { store }) =>
    [...new Set(sent.map(({ userId }) => userId))].map((userId): AudienceMember => ({
      userId,
      customerId: users(store).get(userId)!.customerId,
    })),
  );

const media = field
  .group({ mediaTypeId: field.oneOf(Object.values(MediaType)), mediaURL: field.text(2000).like('/files/a.png') })
  .must('the address of a picture or a video', ({ mediaTypeId, mediaURL }) =>
    mediaTypeId === MediaType.video ? videoId(mediaURL) : /^(https?:\/\/|\/files\/)/i.test(mediaURL),
  );

/**
 * Without a reader the form creates a post, with one it edits the post of that reader. The list
 * customerwithuser holds everybody who gets the post, while userIds is filled if the readers were
 * chosen by name.
 */
const postForm = {
  reader: reader.optional(),
  forceNotification: field.flag().like(0),
  customerwithuser: members,
  userIds: members,
  customerIds,
  postTypeId: field.choice(postTypes, 'refPostTypeId', 'postTypeDescription').titled('Post Type'),
  title: field.text(300).titled('Title'),
  body: field.html(500_000).or(''),
  startShowing: field.moment().optional(),
  stopShowing: field.moment().optional(),
  active: field.flag(),
  sticky: field.flag(),
  allowComments: field.flag(),
  media: field.list(media, 50),
  surveys: field.list(
    {
      questionsurveyId: field.idOf(ownSurveys),
      description: field.text(2000).optional(),
      restrictSubmission: field.flag(),
    },
    50,
  ),
  services: field.list({ serviceItemId: field.idOf(ownServiceItems) }, 200),
  labels: field.list({ tagId: field.idOf(ownLabels), tagValue: field.idOf(ownListValues).optional() }, 200),
  questions: field.list({ customerQuestionId: field.idOf(ownQuestions), responseId: field.id().optional() }, 200),
};

export function addWriting(server: Server): void {
  server.get('/customer', 'posts', (call) =>
    reachable(call).map(({ id, name }) => ({ customerId: id, customerName: name })),
  );
  // Colleagues of the author are always included, because every post is also for their own customer.
  server.post('/employee/getUserListByCustomerIds', 'posts', { customerId: customerIds }, (call) =>
    staffOf(call, [...call.sent.customerId, call.user.customerId]),
  );
  // The author's entry can be looked up here because setReaders keeps one for them even if they
  // aren't in the audience.
  server.post('/posts/savePostItem', 'posts', postForm, (call) =>
    shownPost(call.store, findReader(call, save(call).id)!),
  );
}

/**
 * Each customer is taken once, so nobody is listed twice if the author's own customer was also
 * sent. Users who aren't at work or whom the asker may not see are left out.
 */
const staffOf = (asker: Asker, ids: number[]): AudienceUser[] =>
  [...new Set(ids)]
    .flatMap((id) => users(asker.store).by('customerId', id))
    .filter((user) => isAtWork(asker.store, user))
    .filter(shownTo(asker))
    .map(({ id, customerId, firstName, lastName, departmentIds }) => ({
      userId: id,
      customerId,
      customerName: customers(asker.store).get(customerId)!.name,
      firstName,
      lastName,
      departmentId: departmentIds[0] ?? null,
      departmentIds: departmentIds.join(','),
    }));

function save({ store, user, sent }: Call<typeof postForm>): StoredPost {
  // These three fields steer the save and must not end up in the stored post.
  const { reader, forceNotification, customerwithuser: audience, ...form } = sent;
  const before = reader && posts(store).get(reader.postId);
  // This comes before the notification is sent again, so that other users can't trigger that
  // either.
  if (before && before.createdBy !== user.id) throw new Refusal(403, 'Only the author of a post can change it');
  // The request contains the post as shown on a screen, which may be stale. So only the notification is sent again.
  if (before && forceNotification) return notifyAgain(store, before);
  if (!audience.length) throw new Refusal(400, 'Choose who gets this post');
  checkAdded({ store, user }, audience, before);
  // Equal times pass, and a post without a start or an end isn't checked.
  if (form.startShowing && form.stopShowing && form.stopShowing < form.startShowing) {
    throw new Refusal(400, 'The start of the post must be before its end');
  }
  // The result of choiceOf comes last, so it replaces the customerIds and userIds of the form.
  const values = { ...form, ...choiceOf({ store, user }, audience, form) };
  const { customerId, languageCode } = user;
  // An edit doesn't touch the customer, language, order and author, because they are given only
  // when the post is created.
  const post = before
    ? posts(store).update(before.id, values)
    : posts(store).insert({
        ...values,
        customerId,
        languageCode,
        systemOrder: ordinaryPost,
        createdBy: user.id,
        reportId: null,
      });
  setReaders(store, post, audience);
  return post;
}

/** Checks new readers. Readers whom the post already has may stay, even if the author can't choose them any more. */
function checkAdded(asker: Asker, audience: AudienceMember[], before: StoredPost | null | undefined): void {
  const { store } = asker;
  // For a new post the set is empty, so the whole audience is checked.
  const readers = new Set(
    before &&
      postReaders(store)
        .by('postId', before.id)
        .map(({ userId }) => userId),
  );
  const added = audience.filter(({ userId }) => !readers.has(userId));
  if (!added.every(({ userId }) => shownTo(asker)(users(store).get(userId)!)))
    throw new Refusal(400, 'You can write only to the users in the list');
}

/**
 * The stored choice of readers. Departments aren't part of the request: if they limited the audience, the users are stored by
 * name. Otherwise, the next edit would make the audience larger.
 */
function choiceOf(
  asker: Asker,
  audience: AudienceMember[],
  sent: { customerIds: number[]; userIds: AudienceMember[] },
) {
  // Suppose the chosen customers have the staff 4, 5 and 6. With all three in the audience and no
  // userIds, the post is stored for the customers as a whole. If 6 is missing, 4 and 5 are stored
  // by name.
  const isEverybody = staffOf(asker, sent.customerIds).every((user) =>
    audience.some(({ userId }) => userId === user.userId),
  );
  if (isEverybody && !sent.userIds.length) return { customerIds: [...new Set(sent.customerIds)], userIds: [] };
  return { customerIds: [...new Set(audience.map(({ customerId }) => customerId))], userIds: audience };
}

/** Stores the readers of a post. Readers who stay keep what they have read and dismissed. */
function setReaders(store: Store, { id: postId, createdBy }: StoredPost, audience: AudienceMember[]): void {
  const addressed = new Set(audience.map(({ userId }) => userId));
  // The author needs an entry in any case. If they aren't addressed, it is marked with
  // onlyAsAuthor.
  const missing = new Set([...addressed, createdBy]);
  // Loops over a copy, because entries are removed on the way. With entries for the author 1 and
  // the readers 2 and 3, and a new audience of 3 and 4, the entries of 1 and 3 stay, that of 2 is
  // removed and 4 is left for the second loop.
  for (const { id, userId } of [...postReaders(store).by('postId', postId)]) {
    // Deleting from the set returns true just for users who should have an entry, and it leaves
    // those who still need one.
    if (missing.delete(userId)) postReaders(store).update(id, { onlyAsAuthor: !addressed.has(userId) });
    else postReaders(store).remove(id);
  }
  for (const userId of missing) {
    // Authors start with their own notification dismissed.
    const clearnotification = userId === createdBy ? 1 : 0;
    postReaders(store).insert({ postId, userId, clearnotification, readUpTo: 0, onlyAsAuthor: !addressed.has(userId) });
  }
}

function notifyAgain(store: Store, post: StoredPost): StoredPost {
  if (!post.active) throw new Refusal(400, 'This post is not active');
  // Refuse, because the user would be told that the notification was sent, but nobody would see it.
  if (!isInWindow(post)) throw new Refusal(400, "This post isn't shown at the moment");
  // A post that started exactly seven days ago is refused too. The start can't be null here,
  // because a post without one is not in its window.
  if (Date.parse(post.startShowing!) <= Date.now() - bellKeepsFor) {
    throw new Refusal(
      400,
      'A notification shows only posts of the last seven days. First choose a later start for this post.',
    );
  }
  // An author who isn't addressed keeps the notification dismissed. All other readers see it
  // again, even if they had dismissed it.
  for (const { id, onlyAsAuthor } of [...postReaders(store).by('postId', post.id)]) {
    if (!onlyAsAuthor) postReaders(store).update(id, { clearnotification: 0 });
  }
  return post;
}
