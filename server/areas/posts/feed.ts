import { may } from '../../../src/app/core/session/rights.model.ts';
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

/** Whether a user can see a post now. Its author always can, and all others only between its start and its end. */
export const isShownTo = (post: StoredPost, userId: number): boolean => post.createdBy === userId || isInWindow(post);

/** The user's reader entries, for all posts that are visible now. */
export const readings = ({ store, user }: Asker): PostReader[] =>
  postReaders(store)
    .by('userId', user.id)
    .filter(({ postId }) => isShownTo(posts(store).get(postId)!, user.id));

export const findReader = ({ store, user }: Asker, postId: number): PostReader | undefined =>
  postReaders(store)
    .by('postId', postId)
    .find(({ userId }) => userId === user.id && isShownTo(posts(store).get(postId)!, userId));

/** The field for a post id. It gives the user's reader entry, and refuses posts that the user can't see. */
export const reader = field
  .id()
  .map((postId, asker) => {
    const own = findReader(asker, postId);
    if (!own) throw new Refusal(404, "This post doesn't exist");
    return own;
  })
  .sentAs('postItemId');

/**
 * The posts for a user: sticky ones first, then new ones, then those that the user has sorted. Users without the right to posts
 * get only notices about new reports.
 */
export function feed(asker: Asker): PostItem[] {
  const mayRead = may(asker.user, 'posts');
  return readings(asker)
    .map((entry) => ({ entry, post: posts(asker.store).get(entry.postId)! }))
    .filter(({ post }) => mayRead || post.reportId)
    .sort(
      (a, b) =>
        b.post.sticky - a.post.sticky ||
        a.post.systemOrder - b.post.systemOrder ||
        (a.entry.position ?? -1) - (b.entry.position ?? -1) ||
        startOf(b.post) - startOf(a.post) ||
        b.post.id - a.post.id,
    )
    .map(({ entry }) => shownPost(asker.store, entry));
}

const startOf = ({ startShowing }: StoredPost) => (startShowing ? Date.parse(startShowing) : Number.MAX_SAFE_INTEGER);

/** The number of posts with unread comments by others. */
export const unreadPosts = (asker: Asker): number =>
  may(asker.user, 'posts') ? readings(asker).filter((entry) => hasUnread(asker.store, entry)).length : 0;

/** The comments of a post. If they are switched off, there are none, so nothing is unread. */
const commentsOf = (store: Store, postId: number): readonly StoredComment[] =>
  posts(store).get(postId)!.allowComments ? postComments(store).by('postId', postId) : [];

const isUnread = (comment: StoredComment, reader: PostReader) =>
  comment.id > reader.readUpTo && comment.userId !== reader.userId;

const hasUnread = (store: Store, reader: PostReader) =>
  commentsOf(store, reader.postId).some((comment) => isUnread(comment, reader));

/** A post for one of its readers. Only the author sees who gets it. */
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
