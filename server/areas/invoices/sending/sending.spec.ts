/*
 * Drives the endpoints for previewing and sending invoices against one test server, started once
 * and closed after the last test. The tests share its store and outbox, so invoices and letters
 * pile up from test to test, and each test bills charges of its own. They also share the stored
 * message that `by('refCustomerMessageTypeId', 3)[0]` finds: a test that edits it writes the
 * original back before it ends, since later tests read the same one.
 */
import { afterAll, expect, test } from 'vitest';

import type { MessagePreview, SendOutcomes } from '../../../../src/app/guest-messages/message.model.ts';
import type { Invoice } from '../../../../src/app/invoices/invoice.model.ts';
import { startTestServer } from '../../../test-client.ts';
import { cardLinks } from '../../card-gateway/links.service.ts';
import { storedMessages } from '../../guest-messages/stored-messages.service.ts';
import { chargeFixtures } from '../charge-fixtures.ts';
import { invoices } from '../invoices.service.ts';

const { server, as, close } = await startTestServer();
afterAll(close);
const { store } = server;
const { admin, newContact, newStay, post, payeeId, other, stayDays, addItem, load, bill, send, split } = chargeFixtures(
  { server, as },
);

test('if two people send an invoice at the same time, the second request is refused, but it can be sent again on purpose', async () => {
  const invoice = await bill((await addItem()).charges);
  // `sentMessages` is the number of messages that the sender believes have gone out. Both requests
  // say 0, which is no longer true for whichever is handled second.
  const both = await Promise.all([send(invoice, { sentMessages: 0 }), send(invoice, { sentMessages: 0 })]);
  // Sorted because either request may win.
  expect(both.map(({ status }) => status).sort()).toEqual([200, 409]);
  // Saying 1 shows that the sender knows of the first message, so the repetition counts as
  // intended.
  expect((await send(invoice, { sentMessages: 1 })).status).toBe(200);
});

test('a message to many guests sends each open invoice once, even if it is for several of their stays', async () => {
  const items = [await addItem(), await addItem()];
  // Three stays are ticked: two share one invoice and the third has no charges. That is why one
  // success and one failure are expected, not two successes.
  const ticked = [...items.map(({ customerguestinstanceId }) => customerguestinstanceId), newStay(...stayDays)];
  const { invoiceId } = await bill(items.flatMap(({ charges }) => charges));
  const { data } = await admin.call<{ result: SendOutcomes }>('/guestMessages/pushMessageToSelectedGuests', {
    CustomerMessageId: storedMessages(store).by('refCustomerMessageTypeId', 3)[0]!.id,
    setRecipients: ticked.map((customerguestinstanceId) => ({ customerguestinstanceId })),
  });
  expect(data.result.success).toHaveLength(1);
  expect(data.result.fail).toMatchObject([{ message: 'This stay has no unpaid invoice' }]);
  expect(server.outbox.newestFirst()[0]!.attachments).toMatchObject([{ fileName: `Invoice ${invoiceId}.pdf` }]);
  // `[{}]` matches a list with exactly one entry, so a second message for the same invoice would
  // fail here.
  expect(await load(invoiceId)).toMatchObject({ invoicestatusName: 'Sent', sentMessages: [{}] });
});

test('from the page of a stay or a payee, each open invoice is sent in a message of its own', async () => {
  const payee = newContact({ email: 'payer@example.test' });
  const message = storedMessages(store).by('refCustomerMessageTypeId', 3)[0]!;
  // The subject has a placeholder with the same value in each letter, the text one that differs by
  // invoice. The previews below treat the two differently.
  const texts = { emailSubject: 'From [customer.name]', emailText: '<p>Invoice [invoice.number]</p>' };
  storedMessages(store).update(message.id, texts);
  const charge = { chargename: 'Room', price: 400, payeeId: payee };
  // The returned object serves twice: its stay is the target of a request, and its `id` gives the
  // expected letter.
  const billed = async () => {
    const item = await addItem({ payeeId: payee, charges: [charge] });
    const { data } = await post<Invoice>('addInvoice/', { payeeId: payee, charges: item.charges });
    return { id: data.invoiceId, customerGuestInstanceId: item.customerguestinstanceId };
  };
  const ask = async <T>(operation: string, target: object, more: object = {}) => {
    const request = { ...target, customerMessageId: message.id, ...more };
    const { data, error } = await admin.call<{ result: T }>(`/guestMessages/${operation}`, request);
    return { error, result: data?.result };
  };
  // Renames the parts of a preview to what the sending endpoint expects, so that the result can be
  // passed straight back as `more`. If the preview is refused, only the error is returned.
  const preview = async (target: object) => {
    const { result, error } = await ask<MessagePreview>('previewMessage', target);
    if (!result) return { error };
    const { setRecipients: overrideRecipients, attachmentList, emailSubject, emailText } = result;
    return { overrideRecipients, attachmentList, emailSubjectEdited: emailSubject, emailTextEdited: emailText };
  };
  // The outbox lists the newest first; reversing gives the order of sending. Letters up to the id
  // `last` are left out, which hides those of earlier tests.
  const lettersSince = (last: number) =>
    server.outbox
      .newestFirst()
      .filter(({ id }) => id > last)
      .map(({ to, text, attachments }) => [to, text, attachments!.map(({ fileName }) => fileName)])
      .reverse();
  const letter = (id: number) => ['payer@example.test', `Invoice ${id}`, [`Invoice ${id}.pdf`]];

  const contact = { guestMasterId: payee };
  // Has to come before the first `billed()`, while the new payee has no invoice yet.
  expect(await preview(contact)).toEqual({ error: 'This contact has no unpaid invoice' });
  const [first, second, third] = [await billed(), await billed(), await billed()];
  const single = await preview(first);
  expect(single).toMatchObject({ emailTextEdited: `<p>Invoice ${first.id}</p>`, attachmentList: [{}] });
  // With three invoices no single number fits, so the text keeps its placeholder until each letter
  // is made. The subject is already filled in.
  const all = await preview(contact);
  expect(all).toMatchObject({ emailTextEdited: texts.emailText, attachmentList: [{}, {}, {}] });
  expect(all.emailSubjectEdited).not.toContain('[');

  const last = server.outbox.newestFirst()[0]!.id;
  await ask('pushMessageToGuest', first, single);
  expect(lettersSince(last)).toEqual([letter(first.id)]);
  // Drops the first of three attachments, because that invoice has just been sent. The next
  // request adds two letters, one for each invoice that is left.
  const chosen = { ...all, attachmentList: all.attachmentList!.slice(1) };
  await ask('pushMessageToGuest', contact, chosen);
  expect(lettersSince(last)).toEqual([first, second, third].map(({ id }) => letter(id)));
  expect((await load(third.id)).invoicestatusName).toBe('Sent');

  // Paying the third invoice makes `chosen` outdated, as it still attaches an invoice that is no
  // longer open.
  await post('payCharges', { invoiceId: third.id, paymentmethodId: 3, amount: null, payFull: true });
  expect((await ask('pushMessageToGuest', contact, chosen)).error).toContain('has changed');
  expect((await ask('pushMessageToGuest', contact, { ...all, attachmentList: null })).error).toContain(
    'removed the invoice',
  );
  // Still 1 + 2 letters: neither of the two refused requests sent anything.
  expect(lettersSince(last)).toHaveLength(3);
  storedMessages(store).update(message.id, message);
});

test('an invoice that changes while its message is open is not sent', async () => {
  const { charges } = await addItem({ charges: split });
  const invoice = await bill(charges);
  const customerMessageId = storedMessages(store).by('refCustomerMessageTypeId', 3)[0]!.id;
  const { data } = await post<MessagePreview>('previewInvoice', { invoiceId: invoice.invoiceId, customerMessageId });
  const { invoiceId } = invoice;
  // Saves a charge of the invoice after the preview was made, so `data` describes an earlier state
  // of it.
  await post('saveCharge', { ...invoice.charges[0], invoiceId: null, setChargeToInvoice: invoiceId });
  const opened = { ...data, invoiceId, overrideRecipients: data.setRecipients };
  expect(await admin.call('/guestMessages/pushMessageToGuest', opened)).toMatchObject({ status: 409 });
  expect((await load(invoiceId)).invoicestatusName).toBe('Unbilled');
  // Only the outdated preview was refused. The invoice itself can still be sent.
  expect(await send(invoice)).toMatchObject({ status: 200 });
});

// Each row has the words for the title, the recipients stored with the message, and the kinds
// expected in the preview. A copy for staff doesn't replace the payee, but a guest does.
test.each<[string, object[], string[]]>([
  ['without any recipient', [], ['payee']],
  ['with a copy for staff only', [{ type: 'user', id: '2', messagerecipienttypeId: 2 }], ['payee', 'copy']],
  ['for the guest', [{ type: 'guest', id: '0', messagerecipienttypeId: 1 }], ['guest']],
])('an invoice message %s goes to: %3$s', async (_which, recipientList, recipients) => {
  // The guest of the stay is another contact than the payee, so the two can be told apart.
  const customerguestinstanceId = newStay(...stayDays, { contactId: other });
  const { invoiceId } = await bill((await addItem({ customerguestinstanceId })).charges);
  const message = storedMessages(store).by('refCustomerMessageTypeId', 3)[0]!;
  // Inserts a copy under an id of its own, which leaves the shared message unchanged.
  const { id: customerMessageId } = storedMessages(store).insert({ ...message, id: undefined, recipientList } as never);
  const { data } = await post<MessagePreview>('previewInvoice', { invoiceId, customerMessageId });
  const kinds = data.setRecipients!.map((to) =>
    'recipientispayee' in to ? 'payee' : 'recipientIsGuest' in to ? 'guest' : 'copy',
  );
  expect(kinds).toEqual(recipients);
});

test('the letter of an invoice asks for a payment only if something is due', async () => {
  const customerMessageId = storedMessages(store).by('refCustomerMessageTypeId', 3)[0]!.id;
  const asked: boolean[] = [];
  // Pays 20 less than the total, exactly the total, and 20 more. Only the first leaves something
  // due.
  for (const more of [-20, 0, 20]) {
    const { invoiceId } = await bill((await addItem()).charges);
    const amount = invoices(store).get(invoiceId)!.total + more;
    await post('payCharges', { invoiceId, paymentmethodId: 3, amount });
    const { data } = await post<MessagePreview>('previewInvoice', { invoiceId, customerMessageId });
    asked.push(data.emailText!.includes('is due by'));
  }
  expect(asked).toEqual([true, false, false]);
});

test('the link for storing a card in an invoice message is for the payee, not for the guest', async () => {
  const customerguestinstanceId = newStay(...stayDays, { contactId: other });
  const { invoiceId } = await bill((await addItem({ customerguestinstanceId })).charges);
  const message = storedMessages(store).by('refCustomerMessageTypeId', 3)[0]!;
  storedMessages(store).update(message.id, { emailText: '[url][link."type":"Card Authorization"]' });
  // The preview alone creates the link; nothing is sent.
  await post('previewInvoice', { invoiceId, customerMessageId: message.id });
  // Restored before the check, so that a failure there doesn't leave the changed text to later
  // tests.
  storedMessages(store).update(message.id, message);
  expect([...cardLinks(store).all()].at(-1)!.contactIds).toEqual([payeeId]);
});
