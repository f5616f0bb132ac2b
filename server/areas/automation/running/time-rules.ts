import { setImmediate as nextTurn } from 'node:timers/promises';

import { DateTime } from 'luxon';

import { WorkflowTriggerType } from '../../../../src/app/automation/workflow-rule.model.ts';
import { customers } from '../../../platform/accounts.ts';
import { birthdayIn, dayIn } from '../../../platform/days.ts';
import { systemCall } from '../../../platform/house.ts';
import type { JobStep } from '../../../platform/jobs.ts';
import type { Asker } from '../../../platform/owned.ts';
import type { Store, Stored } from '../../../platform/store.ts';
import { transactions } from '../../history/history.service.ts';
import { asStayed } from '../../records/records.service.ts';
import { birthday } from '../metadata.ts';
import { runs } from '../runs.ts';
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
  firstDueDay,
  firstMoment,
  hasOwnWindows,
  isOnceADay,
  staticWindow,
  type Window,
  windowFrom,
} from './schedule.ts';

/** The local time until which each time rule has been processed. The id is the rule's id. */
const ruleClocks = (store: Store) => store.collection<Stored & { until: string }>('ruleClocks');

/** Returns a step for each time rule that has been due since it last ran. */
export function* dueTimeRules(store: Store): Generator<JobStep> {
  for (const { id: customerId, timeZone: zone } of customers(store).all()) {
    const now = clockIn(zone, Date.now());
    for (const rule of activeRules(store, customerId, WorkflowTriggerType.time)) {
      const on = clockIn(zone, Date.parse(rule.activeSince!));
      const since = [ruleClocks(store).get(rule.id)?.until ?? on, on].sort()[1]!;
      const due = rule.timeTriggers
        .map((trigger) => ({ trigger, days: dueDays(trigger, since, now) }))
        .filter(({ days }) => days.length);
      if (due.length) yield () => startTimeRule(store, rule, due, { now, on, zone });
    }
  }
}

interface Due {
  trigger: StoredTimeTrigger;
  days: DueDay[];
}

/** Two local times of the property: now, and the moment when the rule was switched on. */
export interface RuleClock {
  now: string;
  on: string;
  zone: string;
}

/**
 * Finds the records without a transaction, because that may take long. Then starts the rule for all of them in one transaction.
 */
async function startTimeRule(
  store: Store,
  rule: StoredWorkflowRule,
  due: Due[],
  clock: RuleClock,
): Promise<() => void> {
  const found: DueRecord[] = [];
  for (const dueAt of due) found.push(...(await dueRecords(systemCall(store, rule.customerId), rule, dueAt, clock)));
  return () => {
    if (ruleClocks(store).get(rule.id)) ruleClocks(store).update(rule.id, { until: clock.now });
    else ruleClocks(store).insert({ id: rule.id, until: clock.now });
    for (const { subject, at } of found) {
      const dueAt = DateTime.fromISO(at, { zone: clock.zone }).toUTC().toISO()!;
      if (!hasRunFor(store, rule, subject)) startRule(store, rule, subject, { dueAt });
    }
  };
}

/** A record for which a rule is due, e.g. "stay 42", and since when. */
export interface DueRecord {
  subject: string;
  at: string;
}

/** The fields that decide for which records a rule is due. The rule may be unsaved. */
export type TimeRule = Pick<
  StoredWorkflowRule,
  'id' | 'singleexecution' | 'timeTriggers' | 'valueTriggers' | 'workflowenginerecordId'
>;

/** The number of records to process before waiting requests can run. */
const inOneTurn = 200;

/**
 * The records for which a schedule is due on one of these days, each with the first such day. Also used for the preview in the
 * editor.
 */
export async function dueRecords(
  asker: Asker,
  rule: TimeRule,
  { trigger, days }: Due,
  clock: RuleClock,
): Promise<DueRecord[]> {
  const { store, user } = asker;
  const daysFor = unreachedDays(store, rule, days, clock);
  const onFirstDay = (subject: string) =>
    daysFor(subject)
      .slice(0, 1)
      .map(({ at }) => ({ subject, at }));
  if (trigger.norecordIds) return onFirstDay('');
  const kind = kindOfSet[rule.workflowenginerecordId]!;
  const all = subjectsOf(store, kind, user.customerId);
  if (trigger.triggersql) {
    const ids = await queriedValues(asker, {
      sql: trigger.triggersql,
      configurations: trigger.configHintTimeTrigger,
    });
    const chosen = new Set(ids.map((id) => `${kind} ${id}`));
    return all.filter((subject) => chosen.has(subject)).flatMap(onFirstDay);
  }

  const found: DueRecord[] = [];
  const [earliest] = days.map(({ day }) => day).sort() as [string];
  for (const [index, subject] of all.entries()) {
    if (index % inOneTurn === 0) await nextTurn();
    const record = hasRunFor(store, rule, subject) ? undefined : findRuleRecord(store, subject);
    const window = record && windowOf(store, trigger, record, earliest);
    const due = window && firstDueDay(trigger, daysFor(subject), window);
    if (!due || !conditionsHold(rule.valueTriggers, (row) => watchedValue(store, row, record, record))) continue;
    const comesOnce = rule.singleexecution || window.first === window.last;
    if (comesOnce && hasBegunBefore(store, firstMoment(trigger, window), subject, clock)) continue;
    found.push({ subject, at: due.at });
  }
  return found;
}

/**
 * Leaves out the days on which a rule has already reached a record, if it runs once a day. So nobody is reached twice when
 * somebody changes the time of the rule.
 */
function unreachedDays(store: Store, { id, timeTriggers }: TimeRule, days: readonly DueDay[], { zone }: RuleClock) {
  const [trigger, another] = timeTriggers;
  const comesOnce = trigger && !another && isOnceADay(trigger);
  const reached = Map.groupBy(comesOnce ? runs(store).by('ruleId', id) : [], ({ subject }) => subject);
  return (subject: string): readonly DueDay[] => {
    const past = reached.get(subject)?.map(({ dueAt }) => dayIn(zone, dueAt));
    return past ? days.filter(({ at }) => !past.includes(at.slice(0, 10))) : days;
  };
}

/**
 * The period in which a schedule runs for a record. Undefined if the record has no date in the field or label that the schedule
 * uses. A birthday without an end comes every year: then it is the first period that doesn't begin before the day `from`.
 */
function windowOf(
  store: Store,
  trigger: StoredTimeTrigger,
  { stay, ...around }: RuleRecord,
  from: string,
): Window | undefined {
  if (!hasOwnWindows(trigger)) return staticWindow(trigger);
  const { startdatefieldId, startdatelabelId, enddatefieldId, enddatelabelId } = trigger;
  const record = stay ? { ...around, stay: asStayed(stay) } : around;
  const dayOf = (changedfieldId: number | null, changedlabelId: number | null) =>
    watchedValue(store, { changedfieldId, changedlabelId, groupId: null }, record, record)?.new?.toString() ?? null;
  const start = dayOf(startdatefieldId, startdatelabelId);
  if (start === null) return undefined;
  const end = dayOf(enddatefieldId, enddatelabelId);
  let window = windowFrom(trigger, start, end);
  if (startdatefieldId === birthday && !end && !trigger.intervaldays.length) {
    let year = Number(from.slice(0, 4)) - 1;
    do window = windowFrom(trigger, birthdayIn(year++, start), end);
    while (window.first! < from);
  }
  return window;
}

/**
 * Whether the period of a record had begun before the rule was switched on, or before an import added the record. Rules that
 * run once per record skip these records, because their time is over.
 */
function hasBegunBefore(store: Store, begin: string | null, subject: string, { on, zone }: RuleClock): boolean {
  const [made] = transactions(store).by('subject', subject);
  const isImported = made?.created && made.origin?.startsNoRules;
  return begin !== null && (begin <= on || Boolean(isImported && begin <= clockIn(zone, Date.parse(made.at))));
}
