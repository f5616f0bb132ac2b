/*
 * Turns the recipients stored with a message into people for one record, and those into names and
 * addresses. `previewRecipients` resolves the stored choices to preview entries, and `addresseeOf`
 * takes such an entry and finds its e-mail address and phone number. `senderOf` chooses the name
 * and address that an e-mail comes from. Addresses of staff go through `userAddress` and those in
 * labels through `labelAddress`, so recipients and senders follow the same rules.
 */
import type { AdditionalRecipient, PreviewRecipient } from '../../../src/app/guest-messages/message.model.ts';
import { type MessageRecipient, MessageRecipientType } from '../../../src/app/guest-messages/stored-message.model.ts';
import { LabelValueType } from '../../../src/app/labels/label.model.ts';
import { users } from '../../platform/accounts.ts';
import { isAtWork } from '../../platform/credentials.ts';
import type { Store } from '../../platform/store.ts';
import { labels } from '../labels/labels.service.ts';
import { contacts, personName } from '../records/records.service.ts';
import { rooms } from '../rooms/rooms.service.ts';
import { fullName } from '../staff/staff.service.ts';
import { optionsOf, type About } from './render.service.ts';
import { sentMessages } from './sent-messages.service.ts';
import { labelValueOf } from './tokens/label-tokens.service.ts';

/**
 * Gives an empty object, not undefined, unless the user belongs to this customer and `isAtWork`
 * accepts them. Callers can therefore read `username` directly, and `reachable` drops the entry.
 */
function userAddress(store: Store, { customer }: About, userId: number | null | undefined): AdditionalRecipient {
  const user = users(store).get(userId ?? 0);
  return user?.customerId === customer.id && isAtWork(store, user)
    ? { username: user.username, mobile: user.mobile }
    : {};
}

/** The address, user or contact in a label of this record. */
export function labelAddress(store: Store, tagId: number, about: About): AdditionalRecipient {
  // A contact takes precedence over a typed value, and that over a user. A typed value is an
  // address only if the label's type is phone or e-mail; text in any other label gives an empty
  // object.
  const value = labelValueOf(store, tagId, about);
  const contact = contacts(store).get(value?.valuecontact ?? 0);
  // `guestmasterId` lets `addresseeOf` find the contact again, and with it whether they have opted
  // out.
  if (contact) return { username: contact.email, mobile: contact.MobilePhone, guestmasterId: contact.id };
  if (!value?.valuestring) return userAddress(store, about, value?.valueuser);
  const type = labels(store).get(tagId)?.tagValueTypeId;
  if (type === LabelValueType.phone) return { mobile: value.valuestring };
  return type === LabelValueType.email ? { username: value.valuestring } : {};
}

/**
 * The recipients of a stored message for this record. By default, this is the guest. An invoice always has a main recipient: without
 * one under "To", its payee.
 */
export function previewRecipients(store: Store, list: MessageRecipient[], about: About): PreviewRecipient[] {
  const { stay, contact, payee } = about;
  // The entry carries no address, because `addresseeOf` reads it from the record. Without a
  // contact the list is empty, so the choice yields nobody.
  const guest = (more: PreviewRecipient = {}) =>
    contact ? [{ recipientIsGuest: 1, name: personName(contact), ...more }] : [];
  const reachable = (...found: AdditionalRecipient[]) => found.filter(({ username, mobile }) => username || mobile);

  const peopleOf = ({ type, id, isdeal }: MessageRecipient): PreviewRecipient[] => {
    switch (type) {
      case 'guest':
        return guest();
      case 'guestphone2':
        // The flag matters later: it makes `addresseeOf` use this number instead of the main one.
        return contact?.mobilePhone2 ? guest({ recipientisguestphone2: 1 }) : [];
      case 'guestphone3':
        return contact?.mobilePhone3 ? guest({ recipientisguestphone3: 1 }) : [];
      case 'payee':
        return payee ? [{ recipientispayee: 1, name: personName(payee), email: payee.email }] : [];
      case 'user':
        return reachable(userAddress(store, about, Number(id)));
      case 'lastsender': {
        // A message about a stay looks at earlier messages of that stay only, not at others to the
        // same contact. The sender of the last one in the list is taken.
        const earlier = stay
          ? sentMessages(store).by('stayId', stay.id)
          : sentMessages(store).by('contactId', contact?.id ?? 0);
        return reachable(userAddress(store, about, earlier.at(-1)?.senderId));
      }
      case 'tag': {
        // For a deal, the label is read from each offered room instead of the record. The stay is
        // left out on purpose of this lookup, so three offered rooms with an address give three
        // recipients.
        const offered = () =>
          optionsOf(store, about).map(({ roomId }) => ({
            customer: about.customer,
            room: rooms(store).get(roomId ?? 0),
          }));
        return reachable(...(isdeal ? offered() : [about]).map((of) => labelAddress(store, Number(id), of)));
      }
    }
  };
  const { to } = MessageRecipientType;
  // An invoice that has only a CC still gets its payee under "To", whereas another message with
  // only a CC is left as it is.
  const isToMissing = about.invoice ? !list.some((choice) => choice.messagerecipienttypeId === to) : !list.length;
  const usual: MessageRecipient = { type: about.invoice ? 'payee' : 'guest', id: '0', messagerecipienttypeId: to };
  // Each person inherits To, CC or BCC from the choice that they come from.
  return [...(isToMissing ? [usual] : []), ...list].flatMap((choice) =>
    peopleOf(choice).map((recipient) => ({ ...recipient, messagerecipienttypeId: choice.messagerecipienttypeId })),
  );
}

/** A recipient with the addresses for each channel. */
export interface Addressee {
  name: string;
  email?: string | null;
  mobile?: string | null;
  /** 1 To, 2 CC, 3 BCC. */
  copy: number;
  isGuest?: boolean;
  /** Missing for colleagues and typed addresses. */
  contactId?: number;
  /** The guest or payee. For these, a missing address is reported on every channel. */
  isKnown?: boolean;
  /**
   * Undefined if the recipient isn't a known contact.
   */
  optedOut?: boolean;
}

/**
 * Finds the addresses of a recipient. Those of the guest and the payee are always read from the store, not from the request.
 */
export function addresseeOf(store: Store, recipient: PreviewRecipient & AdditionalRecipient, about: About): Addressee {
  // A missing or unreadable type counts as "To".
  const copy = Number(recipient.messagerecipienttypeId) || 1;
  const person = recipient.recipientIsGuest ? about.contact : recipient.recipientispayee ? about.payee : undefined;
  if (!person) {
    const contact = contacts(store).get(recipient.guestmasterId ?? 0);
    // The id comes with the recipient, so the contact is used only if it belongs to this customer.
    // Otherwise the entry is treated as a typed address.
    const known = contact?.customerId === about.customer.id ? contact : undefined;
    const name = recipient.username || recipient.mobile || 'Recipient without an address';
    const optedOut = known && !known.sendMessages;
    return { name, email: recipient.username, mobile: recipient.mobile, copy, contactId: known?.id, optedOut };
  }
  const known = { name: personName(person), copy, contactId: person.id, optedOut: !person.sendMessages };
  // An extra number gets neither an e-mail address nor `isKnown`, so it serves only as a phone
  // number beside the main entry.
  if (recipient.recipientisguestphone2) return { ...known, mobile: person.mobilePhone2 };
  if (recipient.recipientisguestphone3) return { ...known, mobile: person.mobilePhone3 };
  // `aboutRecord` uses the contact as payee if it finds no other, so an entry for the payee can
  // also have `isGuest` set.
  return {
    ...known,
    email: person.email,
    mobile: person.MobilePhone,
    isKnown: true,
    isGuest: person === about.contact,
  };
}

/** The sender of an e-mail. If the chosen sender has no address, it is the customer. */
export function senderOf(store: Store, about: About, type?: string | null, id?: string | null) {
  const { customer, sender, contact } = about;
  const ofUser = (userId: number | undefined) => ({
    name: fullName(store, userId),
    email: userAddress(store, about, userId).username,
  });
  // A guest without a contact, or an unknown type, ends in the last branch with no address. A
  // label gives no name, so its address serves as the name below.
  const chosen =
    type === 'sender' || type === 'user'
      ? ofUser(type === 'user' ? Number(id) : sender?.id)
      : type === 'guest' && contact
        ? { name: personName(contact), email: contact.email }
        : { name: '', email: type === 'tag' ? labelAddress(store, Number(id), about).username : null };
  return chosen.email
    ? { name: chosen.name || chosen.email, email: chosen.email }
    : { name: customer.name, email: null };
}
