import { inject, Injectable } from '@angular/core';

import { injectDialogs } from '../dialogs/dialogs';
import { NoticeService } from '../../core/notices/notice.service';
import { LoginService } from '../../core/login.service';

/** The alert sounds, for those who want them. */
@Injectable({ providedIn: 'root' })
export class AudioService {
  readonly #dialogs = injectDialogs();
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  #explained = false;
  #lastPlayed = 0;

  /** What comes within a second rings once. `address` is a sound of the console's assets. */
  playAudio(address: string): void {
    if (Number(this.#login.getConfig('Notification Sound')) !== 1 || Date.now() - this.#lastPlayed < 1000) return;
    this.#lastPlayed = Date.now();
    new Audio(address).play().catch(() => void this.#explain());
  }

  /** Browsers refuse sound that no click came before. Told until it was seen, and never in the place of the news that it was for. */
  async #explain(): Promise<void> {
    if (this.#explained) return;
    this.#explained = true;
    await this.#notices.quiet();
    const notice = await this.#notices.show('Audio is blocked', 'Explain', 0);
    // The next news may have taken its place.
    notice?.afterDismissed().subscribe(({ dismissedByAction }) => (this.#explained = dismissedByAction));
    notice?.onAction().subscribe(() => void this.#dialogs.open(import('./audio-permission.dialog')));
  }
}
