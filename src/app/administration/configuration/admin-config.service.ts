/*
 * Loads and saves the customer's options, navigation, news sources, guest app style and customer
 * code. Only the grouped options are kept, in a list that all users of this single instance share;
 * the other replies go straight to the caller. A saved option is sent, read back and then replaced
 * in that list, so that the page shows what the server stored. The customer id is read from the
 * login service when a request is built.
 */
import { inject, Injectable } from '@angular/core';
import { map, type Observable, switchMap, tap } from 'rxjs';

import { AppServerService } from '../../core/requests/app-server.service';
import { LoadedList } from '../../core/requests/loaded-list';
import { versionOf } from '../../core/requests/version.model';
import { LoginService } from '../../core/session/login.service';
import type { styleBody } from './concierge-style';
import type {
  ConfigGroup,
  ConfigOption,
  NavGroup,
  NavMenuItem,
  NavSortEntry,
  NewsOption,
  WebConciergeConfig,
} from './configuration.model';

/** Requests for the customer's configuration. Other pages use a change only after the next sign-in. */
@Injectable({ providedIn: 'root' })
export class AdminConfigService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  readonly configOptions = new LoadedList(() =>
    this.#appServer.getURL<ConfigGroup[]>(`/configuration/getGroupedConfig?customerid=${this.#customerId}`),
  );

  /** Clears the list first, so that nobody edits outdated options. */
  getConfigSettings(): void {
    // The list must be empty before it loads: the settings page takes a loading list without rows
    // as the sign that nothing can be drawn yet.
    this.configOptions.clear();
    this.configOptions.load();
  }

  /**
   * Searches only the rows that are already loaded, and sends no request itself. Before loading,
   * or for an unknown key, the result is null. Values such as false, 0 and an empty text are
   * returned unchanged, because `??` replaces only null and undefined.
   */
  getConfigOption(key: string): unknown {
    const options = this.configOptions.rows().flatMap(({ config }) => config);
    return options.find(({ configKey }) => configKey === key)?.value ?? null;
  }

  /**
   * Looks the option up by its key in the newest groups, since the object that the caller holds
   * may be outdated. Emits undefined if the key is no longer there.
   */
  newestOption({ configKey }: ConfigOption): Observable<ConfigOption | undefined> {
    return this.configOptions
      .newest()
      .pipe(map((groups) => groups.flatMap(({ config }) => config).find((option) => option.configKey === configKey)));
  }

  /** Doesn't block the page: an option is saved when the user leaves its field, often by a click on something else. */
  saveConfigOption(option: ConfigOption): Observable<unknown> {
    // The property is written `CustomerId` here, with a capital letter, unlike in the other
    // requests. The version comes from `option` itself, not from this copy.
    const sent = { ...option, CustomerId: this.#customerId };
    return this.#appServer.updateBeside('/configuration/saveConfigOption', sent, versionOf(option)).pipe(
      // The server may store the value in a different format.
      switchMap(() => this.newestOption(option)),
      tap((stored = option) => {
        // If the option wasn't found after saving, `stored` is the option that was sent. The
        // groups and the changed group's option array are copied rather than modified, and the
        // other options keep their identity.
        const withStored = (group: ConfigGroup) => ({
          ...group,
          config: group.config.map((current) => (current.configKey === option.configKey ? stored : current)),
        });
        this.configOptions.change((groups) => groups.map(withStored));
      }),
    );
  }

  /**
   * The groups are requested only after the entries have arrived, and both are emitted together. A
   * reply without `result` counts as no groups; if either request fails, nothing is emitted but
   * the error.
   */
  getNavMenuItems(): Observable<{ items: NavMenuItem[]; groups: NavGroup[] }> {
    return this.#get<NavMenuItem[]>('/concierge/getCustomerNav/').pipe(
      switchMap((items) =>
        this.#get<{ result?: NavGroup[] }>('/navGroups/get/').pipe(
          map(({ result = [] }) => ({ items, groups: result })),
        ),
      ),
    );
  }

  saveNavGroups(group: Pick<NavGroup, 'navGroupTitle'>): Observable<unknown> {
    return this.#appServer.post('/navGroups/add/', { ...group, customerId: this.#customerId });
  }

  updateNavGroup(group: NavGroup): Observable<unknown> {
    // `edit: true` is added to the body only; the version is still read from the caller's group.
    // The customer id isn't sent.
    return this.#appServer.updateBeside('/navGroups/update/', { ...group, edit: true }, versionOf(group));
  }

  saveSortedNav(body: { sortData: NavSortEntry[] }): Observable<unknown> {
    return this.#appServer.updateBeside(
      '/configuration/saveSortedNav/',
      { ...body, customerId: this.#customerId },
      versionOf(body),
    );
  }

  getNewsOptions(): Observable<NewsOption[]> {
    return this.#get('/news/getNewsOptions/');
  }

  saveNewsOptions(body: { configData: { active: number; newsSourceMasterId: number; newsSourceId: number }[] }) {
    return this.#update('/news/saveNewsOptions', body);
  }

  /** Emits an empty record if the customer has no configuration yet. */
  getConciergeConfig(): Observable<WebConciergeConfig> {
    // The reply is an array, of which only the first record is used.
    return this.#get<WebConciergeConfig[]>('/concierge/getConfig/').pipe(map(([style = {}]) => style));
  }

  saveWebAppConfig(body: ReturnType<typeof styleBody>): Observable<unknown> {
    return this.#appServer.update('/config/saveWebappConfig/', body, versionOf(body));
  }

  getCustomerCode(): Observable<{ customerCode: string }[]> {
    return this.#appServer.getURL(`/customer/getCustomerCode/${this.#customerId}`);
  }

  saveCustomerCode(code: string): Observable<unknown> {
    // This request names the customer `id`, not `customerId`, and so can't use `#update`. It
    // passes no version.
    return this.#appServer.update('/customer/saveCustomerCode/', { id: this.#customerId, code }, undefined);
  }

  authorizeUri(): Observable<{ status?: string; authURI?: string }> {
    return this.#update('/qbConnection/quickbookauthUri/');
  }

  qbDisconnect(): Observable<{ status?: string }> {
    return this.#update('/qbConnection/qbDisconnect/');
  }

  get #customerId(): number {
    return this.#login.user.customerId;
  }

  #get<T>(path: string): Observable<T> {
    // Appends its own question mark, so `path` must not contain a query yet.
    return this.#appServer.getURL<T>(`${path}?customerId=${this.#customerId}`);
  }

  #update<T = unknown>(path: string, body: object = {}): Observable<T> {
    // The customer id comes last and wins over one in `body`. With the default empty body, as in
    // `authorizeUri` and `qbDisconnect`, it's the only property sent.
    return this.#appServer.update<T>(path, { ...body, customerId: this.#customerId }, versionOf(body));
  }
}
