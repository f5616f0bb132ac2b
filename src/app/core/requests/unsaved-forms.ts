import { DOCUMENT, ErrorHandler, inject, Injectable } from '@angular/core';
import type { ActivatedRoute } from '@angular/router';
import { Subject } from 'rxjs';

export interface Place {
  /** The page that holds the input. The root stands for a dialog. Without a page, the input survives every navigation. */
  page?: ActivatedRoute | null;
  /** Whether the input is being saved at the moment. */
  isSent?: () => boolean;
  /** Called when the user has decided to lose the input. */
  giveUp?: () => void;
}

interface Input extends Place {
  isChanged: () => boolean | string;
}

/** All input that isn't saved. The browser asks the user before the window with such input is closed. */
@Injectable({ providedIn: 'root' })
export class UnsavedForms {
  readonly #errors = inject(ErrorHandler);
  readonly #all = new Set<Input>();
  readonly #givenUp = new Subject<void>();

  /** Emits when the user has decided to leave without saving. */
  readonly givenUp = this.#givenUp.asObservable();

  constructor() {
    inject(DOCUMENT).defaultView!.addEventListener('beforeunload', (event) => {
      if (this.isThere()) event.preventDefault();
    });
  }

  /** Registers input. Returns the function that removes it. */
  add(isChanged: () => boolean | string, place?: Place): () => void {
    const input = { ...place, isChanged };
    this.#all.add(input);
    return () => this.#all.delete(input);
  }

  isThere(): boolean {
    return Boolean(this.loss());
  }

  /**
   * Whether input would be lost if the pages that pass the test `goes` were closed. It may be a sentence that names the loss.
   */
  loss(goes: (place: Place) => boolean = () => true): boolean | string | undefined {
    return [...this.#all]
      .filter(goes)
      .map((input) => this.#ask(input))
      .find(Boolean);
  }

  /** Returns the function to call if the user decides to lose the input that passes this test now. */
  givingUp(isLost: (place: Place) => boolean): () => void {
    const lost = [...this.#all].filter(isLost);
    return () => {
      for (const input of lost) input.giveUp?.();
      this.#givenUp.next();
    };
  }

  /** An error in this test must not prevent the user from leaving the page. */
  #ask({ isChanged }: Input): boolean | string {
    try {
      return isChanged();
    } catch (failure) {
      this.#errors.handleError(failure);
      return false;
    }
  }
}
