import { ErrorHandler, inject, Injectable, Injector } from '@angular/core';
import { Router } from '@angular/router';

import { failureText, isMissingCode } from './notices/failure-text';
import { NoticeService } from './notices/notice.service';

/** Handles uncaught errors. If a chunk of the console couldn't be loaded, the user gets a notice. */
@Injectable()
export class ConsoleErrorHandler extends ErrorHandler {
  readonly #injector = inject(Injector);

  override handleError(failure: unknown): void {
    if (!isMissingCode(failure)) return super.handleError(failure);
    console.error(failure);
    // There can't be a notice before the first page is shown. `afterFailedNavigation` handles that case.
    if (!this.#injector.get(Router).navigated) return;
    // The chunk with the notices may be missing too. That error must not call this handler again.
    this.#injector
      .get(NoticeService)
      .show(failureText(failure))
      .catch(() => undefined);
  }
}
