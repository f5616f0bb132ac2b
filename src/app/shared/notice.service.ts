import { inject, Injectable, Injector } from '@angular/core';
import type { MatSnackBarRef, TextOnlySnackBar } from '@angular/material/snack-bar';

import { failureText, withTextBody } from './failure-text';

/** The short notices at the foot of the page. Their code is loaded with the first one. */
@Injectable({ providedIn: 'root' })
export class NoticeService {
  readonly #injector = inject(Injector);
  #blocked = false;

  /** `duration` in milliseconds; 0 stays until it is dismissed. */
  async show(message: string, action = 'OK', duration = 5000): Promise<MatSnackBarRef<TextOnlySnackBar> | undefined> {
    if (this.#blocked) return undefined;
    const { MatSnackBar } = await import('@angular/material/snack-bar');
    return this.#injector.get(MatSnackBar).open(message, action, { duration });
  }

  /** For anything that the user asked for and that did not happen. */
  failed(failure: unknown): void {
    console.error(failure);
    void withTextBody(failure).then((readable) => this.show(failureText(readable)));
  }

  /** The sign-in has ended: no other notice takes this one's place until somebody has signed in again. */
  showExpired(): void {
    void this.show('Authorization Expired', 'OK', 15_000);
    this.#blocked = true;
  }

  allowAgain(): void {
    this.#blocked = false;
  }
}
