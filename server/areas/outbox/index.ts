/*
 * Shows the messages in the outbox as a web page or as plain data, hands out their attachments and
 * takes answers in the name of the guest. Every route calls admit before it reads or changes
 * anything. The text that admit returns is carried on through the links, the forms and the
 * redirect, so that someone who came with the key keeps their access from one request to the next.
 */
import type { FastifyRequest } from 'fastify';

import type { Area } from '../../platform/area.ts';
import { tokenDigest } from '../../platform/credentials.ts';
import { field } from '../../platform/fields.ts';
import { escapeHtml } from '../../platform/html.ts';
import type { Letter } from '../../platform/outbox.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { downloadOf, messageAttachments } from '../files/attachments.service.ts';

/**
 * The key may be left out, so that a request without one still reaches admit, which can let it in
 * by its machine.
 */
const withKey = { key: field.text().or('') };
const ofAttachment = { ...withKey, id: field.id(), attachmentId: field.id() };
const answerForm = { ...withKey, id: field.id(), text: field.text(1500) };

/** The outbox page shows all messages that guests and users would have received. */
export const outboxArea: Area = { name: 'outbox', setUp: addOutboxPage };

function addOutboxPage(server: Server): void {
  const { outbox, store } = server;

  /**
   * Allows access from this machine, or with the key, because the page shows sign-in codes. Returns what must be added to the
   * links of the page.
   */
  const admit = (request: FastifyRequest, key: string): string => {
    // The key is tried first, so a local request that brings the right one keeps it in its links.
    // A local request with a wrong key still gets in, but without a suffix. Only a key that has
    // matched is ever put into the page.
    if (tokenDigest(key) === tokenDigest(outbox.key)) return `?key=${key}`;
    if (isThisMachine(request)) return '';
    throw new Refusal(403, 'From another machine, open the outbox with the key that the server printed at its start');
  };

  server.open('GET', '/outbox', withKey, ({ http, reply, sent }) => {
    const key = admit(http, sent.key);
    const letters = outbox.newestFirst();
    // Scripts and tests that don't ask for HTML get the letters themselves.
    if (!http.headers.accept?.includes('text/html')) return letters;
    // The policy blocks scripts and outside content, and leaves only inline styles and forms to
    // this server. Without the referrer header, a website opened from a message would learn the
    // page's address, which can contain the key.
    return reply
      .type('text/html; charset=utf-8')
      .header('content-security-policy', "default-src 'none'; style-src 'unsafe-inline'; form-action 'self'")
      .header('referrer-policy', 'no-referrer')
      .send(page(letters, key));
  });

  server.open('GET', '/outbox/:id/attachments/:attachmentId', ofAttachment, async ({ http, reply, sent }) => {
    admit(http, sent.key);
    // The attachment must belong to the letter in the address. Otherwise downloadOf gets
    // undefined, even if an attachment with this id exists.
    const isSent = outbox
      .find(sent.id)
      ?.attachments?.some((attachment) => attachment.messageAttachmentId === sent.attachmentId);
    const download = await downloadOf(server, isSent ? messageAttachments(store).get(sent.attachmentId) : undefined, {
      who: 'outbox',
    });
    return reply.headers(download.headers).send(download.contents);
  });

  server.open('POST', '/outbox/:id/answer', answerForm, ({ http, reply, sent }) => {
    const key = admit(http, sent.key);
    store.transaction(() => outbox.answer(sent.id, sent.text));
    // The status 303 makes the browser fetch the page with GET, so reloading it doesn't send the
    // answer a second time.
    return http.headers.accept?.includes('text/html')
      ? reply.redirect(`/outbox${key}`, 303)
      : { data: { status: 'taken' } };
  });
}

/** Checks the host name too. A proxy on this machine, or a foreign website whose name points to it, uses another one. */
const isThisMachine = ({ ip, hostname }: FastifyRequest) =>
  ['127.0.0.1', '::1', '::ffff:127.0.0.1'].includes(ip) && ['127.0.0.1', '[::1]', 'localhost'].includes(hostname);

/**
 * Escaping has to come first, as it would otherwise destroy the added tags. The last character of
 * an address can't be a full stop, comma, semicolon or closing bracket, so the punctuation that
 * ends a sentence stays outside the link.
 */
const withLinks = (raw: string) =>
  escapeHtml(raw).replace(/https?:\/\/[^\s<]+[^\s<.,;)]/g, (address) => `<a href="${address}">${address}</a>`);

/**
 * The receiver, sender, subject, text and file names are escaped because they can hold what people
 * typed. Times appear in the time zone of the server. The form is there only for letters that have
 * an `answer`.
 */
function page(letters: Letter[], key: string): string {
  const entries = letters.map(
    ({ id, channel, to, from, sentAt, subject, text, attachments = [], answer }) => `
      <article>
        <header><b>${channel}</b> to ${escapeHtml(to)}${from ? ` from ${escapeHtml(from)}` : ''} <time>${new Date(sentAt).toLocaleString('en')}</time></header>
        ${subject ? `<h2>${escapeHtml(subject)}</h2>` : ''}
        <p>${withLinks(text)}</p>
        ${attachments.map((attachment) => `<p>Attached: <a href="/outbox/${id}/attachments/${attachment.messageAttachmentId}${key}">${escapeHtml(attachment.fileName)}</a></p>`).join('')}
        ${answer ? `<form method="post" action="/outbox/${id}/answer${key}"><input name="text" placeholder="Answer as the guest" aria-label="Answer" required maxlength="1500"><button>Send</button></form>` : ''}
      </article>`,
  );
  return `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>Outbox</title>
<style>
  body { font: 15px/1.5 system-ui, sans-serif; max-width: 44rem; margin: 2rem auto; padding: 0 1rem; color: #1c2430; background: #f5f7f9 }
  article { background: #fff; border: 1px solid #dde3e9; border-radius: 8px; padding: .75rem 1rem; margin: .75rem 0 }
  header { color: #5a6675 } time { float: right }
  h2 { font-size: 1rem; margin: .5rem 0 0 } p { margin: .5rem 0 0; white-space: pre-wrap; overflow-wrap: anywhere }
  form { display: flex; gap: .5rem; margin-top: .75rem } input { flex: 1 } input, button { font: inherit; padding: .3rem .6rem }
</style>
<h1>Outbox</h1>
<p>Every message, mail and code that the local server "sent", newest first. Reload the page for new ones.</p>
${entries.join('') || '<p>Nothing has been sent yet.</p>'}
</html>`;
}
