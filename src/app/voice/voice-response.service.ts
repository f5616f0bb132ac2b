/*
 * Loads the customer's voice answers into one shared list and saves them one at a time. After a
 * successful save, the list is patched with the entry that was sent, without loading it again.
 */
import { inject, Injectable } from '@angular/core';
import { type Observable, tap } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { LoadedList } from '../core/requests/loaded-list';
import { versionOf } from '../core/requests/version.model';
import { LoginService } from '../core/session/login.service';
import type { VoiceIntentResponse } from './voice-response.model';

/** Requests for the voice assistant's answers. */
@Injectable({ providedIn: 'root' })
export class VoiceResponseService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  readonly responses = new LoadedList(() =>
    this.#appServer.getURL<VoiceIntentResponse[]>(
      `/alexa/getCustomerIntentResponses/?customerId=${this.#login.user.customerId}`,
    ),
  );

  get(): void {
    this.responses.load();
  }

  save(entry: VoiceIntentResponse): Observable<unknown> {
    // Matches by name: several entries can have a null id before their first save, and a match by
    // id would overwrite them all.
    const keep = (saved: VoiceIntentResponse) =>
      this.responses.set(
        this.responses
          .rows()
          .map((response) => (response.voicecommandname === saved.voicecommandname ? saved : response)),
      );
    // Only the sent copy gets the customer id; the row kept in the list doesn't.
    const sent = { ...entry, customerId: this.#login.user.customerId };
    // The list changes only when the server has answered; a failure leaves it as it was. An entry
    // with a null id and an insertId of 42 is kept with 42, which the next save then passes on. If
    // insertId is missing or 0, the entry's own id stays.
    return this.#appServer
      .save<{ insertId?: number }>(
        '/alexa/saveCustomerIntentResponse/',
        sent,
        entry.voiceuserinterfaceId,
        versionOf(entry),
      )
      .pipe(tap(({ insertId }) => keep({ ...entry, voiceuserinterfaceId: insertId || entry.voiceuserinterfaceId })));
  }
}
