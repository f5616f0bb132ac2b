import { createRequire } from 'node:module';
import type * as MsgReader from '@kenjiuno/msgreader';
import type { Address } from 'postal-mime';

import { textAsHtml } from '../../platform/html.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { RequestCall, Server } from '../../platform/server.ts';
import { addToJourney } from './journey.service.ts';
import { readSubject } from './notes.ts';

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

/** Adds a mail, as the file that a mail program saves, to the journey of a stay, a contact or a room. */
export async function importEmail(server: Server, call: RequestCall) {
  const { http, customer, user } = call;
  if (!http.isMultipart()) throw new Refusal(400, 'Send the mail as a form with the field "file"');
  const body: Record<string, unknown> = {};
  let file: Buffer | undefined;
  for await (const part of http.parts({ limits: { fileSize: 20_000_000 } })) {
    if (part.type === 'file') file = await part.toBuffer();
    else body[part.fieldname] = part.value;
  }
  const subject = readSubject(server, { body, customer });
  const mail = file && (await (body['type'] === 'outlook' ? readOutlook(file) : readMime(file)).catch(() => undefined));
  if (!mail?.from && !mail?.subject) throw new Refusal(400, 'This file holds no e-mail');

  const details = {
    message: 'Imported email',
    emailSubject: mail.subject,
    emailText: mail.text,
    sendAsName: mail.fromName || mail.from,
    senderemail: mail.from,
    emailRecipients: mail.to.join(', '),
    messageDelivered: mail.sentAt.toISOString(),
    toGuest: 0,
  };
  return () => {
    addToJourney(
      server,
      ...subject,
      { customerId: customer.id, type: 'message', timestamp: mail.sentAt.toISOString(), details },
      user,
    );
    return { status: 'imported' };
  };
}

async function readMime(file: Buffer): Promise<Mail> {
  // Both readers are large and seldom needed: they load with the first mail.
  const { default: PostalMime } = await import('postal-mime');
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

async function readOutlook(file: Buffer): Promise<Mail> {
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
