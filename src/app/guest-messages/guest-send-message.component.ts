/*
 * Offers the messages that suit the open record and passes the chosen one to the message dialogs,
 * which show errors and results themselves. One signal holds the choice, and the message and its
 * label are derived from it. The rows come from the list in the shared service, so they update
 * when it is reloaded.
 */
import { Component, computed, inject, input, output, signal } from '@angular/core';

import type { RecordData } from '../records/open-record.model';
import { RetryDirective } from '../shared/fields/retry.directive';
import { selectParts } from '../shared/fields/select-parts';
import { buttonParts } from '../shared/page/button-parts';
import { MarkComponent } from '../shared/page/mark.component';
import { GuestMessageService } from './guest-message.service';
import { injectMessageDialogs } from './message-dialogs';
import type { MessageSendResult } from './message.model';
import { CustomerMessageType } from './stored-message.model';

/** Sends a stored or a free message to the open record. */
@Component({
  selector: 'guest-send-message',
  imports: [buttonParts, MarkComponent, RetryDirective, selectParts],
  templateUrl: './guest-send-message.component.html',
  styles: `
    :host {
      display: flex;
      align-items: start;
      gap: 0.25rem;
    }
    mat-form-field {
      flex: 1;
      min-width: 0;
    }
    mat-hint {
      color: var(--warning);
    }
    button {
      margin-top: calc((var(--mat-form-field-container-height) - 2rem) / 2);
    }
    button:enabled {
      color: var(--mat-sys-primary);
    }
    mat-option {
      flex-direction: row;
    }
    mat-option mat-icon {
      order: 1;
      width: 1.125rem;
      height: 1.125rem;
      margin: 0 0 0 0.5rem;
    }
  `,
})
export class GuestSendMessageComponent {
  readonly #messages = inject(GuestMessageService);
  readonly #dialogs = injectMessageDialogs();

  readonly guest = input.required<RecordData>();
  readonly messageSent = output<MessageSendResult>();

  readonly list = this.#messages.list;
  readonly chosen = signal<number | 'custom' | undefined>(undefined);
  /**
   * Undefined for 'custom', because no row has that id. `previewMessage()` then opens the dialog
   * for a free message.
   */
  readonly message = computed(() => this.list.rows().find((message) => message.CustomerMessageId === this.chosen()));
  readonly messageText = computed(() => (this.chosen() === 'custom' ? 'Custom Message' : this.message()?.Description));
  readonly sendList = computed(() => {
    // `getSendList()` returns nothing without a type of stay. Such a record is therefore offered
    // every active message, whatever its audience, message type or departments.
    if (!this.guest().guestinstancetypeId)
      return this.list.rows().filter((message) => Number(message.messageStatus) === 1);
    // `getSendList()` has already checked the status and the audience, so only the message type
    // and the user's departments are left to check.
    return this.#messages
      .getSendList(this.guest())
      .filter(
        (message) => message.refCustomerMessageTypeId === CustomerMessageType.guest && this.#messages.fitsUser(message),
      );
  });

  constructor() {
    this.#messages.get();
  }

  async previewMessage(): Promise<void> {
    // Both values are read before the dialogs open, so a later change of record or choice doesn't
    // affect this message.
    const [guest, message] = [this.guest(), this.message()];
    const reply = await (message ? this.#dialogs.sendStored(message, guest) : this.#dialogs.write({ guest }));
    // The reply is undefined if the user has cancelled, and then the parent isn't told anything.
    if (reply) this.messageSent.emit(reply);
  }
}
