import { noonOf } from '../shared/dates/day-texts';
import {
  type ActiveRecord,
  type GuestChatMessage,
  type JourneyChatItem,
  type RecordDetails,
  type RecordKey,
  recordKey,
  type RecordReference,
} from './open-record.model';

/** The record to which an event refers. If it names both a stay and its contact, it is about the stay. */
export function recordOf({ guestId, guestMasterId }: RecordReference): RecordKey | undefined {
  if (Number(guestId)) return recordKey('stay', guestId!);
  return Number(guestMasterId) ? recordKey('contact', guestMasterId!) : undefined;
}

/** Converts the parts of an answer into the form in which the open record holds them. */
export function receivedParts(details: RecordDetails): Partial<ActiveRecord> {
  const { generalinfotab, notifications, tasktab, labeltab, chattab } = details;
  // An empty journey is missing in the answer. So an answer without any other part means that the journey is empty.
  const isJourney = !generalinfotab && !notifications && !tasktab && !labeltab && !chattab;
  const guestjourneytab = details.guestjourneytab ?? (isJourney ? [] : undefined);
  return {
    ...(generalinfotab && {
      data: withBirthday(generalinfotab.guestdata),
      additionalFields: generalinfotab.addfields ?? [],
    }),
    ...(guestjourneytab && { journey: guestjourneytab }),
    ...(tasktab && { tasks: tasktab.tasks ?? [] }),
    ...(labeltab && { labels: labeltab.labels }),
    ...(chattab && { chat: chattab.chatmessages ?? [] }),
  };
}

/** Adds a new chat message to those parts that are loaded. */
export function withChatMessage({ chat, journey }: ActiveRecord, message: GuestChatMessage): Partial<ActiveRecord> {
  const item = chatItem(message);
  const [first, ...others] = journey ?? [];
  const known = first?.group?.some(({ id }) => id === item.id);
  const newest = first?.type === 'chat' ? { ...first, group: [...(first.group ?? []), item] } : undefined;
  return {
    ...(chat && {
      chat: [...chat.filter(({ communicationId }) => communicationId !== message.communicationId), message],
    }),
    ...(journey && !known && { journey: newest ? [newest, ...others] : [{ ...item, group: [item] }, ...journey] }),
  };
}

export function chatItem(message: GuestChatMessage): JourneyChatItem {
  const { userName, firstname, lastname } = message;
  return {
    type: 'chat',
    id: message.communicationId,
    timestamp: message.createdDate,
    message: message.message,
    documentFile: message.attachment,
    sentBy: userName || `${firstname ?? ''} ${lastname ?? ''}`,
    status: 1,
    senderType: userName ? 'user' : 'guest',
    languageCode: message.languageCode,
  };
}

/** Converts the date of birth to noon, so that no time zone moves it to another day. */
function withBirthday<T extends { dateOfBirth?: string | null }>(data: T): T {
  const dateOfBirth = noonOf(data.dateOfBirth);
  return dateOfBirth ? { ...data, dateOfBirth } : data;
}
