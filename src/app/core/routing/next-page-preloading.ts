import { inject, Injectable } from '@angular/core';
import { type PreloadingStrategy, type Route, Router } from '@angular/router';
import { EMPTY, type Observable } from 'rxjs';

/**
 * Preloads the pages that most users open first, while they enter the code of the sign-in: the routes with `preload` in their
 * data.
 */
@Injectable({ providedIn: 'root' })
export class NextPagePreloading implements PreloadingStrategy {
  readonly #router = inject(Router);

  preload({ data }: Route, load: () => Observable<unknown>): Observable<unknown> {
    return data?.['preload'] && this.#router.url.startsWith('/login/') ? load() : EMPTY;
  }
}
