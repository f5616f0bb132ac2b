import { inject } from '@angular/core';
import { from, type Observable, switchMap } from 'rxjs';

import { AppServerService } from '../../core/requests/app-server.service';
import { LoginService } from '../../core/session/login.service';
import type { RecordView } from '../../record-views/record-view.model';
import { RecordViewService } from '../../record-views/record-view.service';
import {
  contactListRequest,
  type ListArguments,
  type RecordListRequest,
  stayListRequest,
  viewFields,
} from '../filters/list-request';
import { contactFilter, contactQuickFilter, recordFilter, recordQuickFilter } from '../filters/stored-filters';
import type { StayRecord } from '../record.model';

/** The answer to a request for a list of stays. */
export interface StayList {
  guestInfo: StayRecord[];
  currentPage: number;
  totalCount: number;
}

/** Builds and sends the requests for lists of stays and contacts. They contain the filters that are stored on this device. */
export class RecordRequests {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  readonly #views = inject(RecordViewService);

  // Alerts are counted without the present search text, because they concern the whole view.

  async stays(call: ListArguments): Promise<RecordListRequest> {
    const quickFilter = call.alertCount ? {} : recordQuickFilter();
    const [filter, quick] = await Promise.all([recordFilter(call.customerrecordviewId), quickFilter]);
    return stayListRequest(this.#login.user, this.#view(call.customerrecordviewId), { filter, quick }, call);
  }

  async contacts(call: ListArguments): Promise<RecordListRequest> {
    const [filter, quick] = await Promise.all([contactFilter(), call.contactAlerts ? {} : contactQuickFilter()]);
    return contactListRequest(this.#login.user, { filter, quick }, call);
  }

  /** The child stays of a master stay, as far as this view shows them. */
  async children(masterId: number, viewId: number | null): Promise<Partial<RecordListRequest>> {
    const filter = await recordFilter(viewId);
    const { customerId, userId } = this.#login.user;
    return {
      guestStatus: filter.guestStatus,
      ...viewFields(this.#view(viewId), filter),
      customerId,
      userId,
      orderBy: filter.orderBy,
      orderType: 'ASC',
      masterguestinstanceId: [masterId],
    };
  }

  /** Sends a request to `path`, or else to the address in its member `url`. */
  send<T>(request: Promise<Partial<RecordListRequest>>, path?: string): Observable<T> {
    return from(request).pipe(switchMap((body) => this.#appServer.query<T>(path ?? body.url!, body)));
  }

  #view(id: number | null | undefined): RecordView | undefined {
    return this.#views.recordViews.find((view) => view.customerrecordviewId === Number(id));
  }
}

/** Errors of automatic requests are only logged. */
export const report = (failure: unknown) => console.error(failure);
