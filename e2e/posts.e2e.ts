/*
 * Follows surveys and posts from the form where they are written to the people who answer them.
 * The first test builds a chain in which each part needs the one before: a scale, a question that
 * uses it, a survey with that question, and a task that asks it. The others write posts, and the
 * last one opens a second session to see comments, a reply and survey answers pass between two
 * users without a reload. Results are checked on the page and, for saved surveys and answers, in
 * the store.
 */
import type { Locator, Page, Route } from '@playwright/test';

import { postSubmissions } from '../server/areas/posts/posts.service.ts';
import { questions, scales, surveys } from '../server/areas/surveys/surveys.service.ts';
import { tasks } from '../server/areas/tasks/tasks.service.ts';
import { expect, test } from './console.ts';
import { choose } from './controls.ts';

/**
 * Takes the last match, so a name that occurs more than once on the page doesn't make the click
 * fail. Passing a card or a dialog narrows the search to it.
 */
const press = (within: Page | Locator, name: string) =>
  within.getByRole('button', { name, exact: true }).last().click();

test('a scale, a question and a survey are created, changed and answered on a task', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  await signedInAs('manager@demo.test', { at: '/main/manage/scales/new' });
  await page.getByLabel('Scale Name').fill('Noise');
  await page.getByLabel('Low Rating', { exact: true }).fill('1');
  // A new scale starts with five values, and removing three leaves the two rows filled below.
  for (let times = 0; times < 3; times++) await press(page, 'Remove Last Scale Value');
  for (const [place, text] of ['Loud', 'Quiet'].entries()) {
    await page.getByLabel('Response', { exact: true }).nth(place).fill(text);
    // Both rows get the value 1 on purpose, so each of them shows the message about a duplicate
    // until the last one is changed to 2.
    await page.getByLabel('Value', { exact: true }).nth(place).fill('1');
  }
  await expect(page.getByText('More than one matching response')).toHaveCount(2);
  await page.getByLabel('Value', { exact: true }).last().fill('2');
  await press(page, 'Submit');
  await expect(page.getByRole('heading', { name: 'Noise' })).toBeVisible();
  await press(page, 'Add Scale Value');
  await expect(page.getByLabel('Response', { exact: true })).toHaveCount(3);
  await page.getByLabel('Response', { exact: true }).last().fill('Silent');
  await press(page, 'Submit');
  await expect(page.getByText('Scale Edited')).toBeVisible();
  await expect(page.getByText('Unsaved changes')).toBeHidden();
  await press(page, 'Remove Last Scale Value');
  await press(page, 'Submit');
  // A value removed from a saved scale stays in the list and is merely switched off, hence 0 in
  // third place and not a shorter list.
  await expect
    .poll(() =>
      scales(store)
        .by('scaleName', 'Noise')[0]!
        .scaleList.map(({ active }) => active),
    )
    .toEqual([1, 1, 0]);

  await page.goto('/main/manage/questions/new');
  await page.getByLabel('Title').fill('Noise');
  await page.getByLabel('Description').fill('How was the night?');
  await choose(page, 'Response Type', 'Single Choice');
  await choose(page, 'Scale', 'Noise');
  await press(page, 'Add');
  // The sub-question depends on the answer: it belongs to "Loud", which is stored as value 1 of
  // the scale, with "=" stored as operator 3.
  await choose(page, 'Sub-Question', 'Who has been told?');
  await choose(page, 'Operator', '=');
  await choose(page, 'Value', 'Loud');
  await press(page, 'Submit');
  await expect(page.getByText('Question Added')).toBeVisible();
  await expect(page.getByLabel('Title')).toBeEmpty();
  const [question] = questions(store).by('questionTitle', 'Noise');
  expect(question).toMatchObject({ active: 1, subQuestions: [{ condition: [{ operatorId: 3, value: 1 }] }] });

  await page.goto('/main/manage/surveys/new');
  await page.getByLabel('Survey Name').fill('Night Round');
  await choose(page, 'Survey Type', 'Task Checklist');
  await choose(page, 'Question', 'How was the night?');
  await expect(page.getByText("You have chosen a question, but you haven't added it yet")).toBeVisible();
  await press(page, 'Add Question');
  await press(page, 'Submit');
  await press(page, 'Make Default');
  await expect(page.getByText('Default Survey Updated')).toBeVisible();
  // The question is changed from within the survey, which must show the new title and still save
  // its own header afterwards.
  await press(page, 'View Noise');
  await page.getByRole('dialog').getByLabel('Title').fill('Night noise');
  await press(page.getByRole('dialog'), 'Submit');
  await expect(page.getByRole('listitem').filter({ hasText: 'Night noise' })).toBeVisible();
  await page.getByLabel('Header').fill('Once a night');
  await press(page, 'Submit');
  await expect(page.getByText('Survey Edited')).toBeVisible();
  // The question keeps its id although its title was changed, and a question added without a group
  // is stored under a null group.
  expect(surveys(store).by('surveyName', 'Night Round')).toMatchObject([
    { defaultSurvey: 1, surveyHeader: 'Once a night', groups: [{ groupId: null, questionIds: [question!.id] }] },
  ]);

  const [task] = tasks(store).by('issueDesc', 'Clean before the early arrival');
  // Puts the new survey on an existing task directly in the store, before the evaluation page
  // loads it.
  tasks(store).update(task!.id, { tasksurveyId: surveys(store).by('surveyName', 'Night Round')[0]!.id });
  await page.goto(`/main/task/${task!.id}/evaluation`);
  // Choosing "Loud" meets the condition set above, so the group with the sub-question can be
  // filled in.
  await page.getByRole('radio', { name: 'Loud' }).check();
  await page.getByRole('group', { name: 'Who has been told?' }).getByRole('textbox').fill('The porter');
  await press(page, 'Submit');
  await expect(page.getByText('Who has been told? - The porter')).toBeVisible();
});

test('removing a customer from a post also removes their users, and files other than pictures are refused', async ({
  page,
  signedInAs,
}) => {
  await signedInAs('manager@demo.test', { at: '/main/posts/new' });
  await page.getByLabel('Title').fill('Guests of both houses');
  await choose(page, 'Other Customers', 'Harbour Suites');
  await choose(page, 'Users', /Harbour Suites/);
  await expect(page.getByText('This post goes to 10 people')).toBeVisible();
  // Choosing the same customer again takes it off the list. The user chosen from it has to go as
  // well, which brings the count from 10 to 9.
  await choose(page, 'Other Customers', 'Harbour Suites');
  await expect(page.getByText('This post goes to 9 people')).toBeVisible();

  await press(page, 'Add picture or video');
  // Both files hold the start of a PDF. The second one claims to be a PNG by name and type, so it
  // can only be refused for its content.
  for (const [name, mimeType] of [
    ['IMG_1.heic', 'image/heic'],
    ['plan.png', 'image/png'],
  ] as const) {
    await page
      .getByLabel('Picture', { exact: true })
      .setInputFiles({ name, mimeType, buffer: Buffer.from('%PDF-1.7') });
    await expect(page.getByText(`Invalid file. Only image files accepted: ${name}`)).toBeVisible();
  }
  await press(page, 'Delete picture or video');
  await press(page, 'Save');
  await expect(page.getByText('Post Saved')).toBeVisible();
});

test('a post is written, answered and discussed live', async ({ page, server, signedInAs, elsewhereAs }) => {
  await signedInAs('manager@demo.test', { at: '/main/posts/new' });
  await page.getByLabel('Title').fill('New linen');
  await press(page, 'Add survey');
  await choose(page, 'Survey', 'Shift Plan Feedback');
  await press(page, 'Delete survey');
  await press(page, 'Restore survey');
  // Answers in place of the video service, so the test needs no connection to it, and "Playing"
  // proves that the frame was loaded.
  await page.route('https://www.youtube.com/**', (route) =>
    route.fulfill({ contentType: 'text/html', body: 'Playing' }),
  );
  await press(page, 'Add picture or video');
  await page.getByLabel('Picture', { exact: true }).setInputFiles('public/logo.png');
  await expect(page.getByLabel('Image Address')).toHaveValue(/logo-/);
  await press(page, 'Add picture or video');
  await choose(page, 'Kind', 'Video');
  // The frame must get the address with /embed/ and the bare id abc, without the start time from
  // the link.
  await page.getByLabel('Video Link').fill('https://www.youtube.com/watch?v=abc&t=30s');
  await press(page, 'Save');
  await expect(page.getByText('Post Saved')).toBeVisible();
  await press(page, 'Next');
  await expect(page.frameLocator('iframe[src$="/embed/abc"]').getByText('Playing')).toBeVisible();

  const hana = await elsewhereAs('hana@demo.test', { at: '/main/posts' });
  const card = hana.locator('app-post-item', { hasText: 'New linen' });
  const draft = card.getByRole('textbox', { name: 'Comment' });
  // Left unsent while the same text arrives as a comment from the other user. Neither that nor the
  // attempt to leave the page may clear it.
  await draft.fill('Thanks');
  await page.getByRole('textbox', { name: 'Comment' }).fill('Thanks');
  await press(page, 'Send');
  await expect(page.getByRole('textbox', { name: 'Comment' })).toBeEmpty();
  await expect(card.locator('app-post-comment')).toContainText('Marcus Oyelaran');
  await hana.getByRole('link', { name: 'Task', exact: true }).click();
  await hana.getByRole('button', { name: 'Stay' }).click();
  await expect(draft).toHaveValue('Thanks');

  await press(card, 'Reply');
  await hana
    .getByRole('dialog')
    .getByRole('textbox')
    .fill('Gladly<img src=x onerror="document.title=1"><video src=x></video>');
  await press(hana.getByRole('dialog'), 'Send');
  await expect(hana.getByRole('dialog')).toBeHidden();
  await expect(page.locator('app-post-comment app-post-comment')).toContainText('Gladly');
  // Runs after the text of the reply has arrived, as a count of 0 would hold before that too. The
  // video of the post itself doesn't disturb it, being shown in a frame.
  await expect(page.locator('app-post-item').locator('[onerror], video')).toHaveCount(0);

  await press(card, 'Shift Plan Feedback');
  const sheet = hana.getByRole('dialog');
  // The End key moves the slider to its highest value, stored as the response 5 below.
  await sheet.getByRole('slider').press('End');
  await expect(sheet.getByRole('button', { name: 'Submit' })).toBeDisabled();
  await sheet.getByRole('radio', { name: 'No' }).check();
  const file = { name: 'plan.txt', mimeType: 'text/plain', buffer: Buffer.from('Mondays off') };
  // The first upload and the first submission fail, each with its own address in the message, so
  // the notices can be told apart.
  for (const address of ['**/upload/image/', '**/submitPostSurvey/']) {
    await hana.route(address, (route) => route.fulfill({ status: 500, json: { error: `No ${address}` } }), {
      times: 1,
    });
  }
  await sheet.getByLabel('File', { exact: true }).setInputFiles(file);
  await expect(hana.getByText('No **/upload/image/')).toBeVisible();
  await expect(sheet.getByText('plan.txt')).toBeHidden();
  // Resolves with the held request, which keeps the upload pending until continue() is called. In
  // the meantime "Submit" must stay disabled, or the answers could leave without the file.
  const uploading = new Promise<Route>((resolve) => void hana.route('**/upload/image/', resolve, { times: 1 }));
  await sheet.getByLabel('File', { exact: true }).setInputFiles(file);
  await expect(sheet.getByRole('button', { name: 'Submit' })).toBeDisabled();
  await (await uploading).continue();
  await expect(sheet.getByText('plan.txt')).toBeVisible();
  await press(sheet, 'Submit');
  await expect(hana.getByText('No **/submitPostSurvey/')).toBeVisible();
  // Sends the same answers once more without filling in anything again, so the failed attempt must
  // have kept them and the uploaded file.
  await press(sheet, 'Submit');
  await expect(hana.getByText('Survey submitted')).toBeVisible();
  // The array allows for one submission only, so the failed attempt must not have been stored.
  expect([...postSubmissions(server.local.store).all()]).toMatchObject([
    { answers: [{ response: 5 }, { response: 2 }, { additionalFile: expect.stringMatching(/^plan-/) }] },
  ]);
});
