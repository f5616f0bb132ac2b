import { may } from '../../../src/app/core/session/rights.model.ts';
import type { Area } from '../../platform/area.ts';
import { addGroupEvents } from './changes.ts';
import { members, topicFor } from './groups.ts';
import { addSampleGroups } from './sample.ts';
import { addTalkEvents } from './talk.ts';

/** The chat among staff of one customer. Only members of a group get its messages. */
export const internalChatArea: Area = {
  name: 'internal-chat',
  setUp(server) {
    const { store, events } = server;
    addGroupEvents(server);
    addTalkEvents(server);

    // Every console asks for the number of unread messages. Users without the right to chat get an empty list.
    events.on('getChatTopics', 'everyone', (call) => {
      const own = may(call.user, 'chat') ? members(store).by('userId', call.user.id) : [];
      call.reply(
        'sendChatTopics',
        own.map(({ groupId }) => topicFor(server, groupId, call.user.id)),
      );
    });

    events.onPresence((userId, customerId, online) =>
      events.toCustomer(customerId, 'userStatus', { userId, status: online ? 1 : 0 }, ({ user }) => may(user, 'chat')),
    );
  },
  sample: addSampleGroups,
};
