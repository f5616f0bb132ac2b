/*
 * Turns an uploaded e-mail file into one entry of type `message` in a journey. The slow work comes
 * first: reading the form, parsing the mail in a confined call and saving its files. The store is
 * written only in the function that `importEmail` returns, which reads the subject again just
 * before it adds the entry.
 */
import { Readable } from 'node:stream';

import { confined, userOf } from '../../platform/confined.ts';
import { readForm } from '../../platform/form.ts';
import type { RequestCall, Server } from '../../platform/server.ts';
import { messageAttachments } from '../files/attachments.service.ts';
import { addToJourney } from './journey.service.ts';
import { readSubject } from './notes.ts';
import type mailReader from './read-mail.ts';

const readMail = confined<typeof mailReader>(import.meta.dirname, 'read-mail.ts', {
  seconds: 15,
  megabytes: 1200,
  refusal: 'This file holds no e-mail',
});

/** Imports an e-mail file into the journey of a stay, a contact or a room. */
export async function importEmail(server: Server, call: RequestCall) {
  const { http, customer, user } = call;
  const { fields: body, file } = await readForm(http, (part) => part.toBuffer(), { fileSize: 100 * 1024 ** 2 });
  // Checked before reading the file, which takes long, and again after it, because the stay may have been merged.
  readSubject(call, body);
  const mail = await readMail(userOf(call), file, body['type'] === 'outlook');
  const owner = { customerId: customer.id };
  // The files are saved in parallel, and one failed save rejects the import before any row is
  // inserted. `kept` has the same order as `mail.files`.
  const kept = await Promise.all(
    mail.files.map(async ({ fileName, contents }) => {
      const file = await server.files.save(Readable.from([contents]), {
        ...owner,
        originalName: fileName,
        secure: true,
      });
      return { ...owner, userId: user.id, fileName, storedName: file.fileName };
    }),
  );

  const details = {
    message: 'Imported email',
    emailSubject: mail.subject,
    emailText: mail.text,
    sendAsName: mail.fromName || mail.from,
    senderemail: mail.from,
    emailRecipients: mail.to.join(', '),
    emailCCRecipients: mail.cc.join(', '),
    messageDelivered: mail.sentAt.toISOString(),
    toGuest: 0,
  };
  return () => {
    // The entry lists its attachments by id, and an id exists only after the insert, so these rows
    // come first. An e-mail without files gives an empty list.
    const attachments = kept.map((file) => ({
      messageAttachmentId: messageAttachments(server.store).insert(file).id,
      fileName: file.fileName,
    }));
    addToJourney(
      server,
      ...readSubject(call, body),
      { ...owner, type: 'message', timestamp: mail.sentAt.toISOString(), details: { ...details, attachments } },
      user,
    );
    return { status: 'imported' };
  };
}
