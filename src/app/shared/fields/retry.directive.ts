import { Directive, input } from '@angular/core';

import { afterInterruption } from '../../core/requests/keep-current';
import type { ListSource } from '../../core/requests/loaded-list';

/**
 * For the button "Try again" in a field whose list couldn't be loaded: `[appRetry]="list"`. The list is loaded again by a click,
 * and without one when the connection is back. Show the button only while loading has failed.
 */
@Directive({ selector: '[appRetry]', host: { '(click)': 'appRetry().retry()' } })
export class RetryDirective {
  readonly appRetry = input.required<ListSource>();

  constructor() {
    const hasFailed = () => Boolean(this.appRetry().failure());
    // Several fields can show the same list. The first one loads it, and the others then find no failure.
    afterInterruption(() => hasFailed() && this.appRetry().retry(), hasFailed);
  }
}
