import { computed, inject, Injectable } from '@angular/core';
import { map, type Observable } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { LoadedList, withRows } from '../core/requests/loaded-list';
import { versionOf } from '../core/requests/version.model';
import { LoginService } from '../core/session/login.service';
import type {
  Named,
  NextRun,
  WorkflowCustomerValues,
  WorkflowHistoryEntry,
  WorkflowMetadata,
  WorkflowReportRow,
} from './workflow-lists.model';
import type {
  ListOption,
  LoopRisk,
  RuleStart,
  WorkflowAction,
  WorkflowRule,
  WorkflowValueTrigger,
} from './workflow-rule.model';

/** A period between two moments in UTC. */
export interface Period {
  startdate: string;
  enddate: string;
}

/** What a condition checks, and what an action changes. Both are needed to find endless loops. */
type Watching = Pick<WorkflowValueTrigger, 'workflowvaluetriggerId' | 'changedfieldId' | 'changedlabelId'>;
type Setting = Partial<
  Pick<
    WorkflowAction,
    'workflowactionId' | 'workflowactiontypeId' | 'tagId' | 'targetfieldId' | 'preventtriggerworkflows'
  >
>;

const noMetadata: WorkflowMetadata = {
  refworkflowtriggertype: [],
  workflowengineobject: [],
  workflowenginerecord: [],
  refaction: [],
  reftransactionworkflowtype: [],
  workflowenginefield: [],
  refvalueoperator: [],
  refconnector: [],
  refintervaltimetype: [],
  refintervalday: [],
  refoffsettype: [],
  workflowactiontype: [],
  refmodule: [],
  targetrecordtype: [],
  refdatatype: [],
  broadcastevent: [],
};

const noValues: WorkflowCustomerValues = {
  tasktemplates: [],
  customermessages: [],
  serviceitems: [],
  invoiceitemtemplates: [],
  customerquestions: [],
};

/** Requests for automation rules, the values that they can use, and their history. */
@Injectable({ providedIn: 'root' })
export class WorkflowEngineService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  readonly #meta = new LoadedList(() =>
    this.#appServer.getURL<WorkflowMetadata>('/workflowengine/getMetadata').pipe(map((reply) => [reply])),
  );
  readonly #customerValues = new LoadedList(() =>
    this.#get<WorkflowCustomerValues>('getCustomerValues').pipe(map((reply) => [reply])),
  );

  readonly meta = computed(() => ({ ...noMetadata, ...this.#meta.rows()[0] }));
  readonly customerValues = computed(() => ({ ...noValues, ...this.#customerValues.rows()[0] }));
  /** The customer's own records of one kind, for a select field. */
  readonly customerList = <K extends keyof WorkflowCustomerValues>(kind: K) =>
    withRows<WorkflowCustomerValues[K][number]>(this.#customerValues, () => this.customerValues()[kind]);
  /** The lists of a rule form, with their loading states. */
  readonly choices = [this.#meta, this.#customerValues];

  readonly ruleList = new LoadedList(() => this.#get<WorkflowRule[]>('getWorkflowengineRules'));
  readonly workflowRules = this.ruleList.stream;

  /**
   * Loads the lists for rule forms. The customer's own values are always loaded again, so that a new message is offered at
   * once.
   */
  loadChoices(): void {
    this.loadMeta();
    this.#customerValues.load();
  }

  loadMeta(): void {
    this.#meta.loadOnce();
  }

  getWorkflowRules(): void {
    this.ruleList.load();
  }

  getWorkflowEngineRule(id: number | string, isTemplate = false): Observable<WorkflowRule[]> {
    const which = `&transactionworkflowId=${encodeURIComponent(id)}${isTemplate ? '&isTemplate=true' : ''}`;
    return this.#get('getWorkflowengineRules', which);
  }

  getFieldListValues(workflowenginefieldId: number): Observable<ListOption[]> {
    return this.#ask('getFieldListValues', { workflowenginefieldId });
  }

  /** Saves a rule. A rule that was created from a template contains the template's id. */
  saveWorkflowEngineRule(rule: {
    transactionworkflowId?: number | null;
    usingTemplate: boolean;
  }): Observable<{ transactionworkflowId?: number }> {
    const id = !rule.usingTemplate && rule.transactionworkflowId;
    return this.#appServer.save('/workflowengine/saveWorkflowEngineRule', this.#own(rule), id, versionOf(rule));
  }

  /** Previews when an unsaved rule would run next, and for which records. Empty if it finds no records. */
  getNextRun(rule: RuleStart): Observable<NextRun[]> {
    return this.#ask('getNextRun', rule);
  }

  /** The same for a stored rule, if it is switched on now. */
  getNextRunOfRule(transactionworkflowId: number): Observable<NextRun[]> {
    return this.#appServer.blocking(this.#ask('getNextRunOfRule', { transactionworkflowId }));
  }

  reorderWorkflowRule(
    orderedRules: { name: string; transactionworkflowId: number; displayorder: number }[],
    version: number | undefined,
  ) {
    return this.#appServer.updateBeside('/workflowengine/reorderWorkflowRule', this.#own({ orderedRules }), version);
  }

  toggleWorkflowRuleActive({ active, ...rule }: { active: boolean; transactionworkflowId: number }) {
    return this.#appServer.set('/workflowengine/toggleWorkflowRuleActive', this.#own(rule), { active });
  }

  toggleWorkflowActionActive({ active, ...action }: { active: boolean; workflowactionId: number | null }) {
    return this.#appServer.set('/workflowengine/toggleWorkflowActionActive', this.#own(action), { active });
  }

  /** Finds actions of other rules that can change the value which this condition checks, and so start this rule. */
  checkValueTrigger(condition: Watching): Observable<LoopRisk[]> {
    return this.#ask('checkValueTrigger', condition);
  }

  /** Finds the rules that this action can start. */
  checkAction(action: Setting): Observable<LoopRisk[]> {
    return this.#ask('checkAction', action);
  }

  getMainReport(period: Period): Observable<WorkflowReportRow[]> {
    return this.#ask('getMainReport', period);
  }

  getDetailedReport(asked: Period & { transactionworkflowId: number }): Observable<WorkflowHistoryEntry[]> {
    return this.#ask('getDetailedReport', asked);
  }

  getComponentType(): Observable<Named<'componenttype'>[]> {
    return this.#ask('getComponentType');
  }

  getTemplateRules(): Observable<WorkflowRule[]> {
    return this.#ask('getTemplateRules');
  }

  getworkflowconfigurationtypes(): Observable<Named<'configurationtype'>[]> {
    return this.#get('getworkflowconfigurationtypes');
  }

  executeworkflowconfigurationsql(datasql: string): Observable<ListOption[]> {
    return this.#appServer.blocking(this.#ask('executeworkflowconfigurationsql', { datasql }));
  }

  #get<T>(operation: string, more = ''): Observable<T> {
    return this.#appServer.getURL(`/workflowengine/${operation}?customerId=${this.#login.user.customerId}${more}`);
  }

  #ask<T>(operation: string, body: object = {}): Observable<T> {
    return this.#appServer.query(`/workflowengine/${operation}`, this.#own(body));
  }

  #own(body: object): object {
    return { ...body, customerId: this.#login.user.customerId };
  }
}
