import { inject, signal } from '@angular/core';
import { firstValueFrom, type Observable } from 'rxjs';

import { failureText, NoAnswer } from '../core/notices/failure-text';
import { NoticeService } from '../core/notices/notice.service';
import { injectDialog } from '../shared/dialogs/dialog';
import { injectDialogs, lazyDialog } from '../shared/dialogs/dialogs';
import type { MessageSendResult } from './message.model';

const guestMessageResultDialog = lazyDialog(() => import('./guest-message-result.dialog'));

/**
 * Sends a message from a dialog. The dialog closes with the reply if at least one recipient was reached. Otherwise it stays
 * open with the user's input.
 */
export class Sending {
  readonly #dialog = injectDialog<unknown, MessageSendResult>();
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);

  readonly busy = signal(false);
  /** The error text of the last attempt. */
  readonly failure = signal('');

  async send(request: Observable<MessageSendResult>, done = 'Message Sent'): Promise<void> {
    if (this.busy()) return;
    this.busy.set(true);
    this.failure.set('');
    try {
      const reply = await firstValueFrom(request, { defaultValue: undefined });
      if (!reply) return;
      if (reply.result?.fail?.length && !reply.result.success?.length) {
        void this.#dialogs.open(guestMessageResultDialog, reply);
        return;
      }
      const failed = reply.result?.fail?.length;
      void this.#notices.show(failed ? `${done}, but not to everybody` : done);
      this.#dialog.close(reply);
    } catch (failure) {
      this.failure.set(failureText(failure));
      // Without an answer, the message may have been sent. So the user isn't told to try again.
      if (!(failure instanceof NoAnswer)) void this.#notices.showUntilSeen('Error - Please try again');
    } finally {
      this.busy.set(false);
    }
  }
}
