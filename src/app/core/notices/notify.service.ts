import { inject, Injectable, signal } from '@angular/core';

import { LoginService } from '../login.service';

/** A card at the foot of the page that goes by itself. */
export interface NotifyItem {
  title?: string;
  /** The name of a symbol before the title. */
  icon?: string;
  body: string;
  /** The page that "View" opens. */
  action?: string | unknown[];
  /** In milliseconds; 30 seconds when it is left out. */
  duration?: number;
  /** Given by the service. */
  index?: string;
}

/** The cards that any part of the console can show in the frame. */
@Injectable({ providedIn: 'root' })
export class NotifyService {
  readonly #items = signal<NotifyItem[]>([]);

  constructor() {
    inject(LoginService).sessionEnded.subscribe(() => this.#items.set([]));
  }

  /** In the order in which they were added. Reading them in a template follows their changes. */
  get notifyArray(): NotifyItem[] {
    return this.#items();
  }

  /** Gives the card, for `remove`. */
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
