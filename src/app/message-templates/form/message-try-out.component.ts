/*
 * Previews a stored message for a stay that the user picks here. The pick lives in a control of
 * its own, which `stayId` turns into a signal, so the button is usable only while both a message
 * id and a stay are present. A click sends both ids to the guest message service and hands the
 * answer to the preview dialog, while a failure ends up as a notice. Unsaved edits in the
 * surrounding form play no part in the request; `changed` only decides whether the user is told
 * so.
 */
import { Component, inject, input } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ReactiveFormsModule } from '@angular/forms';
import { MatButton } from '@angular/material/button';

import { NoticeService } from '../../core/notices/notice.service';
import { TranslationService } from '../../core/translation.service';
import { GuestMessageService } from '../../guest-messages/guest-message.service';
import { injectMessageDialogs } from '../../guest-messages/message-dialogs';
import { GuestSelectComponent } from '../../records/guest-select.component';
import { optional } from '../../shared/forms/controls';

/** Shows a stored message as a chosen stay would get it. The chosen stay isn't saved with the form. */
@Component({
  selector: 'message-try-out',
  imports: [GuestSelectComponent, MatButton, ReactiveFormsModule],
  template: `
    <div class="field-row">
      <app-guest-select
        searchObserverType="records"
        [placeholder]="'Select ' + words.guestWord"
        [formControl]="customerGuestId"
        (keydown.enter)="$event.preventDefault()"
      />
      <button matButton="tonal" type="button" [disabled]="!messageId() || !stayId()" (click)="messagePreview()">
        Preview Message
      </button>
    </div>
    @if (!messageId()) {
      <p>Submit the message first. Then you can preview it.</p>
    } @else if (changed()) {
      <p>The preview shows the stored message. Submit your changes to see them in the preview.</p>
    }
  `,
  styles: `
    .field-row > button {
      flex: none;
      align-self: center;
    }
    p {
      margin: 0;
      color: var(--mat-sys-on-surface-variant);
    }
  `,
})
export class MessageTryOutComponent {
  readonly #dialogs = injectMessageDialogs();
  readonly #notices = inject(NoticeService);
  readonly #sending = inject(GuestMessageService);
  protected readonly words = inject(TranslationService);

  /**
   * Empty as long as the message hasn't been stored. The button is then disabled, and the hint
   * asks for a submit first.
   */
  readonly messageId = input<number | null>();
  readonly changed = input(false);

  protected readonly customerGuestId = optional<number>();
  /**
   * `valueChanges` doesn't emit the initial value of the control, so this is undefined until the
   * first choice.
   */
  protected readonly stayId = toSignal(this.customerGuestId.valueChanges);

  messagePreview(): void {
    this.#sending
      .previewMessage(
        { customerMessageId: this.messageId(), overrideSendLimit: true },
        { customerGuestInstanceId: this.stayId() },
      )
      .subscribe({
        // The flag comes after the spread, so it wins over a field of the same name in the result.
        next: ({ result }) => void this.#dialogs.preview({ ...result, btnSendMess: true }),
        error: (failure: unknown) => this.#notices.failed(failure),
      });
  }
}
