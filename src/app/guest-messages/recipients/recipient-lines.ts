/*
 * Turns a recipient into the lines of text that stand for them in a list. The exported functions
 * gather candidate lines, let `present` drop the unusable ones and let `withType` add the e-mail
 * type. `previewLines` falls back to `additionalLines`, which returns at least one line, so a
 * caller can rely on a first line.
 */
import type { AdditionalRecipient, MessagePreview, PreviewRecipient } from '../message.model';

/** The choices of the field "Email type". */
export const emailTypes = ['To', 'CC', 'BCC'].map((text, index) => ({ text, value: String(index + 1) }));

/**
 * Both sides are compared as text because the choices hold their values as strings. The id 2 turns
 * "Ann" into "Ann (CC)", and an unknown id leaves the text as it is.
 */
function withType(text: string, { messagerecipienttypeId }: AdditionalRecipient): string {
  const type = emailTypes.find(({ value }) => value === String(messagerecipienttypeId));
  return type ? `${text} (${type.text})` : text;
}

/**
 * A failed condition such as `a && b` arrives here as false, null or undefined and is dropped, so
 * callers can list optional lines without branching.
 */
const present = (...lines: unknown[]) =>
  lines.filter((line): line is string => typeof line === 'string' && line !== '');

export function additionalLines(recipient: AdditionalRecipient): string[] {
  const lines = present(recipient.username && withType(recipient.username, recipient), recipient.mobile);
  return lines.length ? lines : ['Recipient without an address'];
}

export function previewLines(recipient: PreviewRecipient, preview: MessagePreview, guestWord: string): string[] {
  const phone = recipient.recipientisguestphone2 ? '[2nd #]' : recipient.recipientisguestphone3 ? '[3rd #]' : '';
  const lines = present(
    recipient.recipientIsGuest &&
      withType(present(guestWord, phone, recipient.name && `(${recipient.name})`).join(' '), recipient),
    recipient.recipientispayee && withType(recipient.email || recipient.name || 'Payee', recipient),
    preview.sendEmailMessage && recipient.username && withType(recipient.username, recipient),
    (preview.sendTextMessage || preview.sendFaxMessage) && recipient.mobile,
  );
  // A recipient whom the message can't reach by any of its channels is listed too.
  return lines.length ? lines : additionalLines(recipient);
}
