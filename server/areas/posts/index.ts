import type { EventCall } from '../../platform/events.ts';
import { isOn, optionalNumber, optionalText, text, wholeNumber } from '../../platform/read.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import type { Area } from '../../platform/area.ts';
import { feed, shownComment, unreadPosts } from './feed.ts';
import { postComments, postReaders, posts } from './posts.service.ts';
import { addSamplePosts } from './sample.ts';

/** The staff news feed. */
export const postsArea: Area = {
  name: 'posts',
  setUp(server) {
    const { store, events } = server;
    server.post('/posts/getPosts', 'everyone', ({ user, body }) =>
      isOn(body['getcounts']) ? { newcomments: unreadPosts(store, user) } : feed(store, user),
    );
    server.post('/posts/clearNotification', 'everyone', ({ user, body }) => {
      const reader = readerOf(store, user.id, body['postItemId']);
      postReaders(store).update(reader.id, { clearnotification: isOn(body['clearnotification']) ? 1 : 0 });
      return { status: 'saved' };
    });
    server.post('/posts/markPostCommentsAsRead', 'everyone', ({ user, body }) => {
      const reader = readerOf(store, user.id, body['postItemId']);
      postReaders(store).update(reader.id, {
        readUpTo: postComments(store).by('postId', reader.postId).at(-1)?.id ?? 0,
      });
      return { status: 'saved' };
    });
    events.on('postItemComment', 'everyone', (call) => addComment(server, call));
  },
  sample: addSamplePosts,
};

/** A comment goes to everybody who reads the post, its author too. */
function addComment({ store, events }: Server, { user, data }: EventCall): void {
  if (!isOn(user.security['posts'])) throw new Refusal(403, 'You do not have the right to do this');
  const { postId } = readerOf(store, user.id, data['postItemId']);
  if (!posts(store).get(postId)!.allowComments) throw new Refusal(400, 'This post takes no comments');
  const parentId = optionalNumber(data['parentCommunicationId'], 'parentCommunicationId') ?? null;
  if (parentId !== null && postComments(store).get(parentId)?.postId !== postId) {
    throw new Refusal(404, 'The comment that this answers is not there');
  }
  const attachment = optionalText(data['attachment'], 'attachment', 300) ?? null;
  const comment = postComments(store).insert({
    postId,
    parentId,
    userId: user.id,
    message: attachment
      ? (optionalText(data['message'], 'message', 20_000) ?? '')
      : text(data['message'], 'message', 20_000),
    attachment,
    attachmentType: optionalText(data['attachmentType'], 'attachmentType', 20) ?? null,
    languageCode: user.languageCode,
    createdAt: new Date().toISOString(),
  });
  for (const { userId } of postReaders(store).by('postId', postId)) {
    events.toUser(userId, 'postItemComment', shownComment(store, comment));
  }
}

function readerOf(store: Store, userId: number, postItemId: unknown) {
  const postId = wholeNumber(postItemId, 'postItemId');
  const reader = postReaders(store)
    .by('userId', userId)
    .find((entry) => entry.postId === postId);
  if (!reader) throw new Refusal(404, 'There is no such post');
  return reader;
}
