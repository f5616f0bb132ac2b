import type { MessageAttachment, MessageSender } from './message.model';

/** The local time without leading zeros: "2024-3-5 9:7:3". */
export function sendTime(now = new Date()): string {
  const day = [now.getFullYear(), now.getMonth() + 1, now.getDate()].join('-');
  return `${day} ${[now.getHours(), now.getMinutes(), now.getSeconds()].join(':')}`;
}

/** Converts a choice of "Email From Address" for a request. */
export function sentSender(choice: string | null | undefined): MessageSender {
  const [emailFromType, emailFromId] = choice?.split(':') ?? [];
  return { emailFromType, emailFromId };
}

export const sentAttachments = (list: MessageAttachment[] | null | undefined): MessageAttachment[] | null =>
  list?.length ? list.filter(({ action }) => action !== 'remove') : null;
