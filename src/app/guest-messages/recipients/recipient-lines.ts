import type { AdditionalRecipient, MessagePreview, PreviewRecipient } from '../message.model';

/** The choices of the field "Email type". */
export const emailTypes = ['To', 'CC', 'BCC'].map((text, index) => ({ text, value: String(index + 1) }));

function withType(text: string, { messagerecipienttypeId }: AdditionalRecipient): string {
  const type = emailTypes.find(({ value }) => value === String(messagerecipienttypeId));
  return type ? `${text} (${type.text})` : text;
}

const present = (...lines: unknown[]) =>
  lines.filter((line): line is string => typeof line === 'string' && line !== '');

export function additionalLines(one: AdditionalRecipient): string[] {
  const lines = present(one.username && withType(one.username, one), one.mobile);
  return lines.length ? lines : ['Recipient without an address'];
}

export function previewLines(one: PreviewRecipient, preview: MessagePreview, guestWord: string): string[] {
  const phone = one.recipientisguestphone2 ? '[2nd #]' : one.recipientisguestphone3 ? '[3rd #]' : '';
  const lines = present(
    one.recipientIsGuest && withType(present(guestWord, phone, one.name && `(${one.name})`).join(' '), one),
    one.recipientispayee && withType(one.email || one.name || 'Payee', one),
    preview.sendEmailMessage && one.username && withType(one.username, one),
    (preview.sendTextMessage || preview.sendFaxMessage) && one.mobile,
  );
  // A recipient whom the message can't reach by any of its channels is listed too.
  return lines.length ? lines : additionalLines(one);
}
