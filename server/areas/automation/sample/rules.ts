/*
 * Fills the store with sample automation: working rules for customer 1, templates for all
 * customers, and invented history. `sampleRules` builds plain objects, which pass through `read`
 * and `storeRule` like a rule from the editor, and the stored results then serve as the source of
 * the history entries. Rules refer to labels, messages and templates by name and stays are read
 * from the store, so all of these have to be stored before `addSampleRules` is called. The order
 * of the rules matters, because the history picks them by position.
 */
import { Connector } from '../../../../src/app/automation/workflow-rule.model.ts';
import { ConditionOperator } from '../../../../src/app/posts/surveys/survey.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { users } from '../../../platform/accounts.ts';
import type { SampleStart } from '../../../platform/area.ts';
import { read } from '../../../platform/fields.ts';
import type { Asker, Owned, OwnedRecord } from '../../../platform/owned.ts';
import type { Server } from '../../../platform/server.ts';
import { dayAfter } from '../../core/sample/sample-values.service.ts';
import { ownMessages } from '../../guest-messages/stored-messages.service.ts';
import { ownItemTemplates } from '../../invoices/setup/setup.service.ts';
import { ownLabels } from '../../labels/labels.service.ts';
import { stays } from '../../records/records.service.ts';
import { ownTaskTemplates } from '../../tasks/templates.service.ts';
import { addRoomRules, roomRule } from '../room-rule.service.ts';
import { ruleFields } from '../rule-fields.ts';
import { action, andIs, changes, daily, days, Field, statusBecomes, stayRule } from '../rule-parts.ts';
import { type Run, runs } from '../runs.ts';
import { markSentMessages, storeRule } from '../saving.ts';
import { everyCustomer, type StoredWorkflowRule } from '../workflow-rule.service.ts';
import { addSampleChanges, welcome } from './changes.ts';
import { departureClean, overdueReminder, sampleTemplates } from './templates.ts';

export function addSampleRules(server: Server, { today }: SampleStart): void {
  const { store } = server;
  // Acts as the first user of customer 1, so that user must exist already.
  const asker = { store, user: users(store).by('customerId', 1)[0]! };
  // Skips the conversion from UTC that `saveRule` does, so times in sample rules must already be
  // in the property's local time.
  const add = (customerId: number, rule: object) => storeRule(store, customerId, read(asker, ruleFields, rule));
  const rules = sampleRules(asker).map((rule) => add(1, rule));
  // `templateRules` finds these by the customer id 0 and the `template` flag, so both are needed.
  for (const template of [...sampleTemplates, roomRule]) add(everyCustomer, { ...template, template: 1 });
  addRoomRules(store);
  // `storeRule` doesn't mark messages itself. This has to follow the rules, because it searches
  // their stored actions.
  markSentMessages(asker);
  addSampleRuns(asker, rules, today);
  addSampleChanges(server, today);
}

function sampleRules(asker: Asker): object[] {
  const named =
    <T extends OwnedRecord>(kind: Owned<T>) =>
    (name: string) =>
      kind.list(asker).find(({ id }) => kind.nameOf(asker.store, id) === name)?.id;
  // Each lookup turns an exact name into the id of the customer's own record, or undefined if no
  // record has that name. Renaming a sample label, message or task template therefore means
  // changing it here too.
  const [label, message, task] = [named(ownLabels), named(ownMessages), named(ownTaskTemplates)];
  const parking = ownItemTemplates.list(asker).find((template) => /parking/i.test(template.invoiceitemtemplatename));
  const isOn = (name: string) => andIs({ changedlabelId: label(name), newvaluebool: 1 });
  // `addSampleRuns` takes the first four entries as greeting, cleaning, VIP and deposit, so new
  // rules belong after them. In the VIP rule, the brackets group the last two conditions: a
  // reserved stay of 30 nights fits without an account manager, one of 29 nights only with one.
  return [
    stayRule(welcome.rule, 'Greets every guest who has just arrived.', {
      valueTriggers: statusBecomes(StayStatus.checkedIn),
      actions: [action(welcome.action, 'message', { customermessageId: message('Greeting at the check-in') })],
    }),
    departureClean(
      { tasktemplateId: task('Departure clean') },
      action('Say thank you', 'message', { customermessageId: message('Thank you') }),
    ),
    stayRule(
      'Tell the account manager about a VIP',
      'For guests who have an account manager, and for stays of a month or more.',
      {
        valueTriggers: [
          ...statusBecomes(StayStatus.reserved),
          andIs({
            changedlabelId: label('Account Manager'),
            negation: 1,
            newvalueoperatorId: ConditionOperator.empty,
            numberopenbrackets: 1,
          }),
          andIs({
            connectorId: Connector.or,
            changedfieldId: Field.nights,
            newvalueoperatorId: ConditionOperator.atLeast,
            newvaluenumber: 30,
            numberclosebrackets: 1,
          }),
        ],
        actions: [
          action('Note to the manager', 'message', { customermessageId: message('Note to the manager') }),
          action('Plan a welcome call', 'task', { tasktemplateId: task('Welcome call'), active: 0 }),
        ],
      },
    ),
    stayRule('Ask for the deposit a week before arrival', 'Once for each reserved stay, in the morning.', {
      singleexecution: 1,
      timeTriggers: [
        {
          ...daily,
          workflowtimetriggername: 'A week before arrival',
          startdatefieldId: Field.arrival,
          startdateoffset: -7,
          startDateOffsetTypeId: days,
          starttimestatic: '09:00',
          endtimestatic: '09:00',
        },
      ],
      valueTriggers: [andIs({ connectorId: null, changedfieldId: Field.status, newvaluelist: StayStatus.reserved })],
      actions: [action('Ask for the deposit', 14, { customermessageId: message('Deposit before the arrival') })],
    }),
    stayRule('Parking permit for every arrival', 'Off while the garage is being repaired.', {
      active: 0,
      singleexecution: 1,
      valueTriggers: statusBecomes(StayStatus.checkedIn),
      actions: [action('Charge for the permit', 10, { invoiceitemtemplateId: parking?.id })],
    }),
    stayRule('Let late arrivals sleep in', 'Nobody knocks on the morning after a late arrival.', {
      valueTriggers: [changes({ changedlabelId: label('Late Arrival') }), isOn('Late Arrival')],
      actions: [action('Do not disturb', 'label', { tagId: label('Do Not Disturb'), addTag: 1, targetvaluebool: 1 })],
    }),
    overdueReminder({ customermessageId: message('Late payment notice') }),
  ];
}

/** Adds invented history entries for the four weeks before the first start. Later entries come from real runs. */
function addSampleRuns({ store }: Asker, [greeting, cleaning, vip, deposit]: StoredWorkflowRule[], today: Date): void {
  // Both ends are included, which makes 28 days: on the 29th of a month, the 1st to the 28th.
  // Today is left to real runs.
  const [from, until] = [dayAfter(today, -28), dayAfter(today, -1)];
  for (const { id, arrival, departure, roomId, statusFlag } of stays(store).by('customerId', 1)) {
    // `index` is the position of the action in the stored rule, from which the entry copies the
    // action's name and message.
    const ran = (rule: StoredWorkflowRule, index: number, day: string, hour: number, affected: Partial<Run>) => {
      // The minute is spread by the stay's id and stays between 10 and 59, so it needs no padding:
      // id 73 gives 10 + 23 = 33. Hours must have two digits as well.
      const at = `${day}T${hour}:${10 + (id % 50)}:00.000Z`;
      if (day < from || day > until) return;
      const { workflowactionname: actionName, customermessageId: messageId } = rule.actions[index]!;
      const nothing = { stayIds: [], contactIds: [], taskIds: [], roomIds: [], invoiceIds: [] };
      const about = { subject: `stay ${id}`, stayId: id, contactId: null, taskId: null, messageId, invoiceId: null };
      const ran = { customerId: 1, ruleId: rule.id, actionName, at, dueAt: at };
      // `affected` comes last, so that its lists replace the empty ones.
      runs(store).insert({ ...ran, ...about, ...nothing, ...affected });
    };
    if (statusFlag === StayStatus.cancelled) continue;
    const stayIds = [id];
    // The same seven days as in the rule's schedule. Stays that arrive up to six days from now
    // have an entry too, because theirs falls on yesterday or earlier.
    ran(deposit!, 0, dayAfter(new Date(arrival), -7), 14, { stayIds });
    // Only the first action gets an entry, because the second one, the welcome call, is switched
    // off in this rule.
    if (id % 4 === 0) ran(vip!, 0, dayAfter(new Date(arrival), -24), 15, { stayIds });
    // A guest who has checked out was greeted as well, so both statuses count.
    if (statusFlag === StayStatus.checkedIn || statusFlag === StayStatus.checkedOut)
      ran(greeting!, 0, arrival, 19, { stayIds });
    if (statusFlag !== StayStatus.checkedOut) continue;
    // Action 0 is the cleaning task, which concerns the room, and action 1 the thank-you message,
    // which concerns the stay. `departureClean` puts its own task before the actions passed to it.
    ran(cleaning!, 0, departure, 15, { roomIds: roomId ? [roomId] : [] });
    ran(cleaning!, 1, departure, 15, { stayIds });
  }
}
