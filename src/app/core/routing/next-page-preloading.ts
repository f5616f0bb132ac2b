import { inject, Injectable } from '@angular/core';
import { type PreloadingStrategy, type Route, Router } from '@angular/router';
import { EMPTY, type Observable } from 'rxjs';

/** While somebody types their code, the pages that most see next are fetched: the routes with `preload` in their data. */
@Injectable({ providedIn: 'root' })
export class NextPagePreloading implements PreloadingStrategy {
  readonly #router = inject(Router);

  preload({ data }: Route, load: () => Observable<unknown>): Observable<unknown> {
    return data?.['preload'] && this.#router.url.startsWith('/login/') ? load() : EMPTY;
  }
}
