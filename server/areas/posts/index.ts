/*
 * Registers the addresses for reading, dismissing and sorting posts, and adds those for writing,
 * comments and answers from the neighbouring modules. The `reader` field turns a post id into the
 * user's own reader entry, so dismissing and sorting change that entry and leave the post as it is
 * for everybody else.
 */
import type { Area } from '../../platform/area.ts';
import { field } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import { addAnswering } from './answering.ts';
import { addComments } from './comments.ts';
import { feed, reader, shownPost, unreadPosts } from './feed.ts';
import { postReaders } from './posts.service.ts';
import { addSamplePosts } from './sample.ts';
import { addWriting } from './writing.ts';

/** Posts are news for staff. */
export const postsArea: Area = {
  name: 'posts',
  setUp(server) {
    // All users can ask, because notices about new reports arrive as posts. Users without the right to posts can read and
    // dismiss these.
    server.post('/posts/getPosts', 'everyone', { getcounts: field.flag() }, (call) =>
      call.sent.getcounts ? { newcomments: unreadPosts(call) } : feed(call),
    );
    const clearing = { reader, clearnotification: field.flag() };
    server.post('/posts/clearNotification', 'everyone', clearing, ({ store, sent }) => {
      postReaders(store).update(sent.reader.id, { clearnotification: sent.clearnotification });
      return { status: 'saved' };
    });
    server.get('/posts/getPost', 'posts', { reader }, ({ store, sent }) => shownPost(store, sent.reader));

    // Each reader has their own order.
    const orderedPosts = field.list({ reader, index: field.wholeNumber() });
    // The feed uses the position only after sticky and systemOrder. Posts without one count as -1,
    // so new posts stand ahead of position 0.
    server.post('/posts/sortPosts', 'posts', { orderedPosts }, ({ store, sent }) => {
      for (const { reader, index } of sent.orderedPosts) postReaders(store).update(reader.id, { position: index });
      return { status: 'saved' };
    });

    // These addresses exist so that the client gets a clear refusal with a reason.
    for (const address of ['/posts/translatePost', '/postsOpen/translatePostSurvey']) {
      server.post(address, 'posts', () => new Refusal(501, "This server can't translate"));
    }

    addWriting(server);
    addComments(server);
    addAnswering(server);
  },
  sample: addSamplePosts,
};
