import { htmlAsText } from '../../shared/html/html-text';
import { safeHtml } from '../../shared/html/safe-html';
import { linkToken } from '../content.model';
import type { AdditionalRecipient, CustomMessageData } from '../message.model';
import { channelParts } from '../stored-message.model';

export const Channel = { text: 2, email: 3, textAndEmail: 5 } as const;

const repliedMail = ({ journey, replyType }: CustomMessageData) => (replyType === 'message' ? journey : undefined);

/** The handed text goes where the customer's template has its first manual tag. */
function startText(message: string | undefined, template: string): string {
  if (!message) return template;
  return /\[manual\]/i.test(template) ? template.replace(/\[manual\]/i, () => message) : message;
}

/**
 * The server fills the tokens of a reply: one that an outsider has hidden in their mail would send them a report.
 * Tags inside its name don't hide it, since the editor drops empty ones.
 */
const withoutTokens = (quoted: string) => quoted.replace(/\[((?:[a-z]|<[^<>]*>)+[.|][^[\]]*)\]/gi, '($1)');

/** What the fields hold when the dialog opens. */
export function messageStart(data: CustomMessageData, template: unknown) {
  const mail = (repliedMail(data) ?? {}) as Record<string, string | null | undefined>;
  const recipients = ['emailRecipients', 'emailCCRecipients', 'emailBCCRecipients'].flatMap((list, index) =>
    (mail[list] ?? '')
      .split(',')
      .filter((username) => username.trim())
      .map((username): AdditionalRecipient => ({ username, messagerecipienttypeId: index + 1 })),
  );
  const quoted = withoutTokens(safeHtml(mail['emailText'] ?? ''));
  return {
    subject: withoutTokens(mail['emailSubject'] ?? ''),
    customMessage: quoted || startText(data.message, typeof template === 'string' ? template : ''),
    quoted,
    recipients,
  };
}

/** Never one that needs the guest's app. */
export function startChannel(data: CustomMessageData, override: unknown): { id: number | null; isFixed?: boolean } {
  const { defaultNotificationTypeId, MobilePhone, email } = data.guest;
  const preferred = [Number(defaultNotificationTypeId), Number(override)].find((id) => id && !channelParts(id).push);
  if (preferred) return { id: preferred };
  if (repliedMail(data)) return { id: Channel.email, isFixed: true };
  if (MobilePhone) return { id: email ? Channel.textAndEmail : Channel.text };
  return { id: email ? Channel.email : null };
}

export const placeholderList = (roomWord: string) =>
  Object.entries({
    'Minimum upgrade rate': '[guest.minimumUpgradeRate]',
    'Google Map Link': `[url]${linkToken('Google Map Link')}`,
    "Today's Weather": '[weather.today]',
    "Tomorrow's Weather": '[weather.tomorrow]',
    'Concierge Link': `[url]${linkToken('Concierge Link')}`,
    'Unsubscribe Link': `[url]${linkToken('Unsubscribe Link')}`,
    'Check in Link': `[url]${linkToken('Checkin')}`,
    [`${roomWord} upgrade Text`]: '[upgradeText.start]PLACE TEXT HERE[upgradeText.end]',
    "Sender's Email": '[sender.username]',
    "Sender's Name": '[sender.name]',
    "Sender's Phone": '[sender.mobile]',
  }).map(([text, value]) => ({ text, value }));

const tag = /<\/?[a-z][\w:-]*(?:\s[^<>]*)?\/?>/i;
const tagOrBracket = new RegExp(`${tag.source}|<`, 'gi');

/**
 * The editor's own line ends between tags are none of the writer's. In plain text a "<" that starts no tag is kept
 * as a sign, or a mail would swallow "<ann@example.com>".
 */
export function asEmailText(message: string, isRichText: boolean): string {
  const html = isRichText
    ? message.replace(/>\r?\n</g, '><')
    : message.replace(tagOrBracket, (found) => (found === '<' ? '&lt;' : found));
  return html.replace(/\r\n|\r|\n/g, '<br />');
}

/**
 * Gives what the message becomes when its channel changes: HTML for the editor, plain text for all others. Formatted text
 * that isn't edited as plain text comes back as it was. `quoted` is the HTML of the answered mail.
 */
export function followChannel(quoted: string) {
  let [html, text] = [quoted, withoutTokens(htmlAsText(quoted))];
  let wasRichText = false;
  return (message: string, isRichText: boolean): string => {
    if (wasRichText && !isRichText) [html, text] = [message, htmlAsText(message)];
    wasRichText = isRichText;
    if (!isRichText) return message === html ? text : message;
    if (message === text) return html;
    return tag.test(message) ? message : asEmailText(message, false);
  };
}
