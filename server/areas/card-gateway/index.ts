/*
 * Lets a guest store a card by a link from a message, without signing in. A message token creates
 * the link, the payment page asks which gateway and contacts belong to it, and the card then
 * arrives by the endpoint of Stripe or of the hosted WorldNet page. Both endpoints end in the same
 * function, which checks the link, the gateway and the payee again before it changes the contact.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';

import { PaymentGateway } from '../../../src/app/invoices/payments/payment.model.ts';
import { hostedCardPage, type GuestActionResult } from '../../../src/app/payment/card-link.model.ts';
import { customers } from '../../platform/accounts.ts';
import type { Area } from '../../platform/area.ts';
import { field, type Sent } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { addTokens } from '../guest-messages/render.service.ts';
import { cardToken, hasExpired, refusedCard } from '../invoices/payments/cards.service.ts';
import { announceContact } from '../records/announce.service.ts';
import { contacts, personName } from '../records/records.service.ts';
import { cardLinkFor, getCardLink, type CardLink } from './links.service.ts';

const shortCode = field.text(200);
const storedCard = { shortCode, cardToken, cardOwnerId: field.id().optional() };
const linkKind = '"type":"Card Authorization"';

/** The page on which guests store a card, with a stand-in for the two payment gateways. */
export const cardGatewayArea: Area = {
  name: 'card gateway',
  setUp(server) {
    const { store } = server;
    // The payment page loads Stripe's script and frames, so these hosts are allowed for paths
    // below `/payments/`.
    server.policy.allowBelow('/payments/', {
      'script-src': ['https://js.stripe.com'],
      'frame-src': ['https://js.stripe.com', 'https://hooks.stripe.com'],
    });

    addTokens(server, {
      name: 'link',
      offers: () => [{ title: 'Links', values: [{ title: 'Card Authorization', value: `[url][link.${linkKind}]` }] }],
      fill(name, { customer, payee, contact, invoice }) {
        // Undefined means that the token isn't this one; an empty text means that it is, but that
        // there is nobody to link to.
        if (name !== linkKind) return undefined;
        // The link in a message about an invoice is only for the payee.
        const ids = [...new Set([payee?.id ?? [], invoice ? [] : (contact?.id ?? [])].flat())];
        return ids.length ? `${server.publicAddress}/payments/${cardLinkFor(store, customer.id, ids).shortCode}` : '';
      },
    });

    server.open('POST', '/guestAction/execute/:shortCode', { shortCode }, ({ sent }) => ({
      result: [JSON.stringify(pageOf(store, getCardLink(store, sent.shortCode)))],
    }));

    server.open('POST', '/stripe/updateCustomerCard/', storedCard, ({ sent }) =>
      storeCard(server, sent, PaymentGateway.stripe),
    );

    server.open('POST', '/guestAction/geturlforwn/', { shortCode, gmId: field.id().optional() }, ({ sent, http }) => {
      const link = getCardLink(store, sent.shortCode);
      // The payee is settled before the address is built, so a wrong choice is refused here and
      // not first on the hosted page.
      const cardOwnerId = ownerOf(store, link, sent.gmId, PaymentGateway.worldNet);
      const asked = new URLSearchParams({ shortCode: link.shortCode, cardOwnerId: String(cardOwnerId) });
      // The values stand after the "#", which browsers don't send when they load a page. The
      // script of the hosted page reads them there and posts them with the card.
      return { result: `${http.protocol}://${http.host}/gateway/hosted.html#${asked}` };
    });

    server.open('POST', '/gateway/storeCard', storedCard, ({ sent }) =>
      storeCard(server, sent, PaymentGateway.worldNet),
    );

    // The name becomes part of a path on disk, so only these names are accepted.
    const file = field.oneOf(['card.js', 'hosted.js', 'hosted.html']);
    server.open('GET', '/gateway/:file', { file }, ({ sent, reply }) =>
      reply
        .type(`text/${sent.file.endsWith('.js') ? 'javascript' : 'html'}; charset=utf-8`)
        .header('content-security-policy', server.policy.header())
        .send(readFileSync(join(import.meta.dirname, 'stand-in', sent.file))),
    );
  },
};

const gatewayOf = (store: Store, link: CardLink): number =>
  Number(customers(store).get(link.customerId)!.config['PAYMENT_GATEWAY']);

function pageOf(store: Store, link: CardLink): GuestActionResult {
  const gateway = gatewayOf(store, link);
  // The page learns its gateway from which field is present: `stripeKey` or `typeId`. Spreading
  // `false` adds nothing, so with another gateway both are missing.
  return {
    ...(gateway === PaymentGateway.stripe && { stripeKey: `pk_local_${link.customerId}` }),
    ...(gateway === PaymentGateway.worldNet && { typeId: hostedCardPage }),
    customerLogo: customers(store).get(link.customerId)!.logo,
    paymentPageText: '',
    recipientForCCLink: link.contactIds.map((id) => {
      const contact = contacts(store).get(id)!;
      return { recipientguestmasterId: id, userName: personName(contact), emailrecipient: contact.email ?? '' };
    }),
  };
}

/** The contact for whom the card is stored: the chosen one, or the only one of the link. */
function ownerOf(store: Store, link: CardLink, chosen: number | null, gateway: number): number {
  // The customer may have changed the gateway after the link was sent. A card from the former
  // gateway is then refused.
  if (gatewayOf(store, link) !== gateway)
    throw new Refusal(409, 'This link no longer works. Please ask for a new one.');
  // For a link with contacts 5 and 8, no choice gives undefined and is refused, and so is 9. For a
  // link with only contact 5, no choice gives 5.
  const id = chosen ?? (link.contactIds.length === 1 ? link.contactIds[0] : undefined);
  if (!id || !link.contactIds.includes(id)) throw new Refusal(400, 'Please choose payee');
  return id;
}

/**
 * Both gateways store cards here. An invalid link or payee throws a `Refusal`, while a card that
 * is expired or declined is an ordinary answer with an `error` text for the form to show.
 */
function storeCard(server: Server, sent: Sent<typeof storedCard>, gateway: number) {
  const { store } = server;
  const ownerId = ownerOf(store, getCardLink(store, sent.shortCode), sent.cardOwnerId, gateway);
  const card = sent.cardToken;
  if (hasExpired(card.ccexp)) return { error: 'Your card has expired.' };
  if (card.ccdigits === refusedCard) return { error: 'Your card was declined.' };
  const mark = gateway === PaymentGateway.stripe ? { stripeCustomer: 1 } : { worldNetStoreCardRef: 1 };
  // The change and its announcement share one transaction, so that a failure in either undoes the
  // stored card.
  store.transaction(() => announceContact(server, contacts(store).update(ownerId, { ...card, ...mark })));
  return { result: 'Card stored' };
}
