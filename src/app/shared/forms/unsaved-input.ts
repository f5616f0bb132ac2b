import { DestroyRef, DOCUMENT, inject, Injectable } from '@angular/core';
import type { CanDeactivateFn } from '@angular/router';

import { injectDialogs, preloadQuestion } from '../dialogs/dialogs';

/** Knows the forms on the page whose input would be lost with it. */
@Injectable({ providedIn: 'root' })
export class UnsavedInput {
  readonly #dialogs = injectDialogs();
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
    preloadQuestion();
    return () => this.#forms.delete(isChanged);
  }

  /** Asks, if there is something to lose. */
  async mayLeave(): Promise<boolean> {
    if (!this.#isThere()) return true;
    return this.#dialogs.confirm({
      title: 'Leave without saving?',
      message: 'Your changes on this page are not saved yet.',
      buttons: [
        { label: 'Stay', value: '' },
        { label: 'Leave', value: true },
      ],
    });
  }

  #isThere(): boolean {
    return [...this.#forms].some((isChanged) => isChanged());
  }
}

/** For input that has no `Editor`: as long as it is there and changed, its page isn't left without a question. The page's route needs `askBeforeLeaving`. */
export function keepUnsaved(isChanged: () => boolean): void {
  inject(DestroyRef).onDestroy(inject(UnsavedInput).add(isChanged));
}

/** Only signing out leads to the login page: that asks by itself, or has no session left to save anything with. */
export const askBeforeLeaving: CanDeactivateFn<unknown> = (_page, _route, _from, { url }) =>
  url.startsWith('/login') || inject(UnsavedInput).mayLeave();
