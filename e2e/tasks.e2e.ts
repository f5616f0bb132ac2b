/*
 * Drives the task pages in a real browser while the tests read and change the server's store
 * directly. A test signs in, acts through the page, and then compares the page with the store.
 * Colleagues are played in two ways: a second browser session, or calls from the test. Of these
 * calls, changeTask and closeTask go through the work service and reach the open page, while a
 * plain insert or update on the store leaves the page unaware. Many tests depend on that
 * difference, and on doing the colleague's step after the page has loaded.
 */
import { DateTime } from 'luxon';

import { rooms } from '../server/areas/rooms/rooms.service.ts';
import { questions, surveys } from '../server/areas/surveys/surveys.service.ts';
import { storedMoment } from '../server/areas/tasks/planning/dates.ts';
import { taskComments, tasks, workPeriods } from '../server/areas/tasks/tasks.service.ts';
import { unstarted } from '../server/areas/tasks/unstarted.ts';
import { changeTask, closeTask } from '../server/areas/tasks/work/work.service.ts';
import { customers, users } from '../server/platform/accounts.ts';
import { zoneOf } from '../server/platform/days.ts';
import type { SubQuestion } from '../src/app/posts/surveys/survey.model.ts';
import { TaskStatus } from '../src/app/tasks/task.model.ts';
import { expect, test } from './console.ts';
import { choose } from './controls.ts';
import { eventsOf } from './events.ts';

test('a task is created from a template, and a colleague sees that somebody is working on it', async ({
  page,
  server,
  signedInAs,
  elsewhereAs,
}) => {
  await signedInAs('manager@demo.test', { at: '/main/task/new;room=2' });
  await choose(page, 'Template', 'Room inspection');
  await expect(page.getByText('Fill in the task from "Room inspection"')).toBeVisible();
  await page.getByRole('button', { name: 'Fill Task' }).click();
  await page.getByLabel('Issue').fill('Inspect for the owner');
  await choose(page, 'Label', 'Urgent');
  await page.getByRole('button', { name: 'Add Label' }).click();
  // A function, so that each call reads the store afresh. The issue text serves as the key and
  // must stay unique among the tasks.
  const stored = () => tasks(server.local.store).by('issueDesc', 'Inspect for the owner');
  const link = page.getByLabel('Link to Guest');
  await link.check();
  // While the link is checked and no guest is chosen, the task can't be added. Unchecking it
  // releases the button.
  await expect(page.getByRole('button', { name: 'Add Task' })).toBeDisabled();
  await link.uncheck();
  await choose(page, 'Room', rooms(server.local.store).get(2)!.LocationNumber);
  await page.getByRole('button', { name: 'Add Task' }).click();
  await page.waitForURL('**/tasklog');
  // toMatchObject also compares the lengths of arrays, so this demands exactly one task with two
  // people, one of them responsible, and one label.
  expect(stored()).toMatchObject([
    { roomId: 2, people: [{ responsible: 1 }, { responsible: 0 }], labels: [{ valuebool: 1 }] },
  ]);

  // Remembers both moments before the edit. The update below changes the department and the
  // estimate, and must leave these as they were.
  const [{ due, reminder }] = stored() as [ReturnType<typeof stored>[number]];
  await page.getByRole('tab', { name: 'Update' }).click();
  await choose(page, 'Department', 'Management');
  const estimate = async (amount: string) => {
    await page.getByRole('button', { name: 'Work Order' }).click();
    await page.getByLabel('Cost Estimate').fill(amount);
  };
  await estimate('40');
  await page.getByRole('button', { name: 'Update Task' }).click();
  await expect(page.getByText('Task Updated')).toBeVisible();
  // The estimate is stored as a label too: "Urgent" has valuebool 1, the cost has valueint 40.
  expect(stored()).toMatchObject([{ due, reminder, labels: [{ valuebool: 1 }, { valueint: 40 }] }]);
  await page.getByRole('tab', { name: 'Log' }).click();
  await estimate('45');
  await page.getByRole('button', { name: 'Save Fields' }).click();
  // Still two labels: 45 has replaced 40 instead of being added as a third. Polls, because the
  // test waits for no message after this save.
  await expect.poll(stored).toMatchObject([{ labels: [{ valuebool: 1 }, { valueint: 45 }] }]);

  // The narrow viewport matters for the check of the "Edit" link below, which has to fit on a
  // phone's screen.
  const hana = await elsewhereAs('hana@demo.test', { at: '/main/task', viewport: { width: 360, height: 740 } });
  // At first, the board shows the column of the user's own department.
  await expect(hana.getByRole('button', { name: /^Housekeeping/ })).toHaveAttribute('aria-current', 'true');
  // The task was moved to Management above, so its card isn't in the column that the board shows
  // first.
  await hana.getByRole('button', { name: /^Management/ }).click();
  const card = hana.getByRole('article').filter({ hasText: 'Inspect for the owner' });
  await card.getByRole('button', { name: 'Start' }).click();
  // The click was in the colleague's window, but this looks at the manager's page, which must
  // follow without a reload.
  await expect(page.getByRole('button', { name: 'Pause' })).toBeVisible();
  await card.getByRole('button', { name: 'Complete' }).click();
  // The first "Complete" only opens the form for the comment, and the second one sends it. The
  // ratio of 1 demands that the opened card shows its link completely, not just an edge of it.
  await expect(card.getByRole('link', { name: 'Edit' })).toBeInViewport({ ratio: 1 });
  await card.getByLabel('Comment').fill('All in order');
  await card.getByRole('button', { name: 'Complete' }).click();
  await expect(page.getByText('All in order')).toBeVisible();
  await card.getByRole('button', { name: 'Undo' }).click();
  await expect(page.getByRole('button', { name: 'Start Task' })).toBeVisible();
});

test('text that is typed into a task during its save stays, and is saved next', async ({
  page,
  server,
  signedInAs,
}) => {
  const issue = page.getByLabel('Issue');
  let isFirst = true;
  // Types before it hands the event back, so the new text is in the field when the page gets to
  // know of its own save. The flag limits this to the first such event; otherwise the second save
  // would add the text again.
  const typeOn = async (event: string) => {
    if (isFirst && event.includes('taskUpdated')) {
      isFirst = false;
      // Moves the caret to the end, so that the typed text follows "Check the heating" rather than
      // landing inside it.
      await issue.press('End');
      await page.keyboard.type(' at noon');
    }
    return event;
  };
  // Set up before signing in, so that the handler is in place when the page starts to listen.
  await eventsOf(page, { heard: typeOn });
  await signedInAs('manager@demo.test', { at: '/main/task/1/update' });
  await issue.fill('Check the heating');
  await page.getByRole('button', { name: 'Update Task' }).click();
  await expect(page.getByText('Task Updated')).toBeVisible();
  // The second save must send what was typed during the first one. If the page had taken over the
  // saved text, " at noon" would be lost here.
  await page.getByRole('button', { name: 'Update Task' }).click();
  await expect.poll(() => tasks(server.local.store).get(1)!.issueDesc).toBe('Check the heating at noon');
});

test('a comment and a checklist that could not be sent are kept', async ({ page, server, signedInAs }) => {
  const { id } = tasks(server.local.store).by('issueDesc', 'Clean before the early arrival')[0]!;
  const question = (name: string) => page.getByRole('group', { name });
  await signedInAs('hana@demo.test', { at: `/main/task/${id}/evaluation` });
  await question('How clean is the room?').getByRole('slider').fill('4');
  await question('Is anything damaged?').getByText('Yes').click();
  // "Yes" makes the date of the repair necessary, so the first "Submit" is refused. The next test
  // answers "No" here and needs no date.
  await question('Does it need a contractor?').getByText('Yes').click();
  await page.getByRole('button', { name: 'Submit' }).click();
  await expect(page.getByText('Please answer all required questions')).toBeVisible();
  await question('Repair needed by').getByRole('textbox').fill('3/2/2030');
  await page.getByRole('tab', { name: 'Log' }).click();
  await page.getByLabel('New Comment').fill('The mirror is cracked');

  // The server stops only after the answers and the comment have been typed, so the comment fails
  // to be sent. The reload then discards what the page holds in memory, and both inputs have to
  // come back from what was kept.
  await server.stop();
  await page.getByRole('button', { name: 'Add Comment' }).click();
  await expect(page.getByText('Your comment is still here')).toBeVisible();
  await server.start();
  await page.reload();

  // The comment isn't typed again. It goes along with the file, which shows that the reload has
  // restored it.
  await page.getByLabel('File', { exact: true }).setInputFiles('public/logo.png');
  await page.getByRole('button', { name: 'Add Comment' }).click();
  await expect(page.getByRole('img', { name: 'logo.png' })).toBeVisible();
  // One entry exactly: the failed attempt must not turn up as a second comment.
  expect(taskComments(server.local.store).by('taskId', id)).toMatchObject([{ text: 'The mirror is cracked' }]);
  await expect(page.getByLabel('New Comment')).toHaveValue('');

  // No question is answered again after the reload. The date that was typed as 3/2/2030 is shown
  // as 03/02/2030 in the result.
  await page.getByRole('tab', { name: 'Checklist' }).click();
  await page.getByRole('button', { name: 'Submit' }).click();
  await expect(page.getByText('Repair needed by - 03/02/2030')).toBeVisible();
  await expect(page.getByText('Not sent yet')).toBeHidden();
});

test('a photo for a checklist is kept on the phone without a connection and sent with the checklist', async ({
  page,
  context,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  const { id } = tasks(store).by('issueDesc', 'Clean before the early arrival')[0]!;
  const question = (name: string) => page.getByRole('group', { name });
  await page.setViewportSize({ width: 360, height: 740 });
  await signedInAs('hana@demo.test', { at: `/main/task/${id}/evaluation` });
  await question('How clean is the room?').getByRole('slider').fill('4');
  await question('Is anything damaged?').getByText('Yes').click();
  await question('Does it need a contractor?').getByText('No', { exact: true }).click();

  const uploads = '**/upload/image/';
  // Only the upload of images fails. The other requests still reach the server, so the refusals
  // below are due to the photo and not to a missing connection.
  await page.route(uploads, (route) => route.abort());
  const photo = question('Photo of the damage');
  await photo.getByLabel('File', { exact: true }).setInputFiles('public/logo.png');
  await expect(photo.getByText('Not uploaded yet')).toBeVisible();
  // The chosen file must outlast a reload, although a browser doesn't refill a file input by
  // itself.
  await page.reload();
  await expect(photo.getByText('Not uploaded yet')).toBeVisible();
  await expect(photo.getByLabel('Photo of the damage')).toHaveValue('logo.png');
  await page.getByRole('button', { name: 'Submit' }).click();
  await expect(page.getByText('Your answers are still here')).toBeVisible();

  await page.getByRole('tab', { name: 'Log' }).click();
  await page.getByRole('button', { name: 'Pause' }).click();
  // The four are the slider, the two choices and the photo. Pausing and completing both have to
  // point out that they are unsent.
  await expect(page.getByRole('dialog')).toContainText('Not sent yet: 4 answers.');
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Complete' }).click();
  await expect(page.getByText('Not sent yet: 4 answers.')).toBeVisible();
  await page.getByRole('button', { name: 'Open Checklist' }).click();
  await expect(photo.getByText('Not uploaded yet')).toBeVisible();
  await page.goto('/main/task');
  // The bulk update on the board is another way to complete a task, and it has to hold back for
  // unsent answers as well.
  await page.getByRole('article').filter({ hasText: 'Clean before' }).getByRole('checkbox').check();
  await page.getByRole('button', { name: 'Bulk Update' }).click();
  await choose(page, 'Status', 'Complete');
  await page.getByRole('button', { name: 'Update Tasks Status' }).click();
  await expect(page.getByText('The answers for "Clean before the early arrival" are not sent yet')).toBeVisible();
  await page.getByRole('button', { name: 'Cancel' }).last().click();
  // Read from the store, to be sure that none of the attempts has completed the task or sent a
  // part of the checklist.
  expect(tasks(store).get(id)).toMatchObject({ maintenancestatusId: TaskStatus.inProgress, answered: 0 });
  await page.goto(`/main/task/${id}/evaluation`);
  await expect(photo.getByText('Not uploaded yet')).toBeVisible();

  await page.unroute(uploads);
  // Removing the route gives the page no sign that uploads work again. Going offline and back
  // does, and the waiting photo is then uploaded without any action by the user.
  await context.setOffline(true);
  await context.setOffline(false);
  await expect(photo.getByText('Not uploaded yet')).toBeHidden();
  await page.getByRole('button', { name: 'Submit' }).click();
  const result = page.locator('app-past-results').getByRole('img');
  // The width stays 0 for an image that is missing or broken, so this proves that the uploaded
  // file can be loaded and shown. Visibility alone wouldn't.
  await expect.poll(() => result.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0);
  await page.getByRole('tab', { name: 'Log' }).click();
  // The same button was refused before. With the answers sent, it completes the task.
  await page.getByRole('button', { name: 'Complete' }).click();
  await expect(page.locator('.badge', { hasText: 'Complete' })).toBeVisible();
});

test('a sub-question that belongs to two questions has an answer for each, also after a reload and after sending', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  const [task] = tasks(store).by('issueDesc', 'Clean before the early arrival');
  const [damage] = questions(store).by('Description', 'Is anything damaged?');
  const [text] = questions(store).by('Description', 'Lost property');
  // Copies an existing question with its other settings. The undefined id lets the store assign a
  // new one, which is returned for use in the survey.
  const added = (question: typeof damage, Description: string, subQuestions: SubQuestion[]) =>
    questions(store).insert({ ...question!, id: undefined, Description, subQuestions }).id;
  // Reuses the condition of an existing sub-question, so that the new one appears on the answer
  // "Yes" as well.
  const { condition } = damage!.subQuestions[0]!;
  // Both questions get this same array, and so the same question ID below them. Answers that were
  // stored by question ID alone would overwrite each other.
  const below = [{ customerQuestionId: added(text, 'What is wrong there?', []), condition }];
  const rooms = ['bathroom', 'kitchen'];
  const questionIds = rooms.map((room) => added(damage, `Is anything damaged in the ${room}?`, below));
  // Replaces the groups of the survey, so that the checklist consists of these two questions and
  // what is below them.
  surveys(store).update(task!.tasksurveyId!, { groups: [{ groupId: null, questionIds }] });

  await signedInAs('hana@demo.test', { at: `/main/task/${task!.id}/evaluation` });
  for (const room of rooms)
    await page
      .getByRole('group', { name: `${room}?` })
      .getByText('Yes')
      .click();
  // Both groups have the same name and differ only by position: the first belongs to the bathroom,
  // the last to the kitchen, in the order of questionIds.
  const answers = page.getByRole('group', { name: 'What is wrong there?' }).getByLabel('Answer');
  const expectAnswers = async () => {
    await expect(answers.first()).toHaveValue('The tap drips');
    await expect(answers.last()).toHaveValue('The oven is broken');
  };
  await answers.first().fill('The tap drips');
  await answers.last().fill('The oven is broken');
  await page.reload();
  await expectAnswers();
  await page.getByRole('button', { name: 'Submit' }).click();
  await expect(page.locator('app-past-results')).toContainText('The oven is broken');
  await page.reload();
  // This time the answers come back after they were sent. The check that follows makes sure that
  // they aren't taken for unsent input.
  await expectAnswers();
  await expect(page.getByText('Not sent yet')).toBeHidden();
});

test('the field for a comment is shown where it stays', async ({ page, server, signedInAs }) => {
  const labels = Promise.withResolvers<void>();
  // Holds back the answer with the labels until the test resolves the promise, which makes the
  // moment before their arrival last as long as needed.
  await page.route('**/getAllLabelsForCustomer?*', async (route) => (await labels.promise, route.continue()));
  const { id } = tasks(server.local.store).by('issueDesc', 'Clean before the early arrival')[0]!;
  await signedInAs('hana@demo.test', { at: `/main/task/${id}` });
  // Without this wait, the count of 0 below would also be met by a page that has not rendered
  // anything yet.
  await page.getByRole('heading', { name: 'Worklog' }).waitFor();
  await expect(page.getByLabel('New Comment')).toHaveCount(0);
  labels.resolve();
  // The field may appear only together with the "Work Order" button, which depends on the labels.
  // If it came earlier, the button would push it away under the user's finger.
  await page.getByLabel('New Comment').waitFor();
  await expect(page.getByRole('button', { name: 'Work Order' })).toBeVisible();
});

test("two people who fill in the same checklist keep each other's answers", async ({
  page,
  server,
  signedInAs,
  elsewhereAs,
}) => {
  const stored = tasks(server.local.store);
  const { id } = stored.by('issueDesc', 'Clean before the early arrival')[0]!;
  const at = `/main/task/${id}/evaluation`;
  await signedInAs('manager@demo.test', { at });
  // Typed but not submitted. The manager's page now holds an answer of its own while the colleague
  // sends the others.
  await page.getByRole('group', { name: 'Lost property' }).getByLabel('Answer').fill('An umbrella');

  const hana = await elsewhereAs('hana@demo.test', { at });
  await hana.getByRole('group', { name: 'How clean is the room?' }).getByRole('slider').fill('4');
  await hana.getByRole('group', { name: 'Is anything damaged?' }).getByText('No', { exact: true }).click();
  await hana.getByLabel('Estimated cost of repairs').fill('40');
  await hana.getByRole('button', { name: 'Submit' }).click();

  const results = page.locator('app-past-results article');
  // The colleague's result must reach the manager's open page before the manager submits;
  // otherwise the test wouldn't show that the answers are merged.
  await expect(results).toHaveCount(1);
  await page.getByRole('button', { name: 'Submit' }).click();
  await expect(results).toHaveCount(2);
  // The manager never touched the slider, so "Very good" comes from the colleague's answer, while
  // the umbrella is the manager's. The newest result has to contain both.
  await expect(results.first()).toContainText('Very good');
  await expect(results.first()).toContainText('An umbrella');
  await expect(page.getByText('Not sent yet')).toBeHidden();
  // The estimated cost becomes a label of the task. The manager's later submission must neither
  // drop it nor add it twice.
  expect(stored.get(id)!.labels).toMatchObject([{ valueint: 40 }]);
});

test('a task card shows the message of which it reminds, and completing a request asks for a comment', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  const { config } = customers(store).get(1)!;
  // Spreads the old config, since the update replaces the whole object. It happens before signing
  // in, so that the page loads with the setting.
  customers(store).update(1, { config: { ...config, SETTINGS_REQUESTS_COMMENT: '1' } });
  const card = (text: string) => page.getByRole('article').filter({ hasText: text });
  await signedInAs('milo@demo.test', { at: '/main/task' });

  await card('Ask whether the tap stays dry').getByRole('button', { name: 'View Message' }).click();
  await expect(page.getByRole('dialog')).toContainText('Your tap is mended');
  await page.keyboard.press('Escape');

  // A task with an orderId is one that came from a request, and the setting above concerns the
  // completion of those.
  const request = tasks(store).find(({ orderId }) => Boolean(orderId))!;
  await page.goto(`/main/task/${request.id}`);
  await page.getByRole('button', { name: 'Start Task' }).click();
  await page.getByRole('button', { name: 'Complete' }).click();
  await expect(page.getByRole('dialog').getByRole('textbox')).toBeVisible();
});

test('labels that failed to load show an error and are loaded on the next try, and a selected label must be added before leaving', async ({
  page,
  signedInAs,
}) => {
  await page.route('**/getAllLabelsForCustomer*', (route) => route.abort());
  await signedInAs('milo@demo.test', { at: '/main/task/1/labels' });
  await expect(page.getByText("The list couldn't be loaded")).toBeVisible();
  // Lets the next try succeed. The list is loaded again by the button within the page, without a
  // reload.
  await page.unrouteAll();
  await page.locator('app-label-adder').getByRole('button', { name: /again/i }).click();
  await choose(page, 'Label', 'Urgent');
  const log = page.getByRole('tab', { name: 'Log' });
  // "Urgent" is selected but not added yet, so leaving the tab raises a question. After "Add
  // Label", the same click leaves at once.
  await log.click();
  await page.getByRole('button', { name: 'Stay' }).click();
  await page.getByRole('button', { name: 'Add Label' }).click();
  await expect(page.getByRole('button', { name: 'Remove Urgent' })).toBeVisible();
  await log.click();
  await page.waitForURL('**/tasklog');
});

test('a user is told if a colleague was quicker, and keeps the comment on the work', async ({
  page,
  server,
  signedInAs,
}) => {
  const { local } = server;
  const { store } = local;
  const [manager] = users(store).by('username', 'manager@demo.test');
  const colleague = { store, user: manager! };
  const task = (text: string) => tasks(store).by('issueDesc', text)[0]!;
  const card = (text: string) => page.getByRole('article').filter({ hasText: text });
  await signedInAs('hana@demo.test', { at: '/main/task' });
  const start = card('Extra pillows').getByRole('button', { name: 'Start' });
  await start.waitFor();
  // A colleague has just started the task, but no event has arrived yet.
  workPeriods(store).insert({
    taskId: task('Extra pillows and a second blanket').id,
    userId: manager!.id,
    startTime: new Date().toISOString(),
    endTime: null,
    comment: null,
  });
  // The page still offers "Start", because the insert into the store has sent no event. The server
  // has to refuse, and the page has to name the colleague.
  await start.click();
  const refusal = page.getByText('Marcus Oyelaran has already started this task');
  await expect(refusal).toBeVisible();
  // Goes through the service, so the open page hears of it. The message about this update must not
  // push away the refusal, which the user may not have read yet.
  changeTask(local, colleague, task('Replace the shower curtain'), { issueDesc: 'Replace both curtains' });
  await expect(card('Replace both curtains')).toBeVisible();
  await expect(refusal).toBeVisible();
  // Any key counts as a sign that the user is back at work, and Shift changes no text. After it,
  // the message that has waited can be shown.
  await page.keyboard.press('Shift');
  await expect(page.getByText('Task Updated')).toBeVisible();

  const cleaning = card('Clean before the early arrival');
  await cleaning.getByRole('button', { name: 'Complete' }).click();
  await page.keyboard.type('The lamp is bro');
  // The colleague completes the task in the middle of a word. The typing goes on without a new
  // click, so the field has to keep both its text and the focus.
  closeTask(local, colleague, task('Clean before the early arrival'));
  await expect(cleaning).toContainText('Complete');
  await page.keyboard.type('ken');
  const place = await cleaning.boundingBox();
  await cleaning.getByRole('button', { name: 'Complete' }).click();
  await expect(cleaning.getByLabel('Comment')).toBeHidden();
  // The card stays at its place, so that the next tap doesn't hit another card.
  expect(await cleaning.boundingBox()).toEqual(place);
  // The comment is saved with the last work period, even though the colleague has already closed
  // the task.
  expect(workPeriods(store).by('taskId', task('Clean before the early arrival').id).at(-1)).toMatchObject({
    comment: 'The lamp is broken',
  });
});

test('work that is given and taken away shows on an open phone, is asked for once, and leaves who is writing in peace', async ({
  page,
  server,
  signedInAs,
}) => {
  const { local } = server;
  const { store } = local;
  const [manager, hana] = ['manager', 'hana'].map((name) => users(store).by('username', `${name}@demo.test`)[0]!);
  const colleague = { store, user: manager! };
  // Replaces the list of people by this one user, so giving a task to somebody also takes it away
  // from whoever had it.
  const give = (issueDesc: string, userId: number) =>
    changeTask(local, colleague, tasks(store).by('issueDesc', issueDesc)[0]!, { people: [{ userId, responsible: 1 }] });
  const [cleaning] = tasks(store).by('issueDesc', 'Clean before the early arrival');
  give('Kitchen tap has no hot water', hana!.id);
  // Tasks above and below the one that the user is working on.
  const now = DateTime.local({ zone: zoneOf(store, 1) });
  // Yesterday and the end of today, in the time zone of the customer. Even rooms take the first,
  // odd ones the second, so 20 of the 40 tasks are due before today and 20 at its end.
  const due = [now.minus({ days: 1 }), now.endOf('day')].map(storedMoment);
  for (let room = 1; room <= 40; room++) {
    const plan = { issueDesc: `Room ${room}`, due: due[room % 2]!, people: [] };
    // The order of the spreads matters: the copy supplies the required fields, unstarted resets
    // the progress, and the plan comes last so that its values win. With no people, the tasks are
    // not on the user's list yet.
    tasks(store).insert({ ...cleaning!, id: undefined, ...unstarted(plan), ...plan });
  }
  await page.setViewportSize({ width: 360, height: 740 });
  const filter = { generalFilter: ['1'], dateFilter: '1' };
  // Runs before the scripts of the page, so the board finds the filter when it first loads.
  await page.addInitScript(
    (stored) => localStorage.setItem('CapacitorStorage.taskFilters', stored),
    JSON.stringify(filter),
  );
  await signedInAs('hana@demo.test', { at: '/main/task' });
  const card = (hasText: string) => page.getByRole('article').filter({ hasText });
  const own = card('Clean before the early arrival');
  await own.getByRole('button', { name: 'Complete' }).click();
  await own.getByLabel('Comment').pressSequentially('The lamp is bro');
  const place = await own.boundingBox();

  const count = page.locator('app-page h1 span');
  const before = Number((await count.innerText()).replace(/\D/g, ''));
  let asked = 0;
  // Added after the first load, so that only later requests count. The comparison gives true or
  // false, which Number turns into 1 or 0.
  page.on('request', (request) => (asked += Number(request.url().endsWith('/tasks/get'))));
  for (let room = 1; room <= 40; room++) give(`Room ${room}`, hana!.id);
  // A column of another department appears to the left.
  give('Call back about the lease extension', hana!.id);
  await expect(count).toHaveText(`(${before + 41})`);
  await page.keyboard.type('ken');
  await expect(own.getByLabel('Comment')).toHaveValue('The lamp is broken');
  expect(await own.boundingBox()).toEqual(place);
  // 41 changes in quick succession must lead to a single request for the tasks, not to 41.
  expect(asked).toBe(1);

  // Rooms that a colleague has taken over disappear, so that nobody does the work twice.
  await own.getByRole('button', { name: 'Complete' }).click();
  for (let room = 1; room <= 40; room++) give(`Room ${room}`, manager!.id);
  // 41 tasks were added, 40 are taken away, and the user's own is completed and no longer counted.
  // The call about the lease remains, so the sum is the number from before.
  await expect(count).toHaveText(`(${before})`);
  // The text is matched as a part, so this also covers rooms 10 to 19.
  await expect(card('Room 1')).toHaveCount(0);
  await expect(own.getByRole('button', { name: 'Undo' })).toBeVisible();
});

test("a card on which somebody writes outlasts a lost connection, also when the task is somebody else's by then", async ({
  page,
  server,
  signedInAs,
}) => {
  await page.addInitScript(() => localStorage.setItem('CapacitorStorage.taskFilters', '{"generalFilter":["1"]}'));
  await signedInAs('hana@demo.test', { at: '/main/task' });
  const issueDesc = 'Clean before the early arrival';
  const card = page.getByRole('article').filter({ hasText: issueDesc });
  await card.getByRole('button', { name: 'Complete' }).click();
  await card.getByLabel('Comment').pressSequentially('The lamp is bro');

  // No events arrive while the connection is lost.
  const { store } = server.local;
  const userIdOf = (username: string) => users(store).by('username', username)[0]!.id;
  // The test has to wait for the event connection. If the server stopped before it existed, the
  // page would have no connection to lose.
  await expect.poll(() => server.local.events.isOnline(userIdOf('hana@demo.test'))).toBe(true);
  const { id } = tasks(store).by('issueDesc', issueDesc)[0]!;
  // Written straight to the store, so no event tells the page. It learns of the new owner only
  // when it asks for the tasks after the restart.
  tasks(store).update(id, { people: [{ userId: userIdOf('manager@demo.test'), responsible: 1 }] });
  // Starts to wait before the server stops, as the page may ask again as soon as the server is
  // back.
  const asked = page.waitForResponse((response) => response.url().endsWith('/tasks/get'));
  await server.stop();
  await server.start();
  await (await asked).finished();
  // Success means that nothing changes, so there is nothing visible to wait for. The pause gives
  // the page time to apply the new list, which would remove the card if it weren't protected.
  await page.waitForTimeout(500);
  await page.keyboard.type('ken');
  await expect(card.getByLabel('Comment')).toHaveValue('The lamp is broken');
});
