import { createRequire } from 'node:module';
import type * as MsgReader from '@kenjiuno/msgreader';
import PostalMime, { type Address } from 'postal-mime';

import { textAsHtml } from '../../platform/html.ts';

const require = createRequire(import.meta.url);

interface Mail {
  subject: string;
  /** HTML */
  text: string;
  from: string;
  fromName: string;
  to: string[];
  sentAt: Date;
}

/** Runs confined: a file that is made for it sends the readers round in circles. */
export default async function readMail(file: Buffer, outlook: boolean): Promise<Mail> {
  const mail = outlook ? readOutlook(file) : await readMime(file);
  if (!mail.from && !mail.subject) throw new Error('Neither sender nor subject');
  return mail;
}

async function readMime(file: Buffer): Promise<Mail> {
  const { subject, html, text, from, to, date } = await PostalMime.parse(file);
  const addresses = (list: Address[] = []): string[] =>
    list.flatMap((entry) => entry.address ?? addresses(entry.group));
  return {
    subject: subject ?? '',
    text: html ?? textAsHtml(text ?? ''),
    from: from?.address ?? '',
    fromName: from?.name ?? '',
    to: addresses(to),
    sentAt: readDate(date),
  };
}

function readOutlook(file: Buffer): Mail {
  const { default: OutlookFile } = require('@kenjiuno/msgreader') as typeof MsgReader;
  const mail = new OutlookFile(
    file.buffer.slice(file.byteOffset, file.byteOffset + file.length) as ArrayBuffer,
  ).getFileData();
  return {
    subject: mail.subject ?? '',
    text: mail.bodyHtml ?? textAsHtml(mail.body ?? ''),
    from: mail.senderSmtpAddress ?? mail.senderEmail ?? '',
    fromName: mail.senderName ?? '',
    to: (mail.recipients ?? []).map(({ smtpAddress, email, name }) => smtpAddress ?? email ?? name ?? ''),
    sentAt: readDate(mail.messageDeliveryTime ?? mail.clientSubmitTime),
  };
}

/** A mail without a readable date counts as sent now. */
function readDate(text: string | undefined): Date {
  const date = new Date(text ?? '');
  return Number.isNaN(date.getTime()) ? new Date() : date;
}
