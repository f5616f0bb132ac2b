/*
 * Puts a rule's schedules and conditions into short texts. Both computed lists derive from the
 * `rule` input and treat a missing trigger list as empty. The limits of a schedule go two ways:
 * onOwnClock converts them to the time zone of the login before scheduleWords makes a sentence of
 * them, while `edge` keeps them in UTC for the window line.
 */
import { Component, computed, inject, input } from '@angular/core';

import { LoginService } from '../../core/session/login.service';
import { isOn } from '../../core/stored-values.model';
import { dayText, zonedParts } from '../../shared/dates/days';
import { shownDate } from '../../shared/dates/shown-date.model';
import { type NamedSchedule, scheduleWords } from '../schedule-words';
import { Connector, type WorkflowRule, type WorkflowTimeTrigger, WorkflowTriggerType } from '../workflow-rule.model';

/**
 * Joins those parts of one limit that have a value. Without any, the result is an empty string,
 * which `window` relies on to hide its line.
 */
function edge(trigger: WorkflowTimeTrigger, side: 'start' | 'end'): string {
  // A time alone can't be read as a moment, so it gets a filler day below, of which nothing is
  // shown.
  const time = trigger[`${side}timestatic`];
  return [
    trigger[`${side}timeoffset`],
    trigger[`${side}timeOffsetTypeId`],
    shownDate(trigger[`${side}datestatic`], 'day', 'utc'),
    time && shownDate(`2000-01-01T${time}`, 'paddedTime', 'utc'),
  ]
    .filter(Boolean)
    .join(' ');
}

/** Converts a schedule's times from UTC, which the list contains, to the property's time zone. */
function onOwnClock(trigger: WorkflowTimeTrigger, zone: string): NamedSchedule {
  const edgeOf = (side: 'start' | 'end') => {
    const [date, time] = [trigger[`${side}datestatic`], trigger[`${side}timestatic`]];
    // A date takes precedence and supplies the clock as well. A time alone gets today's UTC day,
    // so the zone's present offset applies: 18:00 becomes 13:00 in a zone five hours behind UTC.
    const moment = date ?? (time && `${new Date().toISOString().slice(0, 10)}T${time}Z`);
    if (!moment) return [null, null] as const;
    const [day, clock] = zonedParts(moment, zone);
    // zonedParts returns both a day and a clock, but a part that the trigger lacks must stay
    // empty.
    return [date && dayText(day), time && clock] as const;
  };
  const [startdatestatic, starttimestatic] = edgeOf('start');
  const [enddatestatic, endtimestatic] = edgeOf('end');
  const names = {
    intervalName: trigger.intervaltimetypename ?? undefined,
    startName: trigger.startdatename ?? undefined,
    endName: trigger.enddatename ?? undefined,
  };
  // The converted values must come after `...trigger`, or its UTC values would overwrite them.
  return { ...trigger, ...names, startdatestatic, starttimestatic, enddatestatic, endtimestatic };
}

/** Summarises what starts a rule. */
@Component({
  selector: 'app-rule-triggers',
  template: `
    @for (schedule of schedules(); track $index) {
      <div class="name">{{ schedule.name }}</div>
      <div>{{ schedule.words }}</div>
      <div class="grey">Every {{ schedule.interval }}</div>
      @if (schedule.window) {
        <div class="grey">{{ schedule.window }} (UTC)</div>
      }
    }
    @for (row of conditions(); track $index) {
      <div>
        <span class="grey">{{ row.before }}</span><b>{{ row.name }}</b> {{ row.says
        }}<span class="grey">{{ row.after }}</span>
      </div>
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: 0.125rem;
    }
    .name {
      font-size: 1rem;
    }
    .grey {
      color: var(--mat-sys-on-surface-variant);
    }
  `,
})
export class RuleTriggersComponent {
  readonly #zone = inject(LoginService).user.timeZone;

  readonly rule = input.required<WorkflowRule>();

  protected readonly schedules = computed(() =>
    (this.rule().timeTriggers ?? []).map((trigger) => {
      const edges = [edge(trigger, 'start'), edge(trigger, 'end')];
      // `intervaldays` may be one value or a list, and flat() makes a list of both: [1, 3] gives
      // "1, 3". A missing or empty list gives an empty string, so `intervaltime` is used instead.
      const often = [trigger.intervaldays ?? []].flat().join(', ') || trigger.intervaltime;
      return {
        name: trigger.workflowtimetriggername,
        words: scheduleWords(onOwnClock(trigger, this.#zone)),
        interval: `${often ?? ''} ${trigger.intervaltimetypename ?? ''}`,
        window: edges.some(Boolean) ? edges.join(' - ') : '',
      };
    }),
  );
  /**
   * The first row gets no connector, as nothing precedes it; later rows read "and" unless the
   * connector is `or`. A second row with `or`, one opening bracket and a negation starts with "or
   * (NOT ".
   */
  protected readonly conditions = computed(() =>
    (this.rule().valueTriggers ?? []).map((row, index) => ({
      before: [
        index ? (row.connectorId === Connector.or ? 'or ' : 'and ') : '',
        '('.repeat(row.numberopenbrackets ?? 0),
        isOn(row.negation) ? 'NOT ' : '',
      ].join(''),
      name: row.changedFieldName ?? row.changedLabelName ?? 'A query',
      // A time rule checks current values, so "was" would make no sense.
      says:
        this.rule().workflowtriggertypeId === WorkflowTriggerType.time
          ? `is ${row.newValue || 'anything'}`
          : ['changes', row.oldValue && `from ${row.oldValue}`, row.newValue && `to ${row.newValue}`]
              .filter(Boolean)
              .join(' '),
      after: ')'.repeat(row.numberclosebrackets ?? 0),
    })),
  );
}
