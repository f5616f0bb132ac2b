/*
 * Tests the automation through requests to a test server, and reads the store directly where an
 * answer wouldn't show enough. The helpers build valid parts of rules and send them, so that a
 * test states just what differs. The tests share one server and its sample data, and rules added
 * by one test stay for the next; that is why they look rules up by the ids they got, or compare
 * with the order found at the start. Three users take part: a super-administrator, an
 * administrator of another customer, and an administrator without the super-admin mark.
 */
import { afterAll, describe, expect, test, vi } from 'vitest';

import type { WorkflowHistoryEntry, WorkflowReportRow } from '../../../src/app/automation/workflow-lists.model.ts';
import type { ListOption, LoopRisk, WorkflowRule } from '../../../src/app/automation/workflow-rule.model.ts';
import { users } from '../../platform/accounts.ts';
import { moveDependents, releaseDependents } from '../../platform/dependents.ts';
import { startTestServer } from '../../test-client.ts';
import { storedMessages } from '../guest-messages/stored-messages.service.ts';
import { labels } from '../labels/labels.service.ts';
import { rooms } from '../rooms/rooms.service.ts';
import { action, andIs, changes, daily, stayRule } from './rule-parts.ts';
import { inUtc, onWallClock } from './wall-clock.ts';
import { workflowRules } from './workflow-rule.service.ts';

/**
 * Started at the top level, because some tables of cases below read the store while the tests are
 * still being collected.
 */
const { server, as, close } = await startTestServer();
afterAll(close);
const { store } = server;
const [admin, stranger, plainAdmin] = [as('admin@demo.test'), as('admin@other.test'), as('manager@demo.test')];
// The tests of super-admin rules need a user who passes the check for `admin` but not the one for
// super-administrators. The other rights are kept.
users(store).update(plainAdmin.user.id, { security: { ...plainAdmin.user.security, admin: 1 } });

const post = <T>(operation: string, body: object, who = admin) => who.call<T>(`/workflowengine/${operation}`, body);
const get = (query = '', who = admin) => who.call<WorkflowRule[]>(`/workflowengine/getWorkflowengineRules?${query}`);
/**
 * Asking by id gives a list with a single rule, as the editor receives it, with its schedule in
 * local time.
 */
const open = async (id: number) => (await get(`transactionworkflowId=${id}`)).data[0]!;
const save = (rule: object, who = admin) =>
  post<{ transactionworkflowId: number }>('saveWorkflowEngineRule', rule, who);
const add = async (rule: object) => (await save(rule)).data.transactionworkflowId;
const label = (name: string) => labels(store).find(({ tagName }) => tagName === name)!.id;

/**
 * `more` comes last, so it can replace the defaults as well as add to them.
 */
const sets = (name: string, more = {}) =>
  action(`Set ${name}`, 'label', { tagId: label(name), addTag: 1, targetvaluebool: 1, ...more });
const watches = (name: string) => changes({ changedlabelId: label(name) });
/**
 * A rule that the server accepts. `parts` replaces whole lists instead of merging them, so `{
 * actions: [] }` really gives a rule without actions.
 */
const simple = (parts = {}) =>
  stayRule('A rule', 'For a test', { valueTriggers: [watches('Parking')], actions: [sets('Accessible')], ...parts });

describe('saving a rule', () => {
  // What the editor receives must survive the way back: ids and values that are converted for
  // sending have to arrive in the store as they were.
  test('changes nothing if the rule is sent back as it was received', async () => {
    const id = await add(simple());
    const before = workflowRules(store).get(id);
    expect((await save(await open(id))).status).toBe(200);
    expect(workflowRules(store).get(id)).toEqual(before);
  });

  test('replaces the stored lists, and keeps the ids of parts only if they belong to the rule', async () => {
    const id = await add(simple());
    const { actions, ...rule } = await open(id);
    // An id that exists, but in another rule.
    const foreignId = (await open(1)).actions[0]!.workflowactionId;
    // Three actions claim two ids: the first is entitled to its id, the second repeats it, and the
    // third names the action of rule 1.
    const sent = { ...rule, actions: [actions[0], actions[0], { ...sets('VIP'), workflowactionId: foreignId }] };
    await save(sent);
    // The second save shows whether lists are replaced: if they were appended to, more than three
    // actions would be found.
    await save(sent);
    const ids = (await open(id)).actions.map(({ workflowactionId }) => workflowactionId);
    expect(ids).toHaveLength(3);
    expect(ids[0]).toBe(actions[0]!.workflowactionId);
    // Four different values mean that the three ids differ from one another and that none of them
    // is the foreign one.
    expect(new Set([...ids, foreignId]).size).toBe(4);
  });

  test('creates a new rule from a template, which stays unchanged and is hidden from other customers', async () => {
    const id = await add(simple({ template: 1, active: 0 }));
    const before = workflowRules(store).get(id);
    // Without `isTemplate`, the id would be looked up among the customer's ordinary rules.
    const [template] = (await get(`transactionworkflowId=${id}&isTemplate=true`)).data;
    const made = await add({ ...template, transactionworkflowname: 'Mine', template: false, usingTemplate: true });
    expect(made).not.toBe(id);
    // `toBe` compares identity, so this also fails if the template was stored again with equal
    // content.
    expect(workflowRules(store).get(id)).toBe(before);
    // The copy needs ids of its own, because switching an action on or off finds the rule by the
    // action's id.
    expect((await open(made)).actions[0]!.workflowactionId).not.toBe(template!.actions[0]!.workflowactionId);

    const offered = (await post<WorkflowRule[]>('getTemplateRules', {}, stranger)).data;
    expect(offered.map((rule) => rule.transactionworkflowId)).not.toContain(id);
    expect((await get(`transactionworkflowId=${id}&isTemplate=true`, stranger)).status).toBe(404);
    // The id of a template can't be used to save over that template. This needs at least one
    // template that is offered to the other customer.
    expect((await save({ ...simple(), transactionworkflowId: offered[0]!.transactionworkflowId })).status).toBe(404);
  });

  // These look-ups run during collection, before the first test, so they see the sample data
  // without the rules added above.
  const foreignMessage = storedMessages(store).by('customerId', 2)[0]!.id;
  const byHand = storedMessages(store).by('Description', 'Maintenance visit')[0]!.id;
  const foreignRoom = rooms(store).by('customerId', 2)[0]!.id;
  // Each row holds a part of the expected error and the parts that make the valid rule from
  // `simple` invalid.
  test.each<[string, object]>([
    ['needs an action', { actions: [] }],
    ['closing bracket', { valueTriggers: [{ ...watches('Parking'), numberopenbrackets: 1 }] }],
    ['"Changed"', { valueTriggers: [andIs({ changedlabelId: label('Parking'), newvaluebool: 0 })] }],
    [
      'Condition 2 is not complete',
      { valueTriggers: [watches('Parking'), andIs({ changedfieldId: 204, newvalueoperatorId: 9, newvaluenumber: 0 })] },
    ],
    [
      'not in its list',
      { valueTriggers: [watches('Parking'), andIs({ changedfieldId: 205, newvaluelist: foreignRoom })] },
    ],
    ['is not complete', { actions: [action('Task', 'task', {})] }],
    ['can not set "Nights"', { actions: [action('Longer', 'field', { targetfieldId: 204, targetvaluenumber: 3 })] }],
    ['"Message" names something', { actions: [action('Write', 'message', { customermessageId: foreignMessage })] }],
    ['[Manual] Placeholders', { actions: [action('Write', 'message', { customermessageId: byHand })] }],
    [
      'names a record',
      { actions: [sets('Accessible', { targetrecordtypeId: 4, moduleId: 3, staticrecordId: foreignRoom })] },
    ],
    ['is not complete', { actions: [sets('Accessible', { targetrecordtypeId: 4 })] }],
    ['is not complete', { actions: [sets('Accessible', { targetrecordtypeId: 3 })] }],
    ['is not complete', { actions: [sets('Accessible', { datatypeId: 2 })] }],
    ['Condition 1 names something', { workflowengineobjectId: 2, workflowenginerecordId: 3 }],
    ['do not belong', { workflowenginerecordId: 3 }],
    ['needs a schedule', { workflowtriggertypeId: 2 }],
  ])('refuses an invalid rule: %s', async (sentence, parts) => {
    // Compares the message and not just a status, so that a rule refused for some other reason
    // doesn't pass.
    expect((await save(simple(parts))).error).toContain(sentence);
  });

  test('accepts new queries only from super-administrators; others can keep and copy existing ones', async () => {
    // The four places of a rule that can hold a query: a condition, the choice of the record, the
    // value to set, and the schedule.
    const queried = (sql: string) => [
      simple({ valueTriggers: [watches('Parking'), { connectorId: 1, valuesql: sql }] }),
      simple({ actions: [sets('Accessible', { targetrecordtypeId: 3, recordsql: sql })] }),
      simple({ actions: [sets('Accessible', { datatypeId: 2, datasql: sql })] }),
      simple({
        workflowtriggertypeId: 2,
        timeTriggers: [{ workflowtimetriggername: 'a', intervaldays: ['Friday'], triggersql: sql }],
      }),
    ];
    // The order of the three saves matters. The text is unknown at first and refused; once a
    // super-administrator has stored it, the other administrator may send the same text, here as a
    // new rule, since no id is sent.
    for (const rule of queried('SELECT 7')) {
      expect((await save(rule, plainAdmin)).status).toBe(403);
      expect((await save(rule)).status).toBe(200);
      expect((await save(rule, plainAdmin)).status).toBe(200);
    }
  });

  test('prevents deleting records that a rule uses, and updates the rule after a merge', async () => {
    // Two actions with the same record number 5, but the second has `guestinstance: 0`, so its
    // number doesn't refer to the stay.
    const fixed = sets('VIP', { targetrecordtypeId: 4, staticrecordId: 5 });
    const id = await add(
      simple({ valueTriggers: [watches('Allergies')], actions: [fixed, { ...fixed, guestinstance: 0 }] }),
    );
    expect(() => releaseDependents(store, 'label value', label('Allergies'))).toThrow('automation rule');
    moveDependents(store, 'stay', 5, 6);
    // Merging stay 5 into stay 6 changes the first action and must leave the 5 of the second
    // alone.
    expect((await open(id)).actions.map(({ staticrecordId }) => staticrecordId)).toEqual([6, 5]);
  });
});

test("a message that a rule sends can't contain [Manual] placeholders, which staff would have to fill in", async () => {
  const [message] = storedMessages(store).by('Description', 'Note to the manager');
  // Written in small letters, while the error says `[Manual]`: the check must not depend on
  // capitals.
  const edited = { ...message, customerMessageId: message!.id, emailText: 'Please call [manual]' };
  const { error } = await admin.call('/customerMessage/updateMessage/', edited);
  expect(error).toBe('[Manual] Placeholders can not be used in automatic messages');
});

test("a rule's schedule is sent in UTC to lists, and in local time to the editor", async () => {
  // The dates lie in winter and in summer, so one fixed offset can't satisfy both. 04:30 UTC on 16
  // January is 23:30 on the 15th, five hours behind, and 16:00 UTC on 4 July is 12:00, four hours
  // behind.
  const window = {
    startdatestatic: '2024-01-16T04:30:00.000Z',
    starttimestatic: '04:30:00',
    enddatestatic: '2024-07-04T16:00:00.000Z',
    endtimestatic: null,
  };
  const id = await add(
    simple({ workflowtriggertypeId: 2, timeTriggers: [{ workflowtimetriggername: 'a', ...daily, ...window }] }),
  );
  // A new rule is placed at the end of the list, so the last entry is the one just added.
  expect((await get()).data.at(-1)!.timeTriggers[0]).toMatchObject(window);
  expect((await open(id)).timeTriggers[0]).toMatchObject({
    startdatestatic: '2024-01-15T23:30:00',
    starttimestatic: '23:30:00',
    enddatestatic: '2024-07-04T12:00:00',
    endtimestatic: null,
  });
});

test('a schedule for 9:00 stays at 9:00 local time when summer time begins', () => {
  // Replaces just the clock. Timers stay real, because the test server keeps running in the same
  // process.
  vi.useFakeTimers({ toFake: ['Date'] });
  const none = { startdatestatic: null, enddatestatic: null, endtimestatic: null };
  vi.setSystemTime('2024-01-15T12:00:00Z');
  // A time without a date is converted with the offset of the current day: in January New York is
  // five hours behind, so 14:00 UTC is stored as 09:00.
  const stored = onWallClock({ ...none, starttimestatic: '14:00:00' }, 'America/New_York');
  expect(stored.starttimestatic).toBe('09:00:00');
  vi.setSystemTime('2024-07-15T12:00:00Z');
  // In July the offset is four hours, so the same stored 09:00 is sent as 13:00 UTC.
  expect(inUtc(stored, 'America/New_York').starttimestatic).toBe('13:00:00');
  expect(onWallClock(inUtc(stored, 'America/New_York'), 'America/New_York')).toEqual(stored);
  vi.useRealTimers();
});

test('rules that may start one another endlessly are found, and only super-administrators can save them', async () => {
  const ofTasks = { workflowengineobjectId: 2, workflowenginerecordId: 3 };
  // The first half of a circle: a change of "Urgent" sets "Needs Parts".
  const first = await add(simple({ ...ofTasks, valueTriggers: [watches('Urgent')], actions: [sets('Needs Parts')] }));
  const names = async (check: string, part: object) =>
    (await post<LoopRisk[]>(check, part)).data.map((risk) => risk.transactionworkflowId);
  // The two checks look in opposite directions. This one asks which rules set the label that a
  // condition watches, the next one which rules watch the label that an action sets.
  expect(await names('checkValueTrigger', watches('Needs Parts'))).toEqual([first]);
  expect(await names('checkAction', sets('Urgent'))).toEqual([first]);
  expect(await names('checkAction', sets('Urgent', { preventtriggerworkflows: true }))).toEqual([]);
  const { workflowactionId } = (await open(first)).actions[0]!;
  // With the id of a stored action, the rule that holds it is left out, so editing an action
  // doesn't report its own rule.
  expect(await names('checkAction', sets('Urgent', { workflowactionId }))).toEqual([]);

  // Closes the circle: "Needs Parts" sets "Urgent", which starts the first rule again. The rule is
  // refused for the plain administrator although it is sent as inactive.
  const back = simple({ ...ofTasks, active: 0, valueTriggers: [watches('Needs Parts')], actions: [sets('Urgent')] });
  expect((await save(back, plainAdmin)).error).toContain('never ending loop');
  const second = await add(back);
  // Gives the error, or undefined if switching on succeeded.
  const switchOn = async (operation: string, part: object) =>
    (await post(operation, { ...part, active: true }, plainAdmin)).error;
  expect(await switchOn('toggleWorkflowRuleActive', { transactionworkflowId: second })).toContain('never ending loop');

  // The first rule has no other action, so this breaks the circle, and the same requests that
  // failed above now succeed.
  await post('toggleWorkflowActionActive', { workflowactionId, active: false });
  expect((await save(back, plainAdmin)).status).toBe(200);
  expect(await switchOn('toggleWorkflowRuleActive', { transactionworkflowId: second })).toBeUndefined();
  // The second rule is active by now, so switching the action back on would close the circle from
  // the other side.
  expect(await switchOn('toggleWorkflowActionActive', { workflowactionId })).toContain('never ending loop');
  await post('toggleWorkflowRuleActive', { transactionworkflowId: first, active: false });
  // A rule that is switched off isn't reported as one that the action may start.
  expect(await names('checkAction', sets('Urgent'))).toEqual([]);
});

test('the order of the rules is stored, separately for each customer', async () => {
  const order = async () => (await get()).data.map((rule) => rule.transactionworkflowId);
  const [first, second, third, ...rest] = await order();
  // The index becomes the place: the third rule gets 0, the first 1 and the second 2. The other
  // rules aren't sent and must follow in their old order.
  const orderedRules = [third, first, second].map((transactionworkflowId, displayorder) => ({
    transactionworkflowId,
    displayorder,
  }));
  await post('reorderWorkflowRule', { orderedRules });
  expect(await order()).toEqual([third, first, second, ...rest]);

  const { workflowactionId } = (await open(first!)).actions[0]!;
  const period = { startdate: '2000-01-01', enddate: '2100-01-01' };
  // One body with the fields of all four operations, so that the same request can be sent to each
  // of them.
  const asked = { ...period, orderedRules, workflowactionId, transactionworkflowId: first };
  for (const operation of [
    'reorderWorkflowRule',
    'toggleWorkflowRuleActive',
    'toggleWorkflowActionActive',
    'getDetailedReport',
  ]) {
    // The second argument of `expect` names the operation in a failure, since the loop runs the
    // same line four times.
    expect((await post(operation, asked, stranger)).status, operation).toBe(404);
  }
  // The other customer's list still holds just its own rule, untouched by the new order.
  const names = (await get('', stranger)).data.map(({ transactionworkflowname }) => transactionworkflowname);
  expect(names).toEqual(['Status or Room changed']);
  expect((await post('getMainReport', period, stranger)).data).toEqual([]);
});

test('the report counts the same runs that the history lists', async () => {
  // Goes back 14 days, each of 86,400,000 milliseconds.
  const period = { startdate: new Date(Date.now() - 14 * 86_400_000).toISOString(), enddate: new Date().toISOString() };
  const rows = (await post<WorkflowReportRow[]>('getMainReport', period)).data.filter(
    (row) => row.transactionworkflowId === 2,
  );
  const { data: runs } = await post<WorkflowHistoryEntry[]>('getDetailedReport', {
    ...period,
    transactionworkflowId: 2,
  });
  // Demands exactly two rows that share the runs equally: with 12 runs in the history, both must
  // count 6.
  expect(rows.map(({ runCount }) => runCount)).toEqual([runs.length / 2, runs.length / 2]);
  // ISO times in UTC have a fixed format, so comparing them as text puts them in the order of
  // time.
  expect(runs.every(({ createdDate, guestName }) => createdDate >= period.startdate && guestName)).toBe(true);
  expect(runs).toContainEqual(expect.objectContaining({ moduleId: 3, records: [expect.anything()] }));
});

describe('a query that a user has typed', () => {
  const run = (datasql: string, who = plainAdmin) =>
    post<ListOption[]>('executeworkflowconfigurationsql', { datasql }, who);
  // The recursion has no end condition. A query that reads its rows runs until a limit stops it.
  const endless = 'WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n)';

  test("reads only the customer's own rows", async () => {
    const own = rooms(store).by('customerId', 2);
    // Comments, small letters, a closing semicolon and a comment after it are all accepted around
    // a single SELECT.
    const { data } = await run('/* All */ select id, name from Rooms; -- of them', stranger);
    // The first column becomes `id` and the second `value`. Queries see the room's
    // `LocationNumber` under the name `name`.
    expect(data).toEqual(own.map(({ id, LocationNumber }) => ({ id, value: LocationNumber })));
  });

  // The refusals come at different stages. Text that isn't one SELECT is turned away as such; a
  // DELETE behind WITH gets further and is refused as not authorized; tables and columns that
  // queries can't see are reported as unknown.
  test.each([
    ['DELETE FROM rooms', 'one SELECT'],
    ['SELECT 1; DROP TABLE rooms', 'one SELECT'],
    ['WITH a AS (SELECT 1) DELETE FROM rooms', 'not authorized'],
    ["/**/ ATTACH 'other.db' AS other", 'one SELECT'],
    ["/* select */ VACUUM INTO 'copy.db'", 'one SELECT'],
    ['-- select\nEXPLAIN SELECT 1', 'one SELECT'],
    ['/**/ DROP TABLE IF EXISTS nothing', 'one SELECT'],
    ['SELECT * FROM pragma_database_list', 'not authorized'],
    ["SELECT load_extension('other')", 'not authorized'],
    ['SELECT password FROM users', 'no such column'],
    ['SELECT * FROM sessions', 'no such table'],
    [`${endless} SELECT i FROM n`, 'more than 1000 rows'],
    ['SELECT length(randomblob(900000000))', 'too much memory'],
  ])('is refused: %s', async (sql, sentence) => {
    expect((await run(sql)).error).toContain(sentence);
  });

  test('is stopped if it runs endlessly, and blocks no other user', async () => {
    await run('SELECT 1', admin);
    // Not awaited, so that the query is still running during the next requests.
    const stuck = run(`${endless} SELECT count(*) FROM n`);
    await new Promise((resolve) => setTimeout(resolve, 300));
    // The same user can't start a second query while the first one runs.
    expect((await run('SELECT 1')).status).toBe(429);
    // The race proves that the other user isn't held up: had the stuck query ended first, its
    // error would have come without this data. A single column serves as both `id` and `value`.
    expect((await Promise.race([stuck, run('SELECT 2', admin)])).data).toEqual([{ id: 2, value: '2' }]);
    expect((await stuck).error).toContain('too long');
  });
});
