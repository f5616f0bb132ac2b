import { inject, Injectable } from '@angular/core';

import { injectDialogs, lazyDialog } from '../dialogs/dialogs';
import { NoticeService } from '../../core/notices/notice.service';
import { LoginService } from '../../core/session/login.service';

const audioPermissionDialog = lazyDialog(() => import('./audio-permission.dialog'));

/** Plays alert sounds, if the user has switched them on. */
@Injectable({ providedIn: 'root' })
export class AudioService {
  readonly #dialogs = injectDialogs();
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  #explained = false;
  #lastPlayed = 0;

  /** Plays a sound file of the console's assets. Several calls within a second play one sound. */
  playAudio(address: string): void {
    if (Number(this.#login.getConfig('Notification Sound')) !== 1 || Date.now() - this.#lastPlayed < 1000) return;
    this.#lastPlayed = Date.now();
    new Audio(address).play().catch(() => void this.#explain());
  }

  /**
   * Browsers block sound until the user has clicked on the page. The notice about it waits until no other notice is shown, and
   * is repeated until the user has seen it.
   */
  async #explain(): Promise<void> {
    if (this.#explained) return;
    this.#explained = true;
    await this.#notices.quiet();
    const notice = await this.#notices.show('Audio is blocked', 'Explain', 0);
    // If another notice has replaced this one, the explanation counts as not seen.
    notice?.afterDismissed().subscribe(({ dismissedByAction }) => (this.#explained = dismissedByAction));
    notice?.onAction().subscribe(() => void this.#dialogs.open(audioPermissionDialog));
  }
}
