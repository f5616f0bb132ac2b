/*
 * Lets the server carry out requests while the browser never learns the result, then checks that
 * the page neither loses input nor stores anything twice. Answers get lost in two ways: a proxy on
 * the connection, which the tests switch between states, and routes that fetch the answer and then
 * abort. A test usually loses one answer, waits for the page to admit its doubt, restores the
 * connection and tries again. The proof is in the server's store, where counts are compared
 * directly, without the page in between.
 */
import { type AddressInfo, connect, createServer, type Server, type Socket } from 'node:net';
import type { Page, Route } from '@playwright/test';

import { workflowRules } from '../server/areas/automation/workflow-rule.service.ts';
import { expenseLinks, expenses } from '../server/areas/expenses/expenses.service.ts';
import { guestMessages, guestWrites } from '../server/areas/guest-chat/guest-chat.service.ts';
import { invoiceItems, invoices, payments } from '../server/areas/invoices/invoices.service.ts';
import { paymentsInBooks } from '../server/areas/invoices/payments/pay.ts';
import { journeyOf } from '../server/areas/journey/journey.service.ts';
import { contactOf, contacts, stays } from '../server/areas/records/records.service.ts';
import { taskComments, tasks } from '../server/areas/tasks/tasks.service.ts';
import type { Store } from '../server/platform/store.ts';
import { minus, shownMoney } from '../src/app/shared/money/money.model.ts';
import { expect, LocalServer, test as base } from './console.ts';
import { button, choose } from './controls.ts';

/** A proxy between console and server. All requests arrive, but answers can be lost. */
class Line {
  /**
   * Both sockets of each pair, so that `become` and `close` can end them. A socket leaves the set
   * when it closes.
   */
  readonly #ends = new Set<Socket>();
  readonly #gate: Server;
  /** 'silent': no answers arrive, but the connection stays open. 'cut': the connection ends in the middle of the answer. */
  #state: 'open' | 'silent' | 'cut' = 'open';

  /**
   * Only prepares the proxy for the server at this port. It accepts connections after `open`.
   */
  constructor(port: number) {
    this.#gate = createServer((near) => {
      // Each connection from the browser gets its own one to the server, so ending one pair
      // doesn't touch the others.
      const far = connect(port, '127.0.0.1');
      for (const [end, other] of [
        [near, far],
        [far, near],
      ] as const) {
        this.#ends.add(end);
        // A socket error without a listener would end the test process. Nothing else is needed for
        // errors, because 'close' follows them and takes the other end down too. Destroying a
        // socket twice has no effect, so the two handlers don't chase each other.
        end.on('error', () => undefined).on('close', () => (this.#ends.delete(end), other.destroy()));
      }
      // Requests pass in every state. This is what makes the server act although the page hears
      // nothing.
      near.on('data', (request) => far.write(request));
      // The state is read for each piece of data, so a change also applies to connections that are
      // already open. When silent, the data is still read and then dropped.
      far.on('data', (answer) => {
        if (this.#state === 'open') near.write(answer);
        // Sends a part of the answer. Without any part, the browser would repeat the request by itself.
        else if (this.#state === 'cut') near.end(answer.subarray(0, -2));
      });
    });
  }

  get address(): string {
    // Valid only after `open` has finished, because the port isn't known before.
    return `http://127.0.0.1:${(this.#gate.address() as AddressInfo).port}`;
  }

  /**
   * Port 0 lets the system choose a free port, so tests that run side by side don't collide.
   */
  open = () => new Promise<void>((done) => this.#gate.listen(0, '127.0.0.1', done));

  /**
   * Going back to 'open' ends all connections, even idle ones. Requests that were still waiting
   * fail at that moment, and later ones use new connections.
   */
  become(state: 'open' | 'silent' | 'cut'): void {
    this.#state = state;
    // The lost answers never arrive, so their connections are closed.
    if (state === 'open') for (const end of this.#ends) end.destroy();
  }

  close(): void {
    // `close` only stops new connections and would wait for the present ones, so these are
    // destroyed as well.
    this.#gate.close();
    for (const end of this.#ends) end.destroy();
  }
}

/**
 * A local server that gives out the address of the line, so whoever asks for its address talks to
 * it through the proxy.
 */
class DistantServer extends LocalServer {
  line: Line | undefined;

  override get address(): string {
    // Before there is a line, this is the real address. The fixture relies on that to find the
    // port to which the line connects.
    return this.line?.address ?? super.address;
  }
}

/**
 * Replaces the `server` fixture for the tests in this file.
 */
const test = base.extend<{ server: DistantServer }>({
  // Playwright insists on a destructuring pattern as the first parameter, even if no other fixture
  // is used.
  server: async ({}, use, info) => {
    const server = new DistantServer(info.outputPath('data'));
    await server.start();
    // The real address is read before the line is assigned. Afterwards, `server.address` would
    // lead back to the proxy itself.
    server.line = new Line(Number(new URL(server.address).port));
    await server.line.open();
    await use(server);
    // The line goes first, so no connection through it is left when the server stops.
    server.line.close();
    await server.stop();
  },
});

const doubt = "The server didn't answer. Please check whether it worked before you try again.";
const lookFirst = async (page: Page) => {
  // This button has the focus, so that an impatient Enter doesn't send the request again.
  await expect(button(page, 'Look first')).toBeFocused();
  // Waiting for the new tab has to begin before the key is pressed, or a tab that opens quickly
  // would be missed.
  const [tab] = await Promise.all([page.waitForEvent('popup'), page.keyboard.press('Enter')]);
  return tab;
};

test('a message, a guest and a task whose replies were lost are stored once, and their input is kept', async ({
  page,
  context,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  const stay = stays(store).find(({ statusFlag }) => statusFlag === 2)!;
  guestWrites(server.local, stay, 'Where is my taxi?');
  await signedInAs('manager@demo.test', { at: `/main/records/guest/${stay.id}` });
  await button(page.getByRole('article', { name: 'Chat' }), 'Reply').click();
  // Tabs of the same context share the session, so they need no sign-in of their own.
  const [guest, task] = [await context.newPage(), await context.newPage()];
  await guest.goto('/main/guest-manager/new');
  await guest.getByLabel('First Name').fill('Greta');
  await guest.getByLabel('Last Name').fill('Lost');
  await task.goto('/main/task');
  await task
    .getByRole('link', { name: /New task/i })
    .first()
    .click();
  await choose(task, 'Template', 'Room inspection');
  await button(task, 'Fill Task').click();
  await task.getByRole('combobox', { name: 'Room' }).fill('L102');
  await task.getByRole('option', { name: /L102/ }).click();
  await task.getByLabel('Issue').fill('Lamp is out');
  const box = page.getByPlaceholder('Enter Chat');
  await box.fill('Your taxi waits');

  // Everything is filled in by now, since the template and the room options need answers from the
  // server. From here on, three different requests lose their answers at once.
  server.line!.become('silent');
  await page.keyboard.press('Enter');
  // The message leaves the box at once and comes back below when no confirmation arrives, so the
  // text isn't lost.
  await expect(box).toBeEmpty();
  await button(guest, 'Submit').click();
  await button(task, 'Add Task').click();
  await expect(page.getByText("hasn't confirmed this")).toBeVisible();
  await expect(box).toHaveValue('Your taxi waits');
  // The connection is still silent here, so the forms have to give up waiting by themselves.
  for (const form of [guest, task]) await expect(form.getByText(doubt)).toBeVisible();

  server.line!.become('open');
  // Nobody sends the message again. With the connection back, the page itself has to find out that
  // it was stored and clear the box.
  await expect(box).toBeEmpty();
  await expect(page.getByRole('article', { name: 'Chat' })).toContainText('Your taxi waits');
  // The second attempt leads to a question instead of a request. Looking in another tab leaves the
  // form and its input as they are.
  await button(guest, 'Submit').click();
  await lookFirst(guest);
  await expect(guest.getByLabel('Last Name')).toHaveValue('Lost');
  await button(task, 'Add Task').click();
  const board = await lookFirst(task);
  await expect(board.getByRole('article').filter({ hasText: 'Lamp is out' })).toBeVisible();

  // One entry each: none would mean that a request never arrived, two that it was carried out
  // again.
  expect(guestMessages(store).by('text', 'Your taxi waits')).toHaveLength(1);
  expect(contacts(store).by('lastName', 'Lost')).toHaveLength(1);
  expect(tasks(store).by('issueDesc', 'Lamp is out')).toHaveLength(1);
});

test('an invoice item and a payment whose replies were lost are stored once', async ({ page, server, signedInAs }) => {
  const { store } = server.local;
  // The total has to exceed the two payments of 5 and 7, so that something is left to pay after
  // the first.
  const { id } = invoices(store).find(({ paid, total }) => !paid && total > 50)!;
  // Loses the answers during one action. The line opens only after the doubt is shown, because
  // opening it earlier could let the answer through.
  const cut = async (act: () => Promise<void>) => {
    server.line!.become('cut');
    await act();
    await expect(page.getByText(doubt).first()).toBeVisible();
    server.line!.become('open');
  };
  await signedInAs('manager@demo.test', { at: `/main/invoices/${id}` });
  const form = page.getByRole('form', { name: 'Payment', exact: true });
  await choose(page, 'Payment Method', 'Cash');
  await form.getByLabel('Amount').fill('5');
  await cut(() => button(page, 'Pay Invoice').click());
  await button(page, 'Pay Invoice').click();
  const invoice = await lookFirst(page);
  await expect(invoice.locator('app-past-payments')).toContainText('$5.00');
  expect(payments(store).by('invoiceId', id)).toHaveLength(1);

  await page.goto('/main/invoices');
  await page.getByLabel('Filter Invoices').fill(String(id));
  await button(page, `Pay invoice ${id}`).click();
  await choose(page, 'Payment Method', 'Cash');
  await page.getByLabel('Amount').fill('7');
  await cut(() => button(page, 'Pay Amount').click());
  const { total } = invoices(store).get(id)!;
  // What is left after 5 + 7: of a total of 100, this is 88. Had the second payment been stored
  // twice, the list would show 81 instead.
  const rest = page.getByRole('cell', { name: shownMoney(minus(total, 12)) });
  // The list is requested again automatically, but only for a limited time.
  await expect(rest.or(button(page, 'Try again'))).toBeVisible();
  // If the automatic requests gave up before the line was open again, the button takes over.
  // Either way, the rest has to appear.
  if (await rest.isHidden()) await button(page, 'Try again').click();
  await expect(rest).toBeVisible();
  await expect(page.getByLabel('Amount')).toHaveValue('');

  await page.goto('/main/invoices/items');
  await button(page, 'New Item').click();
  const dialog = page.getByRole('dialog');
  const stay = stays(store).find((stay) => stay.statusFlag === 2 && Boolean(contactOf(store, stay).email))!;
  await dialog.getByLabel('Assigned Record').fill(stay.confirmationNumber);
  await page.getByRole('option', { name: stay.arrival.slice(0, 4) }).click();
  await dialog.getByLabel('From Template').click();
  await page.getByRole('option', { name: 'Nightly Room Charge' }).click();
  await button(page, 'Apply').click();
  // Waits for the template's price and for a total that doesn't start with zero, so that the item
  // isn't saved half filled.
  await expect(dialog.getByRole('textbox', { name: 'Price', exact: true })).toHaveValue('149.00');
  await expect(dialog.getByRole('group', { name: 'All charges' })).toContainText(/Total:\s*[1-9]/);
  // Counted just before saving, so the sum at the end shows exactly one new item after two presses
  // of 'Save'.
  const before = invoiceItems(store).size;
  await cut(() => button(page, 'Save').click());
  await button(page, 'Save').click();
  await lookFirst(page);
  expect(invoiceItems(store).size).toBe(before + 1);
});

test('the file of a comment is stored once, even if the replies to its upload and to the comment were lost', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  const { id } = tasks(store).by('issueDesc', 'Clean before the early arrival')[0]!;
  await signedInAs('manager@demo.test', { at: `/main/task/${id}` });
  await page.getByRole('tab', { name: 'Log' }).click();
  await page.getByLabel('New Comment').fill('This is the stain');
  await page.getByLabel('File', { exact: true }).setInputFiles('public/logo.png');
  // Each handler serves one upload, so every attempt below has to register its own.
  const onUpload = (answer: (route: Route) => Promise<void>) => page.route('**/upload/file/', answer, { times: 1 });
  // The upload reaches the server, but the page sees a failed connection. The comment must not be
  // sent after that, which the count of 0 confirms.
  await onUpload(async (route) => {
    await route.fetch();
    await route.abort();
  });
  await button(page, 'Add Comment').click();
  await expect(
    page.getByText("The server can't be reached. Please check your connection and try again."),
  ).toBeVisible();
  expect(taskComments(store).by('taskId', id)).toHaveLength(0);

  // The order matters. The upload's answer is fetched while the line is open, then the line falls
  // silent, and the page gets the answer straight from the route. So it is the comment, sent next,
  // whose answer is lost. Silencing the line first would lose the upload's answer instead.
  await onUpload(async (route) => {
    const response = await route.fetch();
    server.line!.become('silent');
    await route.fulfill({ response });
  });
  await button(page, 'Add Comment').click();
  await expect(button(page, 'Sending…')).toBeVisible();
  await expect(page.getByText(doubt)).toBeVisible();
  server.line!.become('open');
  await button(page, 'Add Comment').click();
  const task = await lookFirst(page);
  await task.getByRole('tab', { name: 'Log' }).click();
  // The file was sent twice, yet the comment shows it once.
  await expect(task.getByRole('img', { name: 'logo.png' })).toHaveCount(1);
  await expect(page.getByLabel('New Comment')).toHaveValue('This is the stain');
  await expect(page.getByText('logo.png')).toBeVisible();
  expect(taskComments(store).by('taskId', id)).toHaveLength(1);
});

test('on a bad connection, a list loads completely and shows the result of a merge whose reply was lost', async ({
  page,
  signedInAs,
}) => {
  // Remembers each question by address and body. The first attempt is aborted before it reaches
  // the server, and the same question passes the second time. The same address with another body
  // counts as new and fails once too.
  const lost = new Set<string>();
  await page.route(/\/(get|fetch|check)\w*/i, (route) => {
    const request = route.request();
    const question = `${request.url()} ${request.postData()}`;
    if (lost.has(question)) return route.continue();
    lost.add(question);
    return route.abort();
  });
  await signedInAs('manager@demo.test', { at: '/main/records/2/list' });
  const heading = page.getByRole('heading', { name: /^Guest List \(\d+\)/ });
  await expect(heading).toBeVisible();
  // The number in the heading: 'Guest List (57)' gives 57.
  const total = Number(/\d+/.exec(await heading.innerText())![0]);
  // Two guests are selected and one of them takes in the other, so the list has to shrink by
  // exactly one.
  for (const place of [0, 1])
    await page
      .getByRole('checkbox', { name: /^Select/ })
      .nth(place)
      .check();
  await button(page, 'Merge Guests').click();
  await choose(page, 'Merge other Guests into', /HR\d+/);
  // Every answer to the merge is lost, so only the list, loaded again, can show that it worked.
  await page.route('**/mergeGuestRecords/', (route) => route.fetch().then(() => route.abort()));
  await button(page, 'Submit').click();
  await button(page, 'Yes').click();
  await expect(page.getByText(doubt)).toBeVisible();
  // `includeHidden` finds the heading even while something in front keeps it out of the
  // accessibility tree.
  await expect(page.getByRole('heading', { name: `Guest List (${total - 1})`, includeHidden: true })).toBeVisible();
});

/** The server carries out the request, but its answer is lost. */
const loseAnswer = (page: Page, address: string, times?: number) =>
  page.route(address, (route) => route.fetch().then(() => route.abort()), { times });

/**
 * A request that has to take effect exactly once, with the way to its page, the action that sends
 * it and the count that shows its effect.
 */
interface Deed {
  what: string;
  address: string;
  /**
   * Takes the store because some addresses depend on the ids in its data.
   */
  at: (store: Store) => string;
  act: (page: Page) => Promise<void>;
  /**
   * Must grow by exactly one through `act`, so it counts what the request creates.
   */
  count: (store: Store) => number;
}

const deeds: Deed[] = [
  {
    what: "a schedule's expense",
    address: '**/getRecordsForExpenseSchedules',
    at: (store) => `/main/records/guest/${expenseLinks(store).get(1)!.customerguestinstanceId}`,
    async act(page) {
      await page
        .getByRole('button', { name: /Expenses/ })
        .first()
        .click();
      await button(page, 'Schedule Expenses').click();
      await button(page, 'Create Expense').click();
    },
    count: (store) => expenses(store).size,
  },
  {
    what: 'a payment from the accounting system',
    address: '**/getQBPayment',
    // The condition is true for every entry, so this takes the first one found.
    at: (store) => `/main/invoices/${paymentsInBooks(store).find(() => true)!.invoiceId}`,
    act: (page) => button(page, 'Get QB Payment').click(),
    count: (store) => payments(store).size,
  },
  {
    what: 'an imported mail',
    address: '**/importEmail',
    at: () => '/main/records/contact/42',
    act: (page) =>
      page.getByLabel('Gmail file').setInputFiles({
        name: 'offer.eml',
        mimeType: 'message/rfc822',
        buffer: Buffer.from('Subject: Offer\n\nHello'),
      }),
    // The same contact as in the address above, or the count wouldn't see the imported mail.
    count: (store) => journeyOf(store, ['contact', 42]).length,
  },
];

// Makes one test per entry, each with its own server and store.
for (const { what, address, at, act, count } of deeds) {
  test(`${what} is there once, and nobody is told that it isn't`, async ({ page, server, signedInAs }) => {
    const { store } = server.local;
    await signedInAs('admin@demo.test', { at: at(store) });
    // Without a limit, repeated requests lose their answers too. If the page sent the request
    // again by itself, the server would carry it out again and the count would show it.
    await loseAnswer(page, address);
    const before = count(store);
    await act(page);
    await expect(page.getByText(doubt)).toBeVisible();
    // No waiting is needed: the route aborts only after the server has answered, and the doubt
    // appears after that.
    expect(count(store)).toBe(before + 1);
  });
}

test('a switch shows the stored state, and its newest position is kept', async ({ page, server, signedInAs }) => {
  const rules = workflowRules(server.local.store);
  await signedInAs('admin@demo.test', { at: '/main/automation' });
  // Pairs each switch on the page with a function that reads the stored state anew on every call.
  const [welcome, other] = ['Welcome message when a guest checks in', 'Cleaning task when a guest checks out'].map(
    (name) => ({
      shown: page.getByRole('article', { name }).getByRole('switch', { name: `Active: ${name}`, exact: true }),
      stored: () => Boolean(rules.by('transactionworkflowname', name)[0]!.active),
    }),
  );
  // Loses one answer only, so a repeated request gets through.
  const lose = () => loseAnswer(page, '**/toggleWorkflowRuleActive', 1);

  await lose();
  await welcome!.shown.click();
  // Makes sure that the server has carried out the first click before the second one follows.
  await expect.poll(welcome!.stored).toBe(false);
  // The newest wish is 'active' now. A late repetition of the first request would switch the rule
  // off again.
  await welcome!.shown.click();
  await expect(page.getByText('Rule Activated')).toBeVisible();
  // This answer is lost too, so the request is repeated. If the first, outdated request was still repeated, that would happen
  // before.
  await lose();
  await other!.shown.click();
  await expect(page.getByText('Rule Deactivated')).toBeVisible();
  // The welcome rule went off and on again, the other one only off.
  expect([welcome!.stored(), other!.stored()]).toEqual([true, false]);
  await expect(welcome!.shown).toBeChecked();
  await expect(other!.shown).not.toBeChecked();
});

test('an automation rule whose reply was lost is saved again without a question', async ({ page, signedInAs }) => {
  await signedInAs('admin@demo.test', { at: '/main/automation/rule/1' });
  await loseAnswer(page, '**/saveWorkflowEngineRule', 1);
  await button(page, 'SAVE').click();
  await expect(page.getByText("The server can't be reached.")).toBeVisible();
  // Saving the same rule again overwrites it and creates nothing new, so it goes through without
  // 'Look first'.
  await button(page, 'SAVE').click();
  await expect(page.getByText('Workflow Rule Saved')).toBeVisible();
});
