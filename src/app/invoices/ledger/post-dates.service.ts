import { inject, Injectable } from '@angular/core';
import type { Observable } from 'rxjs';

import { AnswerCache } from '../../core/requests/answer-cache';
import { AppServerService } from '../../core/requests/app-server.service';
import { LoginService } from '../../core/session/login.service';
import type { PostDateFilter, PostDateRecord } from './post-date.model';

/** Requests for post dates: the days on which charges, payments and credit memos are booked. */
@Injectable({ providedIn: 'root' })
export class PostDatesService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  /** The last reply for each filter. It is shown while the new one is being loaded. */
  readonly listed = new AnswerCache<PostDateRecord[]>();

  getRecordsForPostDate(filter: PostDateFilter): Observable<PostDateRecord[]> {
    const request = { ...filter, customerId: this.#login.user.customerId };
    return this.#appServer.query<PostDateRecord[]>('/financial/getRecordsForPostDate', request);
  }

  /** `postDate` is "YYYY-MM-DD". */
  updatePostDateRecords({ records, postDate }: { records: PostDateRecord[]; postDate: string }): Observable<unknown> {
    return this.#appServer.update(
      '/financial/updatePostDateRecords',
      {
        records: records.map(({ type, recordId }) => ({ type, recordId })),
        postDate,
        customerId: this.#login.user.customerId,
      },
      undefined,
    );
  }
}
