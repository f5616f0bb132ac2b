/*
 * Reads and saves the custom pages of the signed-in customer. The list and the request for a
 * single page share one query, which differs only in the optional page id. A saved page is also
 * written into the loaded list, so that the list matches the server's answer without another
 * request.
 */
import { inject, Injectable } from '@angular/core';
import { map, type Observable, tap } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { LoadedList } from '../core/requests/loaded-list';
import { versionOf } from '../core/requests/version.model';
import { LoginService } from '../core/session/login.service';
import type { CustomPage } from './custom-page.model';

@Injectable({ providedIn: 'root' })
export class CustomPageService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  readonly customPages = new LoadedList(() => this.#ask());

  getCustomPages(): void {
    this.customPages.load();
  }

  /** Requests the newest version of a page, because the loaded list may be outdated. Undefined if the page doesn't exist. */
  activeCustomPage(customPageId: string): Observable<CustomPage | undefined> {
    // The answer is an array even for one id. Taking its first element gives undefined if the
    // array is empty.
    return this.#ask({ customPageId }).pipe(map(([page]) => page));
  }

  saveCustomPage(page: CustomPage): Observable<CustomPage> {
    const sent = { ...page, customerId: this.#login.user.customerId };
    return this.#appServer
      .save<CustomPage>('/customPage/saveCustomPage', sent, page.customPageId, versionOf(page))
      .pipe(
        tap((stored) => {
          // `with` and the spread both build a new array instead of changing the current one. A
          // known page keeps its place, and a new one (`place` is -1) goes to the end.
          const pages = this.customPages.rows();
          const place = pages.findIndex(({ customPageId }) => customPageId === stored.customPageId);
          this.customPages.set(place < 0 ? [...pages, stored] : pages.with(place, stored));
        }),
      );
  }

  #ask(which = {}): Observable<CustomPage[]> {
    return this.#appServer.query('/customPage/getCustomPages', { ...which, customerId: this.#login.user.customerId });
  }
}
