/*
 * Translates the import operations into server requests and the answers into shapes that the
 * components can use without further checks. Except for the list of sources, each request carries
 * the customer id of the current login, in the URL when reading details, user name or log, and in
 * the body otherwise.
 */
import { inject, Injectable } from '@angular/core';
import { map, type Observable } from 'rxjs';

import { AppServerService } from '../../core/requests/app-server.service';
import { versionOf } from '../../core/requests/version.model';
import { LoginService } from '../../core/session/login.service';
import type {
  GuestImportBatch,
  GuestImportCredentials,
  GuestImportDetails,
  GuestImportLogEntry,
  GuestImportSheetResult,
  GuestImportSource,
  GuestImportTemplateFields,
  ImportRow,
} from './guest-import.model';

/** Requests for importing guests from another system or from spreadsheets. The service stores nothing. */
@Injectable({ providedIn: 'root' })
export class GuestImportService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  getImportSources(): Observable<GuestImportSource[]> {
    // Ids may arrive as numbers or strings. As strings, they match the stored source id, which
    // `ImportSourceComponent` converts in the same way: 3 and "3" both become "3".
    return this.#appServer
      .getURL<{ result?: GuestImportSource[] }>('/guestimport/getImportSources/')
      .pipe(
        map(({ result }) =>
          (result ?? []).map((source) => ({ ...source, importSourceId: String(source.importSourceId) })),
        ),
      );
  }

  getImportDetails(): Observable<GuestImportDetails> {
    return this.#get<{ result?: GuestImportDetails | null }>('getImportDetails').pipe(
      map(({ result }) => result ?? {}),
    );
  }

  getImportUsername(): Observable<string> {
    // Only the first entry counts. An empty list gives an empty user name.
    return this.#get<{ value?: string }[]>('getImportUser').pipe(map((entries) => entries[0]?.value ?? ''));
  }

  getImportLog(): Observable<GuestImportLogEntry[]> {
    return this.#get<GuestImportLogEntry[]>('getImportLog').pipe(map((log) => (Array.isArray(log) ? log : [])));
  }

  saveImportCreds(credentials: GuestImportCredentials): Observable<unknown> {
    // The version is read from the caller's object, which was prepared with `basedOn`, and not
    // from the copy that has the customer id.
    return this.#appServer.update(
      '/guestimport/saveImportCreds/',
      { ...credentials, customerId: this.#customerId },
      versionOf(credentials),
    );
  }

  getTemplateFields(moduleIds: number[]): Observable<GuestImportTemplateFields> {
    return this.#appServer.query('/standardInterface/getimporttemplatefields/', {
      moduleIds,
      customerId: this.#customerId,
    });
  }

  /** Imports a batch of rows. `related` contains rows of the same guests and bookings that aren't in this batch. */
  excelImport(
    data: GuestImportBatch,
    related?: ImportRow[],
  ): Observable<Record<string, GuestImportSheetResult | undefined>> {
    // Spreading undefined adds nothing, so the body has no `related` key at all if the batch is
    // complete in itself.
    return this.#appServer.postBeside('/standardInterface/callStandardInterface', {
      customerId: this.#customerId,
      data,
      ...(related && { related }),
    });
  }

  get #customerId() {
    // Read anew for each request, so the id is that of the user at that moment.
    return this.#login.user.customerId;
  }

  #get<T>(operation: string): Observable<T> {
    return this.#appServer.getURL(`/guestimport/${operation}/?customerId=${this.#customerId}`);
  }
}
