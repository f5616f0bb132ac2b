import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { filter, skip, take } from 'rxjs';

/**
 * Every page but the record lists needs the common controls, which take longer to load than the page itself. They are kept
 * out of the first load, and fetched in a quiet moment once somebody has begun to move about.
 */
export function warmUpOtherAreas(): void {
  // Should it fail, the navigation that needs them deals with that.
  const load = () => void import('./main.routes').catch(console.warn);
  inject(Router)
    .events.pipe(
      filter((event) => event instanceof NavigationEnd),
      skip(1),
      take(1),
      takeUntilDestroyed(),
    )
    .subscribe(() => ('requestIdleCallback' in window ? requestIdleCallback(load) : setTimeout(load, 300)));
}
