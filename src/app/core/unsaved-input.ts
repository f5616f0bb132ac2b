import { DOCUMENT, ErrorHandler, inject, Injectable } from '@angular/core';
import type { ActivatedRoute } from '@angular/router';

export interface Place {
  /** It goes with this page; with a dialog where that is the root. Without one, it outlasts every page. */
  page?: ActivatedRoute | null;
  /** Whether all of it is on its way to the server. */
  isSent?: () => boolean;
}

interface Input extends Place {
  isChanged: () => boolean | string;
}

/** Knows what would be lost with the window. */
@Injectable({ providedIn: 'root' })
export class UnsavedInput {
  readonly #errors = inject(ErrorHandler);
  readonly #all = new Set<Input>();

  constructor() {
    inject(DOCUMENT).defaultView!.addEventListener('beforeunload', (event) => {
      if (this.isThere()) event.preventDefault();
    });
  }

  /** Gives what takes it out again. */
  add(isChanged: () => boolean | string, place?: Place): () => void {
    const input = { ...place, isChanged };
    this.#all.add(input);
    return () => this.#all.delete(input);
  }

  isThere(): boolean {
    return Boolean(this.loss());
  }

  /** What it would cost if these went, in a sentence where one has its own. */
  loss(goes: (place: Place) => boolean = () => true): boolean | string | undefined {
    return [...this.#all]
      .filter(goes)
      .map((input) => this.#ask(input))
      .find(Boolean);
  }

  /** Nobody is kept on a page by a form that can't tell. */
  #ask({ isChanged }: Input): boolean | string {
    try {
      return isChanged();
    } catch (failure) {
      this.#errors.handleError(failure);
      return false;
    }
  }
}
