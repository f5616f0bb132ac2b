/*
 * Loads the customer's visibility rules, decides by them whether a record shows a field, and saves
 * changes to them. Decisions read a private signal that `getFieldConditions` fills; until a caller
 * has subscribed to that, no rule exists and each field counts as shown. The three public streams
 * are separate state, filled by `getFieldcondition`, `getConditions` and `getFields`. The methods
 * that save refresh these streams, not the signal.
 */
import { inject, Injectable, signal } from '@angular/core';
import { BehaviorSubject, type Observable, tap } from 'rxjs';

import { AppServerService } from '../core/app-server.service';
import { LoginService } from '../core/login.service';
import { NoticeService } from '../core/notices/notice.service';
import {
  allows,
  type FieldChoices,
  type FieldRule,
  type FieldVisibilityRule,
  type RuledRecord,
  shownOnRecord,
  type StandardField,
  standardFields,
  type VisibilityConditions,
} from './visibility.model';

export type StandardFieldVisibility = Record<string, StandardField & { visible: boolean }>;
type Done = (message: string) => void;

/** Which fields a record shows, by the rules that the customer made. */
@Injectable({ providedIn: 'root' })
export class FieldVisibilityService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly #rules = signal<FieldRule[]>([]);

  readonly fieldConditions = new BehaviorSubject<FieldVisibilityRule[]>([]);
  readonly conditions = new BehaviorSubject<Partial<VisibilityConditions>>({});
  readonly fields = new BehaviorSubject<Partial<FieldChoices>>({});
  errorMessage: unknown = '';

  constructor() {
    // The service outlives a session, so the rules of one customer would otherwise still be there
    // for the next one who logs in.
    this.#login.sessionEnded.subscribe(() => {
      this.#rules.set([]);
      this.fieldConditions.next([]);
      this.conditions.next({});
      this.fields.next({});
    });
  }

  /** The rules that decide. What asks `dfv` in a template or a computation follows their changes. */
  get fieldConditionsList(): FieldRule[] {
    return this.#rules();
  }

  getFieldConditions(): Observable<FieldRule[]> {
    // The signal is set in a `tap`, so it changes only if the caller subscribes, and then before
    // the caller's own handler runs.
    return this.#get<FieldRule[]>('getFvUiCondition').pipe(tap((rules) => this.#rules.set(rules)));
  }

  /** Whether the record shows the field: the first rule that names the field decides, without one it is shown. */
  dfv({ tagId, standardFieldId }: { tagId?: number; standardFieldId?: number }, record: RuledRecord): boolean {
    // A `tagId` takes precedence: with `tagId` 12 only the rules' tags are compared. The standard
    // field counts only if `tagId` is missing or 0.
    const rule = this.#rules().find((one) =>
      tagId ? allows(one.tagId, tagId, false) : allows(one.standardfieldId, standardFieldId, false),
    );
    return !rule || shownOnRecord(rule, record);
  }

  /** All standard fields by their name, each with its visibility. */
  detmineFieldVisibilityForRecord(record: RuledRecord): StandardFieldVisibility {
    return Object.fromEntries(
      standardFields.map((field) => [field.standardfieldName, { ...field, visible: this.dfv(field, record) }]),
    );
  }

  getFieldcondition(): void {
    this.#publish(this.#get<FieldVisibilityRule[]>('getFieldsCondition/'), this.fieldConditions);
  }

  getConditions(): void {
    this.#publish(this.#get<VisibilityConditions>('getConditions/'), this.conditions);
  }

  /** With a rule's id, the fields that this rule may name. */
  getFields(fvId?: number): void {
    this.#publish(this.#get<FieldChoices>('getFields/', fvId ? `&fvId=${fvId}` : ''), this.fields);
  }

  addFVmapping(rule: FieldVisibilityRule, done?: Done): void {
    this.#save<FieldVisibilityRule[]>(
      'addFVmapping/',
      { ...rule, customerId: this.#login.user.customerId },
      (rules) => {
        // The reply to this call is the list of rules itself, so it is published directly. Editing
        // and deleting load the list again instead.
        this.fieldConditions.next(rules);
        this.getFields();
        done?.('Condition(s) for field(s) is Added.');
      },
    );
  }

  editFVmapping(rule: FieldVisibilityRule, done?: Done): void {
    this.#save('updateFVmapping/', rule, () => {
      this.getFieldcondition();
      this.getFields();
      done?.('Condition(s) for field(s) is Updated.');
    });
  }

  delConditionMapping({ fieldvisibilityId }: FieldVisibilityRule, done?: Done): void {
    this.#save('delFvMapping/', { fvid: fieldvisibilityId, customerId: this.#login.user.customerId }, () => {
      this.getFieldcondition();
      done?.('Mapping Deleted.');
    });
  }

  #get<T>(operation: string, more = ''): Observable<T> {
    // The customer's id opens the query string, so `more` has to start with an ampersand.
    return this.#appServer.getURL<T>(`/fieldsvisibility/${operation}?customerId=${this.#login.user.customerId}${more}`);
  }

  /**
   * Subscribes by itself, so callers learn of the outcome only through `saved`, which runs on
   * success alone. A failure is kept in `errorMessage` and shown as a notice, and `done` isn't
   * called.
   */
  #save<T>(operation: string, body: object, saved: (reply: T) => void): void {
    this.#appServer.post<T>(`/fieldsvisibility/${operation}`, body).subscribe({
      next: saved,
      error: (failure: unknown) => {
        this.errorMessage = failure;
        this.#notices.failed(failure);
      },
    });
  }

  /**
   * Hands on values only. If the subject itself subscribed to the reply, the first completion or
   * error would end it, and later loads would reach nobody.
   */
  #publish<T>(reply: Observable<T>, stream: BehaviorSubject<T> | BehaviorSubject<Partial<T>>): void {
    reply.subscribe({
      next: (value) => stream.next(value),
      error: (failure: unknown) => this.#failed(failure),
    });
  }

  #failed(failure: unknown): void {
    this.errorMessage = failure;
    console.error(failure);
  }
}
