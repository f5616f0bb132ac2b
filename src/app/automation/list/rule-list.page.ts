/*
 * Shows the rules from the engine's `ruleList`, and lets the user search them, reorder them and
 * switch rules or single actions on and off. The constructor requests the rules and the metadata.
 * The ordering wraps the stored list and the list view wraps the ordering, so a search works on
 * the ordered rows. Both toggle handlers take the same path: they ask first where a time rule
 * would start, send the request, then patch the stored rows on success or set the switch back on
 * failure.
 */
import { Component, inject } from '@angular/core';
import { MatSlideToggle, type MatSlideToggleChange } from '@angular/material/slide-toggle';
import { catchError, EMPTY, firstValueFrom, map, type Observable, of, tap } from 'rxjs';

import { failureText } from '../../core/notices/failure-text';
import { NoticeService } from '../../core/notices/notice.service';
import { sendNow } from '../../core/requests/send-now';
import { versionOf } from '../../core/requests/version.model';
import { isOn } from '../../core/stored-values.model';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { listParts } from '../../shared/lists/list-parts';
import { contains, ListView } from '../../shared/lists/list-view';
import { orderParts } from '../../shared/lists/orderable';
import { Ordering } from '../../shared/lists/ordering';
import { reachWords } from '../reach-words';
import { showConditionsTab } from '../rule-needs.model';
import { WorkflowEngineService } from '../workflow-engine.service';
import { type WorkflowAction, type WorkflowRule, WorkflowTriggerType } from '../workflow-rule.model';
import { RuleTriggersComponent } from './rule-triggers.component';

/** A rule or an action that a switch in the list turns on and off. */
interface Switchable {
  /**
   * Looks in the rows as they are after a failure. Undefined means that the rule or action is no
   * longer among them.
   */
  find(rules: readonly WorkflowRule[]): WorkflowRule | WorkflowAction | undefined;
  /**
   * Is mapped over all stored rules, so it must return a rule even where nothing changes.
   */
  switched(rule: WorkflowRule): WorkflowRule;
}

const moduleIcons = ['', 'person', 'task_alt', 'bed', 'view_stream', 'receipt_long', 'apartment', 'label'];

/** Lists the customer's rules in the order in which the server processes them. */
@Component({
  selector: 'app-workflowengine',
  imports: [listParts, MatSlideToggle, orderParts, RuleTriggersComponent],
  templateUrl: './rule-list.page.html',
  styleUrl: './rule-list.page.scss',
})
export class WorkflowEngineComponent {
  readonly #engine = inject(WorkflowEngineService);
  readonly #notices = inject(NoticeService);
  readonly #dialogs = injectDialogs();
  readonly #stored = this.#engine.ruleList;
  protected readonly isOn = isOn;
  protected readonly moduleIcons = moduleIcons;

  protected readonly order = new Ordering<WorkflowRule>(this.#stored, {
    id: 'transactionworkflowId',
    // The moved rule alone isn't enough, because the rules that it passes get new positions too.
    // So #saveOrder compares the two complete lists.
    save: (rules, _moved, before) => this.#saveOrder(rules, before),
  });
  protected readonly list = new ListView(this.order, {
    filter: { search: '' },
    fits: (rule, { search }) => contains(search, rule.transactionworkflowname),
  });

  constructor() {
    this.#engine.getWorkflowRules();
    // Loaded ahead, because #mayStart reads `meta()` synchronously when it words its question.
    this.#engine.loadMeta();
  }

  protected async toggleRule(change: MatSlideToggleChange, rule: WorkflowRule): Promise<void> {
    const { transactionworkflowId, transactionworkflowname: name } = rule;
    const active = change.checked;
    // The switch has already moved when the handler runs, so a refusal must move it back. Setting
    // `checked` in code emits no change event, so this sends no request.
    if (active && !(await this.#mayStart(rule, name))) return void (change.source.checked = false);
    const isIt = (rule: WorkflowRule) => rule.transactionworkflowId === transactionworkflowId;
    this.#switch(change, this.#engine.toggleWorkflowRuleActive({ active, transactionworkflowId }), {
      find: (rules) => rules.find(isIt),
      switched: (rule) => (isIt(rule) ? { ...rule, active } : rule),
    });
  }

  protected async toggleAction(
    change: MatSlideToggleChange,
    rule: WorkflowRule,
    action: WorkflowAction,
  ): Promise<void> {
    const { workflowactionId, workflowactionname: name } = action;
    const active = change.checked;
    // While the rule itself is off, switching on one of its actions starts nothing, so the
    // question is asked only for a rule that is on.
    if (active && isOn(rule.active) && !(await this.#mayStart(rule, name))) return void (change.source.checked = false);
    const isIt = (action: WorkflowAction) => action.workflowactionId === workflowactionId;
    this.#switch(change, this.#engine.toggleWorkflowActionActive({ active, workflowactionId }), {
      find: (rules) => rules.flatMap(({ actions }) => actions).find(isIt),
      switched: (rule) => ({
        ...rule,
        actions: rule.actions.map((current) => (isIt(current) ? { ...current, active } : current)),
      }),
    });
  }

  /** A time rule starts by itself, so the user reads first whom it reaches. */
  async #mayStart(rule: WorkflowRule, name: string | null): Promise<boolean> {
    if (rule.workflowtriggertypeId !== WorkflowTriggerType.time) return true;
    // True if conditions apply to the rule but it has none, whether the list is null or empty. A
    // first schedule with its own query, or one that runs without records, gives false, so the
    // message doesn't claim that all records are reached.
    const isForAll =
      showConditionsTab(rule.timeTriggers ?? [], WorkflowTriggerType.time) && !rule.valueTriggers?.length;
    // Only the first run in the answer counts. An empty answer leaves `next` undefined, which
    // reachWords puts as reaching no record. After a failure, the error text becomes the message,
    // so the user can still decide.
    const asked = this.#engine.getNextRunOfRule(rule.transactionworkflowId).pipe(
      map(([next]) => reachWords({ ...rule, isForAll, next }, this.#engine.meta())),
      catchError((failure) => of(`The records that the rule reaches couldn't be loaded. ${failureText(failure)}`)),
    );
    const buttons = [
      { label: 'Cancel', value: false },
      { label: 'Switch on', value: true },
    ];
    const message = await firstValueFrom(asked);
    // A dialog that closes with undefined counts as a refusal.
    return Boolean(await this.#dialogs.confirm({ title: `Switch on "${name}"?`, message, buttons }));
  }

  /**
   * Sends the new state of a switch. After a failure, the switch shows the stored state again: a rule that looks off but still
   * runs would be dangerous.
   */
  #switch({ source, checked }: MatSlideToggleChange, request: Observable<unknown>, { find, switched }: Switchable) {
    sendNow(request).subscribe({
      next: () => {
        // Maps the rows as they are now, not as they were at the click, so changes that arrived
        // while the request ran are kept.
        this.#stored.set(this.#stored.rows().map(switched));
        void this.#notices.show(checked ? 'Rule Activated' : 'Rule Deactivated');
      },
      error: (failure: unknown) => {
        // The stored row decides, not the opposite of `checked`.
        source.checked = isOn(find(this.#stored.rows())?.active);
        // After two quick clicks, the stored state may already differ from the shown one.
        this.#stored.renew();
        this.#notices.failed(failure);
      },
    });
  }

  /** Sends only the rules whose position has changed. */
  #saveOrder(rules: WorkflowRule[], before: WorkflowRule[]): Observable<unknown> {
    // The index in the new list is the new position, counted from 0. If A, B, C, D becomes A, C,
    // B, D, the result is C with 1 and B with 2; A and D drop out because the same rule was at
    // their index before. Both lists must hold the same number of rules, or `before[displayorder]`
    // could be undefined.
    const moved = rules
      .map(({ transactionworkflowname: name, transactionworkflowId }, displayorder) => ({
        name,
        transactionworkflowId,
        displayorder,
      }))
      .filter(
        ({ transactionworkflowId, displayorder }) =>
          before[displayorder]!.transactionworkflowId !== transactionworkflowId,
      );
    // A rule dropped at its old place sends nothing. EMPTY completes without a value, so no notice
    // appears either.
    if (!moved.length) return EMPTY;
    return this.#engine
      .reorderWorkflowRule(moved, versionOf(before))
      .pipe(tap(() => void this.#notices.show('Rules Reordered')));
  }
}
