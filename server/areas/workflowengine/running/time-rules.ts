import { DateTime } from 'luxon';

import { WorkflowTriggerType } from '../../../../src/app/workflowengine/workflow-rule.model.ts';
import { customers } from '../../../platform/accounts.ts';
import type { JobStep } from '../../../platform/jobs.ts';
import type { Store, Stored } from '../../../platform/store.ts';
import { transactions } from '../../history/history.service.ts';
import { activeRules, type StoredTimeTrigger, type StoredWorkflowRule } from '../workflow-rule.service.ts';
import { conditionsHold } from './conditions.ts';
import { hasRunFor, startRule } from './due-actions.ts';
import { watchedValue } from './field-values.ts';
import { findRuleRecord, kindOfSet, type RuleRecord, subjectsOf } from './rule-record.ts';
import { queriedValues } from './rule-query.ts';
import {
  clockIn,
  type DueDay,
  dueDays,
  firstMoment,
  hasOwnWindows,
  isDueOn,
  staticWindow,
  type Window,
  windowFrom,
} from './schedule.ts';

/** Until when a time rule has run, on the property's clock. Its id is the rule's. */
const ruleClocks = (store: Store) => store.collection<Stored & { until: string }>('ruleClocks');

/** One step for each time rule that has come due since it last ran. */
export function* dueTimeRules(store: Store): Generator<JobStep> {
  for (const customer of customers(store).all()) {
    const now = clockIn(customer.timeZone, Date.now());
    for (const rule of activeRules(store, customer.id, WorkflowTriggerType.time)) {
      const on = clockIn(customer.timeZone, Date.parse(rule.activeSince!));
      const since = [ruleClocks(store).get(rule.id)?.until ?? on, on].sort()[1]!;
      const due = rule.timeTriggers
        .map((trigger) => ({ trigger, days: dueDays(trigger, since, now) }))
        .filter(({ days }) => days.length);
      if (!due.length) continue;
      const start = (queried: Queried) => {
        if (ruleClocks(store).get(rule.id)) ruleClocks(store).update(rule.id, { until: now });
        else ruleClocks(store).insert({ id: rule.id, until: now });
        const moment = { on, zone: customer.timeZone };
        for (const { trigger, days } of due) startTimeRule(store, rule, trigger, days, moment, queried.get(trigger));
      };
      const triggers = due.map(({ trigger }) => trigger);
      yield () =>
        triggers.some(({ triggersql }) => triggersql)
          ? queryRecords(store, rule, triggers).then((queried) => () => start(queried))
          : start(new Map());
    }
  }
}

/** The records that the query of a schedule selects, as in "room 12". */
type Queried = Map<StoredTimeTrigger, string[]>;

async function queryRecords(store: Store, rule: StoredWorkflowRule, triggers: StoredTimeTrigger[]): Promise<Queried> {
  const { customerId, workflowenginerecordId } = rule;
  const own = new Set(subjectsOf(store, kindOfSet[workflowenginerecordId]!, customerId));
  const queried: Queried = new Map();
  for (const trigger of triggers) {
    const { triggersql: sql, configHintTimeTrigger: configurations } = trigger;
    if (!sql) continue;
    const ids = await queriedValues(store, { sql, customerId, configurations });
    const subjects = ids.map((id) => `${kindOfSet[workflowenginerecordId]} ${id}`);
    queried.set(
      trigger,
      subjects.filter((subject) => own.has(subject)),
    );
  }
  return queried;
}

/** When the rule was switched on, on the clock of this zone. */
interface Since {
  on: string;
  zone: string;
}

function startTimeRule(
  store: Store,
  rule: StoredWorkflowRule,
  trigger: StoredTimeTrigger,
  days: DueDay[],
  since: Since,
  queried?: string[],
): void {
  const start = (subject: string, { at }: DueDay) =>
    startRule(store, rule, subject, { dueAt: DateTime.fromISO(at, { zone: since.zone }).toUTC().toISO()! });
  if (trigger.norecordIds) return start('', days[0]!);
  if (queried) {
    for (const subject of queried) if (!hasRunFor(store, rule, subject)) start(subject, days[0]!);
    return;
  }

  for (const subject of subjectsOf(store, kindOfSet[rule.workflowenginerecordId]!, rule.customerId)) {
    if (hasRunFor(store, rule, subject)) continue;
    const record = findRuleRecord(store, subject)!;
    const window = windowOf(store, trigger, record);
    const due = window && days.find(({ day }) => isDueOn(trigger, day, window));
    if (!due || (rule.singleexecution && hasBegunBefore(store, firstMoment(trigger, window), subject, since))) continue;
    if (conditionsHold(rule.valueTriggers, (row) => watchedValue(store, row, record, record))) start(subject, due);
  }
}

/** Nothing for a record that lacks the date from which the schedule counts. */
function windowOf(store: Store, trigger: StoredTimeTrigger, record: RuleRecord): Window | undefined {
  if (!hasOwnWindows(trigger)) return staticWindow(trigger);
  const { startdatefieldId, startdatelabelId, enddatefieldId, enddatelabelId } = trigger;
  const dayOf = (changedfieldId: number | null, changedlabelId: number | null) =>
    watchedValue(store, { changedfieldId, changedlabelId, groupId: null }, record, record)?.new?.toString() ?? null;
  const start = dayOf(startdatefieldId, startdatelabelId);
  return start === null ? undefined : windowFrom(trigger, start, dayOf(enddatefieldId, enddatelabelId));
}

/**
 * Whether the window of a record was open already when the rule was switched on, or when an import brought the record. A rule
 * that runs once for each record leaves those out: else it would write to all of them at the same time.
 */
function hasBegunBefore(store: Store, begin: string | null, subject: string, { on, zone }: Since): boolean {
  const [made] = transactions(store).by('subject', subject);
  const isImported = made?.created && made.origin?.startsNoRules;
  return begin !== null && (begin <= on || Boolean(isImported && begin <= clockIn(zone, Date.parse(made.at))));
}
