/*
 * Connects the parts of guest messaging to the server. Setting up registers the placeholder
 * groups, then the endpoints that describe placeholders and option blocks, and then those for
 * lists, sending and attachments. Sample messages are offered separately to the platform.
 */
import type { Area } from '../../platform/area.ts';
import { field } from '../../platform/fields.ts';
import { addAttachmentMaking } from './attachments.ts';
import { addLists } from './lists.ts';
import { optionBlockIn } from './option-block.ts';
import { addTokens, contentMetadata } from './render.service.ts';
import { addSampleMessages } from './sample.ts';
import { addSending } from './sending.ts';
import { labelTokens } from './tokens/label-tokens.service.ts';
import { otherTokens } from './tokens/other-tokens.ts';
import { quickAnswerTokens } from './tokens/quick-answer-tokens.ts';
import { recordTokens } from './tokens/record-tokens.ts';

/** Messages to guests. Their placeholders are replaced, and they appear in the outbox and in the journey. */
export const guestMessagesArea: Area = {
  name: 'guest-messages',
  setUp(server) {
    const { store } = server;
    // Record and other tokens come as several groups and are spread, while labels and quick
    // answers give one group each. A new group must join this list to be registered.
    for (const group of [...recordTokens(store), labelTokens(store), ...otherTokens(store), quickAnswerTokens(store)])
      addTokens(server, group);
    server.get('/content/getContentMetadata', 'everyone', (call) => contentMetadata(server, call));
    const text = { templateText: field.html(2_000_000).or('') };
    server.post('/content/getOptionBlockMetaData', 'everyone', text, ({ sent }) => optionBlockIn(sent.templateText));
    addLists(server);
    addSending(server);
    addAttachmentMaking(server);
  },
  sample: addSampleMessages,
};
