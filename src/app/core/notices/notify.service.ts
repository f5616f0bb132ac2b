import { inject, Injectable, signal } from '@angular/core';

import { LoginService } from '../session/login.service';

/** A card at the bottom of the page. It disappears after some time. */
export interface NotifyItem {
  title?: string;
  /** The name of a symbol before the title. */
  icon?: string;
  body: string;
  /** The page that "View" opens. */
  action?: string | unknown[];
  /** In milliseconds. The default is 30 seconds. */
  duration?: number;
  /** Given by the service. */
  index?: string;
}

/** Cards about things that have happened elsewhere. */
@Injectable({ providedIn: 'root' })
export class NotifyService {
  readonly #items = signal<NotifyItem[]>([]);

  constructor() {
    inject(LoginService).sessionEnded.subscribe(() => this.#items.set([]));
  }

  /** The cards, oldest first. */
  get notifyArray(): NotifyItem[] {
    return this.#items();
  }

  /** Adds a card and returns it, for `remove`. */
  add(item: NotifyItem): NotifyItem {
    const shown = { ...item, index: this.uniqueId(), duration: item.duration || 30_000 };
    this.#items.update((items) => [...items, shown]);
    setTimeout(() => this.remove(shown), shown.duration);
    return shown;
  }

  remove({ index }: NotifyItem): void {
    this.#items.update((items) => items.filter((item) => item.index !== index));
  }

  uniqueId(): string {
    return `id-${Math.random().toString(36).slice(2, 18)}`;
  }
}
