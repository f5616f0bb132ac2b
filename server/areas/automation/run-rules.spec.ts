/*
 * Tests automation rules from the outside: rules are saved through the editor's request, records
 * are changed as staff would do it, and then the job that evaluates the rules is run by hand.
 * Results are read from the report of runs, the store, the history, the journey and the outbox.
 * The tests share one server and its sample data, so each test starts with all rules switched off
 * and creates its own guests. The clock is faked and stands still until a test moves it, which
 * makes the order important: set the time, save the rule, change a record, run the job, then
 * compare.
 */
import { afterAll, afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';

import type { NextRun, WorkflowHistoryEntry } from '../../../src/app/automation/workflow-lists.model.ts';
import {
  ConfigurationType,
  DataType,
  RecordSet,
  TargetRecordType,
  type WorkflowRule,
} from '../../../src/app/automation/workflow-rule.model.ts';
import { PriceType } from '../../../src/app/invoices/billing-setup.model.ts';
import { InvoiceStatus } from '../../../src/app/invoices/invoice.model.ts';
import { LabelValueType, ModuleId } from '../../../src/app/labels/label.model.ts';
import { ConditionOperator } from '../../../src/app/posts/surveys/survey.model.ts';
import type { NewRecordReply } from '../../../src/app/records/open-record.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { dayPlus } from '../../platform/days.ts';
import { field } from '../../platform/fields.ts';
import { systemCall } from '../../platform/house.ts';
import { startTestServer } from '../../test-client.ts';
import { fixtures, itIs } from '../../test-fixtures.ts';
import { companies } from '../companies/companies.service.ts';
import { storedMessages } from '../guest-messages/stored-messages.service.ts';
import { serviceItems } from '../guest-services/services.service.ts';
import { historyOf, writeChanges } from '../history/history.service.ts';
import { invoiceItems, invoices, itemOf, shares, statusNow } from '../invoices/invoices.service.ts';
import { itemTemplates } from '../invoices/setup/setup.service.ts';
import { journeyEntries } from '../journey/journey.service.ts';
import { pointSettled, tellStaff } from '../journey/open-points.service.ts';
import { labels } from '../labels/labels.service.ts';
import { type Contact, contactOf, contacts, type Stay, stays } from '../records/records.service.ts';
import { rooms, roomTypes } from '../rooms/rooms.service.ts';
import { addTaskFromTemplate } from '../tasks/planning/from-template.service.ts';
import { tasks } from '../tasks/tasks.service.ts';
import { taskTemplates } from '../tasks/templates.service.ts';
import { action, andIs, changes, daily, days, Field, statusBecomes, stayRule } from './rule-parts.ts';
import { runs } from './runs.ts';
import { overdueReminder } from './sample/templates.ts';
import { workflowRules } from './workflow-rule.service.ts';

/**
 * Started while the module loads, because tables and constants further down already look up sample
 * records in its store. Records that one test adds are still there for the next.
 */
const { server, as, close } = await startTestServer();
afterAll(close);
const { store } = server;
let admin: ReturnType<typeof as>;
/**
 * Not constant, because tests that move the clock by days sign in again before they go on.
 */
let desk: ReturnType<typeof as>;

const run = () => server.jobs.run('automation rules');
/**
 * Throws if the sample data has no label of this name, so a renamed label stops the test here and
 * not in a later comparison.
 */
const label = (name: string) => labels(store).find(({ tagName }) => tagName === name)!.id;
const message = (name: string) => storedMessages(store).by('Description', name)[0]!.id;

beforeEach(async () => {
  // Only Date is replaced. Real timers go on, so requests that wait for one can still finish.
  vi.useFakeTimers({ toFake: ['Date'] });
  // A Monday, which the rule with the weekday schedule relies on. Times in these tests are local
  // times at the property.
  itIs('2027-03-01T10:00');
  [admin, desk] = [as('admin@demo.test'), as('frontdesk@demo.test')];
  // Also switches off the rules of the sample data and those left by earlier tests. Otherwise they
  // would react to the guests of the next test and send letters or set labels of their own.
  for (const { id } of workflowRules(store).all()) workflowRules(store).update(id, { active: 0, activeSince: null });
  // Runs while no rule is active, so changes left over from an earlier test can't start anything.
  await run();
});
afterEach(() => {
  // Belongs here and not at the end of each test, so that a failed test doesn't pass its clock or
  // its silenced console on to the next one.
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * Saves the rule as an administrator would, so it goes through the same checks as one from the
 * editor. The parts override the defaults of stayRule.
 */
async function addRule(parts: object): Promise<number> {
  const { data, error } = await admin.call<{ transactionworkflowId: number }>(
    '/workflowengine/saveWorkflowEngineRule',
    {
      ...stayRule('A rule', 'For a test', parts),
    },
  );
  // A refused rule must stop the test. Otherwise it would look like a rule that never starts, and
  // every test that expects no runs would pass.
  if (error) throw new Error(error);
  return data.transactionworkflowId;
}

const { newContact, newStay } = fixtures({ server, as });
/** Each test needs its own stay, with a guest who has an e-mail address. */
function newGuest(given: Partial<Stay> = {}): Stay {
  // Defaults to a reserved stay without a room from 20 to 24 March. What a test passes in comes
  // last and wins, for example a contactId to give one guest two stays.
  const booked = { contactId: newContact(), statusFlag: StayStatus.reserved, roomId: null };
  return stays(store).get(newStay('2027-03-20', '2027-03-24', { ...booked, ...given }))!;
}
/**
 * Looks the stay up again by its id, so a comparison sees what the store holds after the rules
 * have run.
 */
const now = ({ id }: Stay) => stays(store).get(id)!;
const labelOf = (stay: Stay, name: string) => now(stay).labels.find(({ tagId }) => tagId === label(name));

/**
 * Changes the status by a request from the front desk, so it counts as a change by a user, to
 * which rules can react.
 */
const setStatus = (stay: Stay, statusFlagId: number) =>
  desk.call('/guest/updateGuestStatusFlag', { customerGuestInstanceId: stay.id, statusFlagId });
/**
 * Sets a label of type yes/no to "yes". To remove the label instead, pass addTag 0 and a
 * targetvaluebool of null.
 */
const sets = (name: string, more = {}) =>
  action(`Set ${name}`, 'label', { tagId: label(name), addTag: 1, targetvaluebool: 1, ...more });

/**
 * Returns one entry for each action that was carried out, not one for each start of the rule: a
 * rule with two successful actions gives two entries, and a failed action gives none. The period
 * is wide enough for all dates to which the tests move the clock.
 */
async function runsOf(ruleId: number) {
  const period = { startdate: '2000-01-01', enddate: '2100-01-01' };
  const asked = { ...period, transactionworkflowId: ruleId };
  return (await admin.call<WorkflowHistoryEntry[]>('/workflowengine/getDetailedReport', asked)).data;
}

describe('a value-change rule', () => {
  test('runs once per change, and the history names the rule, not a user', async () => {
    const id = await addRule({ valueTriggers: statusBecomes(StayStatus.checkedIn), actions: [sets('Parking')] });
    const stay = newGuest();
    await setStatus(stay, StayStatus.checkedIn);
    await run();
    // The second run must find nothing left to do, since the change has already been handled.
    await run();
    expect(labelOf(stay, 'Parking')).toBeDefined();
    expect(await runsOf(id)).toEqual([
      expect.objectContaining({ workflowactionname: 'Set Parking', customerguestinstanceId: stay.id }),
    ]);
    // The newest entry comes first, and that is the label set by the rule, not the check-in by the
    // front desk.
    expect(historyOf(store, ['stay', stay.id])[0]).toMatchObject({
      user: null,
      rule: 1,
      transactionworkflowname: 'A rule',
      workflowactionname: 'Set Parking',
    });
  });

  test('ignores changes from before it was switched on', async () => {
    const stay = newGuest();
    await setStatus(stay, StayStatus.checkedIn);
    // The clock stands still, so without this extra second the change and the switching on of the
    // rule would carry the same time.
    itIs('2027-03-01T10:00:01');
    const id = await addRule({ valueTriggers: statusBecomes(StayStatus.checkedIn), actions: [sets('Parking')] });
    await run();
    expect(await runsOf(id)).toEqual([]);
  });

  test('compares the values right after each change, even if the record has changed again since then', async () => {
    const isIn = andIs({ changedfieldId: Field.status, newvaluelist: StayStatus.checkedIn });
    // The first rule waits for the check-in. The second waits for the label "Accessible", but only
    // on a stay that is checked in at that moment.
    const [arrives, isMarked] = [
      await addRule({ valueTriggers: statusBecomes(StayStatus.checkedIn), actions: [sets('Parking')] }),
      await addRule({
        valueTriggers: [changes({ changedlabelId: label('Accessible') }), isIn],
        actions: [sets('Late Arrival')],
      }),
    ];
    // Booked with status 2, which isn't "checked in" yet. The label is added in this state, and
    // the check-in follows before the rules run.
    const walkIn = { firstName: 'Wanda', SessionStartDate: '2027-03-01', SessionEndDate: '2027-03-02', statusflag: 2 };
    const { data } = await desk.call<NewRecordReply>('/guest/addNewGuest', walkIn);
    const stay = stays(store).get(data.result.customerGuestInstanceId!)!;
    const mark = { guests: [stay.id], labels: [{ tagId: label('Accessible'), tagvalue: 1 }] };
    await desk.call('/tagging/addBulkTagsForGuests', mark);
    await setStatus(stay, StayStatus.checkedIn);
    await run();
    // When the job evaluates the label, the stay is already checked in, but it wasn't when the
    // label was added. So the second rule must not start, which gives [1, 0].
    expect([await runsOf(arrives), await runsOf(isMarked)].map((all) => all.length)).toEqual([1, 0]);
  });

  test.each<[name: string, parts: object, started: boolean]>([
    ['one that changes', { goalaactionId: 2 }, true],
    ['a new one', { goalaactionId: 1 }, false],
  ])('for %s records, runs when an existing stay is changed: %s', async (_name, goal, started) => {
    // Here goalaactionId 1 stands for new records and 2 for changed ones. The stay is created as
    // reserved, so its creation doesn't meet the condition either, and with 1 the rule has no
    // reason to start.
    const id = await addRule({
      ...goal,
      valueTriggers: statusBecomes(StayStatus.checkedIn),
      actions: [sets('Parking')],
    });
    await setStatus(newGuest(), StayStatus.checkedIn);
    await run();
    expect(await runsOf(id)).toHaveLength(started ? 1 : 0);
  });

  test('with "Or", starts only if one of the watched values has changed', async () => {
    // The second condition is true from the beginning, because the stay is reserved. It must not
    // start the rule by itself when an unrelated label is saved; one of the two watched values has
    // to change.
    const id = await addRule({
      valueTriggers: [
        changes({ changedlabelId: label('Accessible') }),
        andIs({ connectorId: 2, changedfieldId: Field.status, newvaluelist: StayStatus.reserved }),
      ],
      actions: [sets('Parking')],
    });
    const stay = newGuest();
    const save = (name: string) =>
      desk.call('/tagging/addBulkTagsForGuests', { guests: [stay.id], labels: [{ tagId: label(name), tagvalue: 1 }] });
    await save('Late Arrival');
    await run();
    expect(await runsOf(id)).toHaveLength(0);
    await save('Accessible');
    await run();
    expect(await runsOf(id)).toHaveLength(1);
  });

  const departureChanged = changes({ changedfieldId: Field.departure });
  // This is the departure at booking. The extension moves it to 5 March, so a rule with this
  // condition can only match the booking.
  const departureIs = { connectorId: 1, changedfieldId: Field.departure, newvaluedate: '2027-03-02' };
  // Each pair gives the runs at booking and the additional runs after the departure is moved from
  // 2 to 5 March. A rule that just watches the dates doesn't start at booking, unless it is about
  // new records or asks for a formerly empty departure. The rate code does count as changed at
  // booking. With "and", all watched values must change together: the extension leaves the status
  // as it is, so "departure and status" gives 0 both times.
  test.each<[name: string, parts: object, runs: [atBooking: number, afterMove: number]]>([
    ['its departure changes', { valueTriggers: [departureChanged] }, [0, 1]],
    [
      'its arrival, departure or nights change',
      { valueTriggers: [202, 203, 204].map((changedfieldId) => changes({ connectorId: 2, changedfieldId })) },
      [0, 1],
    ],
    [
      'its departure changes, and it is reserved',
      { valueTriggers: [departureChanged, andIs({ changedfieldId: Field.status, newvaluelist: StayStatus.reserved })] },
      [0, 1],
    ],
    [
      'its departure and status change',
      { valueTriggers: [departureChanged, changes({ connectorId: 1, changedfieldId: Field.status })] },
      [0, 0],
    ],
    [
      'its status changes, but not its departure',
      {
        valueTriggers: [
          changes({ changedfieldId: Field.status }),
          { ...departureChanged, connectorId: 1, negation: 1 },
        ],
      },
      [1, 0],
    ],
    ['its departure changes to a day', { valueTriggers: [departureChanged, andIs(departureIs)] }, [1, 0]],
    [
      'its departure is entered',
      {
        valueTriggers: [changes({ changedfieldId: Field.departure, oldvalueoperatorId: ConditionOperator.empty })],
      },
      [1, 0],
    ],
    ['it is created, with its departure', { goalaactionId: 1, valueTriggers: [departureChanged] }, [1, 0]],
    ['its rate code changes', { valueTriggers: [changes({ changedfieldId: 207 })] }, [1, 0]],
    [
      'its departure or rate code changes',
      { valueTriggers: [departureChanged, changes({ connectorId: 2, changedfieldId: 207 })] },
      [1, 1],
    ],
  ])('runs for a new stay, and for one that is extended, when %s', async (_when, parts, counts) => {
    const id = await addRule({ ...parts, actions: [sets('Parking')] });
    const booking = { firstName: 'Nina', SessionStartDate: '2027-03-01', SessionEndDate: '2027-03-02' };
    const { data } = await desk.call<NewRecordReply>('/guest/addNewGuest', {
      ...booking,
      statusflag: StayStatus.reserved,
      rateCode: 'BAR',
    });
    await run();
    // The report adds up over time, so the runs at booking are subtracted from the later total.
    const atBooking = (await runsOf(id)).length;
    const extension = { datatype: 1, guestId: data.result.customerGuestInstanceId, departureDate: '2027-03-05' };
    // A refused extension would look the same as a rule that doesn't start, so the request itself
    // is checked as well.
    expect((await desk.call('/guest/updateGuestDetails', extension)).error).toBeUndefined();
    await run();
    expect([atBooking, (await runsOf(id)).length - atBooking]).toEqual(counts);
  });

  test("about stays also reacts to changes of the guest's contact, while the stay isn't over", async () => {
    // Field 102 is the last name. It belongs to the contact and not to the stay, so one change can
    // concern several stays.
    const id = await addRule({ valueTriggers: [changes({ changedfieldId: 102 })], actions: [sets('Parking')] });
    const stay = newGuest();
    // Shares its contact with the other stay but is checked out, so the new name must not start
    // the rule for it.
    const over = newGuest({ statusFlag: StayStatus.checkedOut, contactId: stay.contactId });
    const { error } = await desk.call('/guest/updateGuestDetails', {
      datatype: 1,
      guestId: stay.id,
      lastName: 'Newname',
    });
    expect(error).toBeUndefined();
    await run();
    const ranFor = (await runsOf(id)).map(({ customerguestinstanceId }) => customerguestinstanceId);
    expect(ranFor).toContain(stay.id);
    expect(ranFor).not.toContain(over.id);
  });

  test('runs once per record with "single execution", and a minute later without "execute immediately"', async () => {
    const id = await addRule({
      singleexecution: 1,
      executeimmediately: 0,
      valueTriggers: statusBecomes(StayStatus.checkedIn),
      actions: [sets('Parking')],
    });
    const stay = newGuest();
    // The stay meets the condition twice, at the first and at the last change. Single execution
    // reduces this to one run.
    for (const status of [StayStatus.checkedIn, StayStatus.reserved, StayStatus.checkedIn])
      await setStatus(stay, status);
    await run();
    expect(await runsOf(id)).toHaveLength(0);
    // The rule was saved without "execute immediately", so the run at 10:00 did nothing, and one
    // minute later it is due.
    itIs('2027-03-01T10:01');
    await run();
    expect(await runsOf(id)).toHaveLength(1);
  });

  test('can start other rules, up to a chain of ten, but not after "Not Trigger Rules"', async () => {
    const log = vi.spyOn(console, 'warn').mockReturnValue();
    // Each rule watches one label and switches the other on and then off again. The second step is
    // needed for the chain to go on: a label that is still set wouldn't change the next time, and
    // the rules would stop after one round. It is in execution group 1, so it comes after the
    // first.
    const turns = (from: string, to: string, more = {}) => ({
      valueTriggers: [changes({ changedlabelId: label(from) })],
      actions: [
        sets(to, { workflowactionname: 'On', targetvaluebool: 1, ...more }),
        sets(to, { workflowactionname: 'Off', addTag: 0, targetvaluebool: null, executiongroup: 1, ...more }),
      ],
    });
    // The two rules start each other: "Accessible" leads to "Parking", and "Parking" leads back to
    // "Accessible".
    const [first, second] = [
      await addRule(turns('Accessible', 'Parking')),
      await addRule(turns('Parking', 'Accessible')),
    ];
    const stay = newGuest();
    const start = () =>
      desk.call('/tagging/addBulkTagsForGuests', {
        guests: [stay.id],
        labels: [{ tagId: label('Accessible'), tagvalue: 1 }],
      });
    await start();
    await run();
    const count = (await runsOf(first)).length + (await runsOf(second)).length;
    // Only a lower limit is given, because each start of a rule can add two entries, one for "On"
    // and one for "Off". The end of the chain shows in the warning.
    expect(count).toBeGreaterThanOrEqual(10);
    expect(log.mock.calls.join()).toContain('10 rules have started one another');
  });

  test('runs its actions by execution group, and continues after a failed action', async () => {
    const log = vi.spyOn(console, 'warn').mockReturnValue();
    // "Impossible" has no execution group of its own and gets 0 from the helper, so it comes
    // before the two others, although "Last" is listed first. Its failure must not keep groups 1
    // and 2 from running.
    const id = await addRule({
      valueTriggers: statusBecomes(StayStatus.checkedIn),
      actions: [
        sets('Parking', { executiongroup: 2, workflowactionname: 'Last' }),
        action('Impossible', 'message', { customermessageId: message('Rooms on offer') }),
        sets('Late Arrival', { executiongroup: 1, workflowactionname: 'Second' }),
      ],
    });
    await setStatus(newGuest(), StayStatus.checkedIn);
    await run();
    // The failed action is missing from the report and is only named in the warning.
    expect((await runsOf(id)).map(({ workflowactionname }) => workflowactionname).sort()).toEqual(['Last', 'Second']);
    expect(log.mock.calls.join()).toContain('"Impossible"');
  });
});

describe('a time rule', () => {
  // Starts seven days before the arrival: for an arrival on 20 March, that is 13 March at 11:00.
  // No end is given, so the rule is due on that one day only. Other tests spread this trigger and
  // replace the field or the offset.
  const weekBefore = {
    ...daily,
    workflowtimetriggername: 'A week before arrival',
    startdatefieldId: Field.arrival,
    startdateoffset: -7,
    startDateOffsetTypeId: days,
    // This is 11:00 at the property. The editor sends UTC.
    starttimestatic: '16:00',
    endtimestatic: '16:00',
  };
  // The first condition in a list has nothing to be joined to, so its connector is null.
  const isReserved = [andIs({ connectorId: null, changedfieldId: Field.status, newvaluelist: StayStatus.reserved })];
  // A time rule covers all stays that match, including those of the sample data, so the report is
  // narrowed down to the stay in question.
  const ranFor = async (id: number, stay: Stay) =>
    (await runsOf(id)).filter(({ customerguestinstanceId }) => customerguestinstanceId === stay.id);

  test('runs once per stay, even if the server was off for days, and at the same local time in summer', async () => {
    const id = await addRule({
      singleexecution: 1,
      timeTriggers: [weekBefore],
      valueTriggers: isReserved,
      actions: [sets('Parking')],
    });
    // The first stay is due on 13 March. The second arrives on 5 March, so its day, 26 February,
    // was over before the rule existed. The third is only a lead and fails the condition.
    const [stay, near, lead] = [
      newGuest(),
      newGuest({ arrival: '2027-03-05' }),
      newGuest({ statusFlag: StayStatus.lead }),
    ];
    // Summer time begins on the 14th.
    itIs('2027-03-13T10:59');
    await run();
    expect(await ranFor(id, stay)).toHaveLength(0);
    // Two days after the planned time, with no run in between. The job has to catch up on the
    // missed one.
    itIs('2027-03-15T10:59');
    await run();
    expect(await ranFor(id, stay)).toHaveLength(1);
    // On the next day, the stay must not be reached a second time.
    itIs('2027-03-16T11:00');
    await run();
    expect(await ranFor(id, stay)).toHaveLength(1);
    expect(await ranFor(id, near)).toHaveLength(0);
    expect(await ranFor(id, lead)).toHaveLength(0);
  });

  test('reaches nobody twice on one day if its time is changed after it has run', async () => {
    // With an offset of -1, an arrival on 2 March is due on 1 March at 11:00, one hour after the
    // start of the test.
    const id = await addRule({ timeTriggers: [{ ...weekBefore, startdateoffset: -1 }], actions: [sets('Parking')] });
    const period = { arrival: '2027-03-02', departure: '2027-03-05' };
    const reached = newGuest(period);
    itIs('2027-03-01T11:00');
    await run();
    // Created after the run at 11:00, so this guest has not been reached yet. It shows that the
    // changed time is really used.
    const late = newGuest(period);
    const asked = `/workflowengine/getWorkflowengineRules?transactionworkflowId=${id}`;
    const [rule] = (await admin.call<WorkflowRule[]>(asked)).data;
    const [trigger] = rule!.timeTriggers;
    // This is 12:00 at the property. The rule is loaded and sent back as a whole, so the existing
    // rule is changed and no second one is created.
    const later = { ...trigger, starttimestatic: '17:00', endtimestatic: '17:00' };
    const { error } = await admin.call('/workflowengine/saveWorkflowEngineRule', { ...rule, timeTriggers: [later] });
    expect(error).toBeUndefined();
    itIs('2027-03-01T12:00');
    await run();
    const counts = [reached, late].map(async (stay) => (await ranFor(id, stay)).length);
    // The first guest keeps the single run from 11:00, and the second gets one at 12:00.
    expect(await Promise.all(counts)).toEqual([1, 1]);
  });

  const dayBefore = { ...weekBefore, startdateoffset: -1 };
  // Sends the parts with an empty name and description, so a schedule can be previewed without
  // saving the rule first.
  const nextRun = async (parts: object) =>
    (await admin.call<NextRun[]>('/workflowengine/getNextRun', stayRule('', '', parts))).data;

  test('without an end runs only on the day itself, and not for records whose day was already over', async () => {
    // For the day before arrival, these four are due on 9 February, 28 February, 1 March and 2
    // March, each at 11:00.
    const [past, present, tomorrow, next] = ['2027-02-10', '2027-03-01', '2027-03-02', '2027-03-03'].map((arrival) =>
      newGuest({ arrival, departure: dayPlus(arrival, { days: 5 }) }),
    );
    // The rule for the day before arrival is switched on an hour too late for the guest who arrives tomorrow.
    itIs('2027-03-01T12:00');
    const id = await addRule({ timeTriggers: [dayBefore], actions: [sets('Parking')] });
    // The first time is on the day on which the third guest was due, but after the rule was
    // switched on at 12:00; it must not be made up for. The last two would show a repeated run for
    // the fourth guest.
    for (const time of ['03-01T18:00', '03-02T11:00', '03-03T11:00', '03-04T11:00']) {
      itIs(`2027-${time}`);
      await run();
    }
    const counts = [past, present, tomorrow, next].map(async (stay) => (await ranFor(id, stay!)).length);
    expect(await Promise.all(counts)).toEqual([0, 0, 0, 1]);
  });

  test('with an end is repeated until then, even for guests who have already arrived', async () => {
    // The period runs from the arrival to the day before departure, here from 27 February to 3
    // March.
    const untilDeparture = { ...weekBefore, startdateoffset: 0, enddatefieldId: Field.departure, enddateoffset: -1 };
    const stay = newGuest({ arrival: '2027-02-27', departure: '2027-03-04' });
    const timeTriggers = [{ ...untilDeparture, endDateOffsetTypeId: days }];
    const id = await addRule({ timeTriggers, actions: [sets('Parking', { workflowactionname: 'Daily' })] });
    // Goes through 1 to 6 March. Only the first three days are within the period, so there are
    // three runs; the days before the rule was saved are not made up for.
    for (let day = 1; day < 7; day++) {
      itIs(`2027-03-0${day}T11:00`);
      await run();
    }
    expect(await ranFor(id, stay)).toHaveLength(3);
  });

  test('counts from the check-out if a guest has left early', async () => {
    const timeTriggers = [{ ...weekBefore, startdatefieldId: Field.departure, startdateoffset: 1 }];
    const id = await addRule({ timeTriggers, actions: [sets('Parking')] });
    const stay = newGuest({ statusFlag: StayStatus.checkedIn, arrival: '2027-02-27', departure: '2027-03-04' });
    // The guest leaves on 1 March, although the departure was planned for 4 March. One day after
    // the departure is therefore 2 March and no longer 5 March.
    await setStatus(stay, StayStatus.checkedOut);
    const counts: number[] = [];
    // The 5th would be the day counted from the planned departure. The total must stay at 1 there,
    // so the planned date doesn't cause a second run.
    for (const day of ['01', '02', '05']) {
      itIs(`2027-03-${day}T11:00`);
      await run();
      counts.push((await ranFor(id, stay)).length);
    }
    expect(counts).toEqual([0, 1, 1]);
  });

  test('finds the stays without a room by "Empty", and also by the room "0"', async () => {
    // The property has a room with the number "0" that stands for "no room yet". Stays in it must
    // be found together with stays that have no room at all.
    const placeholder = rooms(store).find(
      ({ customerId, LocationNumber }) => customerId === 1 && LocationNumber === '0',
    )!;
    // The same rule twice: one asks for an empty room, the other for the placeholder by its id.
    // The rate code, field 207, keeps the stays of the sample data out of the count.
    const [empty, zero] = [
      { newvalueoperatorId: ConditionOperator.empty },
      { newvalueoperatorId: ConditionOperator.equal, newvaluelist: placeholder.id },
    ].map((condition) => ({
      timeTriggers: [dayBefore],
      valueTriggers: [
        andIs({ connectorId: null, changedfieldId: Field.room, ...condition }),
        andIs({ changedfieldId: 207, newvaluestring: 'ROOMLESS' }),
      ],
      actions: [sets('Parking')],
    }));
    const period = { arrival: '2027-03-05', departure: '2027-03-12', rateCode: 'ROOMLESS' };
    const found = [newGuest({ ...period, roomId: placeholder.id }), newGuest({ ...period, roomId: null })];
    const room = rooms(store).find(({ customerId, LocationNumber }) => customerId === 1 && LocationNumber !== '0')!;
    // A stay in a real room, which neither rule may count. So both previews give 2 and not 3.
    newGuest({ ...period, roomId: room.id });
    expect([await nextRun(empty!), await nextRun(zero!)]).toEqual([
      [expect.objectContaining({ count: found.length })],
      [expect.objectContaining({ count: found.length })],
    ]);
  });

  test('that starts on the birthday runs every year, also when the offset leads into the year before', async () => {
    // An interval of 12 months, counted from the date of birth in field 105. Fourteen days before
    // 5 January is 22 December, so the run for a birthday falls in the previous calendar year.
    const birthdays = {
      ...weekBefore,
      intervaltime: 12,
      intervaltimetypeId: 5,
      startdatefieldId: 105,
      startdateoffset: -14,
    };
    // A rule about contacts. The last name limits it to the one contact of this test, and
    // guestinstance 0 directs the action to the contact, since there is no stay.
    const id = await addRule({
      workflowenginerecordId: RecordSet.contact,
      timeTriggers: [birthdays],
      valueTriggers: [andIs({ connectorId: null, changedfieldId: 102, newvaluestring: 'Yearly' })],
      actions: [action('Greet', 'message', { guestinstance: 0, customermessageId: message('Thank you') })],
    });
    const { contactId } = newGuest();
    contacts(store).update(contactId, { lastName: 'Yearly', dateOfBirth: '1990-01-05' });
    const counts: number[] = [];
    for (const day of ['2027-12-21', '2027-12-22', '2027-12-23', '2028-01-05', '2028-12-21', '2028-12-22']) {
      itIs(`${day}T11:00`);
      await run();
      // Counted in the stored runs of the rule, because a contact has no stay by which the report
      // could be narrowed down.
      counts.push(runs(store).by('ruleId', id).length);
    }
    // The first run is on 22 December 2027, and the second exactly one year later. The birthday
    // itself, 5 January, adds nothing.
    expect(counts).toEqual([0, 1, 1, 1, 1, 2]);
  });

  test('previews exactly the records for which it runs later', async () => {
    const valueTriggers = [andIs({ connectorId: null, changedfieldId: 102, newvaluestring: 'Prewitt' })];
    const parts = { timeTriggers: [dayBefore], valueTriggers, actions: [sets('Parking')] };
    // Nobody has this name yet, so the preview is empty and not a day with a count of 0.
    expect(await nextRun(parts)).toEqual([]);

    const guests = ['Ann', 'Ben', 'Cid', 'Dora'].map((firstName, index) => {
      // The first three arrive on 5 March and are due together on the 4th. Dora arrives on the 9th
      // and is due on the 8th, so she isn't part of the next run.
      const stay = newGuest({ arrival: index < 3 ? '2027-03-05' : '2027-03-09', departure: '2027-03-12' });
      contacts(store).update(stay.contactId, { firstName, lastName: 'Prewitt' });
      // The rule has no condition about the status, so a cancelled stay counts too, and the
      // preview has to make this visible.
      if (firstName === 'Cid') stays(store).update(stay.id, { statusFlag: StayStatus.cancelled });
      return stay;
    });
    // The count is 3, but just two names are listed: Ann and Ben are both reserved, and only Ann
    // is named, next to Cid with the other status.
    const announced = {
      day: '2027-03-04',
      time: '11:00',
      count: 3,
      names: ['Ann Prewitt (Reserved)', 'Cid Prewitt (Cancelled)'],
    };
    expect(await nextRun(parts)).toEqual([announced]);

    const id = await addRule(parts);
    itIs('2027-03-04T11:00');
    await run();
    const counts = guests.map(async (stay) => (await ranFor(id, stay)).length);
    // The rule reaches the three guests that were announced, and not Dora.
    expect(await Promise.all(counts)).toEqual([1, 1, 1, 0]);
  });

  test('does not send a message that is more than a day late', async () => {
    const log = vi.spyOn(console, 'warn').mockReturnValue();
    // Start and end fall on the same day, seven days before the arrival: 13 March for this stay.
    // The end makes no difference to when it is due, but the run only comes on 15 March at 14:00.
    const id = await addRule({
      timeTriggers: [{ ...weekBefore, enddatefieldId: Field.arrival, enddateoffset: -7, endDateOffsetTypeId: days }],
      valueTriggers: isReserved,
      actions: [action('Write', 'message', { customermessageId: message('Parcel at the desk') }), sets('Parking')],
    });
    const stay = newGuest();
    itIs('2027-03-15T14:00');
    await run();
    // Only the letter is dropped for being late, with a warning. The label is still set, because
    // the other actions of the rule are carried out as usual.
    expect((await ranFor(id, stay)).map(({ workflowactionname }) => workflowactionname)).toEqual(['Set Parking']);
    expect(log.mock.calls.join()).toContain('"Write"');
  });
});

test('a cleaning task is created from its template at check-out, once per stay', async () => {
  const template = taskTemplates(store).by('templatename', 'Departure clean')[0]!;
  await addRule({
    valueTriggers: statusBecomes(StayStatus.checkedOut),
    actions: [action('Clean', 'task', { tasktemplateId: template.id, ifNotExists: 1 })],
  });
  vi.spyOn(console, 'warn').mockReturnValue();
  const stay = newGuest({ statusFlag: StayStatus.checkedIn, arrival: '2027-02-20', departure: '2027-03-01' });
  // Checked out, back in and out again: the rule starts twice, and ifNotExists has to prevent a
  // second task.
  for (const status of [StayStatus.checkedOut, StayStatus.checkedIn, StayStatus.checkedOut]) {
    await setStatus(stay, status);
    await run();
  }
  expect(tasks(store).by('stayId', stay.id)).toEqual([
    expect.objectContaining({ issueDesc: template.taskname, due: expect.stringContaining('2027-03-01T') as string }),
  ]);
});

const roomTypeId = roomTypes(store).by('customerId', 1)[1]!.id;
/**
 * The difference is in guestinstance: with 1 an action changes the stay itself, with 0 the contact
 * behind it.
 */
const [stayed, ofContact] = [
  { moduleId: ModuleId.stay, guestinstance: 1 },
  { moduleId: ModuleId.stay, guestinstance: 0 },
];
test('after an early check-out, new and planned cleaning tasks are due on that day', async () => {
  const template = taskTemplates(store).by('templatename', 'Departure clean')[0]!;
  await addRule({
    valueTriggers: statusBecomes(StayStatus.checkedOut),
    actions: [action('Clean', 'task', { tasktemplateId: template.id })],
  });
  const stay = newGuest({ statusFlag: StayStatus.checkedIn, arrival: '2027-02-20', departure: '2027-03-09' });
  // Plans a task in advance, while the departure is still 9 March. The rule adds a second one at
  // check-out, since ifNotExists isn't set here.
  addTaskFromTemplate(server, systemCall(store, 1), template, { stayId: stay.id, contactId: null, roomId: null });
  await setStatus(stay, StayStatus.checkedOut);
  await run();
  expect(
    tasks(store)
      .by('stayId', stay.id)
      .map(({ due }) => due?.slice(0, 10)),
  ).toEqual(['2027-03-01', '2027-03-01']);
});

describe('a message from a rule', () => {
  const welcome = () => ({
    valueTriggers: statusBecomes(StayStatus.checkedIn),
    actions: [action('Greet', 'message', { customermessageId: message('Thank you') })],
  });
  // Counts by address and not by stay, so two stays of one guest share their count. Infinity lifts
  // the limit on how many letters are returned.
  const lettersTo = (stay: Stay) =>
    server.outbox.newestFirst(Infinity).filter(({ to }) => to === contactOf(store, stay).email).length;
  // Collects the messages of entries that are still open. Entries with a status or without a
  // message are left out, so an empty list means that staff have nothing to do.
  const openPoints = (stay: Stay) =>
    journeyEntries(store)
      .by('subject', `stay ${stay.id}`)
      .flatMap(({ status, details }) => (status || !details.message ? [] : details.message));

  test('is sent once to a guest with two rooms, even if the second room is checked in later', async () => {
    await addRule(welcome());
    const first = newGuest();
    // An address that only this guest has, since letters are counted by address. Without a mobile
    // number, there is just one way to reach the guest.
    contacts(store).update(first.contactId, { email: 'two.rooms@example.com', MobilePhone: null });
    const second = newGuest({ contactId: first.contactId });
    for (const stay of [first, second]) {
      await setStatus(stay, StayStatus.checkedIn);
      await run();
    }
    expect(lettersTo(first)).toBe(1);
    // The second check-in sends nothing, and this must not look like a failed message to staff.
    expect(openPoints(second)).toEqual([]);
  });

  test('that reaches nobody stays as an open entry in the journey until it has been sent', async () => {
    await addRule(welcome());
    const stay = newGuest();
    // Removes both ways of reaching the guest, so the message can't be delivered.
    contacts(store).update(stay.contactId, { email: null, MobilePhone: null });
    await setStatus(stay, StayStatus.checkedIn);
    await run();
    expect(openPoints(stay)).toEqual([expect.stringMatching(/"Thank you" was not sent\..*no e-mail address/)]);
    expect(now(stay).guestAlert).toBe(1);

    contacts(store).update(stay.contactId, { email: 'late@example.com' });
    const thankYou = { customerMessageId: message('Thank you'), customerGuestInstanceId: stay.id };
    // A message sent by hand has to close the entry that the rule has left open, since both
    // concern the same message for the same stay.
    await admin.call('/guestMessages/pushMessageToGuest', {
      ...thankYou,
      overrideRecipients: [{ recipientIsGuest: 1 }],
    });
    expect(openPoints(stay)).toEqual([]);
  });

  test('to a guest who wants no messages creates no open entry', async () => {
    vi.spyOn(console, 'warn').mockReturnValue();
    await addRule(welcome());
    const stay = newGuest();
    // The guest's own wish is no failure, so staff are not asked to do anything about it.
    contacts(store).update(stay.contactId, { sendMessages: 0 });
    await setStatus(stay, StayStatus.checkedIn);
    await run();
    expect(openPoints(stay)).toEqual([]);
  });
});

// Each row builds the action, reads the changed value back and names the expected one. Both are
// functions, because the stay they are about is only created inside the test.
test.each<[name: string, parts: () => object, value: (stay: Stay) => unknown, is: unknown]>([
  [
    'a name',
    () => writes(101, { ...ofContact, targetvaluestring: 'Ada' }),
    (stay) => contactOf(store, stay).firstName,
    'Ada',
  ],
  ['a status', () => writes(201, { ...stayed, targetvaluelist: StayStatus.checkedOut }), (stay) => stay.statusFlag, 4],
  ['a day', () => writes(203, { ...stayed, targetvaluedate: '2027-03-30' }), (stay) => stay.departure, '2027-03-30'],
  ['a room type', () => writes(206, { ...stayed, targetvaluelist: roomTypeId }), (stay) => stay.roomTypeId, roomTypeId],
  [
    'a label of the company',
    () => sets('Parking', { moduleId: ModuleId.company }),
    (stay) =>
      companies(store)
        .get(contactOf(store, stay).companyId!)!
        .labels.map(({ tagId }) => tagId),
    expect.arrayContaining([label('Parking')]),
  ],
  [
    'the name of the company',
    () => writes(901, { moduleId: ModuleId.company, targetvaluestring: 'Northwind & Co' }),
    (stay) => companies(store).get(contactOf(store, stay).companyId!)!.companyname,
    'Northwind & Co',
  ],
])('an action sets %s', async (_name, parts, valueOf, expected) => {
  await addRule({ valueTriggers: statusBecomes(StayStatus.checkedIn), actions: [parts()] });
  const stay = newGuest();
  // Gives the contact a company. Without one, the rows about the company would have no record to
  // change.
  contacts(store).update(stay.contactId, { companyId: companies(store).by('customerId', 1)[0]!.id });
  await setStatus(stay, StayStatus.checkedIn);
  await run();
  expect(valueOf(now(stay))).toEqual(expected);
});

function writes(targetfieldId: number, more: object) {
  return action('Set a field', 'field', { targetfieldId, ...more });
}

test('an order starts rules, and an order by a rule counts as a step in the chain of rules', async () => {
  const log = vi.spyOn(console, 'warn').mockReturnValue();
  // Picks an item that can be ordered as it is: available, and without options that would have to
  // be chosen first.
  const item = serviceItems(store).find(
    (item) => item.customerId === 1 && Boolean(item.ServiceAvailability) && !item.optionsRequired,
  )!;
  // Without conditions, any new order starts this rule, and its action places another order. So
  // the rule starts itself again and again until the limit on chained rules ends it.
  const id = await addRule({
    workflowenginerecordId: RecordSet.serviceOrder,
    goalaactionId: 1,
    valueTriggers: [],
    actions: [action('And another', 9, { serviceitemId: item.id })],
  });
  const { error } = await admin.call('/concierge/PlaceOrder', {
    customerGuestInstanceId: newGuest().id,
    orders: [{ serviceItemId: item.id, orderQty: 1 }],
  });
  expect(error).toBeUndefined();
  await run();
  // The order placed by the request starts the first run, and the orders placed by the rule start
  // the others, up to ten.
  expect(await runsOf(id)).toHaveLength(10);
  expect(log).toHaveBeenCalled();
});

test('a failed action is reported to staff, and keeps the changes to other records', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const { id: pricelabelId } = labels(store).find(({ tagValueTypeId }) => tagValueTypeId === LabelValueType.number)!;
  const [template] = itemTemplates(store).by('customerId', 1);
  // The price comes from a number label on the stay, so a stay without this label can't be
  // charged. This is how one of two records is made to fail.
  const priced = { priceFrom: 'label', pricelabelId, payeetypeId: 1 } as const;
  const { id: invoiceitemtemplateId } = itemTemplates(store).insert({ ...template!, ...priced, id: undefined });
  // The first stay has the label with the value 20, and the second doesn't have it.
  const [able, unable] = [newGuest({ labels: [{ tagId: pricelabelId, valueint: 20 }] }), newGuest()];
  await addRule({
    valueTriggers: statusBecomes(StayStatus.checkedIn),
    actions: [
      action('Charge', 10, {
        invoiceitemtemplateId,
        targetrecordtypeId: TargetRecordType.query,
        recordsql: `SELECT id FROM stays WHERE id IN (${able.id}, ${unable.id})`,
      }),
    ],
  });
  // A third guest starts the rule. The query of the action then selects the two stays above, so
  // both are handled by the same action.
  await setStatus(newGuest(), StayStatus.checkedIn);
  await run();
  // The charge of the first stay is kept although the second one failed, and the alert appears
  // only on the stay that needs attention.
  expect([able, unable].map(({ id }) => invoiceItems(store).by('stayId', id).length)).toEqual([1, 0]);
  expect([able, unable].map((stay) => now(stay).guestAlert)).toEqual([0, 1]);
});

test("an alert on a stay starts rules and appears in the stay's history", async () => {
  const id = await addRule({
    valueTriggers: [changes({ changedfieldId: 209 }), andIs({ changedfieldId: 209, newvaluebool: 1 })],
    actions: [sets('Parking')],
  });
  const stay = newGuest({ guestAlert: 0 });
  const about = { about: 'a test', text: 'Something is open' };
  // The alert is set and cleared again before the job runs. The rule must still start once,
  // because it looks at the value right after the change and not at the present one.
  tellStaff(server, 'stay', stay.id, about);
  pointSettled(server, 'stay', stay.id, 'a test');
  await run();
  expect(await runsOf(id)).toHaveLength(1);
  const alerts = historyOf(store, ['stay', stay.id]).flatMap(({ details }) =>
    details.filter(({ fieldname }) => fieldname === 'Alert').map(({ newvalue }) => newvalue),
  );
  // Newest first: the alert was set to "Yes" and afterwards back to "No".
  expect(alerts).toEqual(['No', 'Yes']);
});

test('a change by an import is evaluated only when a super-administrator requests it', async () => {
  const id = await addRule({ valueTriggers: statusBecomes(StayStatus.checkedIn), actions: [sets('Parking')] });
  const other = await addRule({ valueTriggers: statusBecomes(StayStatus.checkedIn), actions: [sets('Parking')] });
  // Two different stays serve as the states before and after: one reserved, the other checked in.
  // The first is given the id of the second below, so together they describe a change of status of
  // one record.
  const [before, after] = [newGuest(), newGuest({ statusFlag: StayStatus.checkedIn })];
  const importing = systemCall(store, 1, { startsNoRules: true });
  const transaction = writeChanges(
    importing,
    'stay',
    { statusFlag: field.id().titled('Status') },
    { ...before, id: after.id },
    after,
  )!;
  await run();
  expect(await runsOf(id)).toHaveLength(0);
  // Names one rule, so the other one with the same condition must stay quiet even after the next
  // run.
  await admin.call('/workflowengine/reevaluateTransaction', {
    transactionId: transaction.id,
    transactionworkflowId: id,
  });
  await run();
  expect(await runsOf(id)).toHaveLength(1);
  expect(await runsOf(other)).toHaveLength(0);
});

describe('billing', () => {
  /** A stay with one open charge. Its payee has a stored card. With `main`, it is a member of that group, whose main guest pays. */
  function chargedStay(card: Partial<Contact> = {}, main?: Stay) {
    // The departure is on the day of the tests, so these stays can be checked out without leaving
    // early.
    const days = { arrival: '2027-02-20', departure: '2027-03-01' };
    const stay = newGuest({ statusFlag: StayStatus.checkedIn, ...days, masterId: main?.id ?? null });
    // In a group, the main guest pays for the member's charge. Otherwise the guest pays for it.
    const payeeId = (main ?? stay).contactId;
    contacts(store).update(stay.contactId, { cctype: 'Visa', ccdigits: '1111', stripeCustomer: 1, ...card });
    addCharge(stay, payeeId);
    return stay;
  }
  function addCharge(stay: Stay, payeeId = stay.contactId): void {
    // Copies an existing charge of the sample data that costs something and has no tax, so totals
    // stay easy to compare.
    const [share] = shares(store).filter(({ price, tax }) => price > 0 && tax === 0);
    const { id: _id, ...item } = itemOf(store, share!);
    // Ties the copy to this stay alone and clears the other links that the original may have had.
    const owed = { stayId: stay.id, contactId: null, assignedguestinstanceId: null, payeeId };
    const { id: invoiceitemId } = invoiceItems(store).insert({ ...item, ...owed });
    // An invoiceId of null marks the charge as not billed yet. Without this share, the item would
    // have no payee and no invoice could include it.
    shares(store).insert({ ...share!, id: undefined, invoiceitemId, invoiceId: null, payeeId });
  }
  /** Puts all open charges that a guest pays on one invoice. */
  const billOpen = ({ contactId }: Stay) => {
    // Leaves out charges that are already on an invoice, so a second call creates an invoice with
    // just the new ones.
    const open = shares(store)
      .by('payeeId', contactId)
      .filter(({ invoiceId }) => !invoiceId);
    return admin.call('/invoices/addBulkInvoices', { charges: open.map(({ id }) => ({ chargeId: id })) });
  };
  const invoicesOf = ({ contactId }: Stay) => invoices(store).by('payeeId', contactId);
  const checkOut = async (stay: Stay) => {
    await setStatus(stay, StayStatus.checkedOut);
    await run();
  };

  test('bills, sends and charges the open charges at check-out', async () => {
    // All three actions are in the same execution group, so they follow the order of the list. The
    // order matters: there is nothing to send or to charge before the invoice exists.
    const id = await addRule({
      valueTriggers: statusBecomes(StayStatus.checkedOut),
      actions: [
        action('Bill', 11, {}),
        action('Send', 13, { customermessageId: message('Your invoice') }),
        action('Charge', 12, {}),
      ],
    });
    const stay = chargedStay();
    await checkOut(stay);
    const [invoice] = invoicesOf(stay);
    expect(invoice).toMatchObject({
      paid: invoice!.total,
      sentMessages: [{ Description: 'Your invoice' }],
    });
    // The report has the newest entry first, so the list is the reverse of the order in which the
    // actions ran. Each of them names the same invoice as its record.
    expect((await runsOf(id)).map(({ workflowactionname, records }) => [workflowactionname, records])).toEqual(
      ['Charge', 'Send', 'Bill'].map((name) => [name, [{ id: invoice!.id, details: `No. ${invoice!.id}` }]]),
    );
  });

  test("leaves the invoice open and adds a journey entry if the card is refused, and doesn't count this as a run", async () => {
    const id = await addRule({
      valueTriggers: statusBecomes(StayStatus.checkedOut),
      actions: [action('Bill', 11, {}), action('Charge', 12, {})],
    });
    // A card that ends in 0051 is refused by the payments in these tests, while 1111 is accepted.
    const stay = chargedStay({ ccdigits: '0051' });
    await checkOut(stay);
    expect(invoicesOf(stay)).toMatchObject([{ paid: 0 }]);
    // The refused payment is missing from the report. Staff learn about it from the journey, where
    // the newest entry is the last one.
    expect((await runsOf(id)).map(({ workflowactionname }) => workflowactionname)).toEqual(['Bill']);
    expect(journeyEntries(store).by('subject', `stay ${stay.id}`).at(-1)!.details.message).toContain(
      'not paid by card',
    );
  });

  test('removes the unbilled charges of a cancelled stay', async () => {
    await addRule({ valueTriggers: statusBecomes(StayStatus.cancelled), actions: [action('Remove', 15, {})] });
    const stay = chargedStay();
    await setStatus(stay, StayStatus.cancelled);
    await run();
    expect(invoiceItems(store).by('stayId', stay.id)).toEqual([]);
  });

  test('adds a charge from its template, with the same values as the form', async () => {
    const template = itemTemplates(store).find((template) => /parking/i.test(template.invoiceitemtemplatename))!;
    await addRule({
      valueTriggers: statusBecomes(StayStatus.checkedIn),
      actions: [action('Permit', 10, { invoiceitemtemplateId: template.id })],
    });
    const stay = newGuest();
    await setStatus(stay, StayStatus.checkedIn);
    await run();
    const [item] = invoiceItems(store).by('stayId', stay.id);
    // The charge starts on the day of arrival and not on the day on which the rule ran. Its share
    // carries the full price and is still unbilled.
    expect(item).toMatchObject({ startdate: '2027-03-20', invoiceitemtemplateId: template.id });
    expect(shares(store).by('invoiceitemId', item!.id)).toMatchObject([{ price: item!.price, invoiceId: null }]);
  });

  // The stay arrives on 20 March. A night ends on the following day, while a day, a month and 30
  // days include their last day: 12 days in March and 18 in April make 30. A fee has no period and
  // gets today's date.
  test.each([
    ['night', PriceType.nightly, '03/20/2027', '03/21/2027'],
    ['day', PriceType.daily, '03/20/2027', '03/20/2027'],
    ['month', PriceType.monthly, '03/20/2027', '04/19/2027'],
    ['fee', PriceType.full, '03/01/2027', '03/01/2027'],
    ['30 days', PriceType.per30Days, '03/20/2027', '04/18/2027'],
  ])(
    'adds a charge for exactly one %s to a stay that is booked, from the arrival on, but a fee at once',
    async (_unit, pricetypeId, start, end) => {
      const parking = itemTemplates(store).find((template) => /parking/i.test(template.invoiceitemtemplatename))!;
      // The placeholders write the start and the end into the texts of the charge, so the test can
      // read the period from them.
      const texts = { invoiceitemname: 'From [invoiceitem.startdate]', comment: 'until [invoiceitem.enddate]' };
      const { id } = itemTemplates(store).insert({ ...parking, ...texts, id: undefined, price: 18, pricetypeId });
      await addRule({
        valueTriggers: statusBecomes(StayStatus.reserved),
        actions: [action('Charge', 10, { invoiceitemtemplateId: id })],
      });
      // Starts as a lead, because the rule waits for the change to "reserved", which is otherwise
      // the default for new guests here.
      const stay = newGuest({ statusFlag: StayStatus.lead });
      await setStatus(stay, StayStatus.reserved);
      await run();
      expect(invoiceItems(store).by('stayId', stay.id)).toMatchObject([
        { price: 18, invoiceitemname: `From ${start}`, comment: `until ${end}` },
      ]);
    },
  );

  test('sends an invoice once, and a reminder only when it is past due', async () => {
    vi.spyOn(console, 'warn').mockReturnValue();
    const send = { customermessageId: message('Your invoice') };
    await addRule({
      valueTriggers: statusBecomes(StayStatus.checkedOut),
      actions: [action('Bill', 11, {}), action('Send', 13, send), action('Send again', 13, send)],
    });
    const [stay, byHand, newCard] = [chargedStay(), chargedStay(), chargedStay({ ccdigits: '0051' })];
    // For this stay, invoices are only sent by hand, so neither the letter nor the later reminder
    // may go out.
    stays(store).update(byHand.id, { manualSendOnly: 1 });
    // This card is refused at first. With automatic charging switched on, the system may try it
    // again later.
    stays(store).update(newCard.id, { autochargeCC: 1 });
    const all = [stay, byHand, newCard];
    for (const guest of all) await checkOut(guest);
    const sentTo = (guest: Stay) => invoicesOf(guest)[0]!.sentMessages.length;
    expect(all.map(sentTo)).toEqual([1, 0, 1]);

    const [invoice] = invoicesOf(stay);
    await addRule(overdueReminder({ customermessageId: message('Late payment notice') }));
    // Three days past the due date, late enough for the reminder.
    itIs(`${dayPlus(invoice!.duedate, { days: 3 })}T16:00`);
    // This card is charged before the reminder is written. Then nothing is open, so no reminder is sent.
    contacts(store).update(newCard.contactId, { ccdigits: '1111' });
    await run();
    // Only the first guest gets a reminder. The second is still limited to sending by hand, and
    // the third has paid in the meantime.
    expect(all.map(sentTo)).toEqual([2, 0, 1]);
    expect(invoicesOf(newCard)[0]!.paid).toBeGreaterThan(0);
  });

  const invoiceLetter = { customermessageId: message('Your invoice') };
  // Gives one number for each invoice of the payee, so several invoices would show up as several
  // numbers.
  const lettersOf = (stay: Stay) => invoicesOf(stay).map(({ sentMessages }) => sentMessages.length);
  const atCheckOut = (...actions: object[]) =>
    addRule({ valueTriggers: statusBecomes(StayStatus.checkedOut), actions });

  test.each([5, 12, 14])(
    'a rule about a new invoice leaves all others alone, even if its action %i names the guest',
    async (actionType) => {
      // A rule about new invoices, as goalaactionId 1 selects new records, without further
      // conditions.
      const aboutInvoices = {
        workflowengineobjectId: 5,
        workflowenginerecordId: 7,
        goalaactionId: 1,
        valueTriggers: [],
      };
      const main = chargedStay();
      await billOpen(main);
      // Lets the first invoice pass before the rule is saved. It stays unpaid and unsent, and the
      // rule must never touch it.
      await run();
      await addRule({ ...aboutInvoices, actions: [action('Do', actionType, invoiceLetter)] });
      const touched: boolean[][] = [];
      // First a charge of the main guest is billed, then one of a member for whom the main guest
      // pays. In both cases the invoice has the same payee as the old one, so choosing by guest
      // would affect the wrong invoices.
      for (const add of [() => addCharge(main), () => chargedStay({}, main)]) {
        add();
        await billOpen(main);
        await run();
        touched.push(invoicesOf(main).map(({ sentMessages, paid }) => sentMessages.length > 0 || paid > 0));
      }
      // Each round adds one invoice, and the new one is sent or paid. The first entry stays false
      // throughout.
      expect(touched).toEqual([
        [false, true],
        [false, true, true],
      ]);
    },
  );

  test('the invoice of a family is not sent again for each member who leaves on the same day', async () => {
    vi.spyOn(console, 'warn').mockReturnValue();
    const main = chargedStay();
    const [first, second, third] = [1, 2, 3].map(() => chargedStay({}, main)) as [Stay, Stay, Stay];
    await billOpen(main);
    const { id: _id, ...letter } = storedMessages(store).get(invoiceLetter.customermessageId)!;
    // A copy under another name, so the two actions send two different letters and each check-out
    // can add two.
    const { id: customermessageId } = storedMessages(store).insert({ ...letter, Description: 'Please pay' });
    await atCheckOut(action('Send', 5, invoiceLetter), action('Ask', 14, { customermessageId }));
    const sent: number[] = [];
    // The main guest and two members leave on the same day, and the last member on the next.
    for (const [stay, moment] of [
      [main, '2027-03-01T10:00'],
      [first, '2027-03-01T11:00'],
      [second, '2027-03-01T12:00'],
      [third, '2027-03-02T12:00'],
    ] as const) {
      itIs(moment);
      desk = as('frontdesk@demo.test');
      if (stay === second) {
        // With a new charge, the payee needs the new total.
        addCharge(second, main.contactId);
        const [open] = shares(store)
          .by('payeeId', main.contactId)
          .filter(({ invoiceId }) => !invoiceId);
        const setChargeToInvoice = invoicesOf(main)[0]!.id;
        await as('admin@demo.test').call('/invoices/saveCharge', {
          chargeId: open!.id,
          invoiceId: setChargeToInvoice,
          setChargeToInvoice: true,
        });
      }
      await checkOut(stay);
      sent.push(...lettersOf(main));
    }
    // Two letters at the first check-out and none at the second, as the payee already has them.
    // The new total brings two more on the same day, and the next day another two.
    expect(sent).toEqual([2, 2, 4, 6]);
  });

  test.each([
    ['on the day on which it was sent', 0],
    ['when it is past due', 40],
  ])('sends a receipt at check-out if the card pays an invoice %s', async (_when, days) => {
    vi.spyOn(console, 'warn').mockReturnValue();
    const stay = chargedStay();
    stays(store).update(stay.id, { autochargeCC: 1 });
    await billOpen(stay);
    const { id } = invoicesOf(stay)[0]!;
    const sentOn = new Date().toISOString();
    const letter = { Description: 'Your invoice', userName: 'Kai', messageSentOn: sentOn };
    // Makes the invoice look as if this letter had already been sent today. An ordinary repetition
    // would therefore be held back on the same day.
    invoices(store).update(id, { sentOn, sentMessages: [letter] });
    await atCheckOut(action('Ask', 14, invoiceLetter));
    itIs(dayPlus(sentOn.slice(0, 10), { days }));
    desk = as('frontdesk@demo.test');
    await checkOut(stay);
    // After the card has paid, the letter goes out again as a receipt, both on the same day and 40
    // days later.
    expect(invoices(store).get(id)).toMatchObject({ sentMessages: [letter, { Description: 'Your invoice' }] });
    expect(statusNow(store, invoices(store).get(id)!)).toBe(InvoiceStatus.paid);
  });

  test('after the main guest, the next of the family who is still there shows that the card was refused', async () => {
    vi.spyOn(console, 'warn').mockReturnValue();
    const main = chargedStay({ ccdigits: '0051' });
    // The main guest, whose card is refused, and two members whose charges are on the same
    // invoice.
    const family = [main, ...[1, 2].map(() => chargedStay({}, main))];
    await billOpen(main);
    await atCheckOut(action('Charge', 12, {}));
    const marked = () => family.map((stay) => now(stay).guestAlert);
    const alerts: number[][] = [];
    for (const stay of family) {
      await checkOut(stay);
      alerts.push(marked());
    }
    // Each row follows one check-out. The alert moves to the first member who is still there, then
    // to the second, and when everyone has left it returns to the main guest. There is one alert
    // at a time.
    expect(alerts).toEqual([
      [0, 1, 0],
      [0, 0, 1],
      [1, 0, 0],
    ]);
    await admin.call('/invoices/payCharges', { invoiceId: invoicesOf(main)[0]!.id, payFull: true, paymentmethodId: 3 });
    // A payment by other means clears the alert, wherever it is at that time.
    expect(marked()).toEqual([0, 0, 0]);
  });

  test('a paid invoice also closes the entry on a member whose charges are no longer on it', async () => {
    vi.spyOn(console, 'warn').mockReturnValue();
    const main = chargedStay({ ccdigits: '0051' });
    const member = chargedStay({}, main);
    await billOpen(main);
    await atCheckOut(action('Charge', 12, {}));
    await checkOut(main);
    expect(now(member).guestAlert).toBe(1);
    const invoiceId = invoicesOf(main)[0]!.id;
    const own = shares(store)
      .by('invoiceId', invoiceId)
      .find((share) => itemOf(store, share).stayId === member.id)!;
    // Takes the member's charge off the invoice, so the stay can no longer be found through the
    // charges. The payment must still close the entry there.
    shares(store).update(own.id, { invoiceId: null });
    await admin.call('/invoices/payCharges', { invoiceId, payFull: true, paymentmethodId: 3 });
    expect(now(member).guestAlert).toBe(0);
  });

  test('asks for a deposit before there is an invoice, but staff read if only an invoice can be sent', async () => {
    vi.spyOn(console, 'warn').mockReturnValue();
    // Both actions ask for a payment. The first letter is about a deposit and needs no invoice,
    // while the second is about an invoice that this stay, without any charges, doesn't have.
    await atCheckOut(
      action('Ask', 14, { customermessageId: message('Deposit before the arrival') }),
      action('Send', 14, invoiceLetter),
    );
    const stay = newGuest({ statusFlag: StayStatus.checkedIn });
    await checkOut(stay);
    const [letter] = server.outbox.newestFirst();
    expect(letter).toMatchObject({ to: contactOf(store, stay).email, subject: 'The deposit for your stay' });
    const entry = journeyEntries(store).by('subject', `stay ${stay.id}`).at(-1)!;
    expect(entry.details.message).toContain('This stay has no unpaid invoice');
  });

  test('reminds once of each overdue invoice in the sample data', async () => {
    itIs('2027-03-01');
    // A separate server, because on the shared one all rules of the sample data have been switched
    // off. The clock is set before it starts.
    const sample = await startTestServer();
    onTestFinished(sample.close);
    const { store, jobs, outbox } = sample.server;
    // Runs the job once for each day from 1 to 7 March. Dates in this form can be compared as
    // texts.
    for (let day = '2027-03-01'; day < '2027-03-08'; day = dayPlus(day, { days: 1 })) {
      itIs(day);
      await jobs.run('automation rules');
    }
    const reminded = outbox.newestFirst(Infinity).flatMap(({ subject, to }) => (subject === 'Your account' ? to : []));
    const overdue = invoices(store)
      .by('customerId', 1)
      .filter((invoice) => statusNow(store, invoice) === InvoiceStatus.pastDue)
      .filter(({ duedate }) => duedate > '2027-02-26' && duedate < '2027-03-05');
    // Without this, the comparison below would also pass if the sample data had no overdue
    // invoices and no reminders were sent.
    expect(overdue).not.toEqual([]);
    // Both lists are sorted, as their orders have nothing to do with each other. Duplicates are
    // kept, so a second reminder for the same invoice would make the test fail.
    expect(reminded.sort()).toEqual(overdue.map(({ payeeId }) => contacts(store).get(payeeId)!.email).sort());
  });

  test('updates the charges of an extended stay without a question to the user', async () => {
    await addRule({ valueTriggers: [changes({ changedfieldId: 203 })], actions: [action('Reprice', 16, {})] });
    const stay = chargedStay();
    const [item] = invoiceItems(store).by('stayId', stay.id);
    // From 20 February to 1 March there are 9 nights, at 10 each: 90. The copied charge can have
    // any values, so they are replaced by these.
    const nightly = { pricetypeId: PriceType.nightly, baseprice: 10, quantity: 9, price: 90, taxable: false };
    invoiceItems(store).update(item!.id, {
      ...nightly,
      invoiceitemtemplateId: null,
      startdate: stay.arrival,
      enddate: stay.departure,
      invoiceenddate: stay.departure,
    });
    const [share] = shares(store).by('invoiceitemId', item!.id);
    // The share has to match the new price of the item, since it still has the price of the copied
    // charge.
    shares(store).update(share!.id, { price: 90 });
    await desk.call('/guest/updateGuestDetails', { datatype: 1, guestId: stay.id, departureDate: '2027-03-03' });
    await run();
    // The two extra nights make 11 in total, so the price becomes 110.
    expect(invoiceItems(store).get(item!.id)).toMatchObject({ enddate: '2027-03-03', price: 110 });
  });
});

test('uses queries to select the records of a schedule and an action, and to calculate the new value', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const room = rooms(store).find(({ customerId, labels }) => customerId === 1 && labels.length > 0)!;
  // A room of another property, which the query of the second action also names.
  const [foreign] = rooms(store).by('customerId', 2);
  // Fills [marks] in the query of the schedule with the id of a label that the room has.
  const marks = {
    configurationId: 'marks',
    configurationname: 'Labels',
    configurationdescription: 'Labels',
    configurationtypeId: ConfigurationType.texts,
    values: [room.labels[0]!.tagId],
  };
  const ofRooms = { moduleId: ModuleId.room, guestinstance: 0 };
  const id = await addRule({
    workflowengineobjectId: 4,
    workflowenginerecordId: 4,
    timeTriggers: [
      {
        workflowtimetriggername: 'Monday',
        intervaldays: ['Monday'],
        starttimestatic: '17:00',
        triggersql: `SELECT roomId FROM room_labels WHERE labelId IN ([marks]) AND roomId = ${room.id}`,
        timeTriggerConfig: [marks],
      },
    ],
    actions: [
      action('Rename', 'field', {
        ...ofRooms,
        targetfieldId: 401,
        datatypeId: DataType.query,
        datasql: "SELECT name || ' b' FROM rooms WHERE id = [recordId]",
      }),
      action('Others', 'label', {
        ...ofRooms,
        tagId: label('Balcony'),
        addTag: 1,
        targetvaluebool: 1,
        targetrecordtypeId: TargetRecordType.query,
        recordsql: `SELECT ${foreign!.id} UNION SELECT id FROM rooms WHERE id <> [recordId] LIMIT 3`,
      }),
    ],
  });
  itIs('2027-03-01T12:00');
  await run();
  // The calculated value is the old room number followed by " b".
  expect(rooms(store).get(room.id)!.LocationNumber).toBe(`${room.LocationNumber} b`);
  const changed = (await runsOf(id)).flatMap(({ workflowactionname, records }) =>
    workflowactionname === 'Others' ? records!.map((record) => record.id) : [],
  );
  expect(changed.length).toBeGreaterThan(1);
  // The query selects records freely, but a rule may only change those of its own property, so the
  // other property's room must not be among the changed ones.
  expect(changed).not.toContain(foreign!.id);
});
