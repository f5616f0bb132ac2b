import { inject, Injectable, signal } from '@angular/core';

import { LoginService } from '../core/login.service';
import { InternalChatService } from '../internal-chat/internal-chat.service';
import { type BadgeCounts, noCounts } from './badge-counts.model';

/** What waits for the signed-in user. Follows every source once, for whoever is signed in. */
@Injectable({ providedIn: 'root' })
export class BadgeCountService {
  readonly #chat = inject(InternalChatService);
  readonly #counts = signal(noCounts);

  constructor() {
    inject(LoginService).sessionEnded.subscribe(() => this.#counts.set(noCounts));
    this.#chat.topicsReceived.subscribe((topics) =>
      this.#count({ chat: topics.reduce((sum, { unreadCount }) => sum + (unreadCount ?? 0), 0) }),
    );
  }

  /** Reading it in a template follows its changes. */
  get badgeCounts(): BadgeCounts {
    return this.#counts();
  }

  initialBadges(): void {
    this.#chat.getTopics();
  }

  #count(changed: Partial<BadgeCounts>): void {
    this.#counts.update((counts) => ({ ...counts, ...changed }));
  }
}
