/*
 * Stores comments on posts, passes them on to the readers at once and keeps track of what each has
 * read. The `reader` field has already turned the post id into the user's own entry, and refused
 * posts that they can't see, before a handler runs. Attached files are shared by the same rule:
 * whoever can see the post can open them.
 */
import { may } from '../../../src/app/core/session/rights.model.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { fileSharings, optionalFile } from '../files/uploads.service.ts';
import { findReader, isShownTo, reader, shownComment } from './feed.ts';
import { postComments, postReaders, posts } from './posts.service.ts';

const commentForm = {
  reader,
  parentId: field.id().optional().sentAs('parentCommunicationId').like(null),
  message: field.text(20_000).or(''),
  attachment: optionalFile,
  attachmentType: field.text(20).optional(),
};

export function addComments(server: Server): void {
  server.events.on('postItemComment', 'posts', commentForm, (call) => addComment(server, call));
  server.post('/posts/markPostCommentsAsRead', 'posts', { reader }, ({ store, sent: { reader } }) => {
    // The feed counts comments with a higher id than readUpTo as unread. After the comments 4, 9
    // and 12 it becomes 12, so 13 will be new; without comments it is 0.
    postReaders(store).update(reader.id, { readUpTo: postComments(store).by('postId', reader.postId).at(-1)?.id ?? 0 });
    return { status: 'saved' };
  });
  // Readers can belong to another customer than the author of the comment.
  fileSharings(server).push(
    (asker, fileName) =>
      may(asker.user, 'posts') &&
      postComments(asker.store)
        .by('attachment', fileName)
        .some(({ postId }) => findReader(asker, postId)),
  );
}

/** Adds a comment and sends it to all readers of the post, including its author. */
function addComment({ store, events }: Server, { user, sent }: Call<typeof commentForm>): void {
  // The reader entry only serves to find the post and isn't part of the stored comment.
  const { reader, ...form } = sent;
  const post = posts(store).get(reader.postId)!;
  if (!post.allowComments) throw new Refusal(400, "This post doesn't allow comments");
  if (!form.message && !form.attachment) throw new Refusal(400, '"message" is missing');
  const parent = postComments(store).get(form.parentId ?? 0);
  // Covers a parent that is gone and one that belongs to another post.
  if (form.parentId && parent?.postId !== post.id)
    throw new Refusal(404, 'Somebody has deleted the comment that you answer');
  if (postComments(store).get(parent?.parentId ?? 0)?.parentId) throw new Refusal(400, "You can't reply to a reply");
  const comment = postComments(store).insert({
    ...form,
    postId: post.id,
    userId: user.id,
    languageCode: user.languageCode,
    createdAt: new Date().toISOString(),
  });
  // Entries exist for readers outside the showing period too, so each is checked again before
  // sending.
  for (const { userId } of postReaders(store).by('postId', post.id)) {
    if (isShownTo(post, userId)) events.toUser(userId, 'posts', 'postItemComment', shownComment(store, comment));
  }
}
