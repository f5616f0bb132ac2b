/*
 * Loads the extension's labels, selector options and label defaults, and saves them together. The
 * three getters share one private query method, and reading and saving both send the customer id
 * of the signed-in user.
 */
import { inject, Injectable } from '@angular/core';
import { map, type Observable } from 'rxjs';

import { AppServerService } from '../../core/requests/app-server.service';
import { versionOf } from '../../core/requests/version.model';
import { LoginService } from '../../core/session/login.service';
import type { LabelValue } from '../../labels/label.model';
import type { ExtensionLabels, ExtensionSelectorOption, ExtensionSettings } from './extension-config.model';

/** Requests for the settings of the browser extension that imports buildings. */
@Injectable({ providedIn: 'root' })
export class ExtensionConfigService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  getExtensionLabels(): Observable<ExtensionLabels> {
    return this.#ask('getExtensionLabels');
  }

  getSelectorOptions(): Observable<ExtensionSelectorOption[]> {
    // Anything but an array, such as null, becomes an empty list, so callers can filter it without
    // a check.
    return this.#ask<ExtensionSelectorOption[]>('getSelectorOptions').pipe(
      map((all) => (Array.isArray(all) ? all : [])),
    );
  }

  getExtensionLabelDefaults(): Observable<{ room?: LabelValue[] }> {
    return this.#ask('getExtensionLabelDefaults');
  }

  saveExtensionLabels(body: ExtensionSettings): Observable<unknown> {
    // The customer id follows the spread and so wins over one in the body.
    return this.#appServer.update(
      '/extension/saveExtensionLabels/',
      {
        ...body,
        customerId: this.#login.user.customerId,
      },
      versionOf(body),
    );
  }

  /**
   * T is the caller's claim about the response and isn't checked at run time. The user is read on
   * each call, not once at creation.
   */
  #ask<T>(operation: string): Observable<T> {
    return this.#appServer.query(`/extension/${operation}/`, { customerId: this.#login.user.customerId });
  }
}
