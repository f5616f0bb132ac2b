/*
 * Shows the rules as a list that can be searched, reordered and switched on and off. The rows pass
 * through three layers: the stored list, the ordering on top of it and the searchable view on top
 * of that. Rules and actions are switched on one shared path, which changes the stored list only
 * after the server has agreed. A new order is saved separately, as the rules whose place changed.
 */
import { Component, inject } from '@angular/core';
import { MatSlideToggle, type MatSlideToggleChange } from '@angular/material/slide-toggle';
import { EMPTY, type Observable, tap } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { sendNow } from '../../core/send-now';
import { isOn } from '../../core/stored-values.model';
import { versionOf } from '../../core/version.model';
import { listParts } from '../../shared/lists/list-parts';
import { contains, ListView } from '../../shared/lists/list-view';
import { orderParts } from '../../shared/lists/orderable';
import { Ordering } from '../../shared/lists/ordering';
import { WorkflowEngineService } from '../workflow-engine.service';
import type { WorkflowAction, WorkflowRule } from '../workflow-rule.model';
import { RuleTriggersComponent } from './rule-triggers.component';

/** A rule, or one of its actions. */
interface Switchable {
  /**
   * Picks the item whose stored state the switch has to show again after a failure.
   */
  find(rules: readonly WorkflowRule[]): WorkflowRule | WorkflowAction | undefined;
  /**
   * Applied to each stored rule after a success; a rule that isn't concerned has to come back with
   * the same content.
   */
  switched(rule: WorkflowRule): WorkflowRule;
}

const moduleIcons = ['', 'person', 'task_alt', 'bed', 'view_stream', 'receipt_long', 'apartment', 'label'];

/** The customer's rules, in the order in which the server considers them. */
@Component({
  selector: 'app-workflowengine',
  imports: [listParts, MatSlideToggle, orderParts, RuleTriggersComponent],
  templateUrl: './rule-list.page.html',
  styleUrl: './rule-list.page.scss',
})
export class WorkflowEngineComponent {
  readonly #engine = inject(WorkflowEngineService);
  readonly #notices = inject(NoticeService);
  readonly #stored = this.#engine.ruleList;
  protected readonly isOn = isOn;
  protected readonly moduleIcons = moduleIcons;

  protected readonly order = new Ordering<WorkflowRule>(this.#stored, {
    id: 'transactionworkflowId',
    save: (rules, _moved, before) => this.#saveOrder(rules, before),
  });
  /**
   * Takes the ordering as its source, not the stored list, so that a search filters the rows as
   * the ordering gives them.
   */
  protected readonly list = new ListView(this.order, {
    filter: { search: '' },
    fits: (rule, { search }) => contains(search, rule.transactionworkflowname),
  });

  constructor() {
    this.#engine.getWorkflowRules();
  }

  protected toggleRule(change: MatSlideToggleChange, transactionworkflowId: number): void {
    const active = change.checked;
    const isIt = (rule: WorkflowRule) => rule.transactionworkflowId === transactionworkflowId;
    this.#switch(change, this.#engine.toggleWorkflowRuleActive({ active, transactionworkflowId }), {
      find: (rules) => rules.find(isIt),
      // The rule is copied, not altered in place; the others stay the same objects.
      switched: (rule) => (isIt(rule) ? { ...rule, active } : rule),
    });
  }

  protected toggleAction(change: MatSlideToggleChange, { workflowactionId }: WorkflowAction): void {
    const active = change.checked;
    const isIt = (action: WorkflowAction) => action.workflowactionId === workflowactionId;
    this.#switch(change, this.#engine.toggleWorkflowActionActive({ active, workflowactionId }), {
      // Actions are nested in their rules, so they are flattened into one list for the search.
      find: (rules) => rules.flatMap(({ actions }) => actions).find(isIt),
      switched: (rule) => ({ ...rule, actions: rule.actions.map((one) => (isIt(one) ? { ...one, active } : one)) }),
    });
  }

  /**
   * A rule that looks off and keeps running is worse than one that can't be switched: after a failure the switch shows what is
   * stored.
   */
  #switch({ source, checked }: MatSlideToggleChange, request: Observable<unknown>, { find, switched }: Switchable) {
    sendNow(request).subscribe({
      next: () => {
        // The rows are read when the answer arrives, not at the click, so that what changed in
        // between is kept.
        this.#stored.set(this.#stored.rows().map(switched));
        void this.#notices.show(checked ? 'Rule Activated' : 'Rule Deactivated');
      },
      error: (failure: unknown) => {
        // The toggle moved by itself at the click while the stored row stayed the same, so no
        // binding would move it back: it has to be set by hand.
        source.checked = isOn(find(this.#stored.rows())?.active);
        // Of two quick clicks, the answer to the first wasn't waited for.
        this.#stored.renew();
        this.#notices.failed(failure);
      },
    });
  }

  /** Only the rules that have another place are sent. */
  #saveOrder(rules: WorkflowRule[], before: WorkflowRule[]): Observable<unknown> {
    // The index in the new order becomes displayorder, counted from 0. If A, B, C, D becomes A, C,
    // B, D, only C with 1 and B with 2 are sent. Both lists have to hold the same rules, since the
    // old one is read at each new index.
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
    // If no rule has another place, no request is sent; EMPTY completes without a value, so no
    // notice appears either.
    if (!moved.length) return EMPTY;
    return this.#engine
      .reorderWorkflowRule(moved, versionOf(before))
      .pipe(tap(() => void this.#notices.show('Rules Reordered')));
  }
}
