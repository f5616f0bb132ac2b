import { inject } from '@angular/core';
import { Router } from '@angular/router';

import { LostAnswers } from '../core/requests/lost-answers';
import { injectDialogs } from '../shared/dialogs/dialogs';

/**
 * Asks the user before a request is repeated that the server may already have carried out. "Look first" opens a new tab in
 * which the user can check.
 */
export function askBeforeSecondTry(): void {
  const dialogs = injectDialogs();
  const router = inject(Router);
  inject(LostAnswers).askUser = async () => {
    const isSentAgain = await dialogs.ask<boolean>({
      title: 'Was it done the last time?',
      message: "The server didn't answer the last time. Perhaps it did what you asked. Then it would now do it twice.",
      // The first button has the focus, so that pressing Enter again doesn't send the request.
      buttons: [
        { label: 'Look first', value: false },
        { label: 'Send again', value: true },
      ],
    });
    // For a new entry, the page from which the form was opened is shown, because it usually lists such entries.
    const isNew = /\/new\b/.test(router.url);
    const list = isNew && router.lastSuccessfulNavigation()?.previousNavigation?.finalUrl;
    if (isSentAgain === false) open(list ? router.serializeUrl(list) : router.url);
    return isSentAgain;
  };
}
