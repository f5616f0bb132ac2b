import { inject } from '@angular/core';
import { Router } from '@angular/router';

import { Unanswered } from '../core/unanswered';
import { injectDialogs } from '../shared/dialogs/dialogs';

/** Asks before something is sent again that may have been done already, and shows in a new tab where it would stand. */
export function askBeforeSecondTry(): void {
  const dialogs = injectDialogs();
  const router = inject(Router);
  inject(Unanswered).askUser = async () => {
    const answer = await dialogs.ask<string | boolean>({
      title: 'Is it there already?',
      message: "The server didn't answer the last time. If it was done all the same, this would do it twice.",
      buttons: [
        { label: 'Send again', value: 'again' },
        { label: 'Look first', value: true },
      ],
    });
    // A form for something new was opened from where such things are listed.
    const isNew = /\/new\b/.test(router.url);
    const list = isNew && router.lastSuccessfulNavigation()?.previousNavigation?.finalUrl;
    if (answer === true) open(list ? router.serializeUrl(list) : router.url);
    return answer === undefined ? undefined : answer === 'again';
  };
}
