import { may } from '../../../src/app/core/rights.model.ts';
import type { PostComment, PostItem } from '../../../src/app/posts/post.model.ts';
import { users } from '../../platform/accounts.ts';
import { field } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Store } from '../../platform/store.ts';
import { fullName } from '../staff/staff.service.ts';
import {
  postComments,
  postReaders,
  posts,
  type PostReader,
  type StoredComment,
  type StoredPost,
} from './posts.service.ts';
import { shownSurvey } from './shown-survey.ts';

export function isInWindow({ startShowing, stopShowing }: StoredPost): boolean {
  const now = new Date().toISOString();
  return startShowing !== null && startShowing <= now && (stopShowing ?? now) >= now;
}

/** Others have a post only between its start and its end; its author always. */
export const isShownTo = (post: StoredPost, userId: number): boolean => post.createdBy === userId || isInWindow(post);

/** The user's entries among the readers of the posts that they have now. */
export const readings = ({ store, user }: Asker): PostReader[] =>
  postReaders(store)
    .by('userId', user.id)
    .filter(({ postId }) => isShownTo(posts(store).get(postId)!, user.id));

export const findReader = ({ store, user }: Asker, postId: number): PostReader | undefined =>
  postReaders(store)
    .by('postId', postId)
    .find(({ userId }) => userId === user.id && isShownTo(posts(store).get(postId)!, userId));

/** A post's id is sent, the caller's entry among its readers is read. */
export const reader = field
  .id()
  .map((postId, asker) => {
    const own = findReader(asker, postId);
    if (!own) throw new Refusal(404, "This post doesn't exist");
    return own;
  })
  .sentAs('postItemId');

/**
 * What the user reads: sticky posts first, then new ones, then those that they have put in order.
 * Who may not open the feed still hears of new reports.
 */
export function feed(asker: Asker): PostItem[] {
  const mayRead = may(asker.user, 'posts');
  return readings(asker)
    .map((entry) => ({ entry, post: posts(asker.store).get(entry.postId)! }))
    .filter(({ post }) => mayRead || post.reportId)
    .sort(
      (one, other) =>
        other.post.sticky - one.post.sticky ||
        one.post.systemOrder - other.post.systemOrder ||
        (one.entry.position ?? -1) - (other.entry.position ?? -1) ||
        startOf(other.post) - startOf(one.post) ||
        other.post.id - one.post.id,
    )
    .map(({ entry }) => shownPost(asker.store, entry));
}

const startOf = ({ startShowing }: StoredPost) => (startShowing ? Date.parse(startShowing) : Number.MAX_SAFE_INTEGER);

/** On how many posts somebody else's comment waits to be read. */
export const unreadPosts = (asker: Asker): number =>
  may(asker.user, 'posts') ? readings(asker).filter((entry) => hasUnread(asker.store, entry)).length : 0;

/** Switched off, they can't be read, and so nothing waits there. */
const commentsOf = (store: Store, postId: number): readonly StoredComment[] =>
  posts(store).get(postId)!.allowComments ? postComments(store).by('postId', postId) : [];

const isUnread = (comment: StoredComment, reader: PostReader) =>
  comment.id > reader.readUpTo && comment.userId !== reader.userId;

const hasUnread = (store: Store, reader: PostReader) =>
  commentsOf(store, reader.postId).some((comment) => isUnread(comment, reader));

/** Only its author is told whom a post is for. */
export function shownPost(store: Store, reader: PostReader): PostItem {
  const stored = posts(store).get(reader.postId)!;
  const { id, media = [], surveys = [], customerIds, userIds, ...post } = stored;
  const comments = commentsOf(store, id);
  const answers = (parentId: number | null): PostComment[] =>
    comments
      .filter((comment) => comment.parentId === parentId)
      .map((comment) => ({
        ...shownComment(store, comment),
        unread: isUnread(comment, reader),
        replies: answers(comment.id),
      }));
  return {
    ...post,
    ...(post.createdBy === reader.userId && { customerIds, userIds, customerwithuser: audienceOf(store, id) }),
    media,
    surveys: surveys.map((entry) => shownSurvey(store, stored, entry, reader.userId)),
    postItemId: id,
    userId: reader.userId,
    lnkpostitemcustomeruserId: reader.id,
    clearnotification: reader.clearnotification,
    commentAlert: comments.some((comment) => isUnread(comment, reader)),
    comments: answers(null),
  };
}

const audienceOf = (store: Store, postId: number) =>
  postReaders(store)
    .by('postId', postId)
    .filter(({ onlyAsAuthor }) => !onlyAsAuthor)
    .map(({ userId }) => ({ userId, customerId: users(store).get(userId)!.customerId }));

export function shownComment(store: Store, comment: StoredComment): PostComment {
  const { id, postId, parentId, userId, message, attachment, attachmentType, languageCode } = comment;
  return {
    communicationId: id,
    postItemId: postId,
    parentCommunicationId: parentId,
    customerId: users(store).get(userId)!.customerId,
    userId,
    userName: fullName(store, userId),
    message,
    attachment,
    attachmentType,
    languageCode,
    replies: [],
  };
}
