import { inject } from '@angular/core';
import { Router } from '@angular/router';

import { Unanswered } from '../core/unanswered';
import { injectDialogs } from '../shared/dialogs/dialogs';

/** Asks before something is sent again that may have been done already, and shows in a new tab where it would stand. */
export function askBeforeSecondTry(): void {
  const dialogs = injectDialogs();
  const router = inject(Router);
  inject(Unanswered).askUser = async () => {
    const isSentAgain = await dialogs.ask<boolean>({
      title: 'Was it done the last time?',
      message: "The server didn't answer the last time. Perhaps it did what you asked. Then it would now do it twice.",
      // The first has the focus: one more Enter must not send it.
      buttons: [
        { label: 'Look first', value: false },
        { label: 'Send again', value: true },
      ],
    });
    // A form for something new was opened from where such things are listed.
    const isNew = /\/new\b/.test(router.url);
    const list = isNew && router.lastSuccessfulNavigation()?.previousNavigation?.finalUrl;
    if (isSentAgain === false) open(list ? router.serializeUrl(list) : router.url);
    return isSentAgain;
  };
}
