import { inject, Injectable, Injector } from '@angular/core';

import { NoticeService } from './notices/notice.service';
import { LoginService } from './login.service';

/** The alert sounds, for those who want them. */
@Injectable({ providedIn: 'root' })
export class AudioService {
  readonly #injector = inject(Injector);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);

  /** `address` is a sound of the console's assets. */
  playAudio(address: string): void {
    if (Number(this.#login.getConfig('Notification Sound')) !== 1) return;
    new Audio(address).play().catch(() => void this.#explain());
  }

  /** Browsers refuse sound that no click came before. */
  async #explain(): Promise<void> {
    const notice = await this.#notices.show('Audio is blocked', 'Explain', 0);
    notice?.onAction().subscribe(async () => {
      const [{ MatDialog }, { AudioPermissionComponent }] = await Promise.all([
        import('@angular/material/dialog'),
        import('./audio-permission.dialog'),
      ]);
      this.#injector.get(MatDialog).open(AudioPermissionComponent);
    });
  }
}
