import { may } from '../../../src/app/core/rights.model.ts';
import type { PostComment, PostItem } from '../../../src/app/posts/post.model.ts';
import { users, type User } from '../../platform/accounts.ts';
import type { Store } from '../../platform/store.ts';
import { fullName } from '../core/employee.service.ts';
import { postComments, postReaders, posts, type PostReader, type StoredComment } from './posts.service.ts';

/** What the user reads, newest first. Who may not open the feed still hears of new reports. */
export function feed(store: Store, user: User): PostItem[] {
  const mayRead = may(user, 'posts');
  return postReaders(store)
    .by('userId', user.id)
    .map((reader) => shownPost(store, reader))
    .filter(({ reportId }) => mayRead || reportId)
    .sort((one, other) => (other.startShowing ?? '').localeCompare(one.startShowing ?? ''));
}

/** On how many posts somebody else's comment waits to be read. */
export const unreadPosts = (store: Store, user: User): number =>
  may(user, 'posts')
    ? postReaders(store)
        .by('userId', user.id)
        .filter((reader) => hasUnread(store, reader)).length
    : 0;

const isUnread = (comment: StoredComment, reader: PostReader) =>
  comment.id > reader.readUpTo && comment.userId !== reader.userId;

const hasUnread = (store: Store, reader: PostReader) =>
  postComments(store)
    .by('postId', reader.postId)
    .some((comment) => isUnread(comment, reader));

function shownPost(store: Store, reader: PostReader): PostItem {
  const { id, ...post } = posts(store).get(reader.postId)!;
  const comments = postComments(store).by('postId', id);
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
    postItemId: id,
    userId: reader.userId,
    lnkpostitemcustomeruserId: reader.id,
    clearnotification: reader.clearnotification,
    commentAlert: comments.some((comment) => isUnread(comment, reader)),
    comments: answers(null),
  };
}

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
