import { DOCUMENT, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { GuardsCheckStart, type Navigation, NavigationStart, Router } from '@angular/router';
import { fromEvent, merge } from 'rxjs';

/**
 * Many pages lead on by themselves once they are saved. Who has followed a link meanwhile gets there all the same, also while
 * the code behind it is still on its way. From then on, what asks before leaving sees to that (`shared/forms/may-leave.ts`).
 */
export function keepChosenWay(): void {
  const router = inject(Router);
  let chosen: Navigation | null = null;
  merge(router.events, fromEvent<Event>(inject(DOCUMENT), 'click', { capture: true }))
    .pipe(takeUntilDestroyed())
    .subscribe((event) => {
      if (event instanceof NavigationStart) {
        const begun = router.currentNavigation();
        if ((begun?.extras.info as { isChosen?: true } | undefined)?.isChosen) chosen = begun;
        else if (chosen && !event.url.startsWith('/login'))
          void router.navigateByUrl(chosen.extractedUrl, chosen.extras);
      } else if (event instanceof GuardsCheckStart || event instanceof Event) chosen = null;
    });
}
