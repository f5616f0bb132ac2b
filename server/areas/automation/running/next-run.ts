/*
 * Previews the next start of a time rule. The due records of its triggers are gathered, the
 * earliest moment among them wins, and the records due at that moment are counted and partly
 * named. The result has one entry at most.
 */
import type { NextRun } from '../../../../src/app/automation/workflow-lists.model.ts';
import type { Asker } from '../../../platform/owned.ts';
import { ownCompanies } from '../../companies/companies.service.ts';
import { ownInvoices } from '../../invoices/invoices.service.ts';
import { linkableContacts, personName, stayStatusName } from '../../records/records.service.ts';
import { ownTasks } from '../../tasks/tasks.service.ts';
import { findRuleRecord, type RuleRecord } from './rule-record.ts';
import { comingDays } from './schedule.ts';
import { type DueRecord, dueRecords, type RuleClock, type TimeRule } from './time-rules.ts';

const mostNames = 2;

/** Calculates when a time rule starts next, and for which records, from the present data. Empty if it finds no record. */
export async function nextRun(asker: Asker, rule: TimeRule, clock: RuleClock): Promise<NextRun[]> {
  const due: DueRecord[] = [];
  for (const trigger of rule.timeTriggers) {
    const days = comingDays(trigger, clock.now);
    if (days.length) due.push(...(await dueRecords(asker, rule, { trigger, days }, clock)));
  }
  // The moments are ISO text, so sorting them as text puts the earliest first. An empty list gives
  // undefined.
  const at = due.map((run) => run.at).sort()[0];
  if (!at) return [];
  // The set counts a record once, even if two triggers select it. Runs without a subject are
  // dropped.
  const subjects = [...new Set(due.flatMap((run) => (run.at === at && run.subject) || []))];
  const names: string[] = [];
  const statusOf = (subject: string) => findRuleRecord(asker.store, subject)?.stay?.statusFlag;
  // Takes the first record of each status, so that the names show different statuses where
  // possible. With stays 1 and 2 in one status and stay 3 in another, the order becomes 1, 3, 2.
  const ofEachStatus = Map.groupBy(subjects, statusOf)
    .values()
    .map(([first]) => first!);
  for (const subject of new Set([...ofEachStatus, ...subjects])) {
    if (names.length === mostNames) break;
    const name = nameFor(asker, findRuleRecord(asker.store, subject)!);
    // A record without a visible name takes up no place in the list, but still counts in `count`.
    if (name) names.push(name);
  }
  return [{ day: at.slice(0, 10), time: at.slice(11), count: subjects.length, names }];
}

/** The name of a record, for a stay with its status. Undefined if the user may not see it. */
function nameFor(
  asker: Asker,
  { stay, contact, task, invoice, room, building, company }: RuleRecord,
): string | undefined {
  // Tasks and invoices come first, because their records also carry the linked stay and contact
  // and would otherwise be named after the guest.
  if (task) return ownTasks.find(asker, task.id)?.issueDesc;
  if (invoice) return ownInvoices.find(asker, invoice.id) && `No. ${invoice.id}`;
  const person = linkableContacts.find(asker, contact?.id);
  const status = stay ? ` (${stayStatusName(stay.statusFlag)})` : '';
  if (contact) return person && personName(person) + status;
  return room?.LocationNumber ?? building?.valuename ?? ownCompanies.find(asker, company?.id)?.companyname;
}
