import { isUtf8 } from 'node:buffer';
import { createRequire } from 'node:module';
import type * as MsgReader from '@kenjiuno/msgreader';
import PostalMime, { type Address } from 'postal-mime';

import { textAsHtml, withoutHandlers } from '../../platform/html.ts';
import { Refusal } from '../../platform/refusal.ts';

const require = createRequire(import.meta.url);

interface MailFile {
  fileName: string;
  contents: Buffer;
  /** The id by which the text refers to an embedded picture. */
  contentId?: string;
  mediaType?: string;
}

interface Mail {
  subject: string;
  /** HTML */
  text: string;
  from: string;
  fromName: string;
  to: string[];
  cc: string[];
  sentAt: Date;
  files: MailFile[];
}

// The limit in characters. The whole text is sent each time that somebody opens the journey.
const longestText = 2_000_000;
const picturesInText = 300_000;
const mostFiles = 100;

/** Reads an e-mail file. It runs in a separate process with limits, because a manipulated file can cause an endless loop. */
export default async function readMail(file: Buffer, outlook: boolean): Promise<Mail> {
  const mail = outlook ? readOutlook(file) : await readMime(withSoundHeaders(file));
  if (!mail.from && !mail.fromName && !mail.subject) throw new Error('Neither sender nor subject');
  if (mail.text.length > longestText || mail.files.length > mostFiles)
    throw new Refusal(413, 'This e-mail is too long for the journey. Add its file to a note instead.');
  return withPicturesInText(mail);
}

/**
 * Removes invalid header lines. The parser would otherwise treat everything after them as text, including sender and subject.
 */
function withSoundHeaders(file: Buffer): Buffer {
  const text = file.toString('latin1').replace(/^(\xef\xbb\xbf)?\s*/, '');
  const end = text.search(/\n\r?\n|$/);
  const headers = text
    .slice(0, end)
    .split('\n')
    .filter((line) => /^([\t ]|[!-9;-~]+ *:)/.test(line));
  return Buffer.from(headers.join('\n') + text.slice(end), 'latin1');
}

async function readMime(file: Buffer): Promise<Mail> {
  let mail = await PostalMime.parse(file);
  // Old programs don't declare the character set of Western European letters.
  if (!isUtf8(file)) {
    const western = await PostalMime.parse(new TextDecoder('windows-1252').decode(file));
    const garbled = (['subject', 'html', 'text', 'from', 'to', 'cc'] as const).filter((part) =>
      JSON.stringify(mail[part] ?? '').includes('\uFFFD'),
    );
    mail = { ...mail, ...Object.fromEntries(garbled.map((part) => [part, western[part]])) };
  }
  const addresses = (list: Address[] = []): string[] =>
    list.flatMap((entry) => entry.address ?? addresses(entry.group));
  return {
    subject: mail.subject ?? '',
    text: mail.html || textAsHtml(mail.text ?? ''),
    from: mail.from?.address ?? '',
    fromName: mail.from?.name ?? '',
    to: addresses(mail.to),
    cc: addresses(mail.cc),
    sentAt: readDate(mail.date),
    files: mail.attachments.map(({ filename, content, contentId, mimeType }) => ({
      fileName: filename || (mimeType === 'message/rfc822' ? 'message.eml' : 'attachment'),
      contents: Buffer.from(content as ArrayBuffer),
      contentId: contentId?.replace(/^<|>$/g, ''),
      mediaType: mimeType,
    })),
  };
}

function readOutlook(file: Buffer): Mail {
  const { default: OutlookFile } = require('@kenjiuno/msgreader') as typeof MsgReader;
  const open = (ansiEncoding?: string) => {
    const reader = new OutlookFile(file.buffer.slice(file.byteOffset, file.byteOffset + file.length) as ArrayBuffer);
    reader.parserConfig = { ansiEncoding };
    return reader;
  };
  const reader = open(charsetOf(open().getFileData().messageCodepage));
  const mail = reader.getFileData();
  const addresses = (copies: boolean) =>
    (mail.recipients ?? [])
      .filter(({ recipType = 'to' }) => recipType === (copies ? 'cc' : 'to'))
      .map(({ smtpAddress, email, name }) => smtpAddress ?? email ?? name ?? '');
  const html = mail.bodyHtml ?? (mail.html && new TextDecoder(charsetOf(mail.internetCodepage)).decode(mail.html));
  if (!html && !mail.body && mail.compressedRtf)
    throw new Refusal(
      400,
      "The text of this e-mail is in a format that can't be read. Save it as an .eml file instead.",
    );
  // For a linked file, the e-mail contains only its name. Leave it out.
  const held = (mail.attachments ?? []).filter(
    ({ dataId, innerMsgContent }) => dataId !== undefined || innerMsgContent,
  );
  return {
    subject: mail.subject ?? '',
    text: html || textAsHtml(mail.body ?? ''),
    // For colleagues, the sender can be a path in the company directory instead of an e-mail address.
    from: [mail.senderSmtpAddress, mail.senderEmail].find((address) => address?.includes('@')) ?? '',
    fromName: mail.senderName ?? '',
    to: addresses(false),
    cc: addresses(true),
    sentAt: readDate(mail.messageDeliveryTime ?? mail.clientSubmitTime),
    files: held.map((attachment) => {
      const { fileName, content } = reader.getAttachment(attachment);
      const { pidContentId: contentId, attachMimeTag: mediaType } = attachment;
      return { fileName: fileName || 'attachment', contents: Buffer.from(content), contentId, mediaType };
    }),
  };
}

const charsets: Record<number, string> = {
  932: 'shift_jis',
  936: 'gbk',
  949: 'euc-kr',
  950: 'big5',
  20866: 'koi8-r',
  28592: 'iso-8859-2',
  28595: 'iso-8859-5',
  28597: 'iso-8859-7',
  28605: 'iso-8859-15',
  65001: 'utf-8',
};

/** The name of a character set by its Windows code page. */
const charsetOf = (codepage = 1252): string =>
  charsets[codepage] ?? `windows-${codepage >= 1250 && codepage <= 1258 ? codepage : 1252}`;

/** Puts embedded pictures, such as logos, into the text. Pictures that are too large stay attachments. */
function withPicturesInText(mail: Mail): Mail {
  let [text, room] = [withoutHandlers(mail.text), picturesInText];
  const files = mail.files.filter(({ contentId, mediaType = '', contents }) => {
    const pieces = contentId ? text.split(`cid:${contentId}`) : [];
    const size = contents.length * (pieces.length - 1);
    if (size <= 0 || size > room || !/^image\/(png|jpeg|gif|webp)$/.test(mediaType)) return true;
    room -= size;
    text = pieces.join(`data:${mediaType};base64,${contents.toString('base64')}`);
    return false;
  });
  return { ...mail, text, files };
}

/** The date of an e-mail. If it is missing or in the future, the present time is used. */
function readDate(text: string | undefined): Date {
  const date = new Date(text ?? '');
  return date.getTime() < Date.now() ? date : new Date();
}
