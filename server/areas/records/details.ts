import {
  RecordDataType as part,
  type JourneyChatItem,
  type JourneyEntry,
  type RecordData,
  type RecordDetails,
} from '../../../src/app/records/open-record.model.ts';
import type { User } from '../../platform/accounts.ts';
import { isOn, optionalNumber, wholeNumber } from '../../platform/read.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { tasksOf } from '../tasks/board.service.ts';
import { chatOf, journeyItem } from '../guest-chat/guest-chat.service.ts';
import { journeyOf, type JourneySubject } from '../journey/journey.service.ts';
import { listedContact, listedStay } from './lists/listed.ts';
import { contactForm, loadedValues, stayForm } from './editing/record-forms.ts';
import { contacts, findContact, findStay, stays, type Contact, type Stay } from './records.service.ts';

/** A record page asks for the parts of its record one by one. */
export function addRecordDetails({ store, events }: Server): void {
  events.on('getGuestDetails', 'everyone', ({ data, user, customer, reply }) => {
    if (!['recordManager', 'dashboard'].some((right) => isOn(user.security[right]))) {
      throw new Refusal(403, 'You do not have access to this record');
    }
    const datatype = wholeNumber(data['datatype'], 'datatype');
    const stayId = optionalNumber(data['guestId'] ?? data['customerguestinstanceId'], 'guestId');
    const contactId = optionalNumber(data['guestMasterId'], 'guestMasterId');
    if (stayId) {
      const stay = findStay(store, customer.id, stayId);
      reply('sendGuestDetails', {
        guestId: stayId,
        ...partOf(store, contacts(store).get(stay.contactId)!, stay, datatype, user),
      });
    } else if (contactId) {
      const contact = findContact(store, customer.id, contactId);
      reply('sendGuestDetails', { guestMasterId: contactId, ...partOf(store, contact, undefined, datatype, user) });
    }
  });
}

/** The answer's field for one part of a stay, or of a contact; empty for a user who may not see that part. */
function partOf(
  store: Store,
  contact: Contact,
  stay: Stay | undefined,
  datatype: number,
  { security }: User,
): RecordDetails {
  const shown = (right: string) => isOn(security[right]);
  const chat = stay && shown('recordChat') ? chatOf(store, stay) : [];
  switch (datatype) {
    case part.general: {
      const ofStay = stay?.labels.map((value) => ({ ...value, customerguestinstanceId: stay.id })) ?? [];
      const guestdata = stay ? openStay(store, stay, contact) : openContact(store, contact);
      return { generalinfotab: { guestdata, addfields: [...ofStay, ...contact.labels] } };
    }
    case part.journey: {
      const entries = shown('recordJourney')
        ? journeyOf(store, ...(stay ? [journeySubject(stay)] : journeysOf(store, contact)))
        : [];
      return { guestjourneytab: withChat(entries, chat.map(journeyItem)) };
    }
    case part.tasks:
      return {
        tasktab: { tasks: shown('recordTasks') ? tasksOf(store, stay ? [stay.id] : stayIds(store, contact)) : [] },
      };
    case part.labels: {
      const { tags } = stay ? listedStay(store, stay) : listedContact(store, contact);
      return { labeltab: { labels: shown('recordLabels') ? tags : [] } };
    }
    case part.chat:
      return { chattab: { chatmessages: chat } };
    default:
      throw new Refusal(400, `A record has no part ${datatype}`);
  }
}

const journeySubject = ({ id }: Stay): [JourneySubject, number] => ['stay', id];

/** A contact's journey holds that of its stays too, but not their chats: those are answered where the stay is open. */
const journeysOf = (store: Store, { id }: Contact): [JourneySubject, number][] => [
  ['contact', id],
  ...stays(store).by('contactId', id).map(journeySubject),
];

const stayIds = (store: Store, contact: Contact): number[] =>
  stays(store)
    .by('contactId', contact.id)
    .map(({ id }) => id);

/** An open stay spells its ids its own way and knows its contact and its invoice settings. */
function openStay(store: Store, stay: Stay, contact: Contact): RecordData {
  return {
    ...listedStay(store, stay),
    customerGuestInstanceId: stay.id,
    GuestMasterId: contact.id,
    contactType: contact.contactTypes,
    activeStatus: contact.activeStatus,
    invoiceMessageId: stay.invoiceMessageId,
    manualSendOnly: stay.manualSendOnly,
    autochargeCC: stay.autochargeCC,
    asLoaded: { ...loadedValues(contactForm, contact), ...loadedValues(stayForm, stay) },
  };
}

function openContact(store: Store, contact: Contact): RecordData {
  return {
    ...listedContact(store, contact),
    GuestMasterId: contact.id,
    contactType: contact.contactTypes,
    statusFlag: contact.statusId,
    sendMessages: contact.sendMessages,
    asLoaded: loadedValues(contactForm, contact),
  };
}

/** The timeline, newest first: chat items that follow each other make one entry, which holds them oldest first. */
function withChat(entries: JourneyEntry[], chat: JourneyChatItem[]): JourneyEntry[] {
  const timeline: JourneyEntry[] = [];
  const byTime = [...entries, ...chat].sort((one, other) => Date.parse(one.timestamp) - Date.parse(other.timestamp));
  for (const item of byTime) {
    if (!isChatItem(item)) timeline.push(item);
    else if (timeline.at(-1)?.group) timeline.push({ ...item, group: [...timeline.pop()!.group!, item] });
    else timeline.push({ ...item, group: [item] });
  }
  return timeline.reverse();
}

const isChatItem = (item: JourneyEntry | JourneyChatItem): item is JourneyChatItem => item.type === 'chat';
