import type { MessageRecipientKind } from '../../../src/app/guest-messages/stored-message.model.ts';
import type { Server } from '../../platform/server.ts';
import type { About } from '../guest-messages/render.service.ts';
import { sendStored } from '../guest-messages/send.service.ts';
import { storedMessages } from '../guest-messages/stored-messages.service.ts';
import type { StoredSurvey } from './surveys.service.ts';

const ofGuest: readonly MessageRecipientKind[] = ['guest', 'guestphone2', 'guestphone3', 'payee'];

/**
 * Sends the notification of a survey that staff have filled in. It goes to the recipients of its message, but never to the
 * guest. If it reaches nobody, returns the reason.
 */
export function notifyOfSurvey(
  server: Server,
  { sendSurveyNotification, customerMessageId }: StoredSurvey,
  about: About,
): string | undefined {
  const message = storedMessages(server.store).get(customerMessageId ?? 0);
  if (!sendSurveyNotification || !message) return undefined;
  const recipientList = message.recipientList.filter(({ type }) => !ofGuest.includes(type));
  const name = `The notification "${message.Description}" was not sent`;
  if (!recipientList.length) return `${name}: choose a colleague as the recipient of this message.`;
  const { success, fail } = sendStored(server, { ...message, recipientList }, about, { overrideSendLimit: true });
  return success.length ? undefined : `${name}. ${fail[0]?.message ?? 'It has no recipient'}.`;
}
