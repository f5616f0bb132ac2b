/*
 * Loads and edits the rules for panels and decides whether a record shows a panel. Loaded rules
 * and choices are published in streams that pages subscribe to, while the rules for the record
 * page go into a plain array and to the caller. A successful change starts a reload of the rule
 * list, so subscribers get the stored state and not a local edit.
 */
import { inject, Injectable } from '@angular/core';
import { BehaviorSubject, type Observable, tap } from 'rxjs';

import { AppServerService } from '../core/app-server.service';
import { LoginService } from '../core/login.service';
import { NoticeService } from '../core/notices/notice.service';
import {
  type PanelRule,
  type PanelVisibilityRule,
  type RuledRecord,
  stayMeets,
  type VisibilityConditions,
} from './visibility.model';

type PanelConditions = Pick<VisibilityConditions, 'hierarchyTypeVal' | 'instacneTypeVal' | 'status'>;
/**
 * Receives the text of the notice, and is called only after the server has accepted the change.
 */
type Done = (message: string) => void;

/** Which panels the page of a stay shows, by the rules that the customer made. */
@Injectable({ providedIn: 'root' })
export class PanelVisibilityService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);

  panelConditionsList: PanelRule[] = [];
  readonly getGVdata = new BehaviorSubject<PanelVisibilityRule[]>([]);
  /**
   * Empty until the first load and after a session, so readers must expect each list of choices to
   * be absent.
   */
  readonly conditions = new BehaviorSubject<Partial<PanelConditions>>({});
  errorMessage: unknown = '';

  constructor() {
    // The service outlives a session, so without this the next user would start with the rules of
    // the previous one.
    this.#login.sessionEnded.subscribe(() => {
      this.panelConditionsList = [];
      this.getGVdata.next([]);
      this.conditions.next({});
    });
  }

  getPanelConditions(): Observable<PanelRule[]> {
    const path = `/guestvisibility/getGvUICondition?customerId=${this.#login.user.customerId}`;
    // The array is filled only when the caller subscribes, just before the caller's own handler
    // runs. Errors are left to the caller.
    return this.#appServer.getURL<PanelRule[]>(path).pipe(tap((rules) => (this.panelConditionsList = rules)));
  }

  /** Whether the record shows the panel of the rule; contacts show every panel. */
  dpv(rule: PanelRule | undefined, record: RuledRecord): boolean {
    // The order matters: without a rule, or with a stay id that is missing, null or 0, the panel
    // is shown and the conditions aren't checked.
    return !rule || !record.customerGuestInstanceId || stayMeets(rule, record);
  }

  getGuestVisibiity(): void {
    this.#publish('getGuestVisibiity', this.getGVdata);
  }

  getConditions(): void {
    this.#publish('getConditions', this.conditions);
  }

  addGuestVisibility(rule: PanelVisibilityRule, done?: Done): void {
    const { customerId } = this.#login.user;
    // `customerId` comes after the spread, so that of the session replaces one in the rule.
    this.#save('addGuestVisibility', { ...rule, customerId }, () => done?.('Condition(s) for Panel(s) is Added.'));
  }

  updateGuestVisibility(rule: PanelVisibilityRule, done?: Done): void {
    this.#save('updateGuestVisibility', rule, () => done?.('Condition(s) for Panel(s) is Updated.'));
  }

  delGuestVisibilityMapping({ guestVisibilityId }: PanelVisibilityRule, done?: Done): void {
    const { customerId } = this.#login.user;
    this.#save('delGuestVisibilityMapping', { gvid: guestVisibilityId, customerId }, () => done?.('Mapping Deleted.'));
  }

  #save(operation: string, body: object, saved: () => void): void {
    this.#appServer.post(`/guestVisibility/${operation}/`, body).subscribe({
      next: () => {
        // This only starts the reload. `saved` must not rely on `getGVdata` having the new list
        // already.
        this.getGuestVisibiity();
        saved();
      },
      // After a failure the list isn't reloaded and `saved` isn't called, so the user gets only
      // the failure notice.
      error: (failure: unknown) => {
        this.errorMessage = failure;
        this.#notices.failed(failure);
      },
    });
  }

  #publish<T>(operation: string, stream: BehaviorSubject<T>): void {
    this.#appServer.getURL<T>(`/guestVisibility/${operation}/?customerId=${this.#login.user.customerId}`).subscribe({
      // The stream changes only on success. A failed load leaves the previous value in place.
      next: (value) => stream.next(value),
      error: (failure: unknown) => this.#failed(failure),
    });
  }

  /**
   * Failed loads go to the console without a notice, unlike failed changes in `#save`.
   */
  #failed(failure: unknown): void {
    this.errorMessage = failure;
    console.error(failure);
  }
}
