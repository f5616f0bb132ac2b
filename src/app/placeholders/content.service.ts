import { inject, Injectable } from '@angular/core';
import { BehaviorSubject, type Observable, type Subscription } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { LoginService } from '../core/session/login.service';
import { byText } from '../shared/lists/by-text';
import type {
  ContentMetadata,
  OptionBlockChoice,
  OptionBlockMetadata,
  PlaceholderGroup,
  ReportValue,
} from './placeholder.model';

const parametersOf = ({ value }: PlaceholderGroup) => (Object(value) as Partial<ReportValue>).parameters ?? [];

/** Loads the placeholders that texts can contain. */
@Injectable({ providedIn: 'root' })
export class ContentService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  #request?: Subscription;
  /** The loaded entries by their JSON text, without the parameters of reports. */
  readonly #entries = new Map<string, PlaceholderGroup>();

  readonly content = new BehaviorSubject<Partial<ContentMetadata>>({});

  constructor() {
    this.#login.sessionEnded.subscribe(() => {
      this.#request?.unsubscribe();
      this.#entries.clear();
      this.content.next({});
    });
  }

  get placeholders(): PlaceholderGroup[] {
    return this.content.value.placeholders ?? [];
  }

  get conditions(): PlaceholderGroup[] {
    return this.content.value.conditions ?? [];
  }

  /**
   * Loads the placeholders, unless a request is running. Labels, questions and reports may have been added since the last time.
   * Until the answer arrives, and if the request fails, the last placeholders stay.
   */
  getAll(): void {
    if (this.#request && !this.#request.closed) return;
    this.#request = this.#appServer
      .getURL<ContentMetadata>(`/content/getContentMetadata?customerId=${this.#login.user.customerId}`)
      .subscribe({
        next: (content) =>
          this.content.next({
            ...content,
            placeholders: this.#reuseEntries(content.placeholders),
            conditions: this.#reuseEntries(content.conditions),
          }),
        error: (failure: unknown) => console.error(failure),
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

  /**
   * Replaces each entry that was loaded before by the same object, so that an open list isn't rendered again. A report keeps the
   * values in it that the user has entered, and gets the newest choices.
   */
  #reuseEntries(groups: PlaceholderGroup[] = []): PlaceholderGroup[] {
    return groups.map((group) => {
      if (group.values) return { ...group, values: this.#reuseEntries(group.values) };
      const text = JSON.stringify(group, (name, member: unknown) => (name === 'parameters' ? undefined : member));
      const entry = this.#entries.get(text) ?? group;
      this.#entries.set(text, entry);
      for (const { reportparameterId, parametervalues } of parametersOf(group)) {
        const kept = parametersOf(entry).find((parameter) => parameter.reportparameterId === reportparameterId);
        if (kept) kept.parametervalues = parametervalues;
      }
      return entry;
    });
  }
}
