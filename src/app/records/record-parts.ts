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

/** Whose message this is. One that names a stay is the stay's, even if it names the stay's contact too. */
export function recordOf({ guestId, guestMasterId }: RecordReference): RecordKey | undefined {
  if (Number(guestId)) return recordKey('stay', guestId!);
  return Number(guestMasterId) ? recordKey('contact', guestMasterId!) : undefined;
}

/** The parts that an answer carries, as the open record holds them. */
export function receivedParts(details: RecordDetails): Partial<ActiveRecord> {
  const { generalinfotab, notifications, tasktab, labeltab, chattab } = details;
  // The one part that is itself a list: an answer that holds nothing else means an empty one.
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

/** Adds a message that has just arrived to the parts that are there. */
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

/** A date of birth is held as noon of that day, so that no time zone moves it. */
function withBirthday<T extends { dateOfBirth?: string | null }>(data: T): T {
  const dateOfBirth = noonOf(data.dateOfBirth);
  return dateOfBirth ? { ...data, dateOfBirth } : data;
}
