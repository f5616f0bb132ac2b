import { inject, Injectable } from '@angular/core';

import { NoticeService } from './notice.service';

/** Notices of what others do. They come by themselves, often with the answer to what the user has just tried. */
@Injectable({ providedIn: 'root' })
export class NewsService {
  readonly #notices = inject(NoticeService);
  #newest = {};

  /** Waits until a failure has been seen; of what waits, the last is shown. */
  async show(message: string, action: string, duration?: number): ReturnType<NoticeService['show']> {
    const news = (this.#newest = {});
    await this.#notices.quiet(({ containerInstance }) => containerInstance.snackBarConfig.politeness === 'assertive');
    return this.#newest === news ? this.#notices.show(message, action, duration) : undefined;
  }
}
