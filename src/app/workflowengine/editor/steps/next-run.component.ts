/*
 * Turns the rule being edited into a sentence about its next run. The form's start data becomes a
 * text, the question. An effect drops the old answer at once and, after a pause in typing, sends
 * the question to the server; computed texts then word the first row of the reply.
 */
import { Component, computed, effect, inject, untracked } from '@angular/core';

import { Clock } from '../../../core/clock';
import { LoadedList } from '../../../core/loaded-list';
import { shownDate } from '../../../shared/dates/shown-date.model';
import { LoadFailureComponent } from '../../../shared/lists/load-failure.component';
import { WorkflowEngineService } from '../../workflow-engine.service';
import type { NextRun } from '../../workflow-lists.model';
import { RecordSet } from '../../workflow-rule.model';
import { RuleForm } from '../form/rule-form';

/**
 * Milliseconds for which the question has to stay unchanged before it is sent.
 */
const whileTyping = 400;

/** Says before a time rule is saved when it runs next, and for whom. */
@Component({
  selector: 'app-next-run',
  imports: [LoadFailureComponent],
  template: `
    @if (question()) {
      <app-load-failure what="records that the rule reaches" [lists]="[next]" />
      @if (!next.failure()) {
        <p role="status">
          {{ next.loading() ? 'Looking for the records that the rule reaches …' : answer() }}
          {{ everybody() }} {{ form.rule().active ? '' : 'The rule is off: it does nothing until you switch it on.' }}
        </p>
      }
    }
  `,
})
export class NextRunComponent {
  readonly #clock = inject(Clock);
  readonly #engine = inject(WorkflowEngineService);
  protected readonly form = inject(RuleForm);

  protected readonly next = new LoadedList((rule: object) => this.#engine.getNextRun(rule));
  /** As a text, so that it is asked again only after something has changed. */
  protected readonly question = computed(() => {
    // A falsy start is passed on as the question: the template then shows nothing, and the effect
    // sends no request.
    const start = this.form.start();
    return start && JSON.stringify(start);
  });
  /**
   * Falls back to 'record' while the metadata has no entry with the rule's id, so that the
   * sentences can still be worded.
   */
  readonly #noun = computed(() => {
    const { workflowenginerecordId: id } = this.form.rule();
    const set = this.form.lookups.meta().workflowenginerecord.find((one) => one.workflowenginerecordId === id);
    return set?.workflowenginerecordname.toLowerCase() ?? 'record';
  });

  protected readonly answer = computed(() => {
    const [next] = this.next.rows();
    const noun = this.#noun();
    if (!next) return `At present there is no ${noun} for which the rule would run.`;
    const when = `${shownDate(next.day)} at ${shownDate(`${next.day}T${next.time}`, 'time', 'utc')}`;
    // A count of 0 makes this expression 0, which the next line turns into an empty text;
    // otherwise the sentence would end in a stray 0.
    const whom = next.count && `, for ${next.count} ${next.count === 1 ? noun : plural(noun)}${named(next)}`;
    return `Next on ${when}${whom || ''}.`;
  });
  /** Without conditions, a rule is for more records than most people think of. */
  protected readonly everybody = computed(() => {
    const form = this.form;
    if (!form.hasConditions() || form.valueTriggers.length) return '';
    const isAboutStays = form.rule().workflowenginerecordId === RecordSet.stay;
    return `All ${plural(this.#noun())} are meant${isAboutStays ? ', also those that are over or cancelled' : ''}.`;
  });

  constructor() {
    // The list is cleared untracked, so that no signal read on the way becomes a reason to run
    // this effect again.
    effect((onCleanup) => {
      const question = this.question();
      // The value isn't used: reading it makes the effect run again when the day changes, as the
      // next run can then differ although the rule is the same.
      this.#clock.today();
      // An answer about the rule as it was is dropped.
      untracked(() => this.next.clear());
      if (!question) return;
      const timer = setTimeout(() => this.next.load(JSON.parse(question) as object), whileTyping);
      // Runs before the effect's next run and when the component is destroyed. Edits at 0, 200 and
      // 300 ms thus lead to one request, at 700 ms.
      onCleanup(() => clearTimeout(timer));
    });
  }
}

/**
 * Only a y after a consonant changes: 'property' becomes 'properties', but 'stay' becomes 'stays'.
 */
const plural = (noun: string) => (/[^aeiou]y$/.test(noun) ? `${noun.slice(0, -1)}ies` : `${noun}s`);

/** ": Nina Fontaine, Omar Novak and 1 more" */
function named({ names, count }: NextRun): string {
  // With a count of 5 and 2 names, 3 others are left. Without names the result is empty, and the
  // sentence ends with the number of records.
  const others = count - names.length;
  if (!names.length) return '';
  return `: ${others ? `${names.join(', ')} and ${others} more` : names.join(' and ')}`;
}
