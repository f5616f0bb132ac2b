import { DOCUMENT, inject, Injectable, signal } from '@angular/core';
import { type ResolveFn } from '@angular/router';
import { BehaviorSubject, catchError, finalize, type Observable, of, shareReplay, tap } from 'rxjs';

import { environment } from '../../environments/environment';
import { AppServerService } from './requests/app-server.service';
import { LoadedList } from './requests/loaded-list';
import { versionOf } from './requests/version.model';
import { LoginService } from './session/login.service';

export interface TranslationEntry {
  key: string;
  value: string;
  description?: string;
}

export interface TranslationGroup {
  group: string;
  items: TranslationEntry[];
}

export interface Language {
  languageCode: string;
  languageName: string;
}

/** A kind of work for which a staff user can be available. */
export interface AvailabilityGroup {
  groupId: number;
  groupName: string;
}

/** Addresses with these words belong to contacts, so they can't stand for stays. */
const taken = ['contact', 'contacts'];

/** The word for a stay in addresses. Other characters are replaced: the slash in "Guest/Resident" would divide the address. */
const stayWord = (guestWord?: string): string => {
  const word = guestWord?.toLowerCase().replace(/[^\p{L}\p{M}\p{N} _-]+/gu, '-') || 'guest';
  return taken.includes(word) ? 'guest' : word;
};

/** The same as `TranslationService.stayWord`, for code that has only the server's answer. */
export const stayWordIn = (entries: TranslationEntry[]): string =>
  stayWord(entries.findLast(({ key }) => key === 'guestAlt')?.value);

/** The customer's own words, and the signed-in user's language and availability. */
@Injectable({ providedIn: 'root' })
export class TranslationService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  readonly #document = inject(DOCUMENT);

  readonly #items = signal<Record<string, string>>({});
  readonly translationItems = new BehaviorSubject<TranslationEntry[]>([]);
  readonly languageList = new LoadedList(() => this.#appServer.getURL<Language[]>('/languageOpen/getLanguageList'));
  readonly languages = this.languageList.stream;
  readonly availabilityGroups = new LoadedList(() =>
    this.#appServer.query<AvailabilityGroup[]>('/user/getConfigureGroupLable', {
      customerId: this.#login.user.customerId,
    }),
  );
  readonly configureGroupLable = this.availabilityGroups.stream;
  readonly translation = new BehaviorSubject<Record<string, string>>({});
  /** Whether the words are loaded. The list can be empty, because a customer may have no own words. */
  #loaded = false;
  /** The running request for the words. */
  #asked: Observable<TranslationEntry[]> | undefined;

  /** The customer's own words by their keys. A page uses its standard word if there is none. Templates follow the changes. */
  get items(): Record<string, string> {
    return this.#items();
  }

  constructor() {
    this.#login.sessionStarted.subscribe(() => this.get());
    this.#login.sessionEnded.subscribe(() => {
      this.#loaded = false;
      this.#items.set({});
      this.translationItems.next([]);
    });
    if (this.#login.user.customerId) this.get();
  }

  /** The customer's word for a guest, as a title. */
  get guestWord(): string {
    return this.items['guestAlt'] || 'Guest';
  }

  /** The customer's word for a stay in the addresses of stays, such as "resident". */
  get stayWord(): string {
    return stayWord(this.items['guestAlt']);
  }

  get(done?: () => void): void {
    this.#asked = this.getObservable().pipe(shareReplay(1));
    this.#asked.pipe(finalize(() => (this.#asked = undefined))).subscribe({
      next: (entries) => {
        this.#loaded = true;
        this.#items.set(Object.fromEntries(entries.map(({ key, value }) => [key, value])));
        this.translationItems.next(entries);
        done?.();
        this.#setPageIcon();
      },
      error: (failure: unknown) => console.error(failure),
    });
  }

  getObservable(): Observable<TranslationEntry[]> {
    return this.#appServer.getURL(`/configuration/translate/?customerId=${this.#login.user.customerId}&lang=en`);
  }

  /**
   * The loaded words, or those of a running or new request. If that fails, the list is empty, and pages use their standard
   * words.
   */
  entries(): Observable<TranslationEntry[]> {
    if (this.#loaded) return of(this.translationItems.value);
    return (this.#asked ?? this.getObservable()).pipe(catchError(() => of([])));
  }

  /** The words that can be replaced, for the page that edits them. */
  getGrouped(): Observable<TranslationGroup[]> {
    return this.#appServer.getURL(`/configuration/groupedTranslate/?customerId=${this.#login.user.customerId}&lang=en`);
  }

  saveTranslate(groupedTranslate: TranslationGroup[]): Observable<unknown> {
    const { customerId } = this.#login.user;
    return this.#appServer.update(
      '/configuration/saveTranslate/',
      { customerId, groupedTranslate },
      versionOf(groupedTranslate),
    );
  }

  getLnaguageList(): void {
    this.languageList.load();
  }

  saveUserLanguage(languageCode: string): Observable<unknown> {
    return this.#saveOwn('/user/saveUserLanguage', 'languageCode', languageCode);
  }

  saveUserAvailableUntil(value: string | null): Observable<unknown> {
    return this.#saveOwn('/user/saveAvailableUntil', 'availableUntil', value);
  }

  saveUserAvailableFor(value: number[]): Observable<unknown> {
    return this.#saveOwn('/user/saveAvailableFor', 'availableFor', value);
  }

  getUserSettingConfigLable(): void {
    this.availabilityGroups.load();
  }

  translateText(request: {
    sourceLanguage: string;
    targetLanguage: string;
    text: string;
  }): Observable<{ translated: string }> {
    return this.#appServer.query('/language/translate/', request);
  }

  getSystemTranslations(languageCode = this.#login.user.languageCode): void {
    const path = `/languageOpen/getSystemTranslation/?languageCode=${encodeURIComponent(languageCode)}`;
    this.#appServer.getURL<Record<string, string>>(path).subscribe({
      next: (texts) => this.translation.next(texts),
      error: (failure: unknown) => console.error(failure),
    });
  }

  /** Saves one property of the user. */
  #saveOwn(
    path: string,
    name: 'languageCode' | 'availableUntil' | 'availableFor',
    value: string | number[] | null,
  ): Observable<unknown> {
    const { customerId } = this.#login.user;
    const about = name === 'languageCode' ? {} : { customerId };
    return this.#appServer
      .set(path, about, { [name]: value })
      .pipe(tap(() => this.#login.updateUserProperty(name, value as never)));
  }

  #setPageIcon(): void {
    const icon = environment.serverURL.includes('parvoke') ? '/parvokefavicon.png' : '/tolvifavicon.png';
    const link = this.#document.getElementById('app-favicon');
    // Browsers load the icon at each assignment, even if the address is the same.
    if (link?.getAttribute('href') !== icon) link?.setAttribute('href', icon);
  }
}

export const TranslationResolver: ResolveFn<TranslationEntry[]> = () => inject(TranslationService).entries();
