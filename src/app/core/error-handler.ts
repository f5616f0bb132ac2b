import { ErrorHandler, inject, Injectable, Injector } from '@angular/core';
import { Router } from '@angular/router';

import { failureText, isMissingCode } from './notices/failure-text';
import { NoticeService } from './notices/notice.service';

/** Whatever nobody caught ends here. When it is code that didn't come, the user is told why nothing has opened. */
@Injectable()
export class ConsoleErrorHandler extends ErrorHandler {
  readonly #injector = inject(Injector);

  override handleError(failure: unknown): void {
    if (!isMissingCode(failure)) return super.handleError(failure);
    console.error(failure);
    // Before the first page there is nothing to lay a notice over: `afterFailedNavigation` says it there.
    if (!this.#injector.get(Router).navigated) return;
    // The notices' own code may be missing too, which must not come back here.
    this.#injector
      .get(NoticeService)
      .show(failureText(failure))
      .catch(() => undefined);
  }
}
