import { inject, Injectable } from '@angular/core';
import { map, type Observable, tap } from 'rxjs';

import { AppServerService } from '../../core/requests/app-server.service';
import { LoadedList } from '../../core/requests/loaded-list';
import { versionOf } from '../../core/requests/version.model';
import { LoginService } from '../../core/session/login.service';
import {
  type PanelRule,
  type PanelVisibilityRule,
  type RuledRecord,
  stayMeets,
  type VisibilityConditions,
} from './visibility.model';

type PanelConditions = Pick<VisibilityConditions, 'hierarchyTypeVal' | 'instacneTypeVal' | 'status'>;

/** Decides which panels the page of a stay shows, by the customer's visibility rules. */
@Injectable({ providedIn: 'root' })
export class PanelVisibilityService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  /** The lists for the administration pages. `conditionList` has one row, which holds all choices. */
  readonly ruleList = new LoadedList(() => this.#get<PanelVisibilityRule[]>('getGuestVisibiity'));
  readonly conditionList = new LoadedList(() => this.#get<PanelConditions>('getConditions').pipe(map((all) => [all])));

  get conditions(): Partial<PanelConditions> {
    return this.conditionList.rows()[0] ?? {};
  }

  getPanelConditions(): Observable<PanelRule[]> {
    const path = `/guestvisibility/getGvUICondition?customerId=${this.#login.user.customerId}`;
    return this.#appServer.getURL<PanelRule[]>(path);
  }

  /** Whether the record shows the panel of this rule. Contacts show all panels. */
  dpv(rule: PanelRule | undefined, record: RuledRecord): boolean {
    return !rule || !record.customerGuestInstanceId || stayMeets(rule, record);
  }

  getGuestVisibiity(): void {
    this.ruleList.load();
  }

  getConditions(): void {
    this.conditionList.load();
  }

  /** Adds a rule. Like the next two methods, it returns the text of the notice for the user. */
  addGuestVisibility(rule: PanelVisibilityRule): Observable<string> {
    const { customerId } = this.#login.user;
    return this.#saved(
      this.#appServer.post('/guestVisibility/addGuestVisibility/', { ...rule, customerId }),
      'Condition(s) for Panel(s) is Added.',
    );
  }

  updateGuestVisibility(rule: PanelVisibilityRule): Observable<string> {
    return this.#saved(
      this.#appServer.update('/guestVisibility/updateGuestVisibility/', rule, versionOf(rule)),
      'Condition(s) for Panel(s) is Updated.',
    );
  }

  delGuestVisibilityMapping({ guestVisibilityId: gvid }: PanelVisibilityRule): Observable<string> {
    const { customerId } = this.#login.user;
    return this.#saved(
      this.#appServer.update('/guestVisibility/delGuestVisibilityMapping/', { gvid, customerId }, undefined),
      'Mapping Deleted.',
    );
  }

  #get<T>(operation: string): Observable<T> {
    return this.#appServer.getURL<T>(`/guestVisibility/${operation}/?customerId=${this.#login.user.customerId}`);
  }

  #saved(request: Observable<unknown>, message: string): Observable<string> {
    return request.pipe(
      tap(() => this.getGuestVisibiity()),
      map(() => message),
    );
  }
}
