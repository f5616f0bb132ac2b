import { signal } from '@angular/core';

import type { MessageAttachment } from '../../guest-messages/message.model';
import type { CustomerMessage } from '../../guest-messages/stored-message.model';
import type { Draft, Texts } from '../../shared/forms/draft';

const kept = (list: MessageAttachment[]) => list.filter(({ action }) => action !== 'remove');

const texts = (list: MessageAttachment[] = []): Texts => ({
  attachments: kept(list)
    .map((attachment) => [attachment.messageAttachmentId, attachment.documentId, attachment.tagId].join())
    .join(' '),
});

/**
 * The attachments of a stored message in its form. Only changes of the list count as input, not the marks "add" and "remove".
 */
export class AttachmentDraft implements Draft<CustomerMessage> {
  readonly list = signal<MessageAttachment[]>([]);

  entered(): Texts {
    return texts(this.list());
  }

  stored({ attachments }: CustomerMessage): Texts {
    return texts(attachments ?? []);
  }

  open(message: CustomerMessage | undefined): void {
    this.list.set(structuredClone(message?.attachments ?? []));
  }

  take(message: CustomerMessage, own: ReadonlySet<string>): void {
    if (!own.has('attachments')) this.open(message);
  }

  caption(name: string): string | undefined {
    return name === 'attachments' ? 'Attachments' : undefined;
  }

  /** Called after a save: removes deleted attachments from the list, and the marks from new ones. */
  settle(): void {
    this.list.update((list) => kept(list).map(({ action: _action, prevAction: _before, ...stored }) => stored));
  }
}
