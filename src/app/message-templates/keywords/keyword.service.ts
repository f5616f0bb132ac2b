import { inject, Injectable } from '@angular/core';
import { map, type Observable, tap } from 'rxjs';

import { AppServerService } from '../../core/requests/app-server.service';
import { LoadedList } from '../../core/requests/loaded-list';
import { versionOf } from '../../core/requests/version.model';
import { LoginService } from '../../core/session/login.service';
import type { KeywordPlaceholder, KeywordResponse } from './keyword.model';

interface KeywordLists {
  customerKeywords?: KeywordResponse[];
  /** The values with which a new keyword starts. */
  keywordPlacholders?: KeywordPlaceholder[];
}

/** Loads and saves the customer's keywords and their answers. */
@Injectable({ providedIn: 'root' })
export class KeywordService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  readonly keywords = new LoadedList(() => this.#ask().pipe(map(({ customerKeywords }) => customerKeywords ?? [])));

  getKeywords(): void {
    if (!this.keywords.rows().length) this.keywords.load();
  }

  /**
   * Loads a keyword for its form. Without an id, it emits a new one, and for an unknown id undefined. It is a copy, so editing
   * doesn't change the list.
   */
  activeKeyword(keywordId?: string): Observable<KeywordResponse | undefined> {
    return this.#ask().pipe(
      map(({ customerKeywords = [], keywordPlacholders = [] }) =>
        keywordId === undefined
          ? { placeholders: keywordPlacholders }
          : customerKeywords.find(({ customerKeywordId }) => customerKeywordId === Number(keywordId)),
      ),
    );
  }

  submitKeyword(keyword: KeywordResponse): Observable<KeywordResponse> {
    const { customerId } = this.#login.user;
    return this.#appServer
      .save<KeywordResponse>(
        '/keywordResponses/saveCustomerKeyword',
        { ...keyword, customerId },
        keyword.customerKeywordId,
        versionOf(keyword),
      )
      .pipe(tap((saved) => this.#keep(saved)));
  }

  #keep(saved: KeywordResponse): void {
    const rows = this.keywords.rows();
    // An empty list is loaded when it is shown next.
    if (!rows.length || !saved.customerKeywordId) return;
    const place = rows.findIndex(({ customerKeywordId }) => customerKeywordId === saved.customerKeywordId);
    this.keywords.set(place < 0 ? [...rows, saved] : rows.with(place, saved));
  }

  #ask(): Observable<KeywordLists> {
    return this.#appServer.getURL(`/keywordResponses/getCustomerKeywords?customerId=${this.#login.user.customerId}`);
  }
}
