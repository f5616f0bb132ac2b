/*
 * Prepares the message with which the create form starts, depending on `copyId`. Without an id the
 * form gets undefined, otherwise a stream with a changed copy of the source message.
 */
import { Component, computed, inject, input } from '@angular/core';
import { map } from 'rxjs';

import { PageComponent } from '../../shared/page/page.component';
import { CustomerMessageService } from '../customer-message.service';
import { MessageFormComponent } from './message-form.component';

/** The page for a new stored message. It is empty or a copy of another message. */
@Component({
  selector: 'app-messages-create',
  imports: [MessageFormComponent, PageComponent],
  template: `
    <app-page heading="New Message" [loading]="form.loading()">
      <message-form #form [isNew]="true" [message]="newMessage()" />
    </app-page>
  `,
})
export class MessagesCreateComponent {
  readonly #service = inject(CustomerMessageService);

  readonly copyId = input<string>();

  protected readonly newMessage = computed(() => {
    if (!this.copyId()) return undefined;
    // The copy loses its id, so it doesn't stand for the source any more, and "Welcome" becomes
    // "Welcome (COPY)". If no source is found, the empty result is passed on unchanged.
    return this.#service
      .getMessageById(Number(this.copyId()))
      .pipe(
        map((source) => source && { ...source, customerMessageId: null, Description: `${source.Description} (COPY)` }),
      );
  });
}
