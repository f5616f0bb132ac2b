import { DestroyRef, DOCUMENT, inject, Injectable, Injector } from '@angular/core';
import type { CanDeactivateFn } from '@angular/router';

import { confirmed, loadQuestion } from '../dialogs/lazy-dialog';

/** Knows the forms on the page whose input would be lost with it. */
@Injectable({ providedIn: 'root' })
export class UnsavedInput {
  readonly #injector = inject(Injector);
  readonly #forms = new Set<() => boolean>();

  constructor() {
    inject(DOCUMENT).defaultView!.addEventListener('beforeunload', (event) => {
      if (this.#isThere()) event.preventDefault();
    });
  }

  /** Gives what takes the form out again. */
  add(isChanged: () => boolean): () => void {
    this.#forms.add(isChanged);
    // When the server is away, the question has to be here already.
    void loadQuestion().catch(() => undefined);
    return () => this.#forms.delete(isChanged);
  }

  /** Asks, if there is something to lose. */
  async mayLeave(): Promise<boolean> {
    return !this.#isThere() || mayDropInput(this.#injector);
  }

  #isThere(): boolean {
    return [...this.#forms].some((isChanged) => isChanged());
  }
}

export function mayDropInput(injector: Injector): Promise<boolean> {
  return confirmed(injector, {
    title: 'Leave without saving?',
    message: 'Your changes on this page are not saved yet.',
    buttons: [
      { label: 'Stay', value: '' },
      { label: 'Leave', value: true },
    ],
  });
}

/** For input that has no `Editor`: as long as it is there and changed, its page isn't left without a question. The page's route needs `askBeforeLeaving`. */
export function keepUnsaved(isChanged: () => boolean): void {
  inject(DestroyRef).onDestroy(inject(UnsavedInput).add(isChanged));
}

/** Only signing out leads to the login page: that asks by itself, or has no session left to save anything with. */
export const askBeforeLeaving: CanDeactivateFn<unknown> = (_page, _route, _from, { url }) =>
  url.startsWith('/login') || inject(UnsavedInput).mayLeave();
