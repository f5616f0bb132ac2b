/*
 * Plans by which ways a message goes to its recipients, and words the reasons for those it can't
 * reach. planDelivery turns addressees into deliveries plus two lists of outcomes: fail for
 * recipients or addresses that get nothing, and undefined for ways that a known recipient lacks.
 * missedIn later reads the finished outcomes and picks the recipients who got nothing at all. It
 * recognises reasons by their exact text, so both functions must build them from the same
 * constants.
 */
import { isOn } from '../../../src/app/core/stored-values.model.ts';
import type { RecipientOutcome, SendOutcomes } from '../../../src/app/guest-messages/message.model.ts';
import { channelParts } from '../../../src/app/guest-messages/stored-message.model.ts';
import type { Letter } from '../../platform/outbox.ts';
import type { Addressee } from './recipients.ts';
import type { About } from './render.service.ts';
import { plainAddress } from './sent-messages.service.ts';

type Way = keyof ReturnType<typeof channelParts>;

export const ways = {
  text: { letter: 'SMS', name: 'Text message', missing: 'No mobile number' },
  email: { letter: 'E-mail', name: 'Email', missing: 'No e-mail address' },
  push: { letter: 'Push', name: 'Push message', missing: 'No guest app' },
  fax: { letter: 'Fax', name: 'Fax', missing: 'No fax number' },
} as const satisfies Record<Way, { letter: Letter['channel']; name: string; missing: string }>;

/** For channels with a fallback: the second way is used only if the first one isn't possible. */
const inTurn: Record<number, Way[]> = {
  8: ['text', 'email'],
  9: ['email', 'text'],
  10: ['push', 'text'],
  11: ['push', 'email'],
};

export interface Delivery {
  way: Way;
  address: string;
  to: Addressee;
  /** The recipient as the result names them. */
  contact: string;
}

/** E-mails and faxes contain the same text and the attachments. */
export const isMail = ({ way }: Delivery): boolean => way === 'email' || way === 'fax';

const switchedOff = 'Not sent: messages are switched off for this contact';
const notAbroad = 'This message is not sent to international numbers';

interface Rules {
  channelId: number;
  international: boolean;
}

function faultOf(way: Way, address: string, { international }: Rules): string | undefined {
  if (way === 'push') return undefined;
  if (way === 'email')
    return /^[^@\s,]+@[^@\s,]+\.[^@\s,.]{2,}$/.test(address) ? undefined : 'This is not an e-mail address';
  // The first test allows digits and the usual separators, with an optional plus in front. The
  // second wants 7 to 15 digits in the plain form, so "12-34" fails although its characters are
  // fine.
  if (!/^\+?[\d\s()./-]+$/.test(address) || !/^\d{7,15}$/.test(plainAddress(address)))
    return 'This is not a phone number';
  // "+44..." and "0044..." count as abroad. "+1...", "001..." and numbers without a prefix don't.
  // The rule holds back text messages but not faxes.
  const isAbroad = /^(\+|00)[^1]/.test(address);
  return isAbroad && !international && way === 'text' ? notAbroad : undefined;
}

/** Decides how the message reaches each recipient, and gives the reason for those whom it doesn't reach. */
export function planDelivery(addressees: Addressee[], about: About, rules: Rules) {
  const parts = channelParts(rules.channelId);
  const turns = inTurn[rules.channelId];
  const wanted = turns ?? (Object.keys(parts) as Way[]).filter((way) => parts[way]);
  // Push needs a stay and the customer's setting. Without them, push counts as missing for
  // everybody.
  const hasApp = Boolean(about.stay) && isOn(about.customer.config['SETTINGS_GUESTCHAT']);
  const deliveries: Delivery[] = [];
  const outcomes: Omit<SendOutcomes, 'success'> = { undefined: [], fail: [] };

  for (const to of addressees) {
    if (to.optedOut) {
      outcomes.fail.push({ contact: to.name, message: switchedOff });
      continue;
    }
    const missing: string[] = [];
    let tried = false;
    for (const way of wanted) {
      // A push message has no address of its own, so the guest's name stands in for it.
      const address = { text: to.mobile, fax: to.mobile, email: to.email, push: to.isGuest && hasApp ? to.name : null }[
        way
      ]?.trim();
      if (!address) {
        missing.push(ways[way].missing);
        continue;
      }
      // From here on the recipient has an outcome or a delivery, even if the address proves
      // faulty. The summary of missing ways after the loop is then not needed.
      tried = true;
      const contact = to.name.trim() === address ? address : to.isKnown ? `${to.name} (${address})` : address;
      const fault = faultOf(way, address, rules);
      if (fault) {
        outcomes.fail.push({ contact, message: notSent(fault) });
        // A faulty address doesn't end the search. On channel 8, a guest with the mobile number
        // "12" gets a failure for it, and the e-mail address is tried next.
        continue;
      }
      // Two recipients may share an address, and it gets the message once per way. The first
      // recipient keeps the delivery. Push goes out once in total.
      const isTwice = deliveries.some(
        (delivery) =>
          delivery.way === way && (way === 'push' || plainAddress(delivery.address) === plainAddress(address)),
      );
      if (!isTwice) deliveries.push({ way, address, to, contact });
      // With a fallback channel, the first usable way is enough. This also holds if the address
      // was already served through somebody else.
      if (turns) break;
    }
    // A recipient on channel 8 with neither address gets "Not sent: no mobile number, no e-mail
    // address".
    if (!tried) outcomes.fail.push({ contact: to.name, message: `Not sent: ${missing.map(lowered).join(', ')}` });
    else if (to.isKnown && !turns)
      outcomes.undefined.push(...missing.map((message) => ({ contact: to.name, message })));
  }
  return { deliveries, ...outcomes };
}

const notSent = (fault: string) => `Not sent: ${lowered(fault)}`;
const lowered = (sentence: string) => sentence[0]!.toLowerCase() + sentence.slice(1);

/** The recipients who got no message in any way, with the reason. Those who are left out by a setting don't count. */
export function missedIn({ success, fail }: SendOutcomes): RecipientOutcome[] {
  // switchedOff already starts with "Not sent:", while planDelivery passes notAbroad through
  // notSent. The same must happen here, or the comparison finds nothing.
  const onPurpose = [switchedOff, notSent(notAbroad)];
  // The address stands in parentheses after the name.
  const nameOf = ({ contact }: RecipientOutcome) => contact.replace(/ \([^()]*\)$/, '');
  const reached = success.map(nameOf);
  return fail.filter((outcome) => !onPurpose.includes(outcome.message) && !reached.includes(nameOf(outcome)));
}
