import { inject, signal } from '@angular/core';
import { firstValueFrom, type Observable } from 'rxjs';

import { failureText, NoAnswer } from '../core/notices/failure-text';
import { NoticeService } from '../core/notices/notice.service';
import { injectDialog } from '../shared/dialogs/dialog';
import { injectDialogs, lazyDialog } from '../shared/dialogs/dialogs';
import type { MessageSendResult } from './message.model';

const guestMessageResultDialog = lazyDialog(() => import('./guest-message-result.dialog'));

/** The send of a dialog. It closes with the reply once somebody was reached; else it stays, with all that was entered. */
export class Sending {
  readonly #dialog = injectDialog<unknown, MessageSendResult>();
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);

  readonly busy = signal(false);
  /** Why the last try failed. */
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
      // It may have gone out: nobody should be told to send it again.
      if (!(failure instanceof NoAnswer)) void this.#notices.showUntilSeen('Error - Please try again');
    } finally {
      this.busy.set(false);
    }
  }
}
