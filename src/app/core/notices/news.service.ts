import { inject, Injectable } from '@angular/core';

import { NoticeService } from './notice.service';

/** Notices about what other people do. They must not cover a notice about the user's own action. */
@Injectable({ providedIn: 'root' })
export class NewsService {
  readonly #notices = inject(NoticeService);
  #newest = {};

  /** Shows a notice when no error is shown any more. If several are waiting, only the last one is shown. */
  async show(message: string, action: string, duration?: number): ReturnType<NoticeService['show']> {
    const news = (this.#newest = {});
    await this.#notices.quiet(({ containerInstance }) => containerInstance.snackBarConfig.politeness === 'assertive');
    return this.#newest === news ? this.#notices.show(message, action, duration) : undefined;
  }
}
