/*
 * Opens the message form for the stored message whose id is given as an input. The form gets the
 * stream that loads it, and the page reads its heading and loading state back from the form.
 */
import { Component, computed, inject, input, numberAttribute } from '@angular/core';

import { PageComponent } from '../../shared/page/page.component';
import { CustomerMessageService } from '../customer-message.service';
import { MessageFormComponent } from './message-form.component';

@Component({
  selector: 'app-messages-update',
  imports: [MessageFormComponent, PageComponent],
  template: `
    <app-page [heading]="form.name() || 'Message'" [loading]="form.loading()">
      <message-form #form [isNew]="false" [message]="message()" />
    </app-page>
  `,
})
export class MessagesUpdateComponent {
  readonly #service = inject(CustomerMessageService);

  readonly messageId = input.required({ transform: numberAttribute });
  /**
   * A changed id leads to a new stream. Text that isn't a number arrives here as NaN.
   */
  protected readonly message = computed(() => this.#service.getMessageById(this.messageId()));

  constructor() {
    this.#service.getworkflowList();
  }
}
