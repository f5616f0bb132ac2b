/*
 * Lets the user choose one of the active room messages and send it after a preview. The choices
 * come from the list of `GuestMessageService`, which the constructor requests. The chosen message
 * goes through `previewMessage`, which asks the service first and then opens the dialog. `sent`
 * tells the parent only about a preview that ended with a truthy answer.
 */
import { Component, computed, inject, input, output, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { GuestMessageService } from '../../guest-messages/guest-message.service';
import { injectMessageDialogs } from '../../guest-messages/message-dialogs';
import { alreadySent } from '../../guest-messages/message.model';
import { type CustomerMessage, CustomerMessageType } from '../../guest-messages/stored-message.model';
import { selectParts } from '../../shared/fields/select-parts';
import { LoadFailureComponent } from '../../shared/lists/load-failure.component';
import { buttonParts } from '../../shared/page/button-parts';
import { MarkComponent } from '../../shared/page/mark.component';

/** Sends a prepared message about a room. */
@Component({
  selector: 'app-room-message',
  imports: [buttonParts, LoadFailureComponent, MarkComponent, selectParts],
  template: `
    <app-load-failure what="messages" [lists]="[list]" />
    <div>
      <mat-form-field>
        <mat-label>Send Message</mat-label>
        <mat-select [disabled]="!messages().length" [(value)]="message">
          <mat-select-trigger>{{ message()?.Description }}</mat-select-trigger>
          @for (offered of messages(); track offered.CustomerMessageId) {
            <mat-option [value]="offered">
              {{ offered.Description }}
              @if (offered.isAutomaticMessage) {
                <app-mark icon="alarm_on" text="Scheduled" />
              }
              @if (offered.weruleassigned && offered.transactionworkflowname) {
                <app-mark icon="input" [text]="'Workflow Engine: ' + offered.transactionworkflowname" />
              }
            </mat-option>
          }
        </mat-select>
        @if (!messages().length && !list.loading() && !list.failure()) {
          <mat-hint>There is no active message of this kind</mat-hint>
        }
      </mat-form-field>
      <button
        matIconButton
        type="button"
        aria-label="Send the message"
        [disabled]="!message()"
        (click)="previewMessage()"
      >
        <mat-icon svgIcon="send" />
      </button>
    </div>
  `,
  styles: 'div { display: flex; align-items: start; gap: 0.25rem; } mat-form-field { flex: 1; min-width: 0; }',
})
export class RoomMessageComponent {
  readonly #dialogs = injectMessageDialogs();
  readonly #messages = inject(GuestMessageService);
  readonly #notices = inject(NoticeService);

  readonly roomId = input.required<number>();
  readonly sent = output();

  protected readonly list = this.#messages.list;
  /**
   * `Number` lets a status of "1" count just like 1. Messages of another type or status are not
   * offered, and if none are left, the select is disabled.
   */
  protected readonly messages = computed(() =>
    this.list
      .rows()
      .filter(
        (message) =>
          message.refCustomerMessageTypeId === CustomerMessageType.room && Number(message.messageStatus) === 1,
      ),
  );
  /**
   * Holds the chosen message object itself, not its id. While it is undefined, the send button is
   * disabled.
   */
  protected readonly message = signal<CustomerMessage | undefined>(undefined);

  constructor() {
    this.#messages.get();
  }

  /** Unlike on the pages of stays and contacts, the user can't ignore the sending limit of a message here. */
  protected async previewMessage(): Promise<void> {
    // The same target goes into the request and into the dialog. It is spread last there, so its
    // room id wins over one in `result`.
    const target = { customerTabletId: this.roomId() };
    try {
      // The `!` relies on the button, which can't be clicked without a chosen message.
      // `firstValueFrom` also rejects if the request completes without a value, and that ends in
      // the `catch` block.
      const { result } = await firstValueFrom(this.#messages.previewMessage(this.message()!, target));
      // Without a result or after a cancelled dialog, nothing is emitted and no notice appears.
      if (result && (await this.#dialogs.preview({ ...result, ...target }))) this.sent.emit();
    } catch (failure) {
      // `alreadySent` is recognised by strict equality and is itself the text of the notice. Other
      // failures, including those of the awaited dialog, get the general text.
      void this.#notices.showUntilSeen(failure === alreadySent ? alreadySent : 'Something went wrong');
    }
  }
}
