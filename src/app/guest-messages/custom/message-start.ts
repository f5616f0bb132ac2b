import { linkToken, withoutTokens } from '../../placeholders/placeholder.model';
import type { JourneyEntry } from '../../records/open-record.model';
import { htmlAsText } from '../../shared/html/html-text';
import { safeHtml } from '../../shared/html/safe-html';
import { asMarkup } from '../../shared/html/typed-text';
import type { AdditionalRecipient, CustomMessageData } from '../message.model';
import { channelParts } from '../stored-message.model';

export const Channel = { text: 2, email: 3, textAndEmail: 5 } as const;

const repliedMail = ({ journey, replyType }: CustomMessageData) => (replyType === 'message' ? journey : undefined);

/** The initial text. It replaces the first placeholder [manual] in the customer's template. */
function startText(message: string | undefined, template: string): string {
  if (!message) return template;
  return /\[manual\]/i.test(template) ? template.replace(/\[manual\]/i, () => message) : message;
}

const plain = (address: unknown) =>
  String(address ?? '')
    .trim()
    .toLowerCase();

/**
 * The recipients of the reply to an e-mail: its sender first, then its other recipients, but not the property's own addresses.
 * The guest is included only if they sent or received that e-mail. `toGuest` then selects them, instead of their address.
 */
function answeredTo(mail: JourneyEntry, guest: string, own: unknown[]) {
  const wentToGuest = Boolean(Number(mail.toGuest));
  const all = [mail.emailRecipients, mail.emailCCRecipients, mail.emailBCCRecipients].flatMap((list, index) =>
    (list ?? '').split(',').map((username): AdditionalRecipient => ({ username, messagerecipienttypeId: index + 1 })),
  );
  // An e-mail to the guest was sent by the property itself, so its sender is not a recipient.
  if (!wentToGuest) all.unshift({ username: mail.senderemail, messagerecipienttypeId: 1 });
  const known = new Set(['', guest, ...own.map(plain)]);
  return {
    toGuest: wentToGuest || (guest !== '' && all.some(({ username }) => plain(username) === guest)),
    recipients: all.filter(({ username }) => !known.has(plain(username)) && known.add(plain(username))),
  };
}

/** The initial values of the dialog. `own` are the property's own e-mail addresses. */
export function messageStart(data: CustomMessageData, template: unknown, own: unknown[] = []) {
  const mail = repliedMail(data);
  const quoted = withoutTokens(safeHtml(mail?.emailText ?? ''));
  return {
    subject: withoutTokens(mail?.emailSubject ?? ''),
    customMessage: quoted || startText(data.message, typeof template === 'string' ? template : ''),
    quoted,
    ...(mail ? answeredTo(mail, plain(data.guest.email), own) : { recipients: [], toGuest: !data.isForwarded }),
  };
}

/**
 * The initial channel. It is never one that needs the guest's app. `recipients` are those of the e-mail that is answered. If
 * there are any, the channel is always e-mail.
 */
export function startChannel(
  data: CustomMessageData,
  override: unknown,
  recipients: AdditionalRecipient[] = [],
): { id: number | null; isFixed?: boolean } {
  const { defaultNotificationTypeId, MobilePhone, email } = data.guest;
  if (recipients.length) return { id: Channel.email, isFixed: true };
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

/** The rich-text editor adds line breaks between tags, which are not part of the text. */
export function asEmailText(message: string, isRichText: boolean): string {
  const html = isRichText ? message.replace(/>\r?\n</g, '><') : asMarkup(message);
  return html.replace(/\r\n|\r|\n/g, '<br />');
}

/**
 * Creates a function that converts the message when the user changes the channel: HTML for the rich-text editor, plain text for
 * all others. If the plain text isn't edited, the former formatting is restored. `quoted` is the HTML of the e-mail that is
 * answered.
 */
export function followChannel(quoted: string) {
  let [html, text] = [quoted, withoutTokens(htmlAsText(quoted))];
  let wasRichText = false;
  return (message: string, isRichText: boolean): string => {
    if (wasRichText && !isRichText) [html, text] = [message, htmlAsText(message)];
    wasRichText = isRichText;
    if (!isRichText) return message === html ? text : message;
    if (message === text) return html;
    return asMarkup(message).includes('<') ? message : asEmailText(message, false);
  };
}
