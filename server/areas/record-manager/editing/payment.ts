/*
 * Registers two requests: one moves a stored card between contacts, the other saves a single
 * payment setting of a stay or contact. Both write to the store, announce the change and add it to
 * the history. A changed on/off setting is also handed on through `handOnSetting`, whose count
 * decides the reply.
 */
import {
  recordAddresses,
  type StaySetting,
  staySettingNames,
} from '../../../../src/app/records/record-addresses.model.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field } from '../../../platform/fields.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import { changesOf, writeChanges, writeHistory } from '../../history/history.service.ts';
import { handOnSetting } from '../../invoices/bills/settings.service.ts';
import { announceChange, announceContact } from '../../records/announce.service.ts';
import { contacts, ownContacts, ownStays, personName, stays, type Contact } from '../../records/records.service.ts';

const contact = field.record(ownContacts);
const transfer = { source: contact.sentAs('sourceContact'), target: contact.sentAs('targetContact') };

const onOrOff = (on: number) => (on ? 'On' : 'Off');
const settings = {
  invoiceMessageId: field.id().optional().titled('Invoice Message'),
  manualSendOnly: field.flag().titled('Manual Send Only', onOrOff),
  autochargeCC: field.flag().titled('Charge Card Automatically', onOrOff),
};

const setting = {
  stay: field.record(ownStays).optional().sentAs('cgiId'),
  contact: contact.optional().sentAs('guestMasterId'),
  modifiedField: field.oneOf(Object.values(staySettingNames)),
  ...settings,
};

/** The payment settings of a record: the stored card and the automatic invoices. */
export function addPaymentSettings(server: Server): void {
  server.post(recordAddresses.transferCard, 'superAdmin', transfer, (call) => transferCard(server, call));

  server.post(recordAddresses.staySetting, ['invoices', 'updateRecord'], setting, (call) => {
    const { stay, contact, modifiedField } = call.sent;
    // The request names its setting by an outside name, which is mapped back to the field's key.
    // `oneOf` has already refused unknown names, so a key is found. Other settings in the same
    // request are ignored.
    const key = (Object.keys(settings) as StaySetting[]).find((name) => staySettingNames[name] === modifiedField)!;
    // If both a stay and a contact are sent, the stay is changed.
    const record = stay ?? contact;
    if (!record) throw new Refusal(400, 'Say which record this is about');
    const changed = (stay ? stays : contacts)(call.store).update(record.id, { [key]: call.sent[key] });
    writeChanges(call, stay ? 'stay' : 'contact', settings, record, changed);
    announceChange(server, [record], { by: call.user });
    const updatedCount = key === 'invoiceMessageId' ? 0 : handOnSetting(server, call, changed, key);
    return { result: updatedCount ? { updatedCount } : 'Invoice setting saved' };
  });
}

/**
 * Must list the same fields that `transferCard` copies: one left out here would stay behind on the
 * source.
 */
const noCard = {
  cctype: null,
  ccdigits: null,
  ccexp: null,
  stripeCustomer: 0,
  worldNetStoreCardRef: 0,
} satisfies Partial<Contact>;

function transferCard(server: Server, call: Call<typeof transfer>) {
  const { store } = call;
  const { source, target } = call.sent;
  if (source.id === target.id) throw new Refusal(400, 'You cannot transfer the credit card to the same contact');
  const { cctype, ccdigits, ccexp, stripeCustomer, worldNetStoreCardRef } = source;
  // One of the three is enough, so a contact with a card reference but no card type can still be
  // moved.
  if (!cctype && !stripeCustomer && !worldNetStoreCardRef) throw new Refusal(400, 'This contact has no stored card');

  // The history gets a sentence about the other contact in place of the changed card fields.
  const replaceCard = (before: Contact, card: Partial<Contact>, words: string) => {
    const after = contacts(store).update(before.id, card);
    announceContact(server, after, call.user);
    const told = changesOf(store, { words: field.text().titled('Stored card') }, undefined, { words });
    writeHistory(call, 'contact', before, after, told);
  };
  // The card's values were taken from `source` above, so emptying it first loses nothing. A card
  // already on the target is overwritten.
  replaceCard(source, noCard, `moved to ${personName(target)}`);
  replaceCard(
    target,
    { cctype, ccdigits, ccexp, stripeCustomer, worldNetStoreCardRef },
    `taken from ${personName(source)}`,
  );
  return { status: 'transferred' };
}
