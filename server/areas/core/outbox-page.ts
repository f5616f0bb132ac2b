/*
 * Shows the messages in the outbox and lets a reader answer them as the guest. Both routes serve
 * two kinds of client: a browser, recognised by text/html in its Accept header, gets a page or a
 * redirect, and others get data. The page is built as one string, so free text from a message has
 * to be escaped on its way in.
 */
import { escapeHtml } from '../../platform/html.ts';
import type { Letter } from '../../platform/outbox.ts';
import { record, text, wholeNumber } from '../../platform/read.ts';
import type { Server } from '../../platform/server.ts';

/** The other side of every message: what guests and users would find on their phones and in their mail. */
export function addOutboxPage(server: Server): void {
  const { outbox, store } = server;

  server.open('GET', '/outbox', (request, reply) => {
    const letters = outbox.newestFirst();
    if (!request.headers.accept?.includes('text/html')) return letters;
    // The policy permits only inline styles and forms sent to this server, so a script or an image
    // added to the page wouldn't load.
    return reply
      .type('text/html; charset=utf-8')
      .header('content-security-policy', "default-src 'none'; style-src 'unsafe-inline'; form-action 'self'")
      .send(page(letters));
  });

  server.open('POST', '/outbox/:id/answer', (request, reply) => {
    const id = wholeNumber((request.params as { id: string }).id, 'id');
    const answer = text(record(request.body, 'answer')['text'], 'text', 1500);
    // Runs in one transaction, so the changes that an answer makes in the store stand or fall
    // together.
    store.transaction(() => outbox.answer(id, answer));
    // Status 303 makes the browser fetch the list with GET, so a reload doesn't send the answer
    // again.
    return request.headers.accept?.includes('text/html')
      ? reply.redirect('/outbox', 303)
      : { data: { status: 'taken' } };
  });
}

/**
 * Escapes first, since escaping afterwards would turn the link tags into text. An address can't
 * end with a full stop, comma, semicolon or closing bracket, so the punctuation after it stays
 * outside the link.
 */
const withLinks = (raw: string) =>
  escapeHtml(raw).replace(/https?:\/\/[^\s<]+[^\s<.,;)]/g, (address) => `<a href="${address}">${address}</a>`);

function page(letters: Letter[]): string {
  // The form appears only for letters whose answer is set. Its limit of 1500 characters matches
  // the one in the answer route, so change both together.
  const entries = letters.map(
    ({ id, channel, to, sentAt, subject, text, answer }) => `
      <article>
        <header><b>${channel}</b> to ${escapeHtml(to)} <time>${new Date(sentAt).toLocaleString('en')}</time></header>
        ${subject ? `<h2>${escapeHtml(subject)}</h2>` : ''}
        <p>${withLinks(text)}</p>
        ${answer ? `<form method="post" action="/outbox/${id}/answer"><input name="text" placeholder="Answer as the guest" aria-label="Answer" required maxlength="1500"><button>Send</button></form>` : ''}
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
