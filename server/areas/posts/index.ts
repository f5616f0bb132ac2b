import type { Call } from '../../platform/endpoint.ts';
import { field } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Area } from '../../platform/area.ts';
import { feed, shownComment, unreadPosts } from './feed.ts';
import { postComments, postReaders, posts } from './posts.service.ts';
import { addSamplePosts } from './sample.ts';

/** A post's id is sent, the caller's entry among its readers is read. */
const reader = field
  .id()
  .map((postId, { store, user }) => {
    const own = postReaders(store)
      .by('userId', user.id)
      .find((entry) => entry.postId === postId);
    if (!own) throw new Refusal(404, 'There is no such post');
    return own;
  })
  .sentAs('postItemId');

const commentForm = {
  reader,
  parentId: field.id().optional().sentAs('parentCommunicationId').like(null),
  message: field.text(20_000).or(''),
  attachment: field.text(300).optional(),
  attachmentType: field.text(20).optional(),
};

/** The staff news feed. */
export const postsArea: Area = {
  name: 'posts',
  setUp(server) {
    const { store, events } = server;
    // Who may not open the feed still hears of new reports through it, and clears those notices.
    server.post('/posts/getPosts', 'everyone', { getcounts: field.flag() }, ({ user, sent }) =>
      sent.getcounts ? { newcomments: unreadPosts(store, user) } : feed(store, user),
    );
    server.post('/posts/clearNotification', 'everyone', { reader, clearnotification: field.flag() }, ({ sent }) => {
      postReaders(store).update(sent.reader.id, { clearnotification: sent.clearnotification });
      return { status: 'saved' };
    });
    server.post('/posts/markPostCommentsAsRead', 'posts', { reader }, ({ sent: { reader } }) => {
      postReaders(store).update(reader.id, {
        readUpTo: postComments(store).by('postId', reader.postId).at(-1)?.id ?? 0,
      });
      return { status: 'saved' };
    });
    events.on('postItemComment', 'posts', commentForm, (call) => addComment(server, call));
  },
  sample: addSamplePosts,
};

/** A comment goes to everybody who reads the post, its author too. */
function addComment({ store, events }: Server, { user, sent }: Call<typeof commentForm>): void {
  const { reader, ...form } = sent;
  const { postId } = reader;
  if (!posts(store).get(postId)!.allowComments) throw new Refusal(400, 'This post takes no comments');
  if (!form.message && !form.attachment) throw new Refusal(400, '"message" is missing');
  if (form.parentId && postComments(store).get(form.parentId)?.postId !== postId) {
    throw new Refusal(404, 'The comment that this answers is not there');
  }
  const comment = postComments(store).insert({
    ...form,
    postId,
    userId: user.id,
    languageCode: user.languageCode,
    createdAt: new Date().toISOString(),
  });
  for (const { userId } of postReaders(store).by('postId', postId)) {
    events.toUser(userId, 'posts', 'postItemComment', shownComment(store, comment));
  }
}
