import { linkToken, withoutTokens } from '../../placeholders/placeholder.model';
import type { JourneyEntry } from '../../records/open-record.model';
import { htmlAsText } from '../../shared/html/html-text';
import { safeHtml } from '../../shared/html/safe-html';
import { asMarkup } from '../../shared/html/typed-text';
import type { AdditionalRecipient, CustomMessageData } from '../message.model';
import { channelParts } from '../stored-message.model';

export const Channel = { text: 2, email: 3, textAndEmail: 5 } as const;

const repliedMail = ({ journey, replyType }: CustomMessageData) => (replyType === 'message' ? journey : undefined);

/** The handed text goes where the customer's template has its first manual tag. */
function startText(message: string | undefined, template: string): string {
  if (!message) return template;
  return /\[manual\]/i.test(template) ? template.replace(/\[manual\]/i, () => message) : message;
}

const plain = (address: unknown) =>
  String(address ?? '')
    .trim()
    .toLowerCase();

/**
 * Who gets the answer to a mail: its sender first, then its other addressees, but none of our own addresses. The guest
 * is among them only where the mail came from or went to the guest, and then as the record's guest, not by an address.
 */
function answeredTo(mail: JourneyEntry, guest: string, own: unknown[]) {
  const wentToGuest = Boolean(Number(mail.toGuest));
  const all = [mail.emailRecipients, mail.emailCCRecipients, mail.emailBCCRecipients].flatMap((list, index) =>
    (list ?? '').split(',').map((username): AdditionalRecipient => ({ username, messagerecipienttypeId: index + 1 })),
  );
  // What went to the guest was written by us.
  if (!wentToGuest) all.unshift({ username: mail.senderemail, messagerecipienttypeId: 1 });
  const known = new Set(['', guest, ...own.map(plain)]);
  return {
    toGuest: wentToGuest || (guest !== '' && all.some(({ username }) => plain(username) === guest)),
    recipients: all.filter(({ username }) => !known.has(plain(username)) && known.add(plain(username))),
  };
}

/** What the fields hold when the dialog opens. `own` are the addresses at which the house gets its mail. */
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

/** Never one that needs the guest's app. `recipients` are those of the answered mail: nothing but a mail reaches them. */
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

/** The editor's own line ends between tags are none of the writer's. */
export function asEmailText(message: string, isRichText: boolean): string {
  const html = isRichText ? message.replace(/>\r?\n</g, '><') : asMarkup(message);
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
    return asMarkup(message).includes('<') ? message : asEmailText(message, false);
  };
}
