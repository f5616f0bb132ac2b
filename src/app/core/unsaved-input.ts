import { DOCUMENT, ErrorHandler, inject, Injectable } from '@angular/core';

/** Knows the forms on the page whose input would be lost with it. */
@Injectable({ providedIn: 'root' })
export class UnsavedInput {
  readonly #errors = inject(ErrorHandler);
  readonly #forms = new Set<() => boolean | string>();

  constructor() {
    inject(DOCUMENT).defaultView!.addEventListener('beforeunload', (event) => {
      if (this.isThere()) event.preventDefault();
    });
  }

  /** Gives what takes the form out again. */
  add(isChanged: () => boolean | string): () => void {
    this.#forms.add(isChanged);
    return () => this.#forms.delete(isChanged);
  }

  isThere(): boolean {
    return Boolean(this.loss());
  }

  /** What leaving would cost, in a sentence where the form has one of its own. */
  loss(): boolean | string | undefined {
    return [...this.#forms].map((isChanged) => this.#ask(isChanged)).find(Boolean);
  }

  /** Nobody is kept on a page by a form that can't tell. */
  #ask(isChanged: () => boolean | string): boolean | string {
    try {
      return isChanged();
    } catch (failure) {
      this.#errors.handleError(failure);
      return false;
    }
  }
}
