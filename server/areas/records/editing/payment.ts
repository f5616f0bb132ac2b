/*
 * Moves a stored card from one contact to another, and changes one invoice setting of a stay at a
 * time. Both routes look up their records under the caller's customer, store the change, write it
 * to the history and announce it. The settings table links the name in a request to the stay's
 * field and to the way its value is read.
 */
import { recordAddresses } from '../../../../src/app/records/record-addresses.model.ts';
import { isOn, optionalNumber, wholeNumber } from '../../../platform/read.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { RequestCall, Server } from '../../../platform/server.ts';
import { fieldChanges, writeHistory } from '../../history/history.service.ts';
import { announceChange, announceContact } from '../announce.service.ts';
import { contacts, findContact, findStay, personName, stays, type Contact, type Stay } from '../records.service.ts';

/** How a stay is paid: whose card is on file, and what its invoices do by themselves. */
export function addPaymentSettings(server: Server): void {
  server.post(recordAddresses.transferCard, 'superAdmin', (call) => transferCard(server, call));
  server.post(recordAddresses.staySetting, ['invoices', 'updateRecord'], (call) => saveSetting(server, call));
}

/**
 * Has to list the same fields as the transfer below copies: one missing here would stay behind on
 * the source, one missing there would be lost.
 */
const noCard = {
  cctype: null,
  ccdigits: null,
  ccexp: null,
  stripeCustomer: 0,
  worldNetStoreCardRef: 0,
} satisfies Partial<Contact>;

function transferCard(server: Server, { customer, user, body }: RequestCall) {
  const { store } = server;
  const source = findContact(store, customer.id, wholeNumber(body['sourceContact'], 'sourceContact'));
  const target = findContact(store, customer.id, wholeNumber(body['targetContact'], 'targetContact'));
  if (source.id === target.id) throw new Refusal(400, 'You cannot transfer the credit card to the same contact');
  const { cctype, ccdigits, ccexp, stripeCustomer, worldNetStoreCardRef } = source;
  // A card type or either of the two provider fields is enough to count as a card; digits or an
  // expiry date alone are not.
  if (!cctype && !stripeCustomer && !worldNetStoreCardRef) throw new Refusal(400, 'This contact has no stored card');

  // The history is given these words instead of the card's fields, so no digits end up in it.
  const replaceCard = (contact: Contact, card: Partial<Contact>, words: string) => {
    contacts(store).update(contact.id, card);
    writeHistory(
      store,
      { user },
      'contact',
      contact.id,
      fieldChanges([['Stored card', () => words]], undefined, contact),
    );
    announceContact(server, contact, user);
  };
  // The source can be emptied first because its values were copied out above. A card that the
  // target already had is overwritten.
  replaceCard(source, noCard, `moved to ${personName(target)}`);
  replaceCard(
    target,
    { cctype, ccdigits, ccexp, stripeCustomer, worldNetStoreCardRef },
    `taken from ${personName(source)}`,
  );
  return { status: 'transferred' };
}

interface Setting {
  title: string;
  /**
   * Names both the field of the stay and the field of the request that carries the new value.
   */
  key: 'invoiceMessageId' | 'manualSendOnly' | 'autochargeCC';
  isSwitch: boolean;
}

/** By the name under which a request says what it changes. */
const settings: Record<string, Setting> = {
  invoiceMessage: { title: 'Invoice Message', key: 'invoiceMessageId', isSwitch: false },
  manualSend: { title: 'Manual Send Only', key: 'manualSendOnly', isSwitch: true },
  autoCharge: { title: 'Charge Card Automatically', key: 'autochargeCC', isSwitch: true },
};

function saveSetting(server: Server, { customer, user, body }: RequestCall) {
  const { store } = server;
  const stay = findStay(store, customer.id, wholeNumber(body['cgiId'], 'cgiId'));
  // A request names the setting and sends the value separately: modifiedField "manualSend" goes
  // with a value under manualSendOnly.
  const setting = settings[String(body['modifiedField'])];
  if (!setting) throw new Refusal(400, 'There is no such invoice setting');
  const { title, key, isSwitch } = setting;
  // A switch is stored as 1 or 0. The message id is stored as a number, and zero or nothing
  // becomes null, which means no message.
  const value = isSwitch ? (isOn(body[key]) ? 1 : 0) : optionalNumber(body[key], title) || null;
  const after = stays(store).update(stay.id, { [key]: value });
  // Runs on the stay before and after the update, so the history shows "Off" and "On" for a
  // switch, and the bare id for the message.
  const words = (one: Stay) => (isSwitch ? (one[key] ? 'On' : 'Off') : one[key]);
  writeHistory(store, { user }, 'stay', stay.id, fieldChanges([[title, words]], stay, after));
  announceChange(server, customer.id, [{ guestId: stay.id }], { by: user });
  return { result: 'Invoice setting saved' };
}
