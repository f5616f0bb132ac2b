import { inject, Injectable, signal } from '@angular/core';
import { map, type Observable, tap } from 'rxjs';

import { AppServerService } from '../../core/requests/app-server.service';
import { LoadedList } from '../../core/requests/loaded-list';
import { versionOf } from '../../core/requests/version.model';
import { LoginService } from '../../core/session/login.service';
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

/** Decides which fields a record shows, by the customer's visibility rules. */
@Injectable({ providedIn: 'root' })
export class FieldVisibilityService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  /** The rules. This is a signal, so templates that call `dfv` follow its changes. */
  readonly #rules = signal<FieldRule[]>([]);

  /** The lists for the administration pages. `conditionList` and `fieldList` have one row, which holds all choices. */
  readonly ruleList = new LoadedList(() => this.#get<FieldVisibilityRule[]>('getFieldsCondition/'));
  readonly conditionList = new LoadedList(() =>
    this.#get<VisibilityConditions>('getConditions/').pipe(map((all) => [all])),
  );
  readonly fieldList = new LoadedList((fvId?: number) =>
    this.#get<FieldChoices>('getFields/', fvId ? `&fvId=${fvId}` : '').pipe(map((all) => [all])),
  );

  constructor() {
    this.#login.sessionEnded.subscribe(() => this.#rules.set([]));
  }

  get conditions(): Partial<VisibilityConditions> {
    return this.conditionList.rows()[0] ?? {};
  }

  get fields(): Partial<FieldChoices> {
    return this.fieldList.rows()[0] ?? {};
  }

  getFieldConditions(): Observable<FieldRule[]> {
    return this.#get<FieldRule[]>('getFvUiCondition').pipe(tap((rules) => this.#rules.set(rules)));
  }

  /** Whether the record shows the field. The first rule that contains the field decides. A field without a rule is shown. */
  dfv({ tagId, standardFieldId }: { tagId?: number; standardFieldId?: number }, record: RuledRecord): boolean {
    const rule = this.#rules().find((rule) =>
      tagId ? allows(rule.tagId, tagId, false) : allows(rule.standardfieldId, standardFieldId, false),
    );
    return !rule || shownOnRecord(rule, record);
  }

  /** All standard fields by their names, with their visibility. */
  detmineFieldVisibilityForRecord(record: RuledRecord): StandardFieldVisibility {
    return Object.fromEntries(
      standardFields.map((field) => [field.standardfieldName, { ...field, visible: this.dfv(field, record) }]),
    );
  }

  getFieldcondition(): void {
    this.ruleList.load();
  }

  getConditions(): void {
    this.conditionList.load();
  }

  /** Loads the fields for which rules can be made. With a rule's id, only those that this rule can contain. */
  getFields(fvId?: number): void {
    this.fieldList.load(fvId);
  }

  /** Adds a rule. Like the next two methods, it returns the text of the notice for the user. */
  addFVmapping(rule: FieldVisibilityRule): Observable<string> {
    const { customerId } = this.#login.user;
    return this.#saved(
      this.#appServer.post('/fieldsvisibility/addFVmapping/', { ...rule, customerId }),
      'Condition(s) for field(s) is Added.',
    );
  }

  editFVmapping(rule: FieldVisibilityRule): Observable<string> {
    return this.#saved(
      this.#appServer.update('/fieldsvisibility/updateFVmapping/', rule, versionOf(rule)),
      'Condition(s) for field(s) is Updated.',
    );
  }

  delConditionMapping({ fieldvisibilityId: fvid }: FieldVisibilityRule): Observable<string> {
    return this.#saved(
      this.#appServer.update(
        '/fieldsvisibility/delFvMapping/',
        { fvid, customerId: this.#login.user.customerId },
        undefined,
      ),
      'Mapping Deleted.',
    );
  }

  #get<T>(operation: string, more = ''): Observable<T> {
    return this.#appServer.getURL<T>(`/fieldsvisibility/${operation}?customerId=${this.#login.user.customerId}${more}`);
  }

  #saved(request: Observable<unknown>, message: string): Observable<string> {
    return request.pipe(
      tap(() => this.getFieldcondition()),
      map(() => message),
    );
  }
}
