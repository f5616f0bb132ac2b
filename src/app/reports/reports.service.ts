import { computed, inject, Injectable } from '@angular/core';
import type { Observable } from 'rxjs';

import { AppServerService } from '../core/app-server.service';
import { LoadedList } from '../core/loaded-list';
import { LoginService } from '../core/login.service';
import { generalGroup, type ReportGroup, type ReportParameter } from './report.model';

/** The road to the report endpoints, and what the screens about reports share. */
@Injectable({ providedIn: 'root' })
export class ReportsService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  /** The groups that the user has made. */
  readonly ownGroups = new LoadedList(() =>
    this.#appServer.getURL<ReportGroup[]>(`/reports/getreportgroups/?customerId=${this.#login.user.customerId}`),
  );
  readonly reportGroups = computed(() => [generalGroup, ...this.ownGroups.rows()]);

  getReportGroups(): void {
    this.ownGroups.load();
  }

  addReportGroup(group: Pick<ReportGroup, 'reportgroupname'>): Observable<unknown> {
    return this.#post('/reports/addReportGroup', group);
  }

  /** The parameter of this id, with the choices that fit what is chosen already. */
  dependentParameter(request: {
    reportparameterId: number;
    selectedparameters: ReportParameter[];
  }): Observable<ReportParameter> {
    return this.#post('/reports/dependentParameter', request);
  }

  #post<T>(path: string, body: object): Observable<T> {
    return this.#appServer.post<T>(path, { ...body, customerId: this.#login.user.customerId });
  }
}
