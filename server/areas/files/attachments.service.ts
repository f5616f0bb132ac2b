import { Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';

import { may } from '../../../src/app/core/session/rights.model.ts';
import { customers } from '../../platform/accounts.ts';
import { Download } from '../../platform/download.ts';
import { field } from '../../platform/fields.ts';
import { Owned, type Asker } from '../../platform/owned.ts';
import { readerOf, type Requester } from '../../platform/confined.ts';
import { pdfFromHtml } from '../../platform/pdf.ts';
import { perServer } from '../../platform/per-server.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { companyLimit } from '../record-views/record-view.service.ts';

/** A file that is attached to messages. */
export interface MessageAttachment extends Stored {
  customerId: number;
  /** The user who uploaded the file. */
  userId?: number;
  /** The name of the file in the file store. */
  storedName?: string;
  /** Instead of a stored file: an HTML page. Its PDF is drawn when somebody opens the attachment. */
  html?: string;
  /** The invoice that this page shows. Later changes of the invoice don't change the page. */
  invoiceId?: number;
  fileName: string;
}

export const messageAttachments = (store: Store) => store.collection<MessageAttachment>('messageAttachments');

/**
 * The attachments that a user may download. An attachment can be sent to several stays, so it isn't checked against a single
 * one: the user needs the right to messages or to all journeys, without a limit to a company. Everybody can download their own
 * uploads.
 */
export const ownAttachments = new Owned('attachment', messageAttachments, {
  name: ({ fileName }) => fileName,
  reach: (asker) => {
    const { user } = asker;
    const all = may(user, ['manage', 'admin', 'recordJourney']) && !companyLimit(asker);
    return ({ userId }) => all || userId === user.id;
  },
});

type Shows = (asker: Asker, attachmentId: number) => boolean;
const showers = perServer((): Shows[] => []);

/**
 * Registers a test whether a user may see a message with this attachment, and so download it. Areas call it in their `setUp`.
 */
export function allowDownloads(server: Server, shows: Shows): void {
  showers(server).push(shows);
}

/** Adds a PDF attachment from an HTML page, such as a filled-in document, an invoice or a survey. */
export function attachPage(
  store: Store,
  page: { customerId: number; userId?: number; fileName: string; html: string; invoiceId?: number },
) {
  const fileName = `${page.fileName.replace(/\.pdf$/i, '')}.pdf`;
  return { messageAttachmentId: messageAttachments(store).insert({ ...page, fileName }).id, fileName };
}

/**
 * The address of the customer's logo in such a page. The picture itself is put in when the PDF is drawn, so that not every page
 * stores it.
 */
export const logoAddress = 'customer-logo';

async function withLogo({ store, files }: Server, { customerId, html = '' }: MessageAttachment): Promise<string> {
  const logo = files.find(customers(store).get(customerId)!.logo);
  if (!logo || !html.includes(`"${logoAddress}"`)) return html;
  const contents = await buffer(files.read(logo));
  return html.replace(`"${logoAddress}"`, `"data:${logo.mediaType};base64,${contents.toString('base64')}"`);
}

export async function downloadOf(
  server: Server,
  attachment: MessageAttachment | undefined,
  reader: Requester,
): Promise<Download> {
  if (attachment?.html !== undefined) {
    const pdf = await pdfFromHtml(reader, await withLogo(server, attachment), { title: attachment.fileName });
    return new Download(pdf, server.files.headers({ mediaType: 'application/pdf', originalName: attachment.fileName }));
  }
  const file = server.files.find(attachment?.storedName ?? '');
  if (!file) throw new Refusal(404, 'There is no such attachment');
  return server.files.download(file);
}

const customerAttachments = new Owned('attachment', messageAttachments);

const upload = {
  fileName: field.text(255),
  fileData: field
    .text(30_000_000)
    .map((text) => Buffer.from(text, 'base64'))
    .must('the contents as base64 text', (contents) => contents.length)
    .like('YQ=='),
};

export function addAttachmentEndpoints(server: Server): void {
  const { store, files } = server;

  server.post('/messageAttachment/addMessageAttachment', 'everyone', upload, async ({ sent, user }) => {
    const { customerId } = user;
    const { fileName, fileData } = sent;
    const file = await files.save(Readable.from([fileData]), { originalName: fileName, customerId, secure: true });
    return () => {
      const { id } = messageAttachments(store).insert({
        customerId,
        userId: user.id,
        storedName: file.fileName,
        fileName,
      });
      return { messageAttachmentId: id, fileName };
    };
  });

  const attachment = field.record(customerAttachments).sentAs('messageAttachmentId');
  server.post('/messageAttachment/downloadAttachment', 'everyone', { attachment }, async (call) => {
    const { id } = call.sent.attachment;
    const isShown = ownAttachments.find(call, id) || showers(server).some((shows) => shows(call, id));
    const download = await downloadOf(server, isShown ? call.sent.attachment : undefined, readerOf(call));
    return () => download;
  });
}
