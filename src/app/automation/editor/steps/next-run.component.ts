/*
 * Asks the server for the next run of a time rule while it is still being edited, and words the
 * reply. The form's start data becomes a text, and an effect on that text clears the old reply and
 * loads a new one after a pause in typing. No request is made while the form has no start data.
 */
import { Component, computed, effect, inject, untracked } from '@angular/core';

import { Clock } from '../../../core/current/clock';
import { LoadedList } from '../../../core/requests/loaded-list';
import { LoadFailureComponent } from '../../../shared/lists/load-failure.component';
import { reachWords } from '../../reach-words';
import { WorkflowEngineService } from '../../workflow-engine.service';
import type { RuleStart } from '../../workflow-rule.model';
import { RuleForm } from '../form/rule-form';

/**
 * In milliseconds. Each change within this time restarts the wait.
 */
const whileTyping = 400;

/** Previews when an unsaved time rule would run next, and for which records. */
@Component({
  selector: 'app-next-run',
  imports: [LoadFailureComponent],
  template: `
    @if (question()) {
      <app-load-failure what="records that the rule reaches" [lists]="[next]" />
      @if (!next.failure()) {
        <p role="status">
          {{ next.loading() ? 'Looking for the records that the rule reaches …' : answer() }}
          {{ form.rule().active ? '' : 'The rule is off: it does nothing until you switch it on.' }}
        </p>
      }
    }
  `,
})
export class NextRunComponent {
  readonly #clock = inject(Clock);
  readonly #engine = inject(WorkflowEngineService);
  protected readonly form = inject(RuleForm);

  protected readonly next = new LoadedList((rule: RuleStart) => this.#engine.getNextRun(rule));
  /** The request as text. Equal texts cause no new request. */
  protected readonly question = computed(() => {
    // Comparing text instead of objects matters because computed values use identity for objects:
    // a new object with equal content would count as a change.
    const start = this.form.start();
    return start && JSON.stringify(start);
  });
  protected readonly answer = computed(() => {
    const { form } = this;
    const { workflowenginerecordId } = form.rule();
    // True when the rule could have conditions but none has been added, so nothing narrows down
    // its records.
    const isForAll = form.hasConditions() && !form.valueTriggers.length;
    return reachWords({ workflowenginerecordId, isForAll, next: this.next.rows()[0] }, form.lookups.meta());
  });

  constructor() {
    effect((onCleanup) => {
      const question = this.question();
      // The result is ignored; the call makes the effect depend on the day, so that the preview is
      // asked for again when the day changes.
      this.#clock.today();
      // The former reply no longer describes the rule.
      untracked(() => this.next.clear());
      if (!question) return;
      const timer = setTimeout(() => this.next.load(JSON.parse(question) as RuleStart), whileTyping);
      // Runs before the next run of the effect and when the component is destroyed, so an outdated
      // question is not sent.
      onCleanup(() => clearTimeout(timer));
    });
  }
}
