import { computed, inject, Injectable } from '@angular/core';
import { map } from 'rxjs';

import { AppServerService } from '../../core/app-server.service';
import { LoadedList, withRows } from '../../core/loaded-list';
import { LoginService } from '../../core/login.service';
import type { QuestionsInfo } from './survey.model';

/** The customer's survey questions and their scales. */
@Injectable({ providedIn: 'root' })
export class SurveyService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  /** Its one row is the reply. */
  readonly #info = new LoadedList(() =>
    this.#appServer
      .getURL<Partial<QuestionsInfo>>(`/management/getQuestionsInfo/?customerId=${this.#login.user.customerId}`)
      .pipe(map((reply) => [reply])),
  );

  readonly questionList = withRows(
    this.#info,
    computed(() => this.#info.rows()[0]?.questions ?? []),
  );
  readonly scaleDetails = withRows(
    this.#info,
    computed(() => this.#info.rows()[0]?.scaleDetails ?? []),
  );

  /** Asks while there are no questions. */
  getQuestionsInfo(): void {
    if (!this.questionList.rows().length) this.#info.load();
  }
}
