import { inject, Injectable } from '@angular/core';
import { BehaviorSubject, type Observable, type Subscription } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { LoginService } from '../core/session/login.service';
import { byText } from '../shared/lists/by-text';
import type { ContentMetadata, OptionBlockChoice, OptionBlockMetadata, PlaceholderGroup } from './placeholder.model';

/** Loads the placeholders that texts can contain, once per session. */
@Injectable({ providedIn: 'root' })
export class ContentService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  #request?: Subscription;

  readonly content = new BehaviorSubject<Partial<ContentMetadata>>({});

  constructor() {
    this.#login.sessionEnded.subscribe(() => {
      this.#request?.unsubscribe();
      this.#request = undefined;
      this.content.next({});
    });
  }

  get placeholders(): PlaceholderGroup[] {
    return this.content.value.placeholders ?? [];
  }

  get conditions(): PlaceholderGroup[] {
    return this.content.value.conditions ?? [];
  }

  /** Loads the placeholders, unless they are loaded or being loaded. */
  getAll(): void {
    this.#request ??= this.#appServer
      .getURL<ContentMetadata>(`/content/getContentMetadata?customerId=${this.#login.user.customerId}`)
      .subscribe({
        next: (content) => this.content.next(content),
        error: (failure: unknown) => {
          console.error(failure);
          this.#request = undefined;
        },
      });
  }

  /** Sorts the entries of each group. It changes the given list. */
  sortPlaceholders(list: PlaceholderGroup[]): PlaceholderGroup[] {
    for (const { values } of list) values?.sort(byText(({ title }) => title));
    return list;
  }

  getDealText({ mode, selectedPlaceholders }: OptionBlockChoice): string {
    const lines = selectedPlaceholders
      .map(({ tagName, title, value }) => `<p>${tagName || title} | ${value as string}</p>`)
      .join('');
    const start = `<p>[optionstart.mode:${mode ? 'table' : 'standard'}]</p>`;
    return `${start}${mode ? lines : lines.replaceAll('|', ':')}<p>[optionend]</p>`;
  }

  checkIfTemplateContainsOptionBlock(text: string | null | undefined): boolean {
    return Boolean(text?.includes('[optionend]'));
  }

  getOptionBlockMetaData(templateText: string): Observable<OptionBlockMetadata> {
    return this.#appServer.query('/content/getOptionBlockMetaData', { templateText });
  }
}
