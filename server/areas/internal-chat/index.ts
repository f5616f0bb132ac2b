import type { EventCall } from '../../platform/events.ts';
import { isOn, wholeNumber } from '../../platform/read.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Area } from '../../platform/area.ts';
import { addGroup, addMember, removeMember } from './changes.ts';
import { members, messages, ownMembership, shownMessage, topicFor } from './groups.ts';
import { addSampleGroups } from './sample.ts';
import { markRead, sendMessage } from './talk.ts';

/** Staff of one customer talk in groups; what happens in a group reaches its members alone. */
export const internalChatArea: Area = {
  name: 'internal-chat',
  setUp(server) {
    const { store, events } = server;
    const mayChat = ({ user }: Pick<EventCall, 'user'>) => isOn(user.security['chat']);
    const on = (event: string, handle: (call: EventCall) => void) =>
      events.on(event, 'everyone', (call) => {
        if (!mayChat(call)) throw new Refusal(403, 'You do not have the right to do this');
        handle(call);
      });

    server.post('/checkTopicUser', 'chat', (call) => ({
      member: ownMembership(store, call, wholeNumber(call.body['topicId'], 'topicId')).id,
    }));

    // Every console asks for its unread count, also that of a user who doesn't chat.
    events.on('getChatTopics', 'everyone', (call) => {
      const own = mayChat(call) ? members(store).by('userId', call.user.id) : [];
      call.reply(
        'sendChatTopics',
        own.map(({ groupId }) => topicFor(server, groupId, call.user.id)),
      );
    });
    on('communicationrequest', (call) => {
      const { groupId } = ownMembership(
        store,
        call,
        wholeNumber(call.data['communicationtopicId'], 'communicationtopicId'),
      );
      call.reply(
        'communication',
        messages(store)
          .by('groupId', groupId)
          .map((message) => shownMessage(server, message)),
      );
    });
    on('newcommunication', (call) => sendMessage(server, call));
    on('setlastreadcommunicationIdToMax', (call) => markRead(server, call));
    on('addChatTopic', (call) => addGroup(server, call));
    on('addUserToTopic', (call) => addMember(server, call));
    on('removeUserFromTopic', (call) => removeMember(server, call));

    events.onPresence((userId, customerId, online) =>
      events.toCustomer(customerId, 'userStatus', { userId, status: online ? 1 : 0 }),
    );
  },
  sample: addSampleGroups,
};
