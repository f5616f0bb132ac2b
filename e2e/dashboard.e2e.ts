/*
 * Drives the rooms dashboard in a real browser and compares what it shows with the records in the
 * server's store. The tests work from two sides: they click and type in the page, and they change
 * or read records through the server's own services, without going through the page. Because the
 * page and the store catch up with each other only after a moment, results are polled or awaited
 * instead of read once. Where a request has to fail or be observed, the route or the waiting is
 * set up before the action that sends it.
 */
import { options } from '../server/areas/records/options.service.ts';
import { announceChange } from '../server/areas/records/announce.service.ts';
import { contactOf, personName, stays } from '../server/areas/records/records.service.ts';
import { rooms } from '../server/areas/rooms/rooms.service.ts';
import { StayStatus } from '../src/app/records/stay-status.model.ts';
import { expect, test } from './console.ts';
import { button, choose } from './controls.ts';

test('a stay is shown on the right days in another time zone, and periods, filters and views are stored for the user', async ({
  server,
  elsewhereAs,
}) => {
  const { store } = server.local;
  // The window starts on 30 March and shows seven days, so this stay begins on its second day and
  // ends on its fifth, inside the window on both sides. By New Zealand's usual rule the clocks
  // also change during it, on Sunday 1 April.
  const stay = stays(store).update(1, { arrival: '2040-03-31', departure: '2040-04-03', statusFlag: 2 });
  const at = '/main/dashboard/rooms;startDate=2040-03-30';
  const page = await elsewhereAs('manager@demo.test', { at, timezoneId: 'Pacific/Auckland' });

  // The search leaves one row, because the measuring below needs exactly one bar: boundingBox
  // fails if its locator matches several elements.
  await page.getByRole('textbox', { name: 'Search' }).fill(personName(contactOf(store, stay)));
  await expect(page.locator('app-dashboard-row')).toHaveCount(1);
  // Turns the left and right edge of the bar into hours since the start of the window. The edges
  // are taken as fractions of the width of all seven days, 168 hours, so the result doesn't depend
  // on the size of the browser window, and rounding absorbs fractions of a pixel.
  const barHours = async () => {
    const [bar, days] = [(await page.locator('.section').boundingBox())!, (await page.locator('.days').boundingBox())!];
    return [bar.x, bar.x + bar.width].map((x) => Math.round(((x - days.x) / days.width) * 7 * 24));
  };
  // 39 is 24 + 15, so the bar starts at 15:00 on 31 March. 107 is 4 × 24 + 11, so it ends at 11:00
  // on 3 April. A shift by the user's time zone would change both numbers.
  await expect.poll(barHours).toEqual([39, 107]);
  // With the search gone, the single row expected after the filter below is due to the filter.
  await button(page, 'Clear').click();

  await choose(page, 'Period', 'Custom days');
  // 0 lies just below the accepted range of 1 to 366. The message must appear, and the 10 entered
  // next must still be accepted.
  await page.getByLabel('Custom # of Days').fill('0');
  await page.keyboard.press('Enter');
  await expect(page.getByText('Enter 1 to 366 days')).toBeVisible();
  await page.getByLabel('Custom # of Days').fill('10');
  await page.keyboard.press('Enter');
  // Moves by the length of the period: 30 March plus 10 days is 9 April.
  await button(page, 'Forward').click();
  await expect(page).toHaveURL(/startDate=2040-04-09$/);
  await page.goBack();
  // Both ends are counted, so ten days from 30 March end on 8 April. Going back restores the start
  // but keeps the custom length.
  await expect(page.getByText('Mar 30 – Apr 8, 2040')).toBeVisible();

  await button(page, 'Filter').click();
  await choose(page, 'Show Rooms with', 'Guests Arriving Within Range');
  await expect(page.getByText('Unsaved changes')).toBeHidden();
  await button(page, 'Submit').click();
  // The stay arrives on 31 March, within the ten days shown, so its row remains.
  await expect(page.locator('app-dashboard-row')).toHaveCount(1);
  await button(page, 'Views').click();
  await button(page, 'Save As New View').click();
  await page.getByRole('textbox', { name: 'Name' }).fill('Coming');
  await button(page, 'Save').click();
  await expect(button(page, 'Coming')).toBeVisible();
  // Reloading drops all that the page holds in memory, so the view can only come back from where
  // it was stored.
  await page.reload();
  await expect(button(page, 'Coming')).toBeVisible();

  await button(page, 'Configuration').click();
  await page.getByRole('dialog').getByRole('checkbox').first().click();
  await button(page, 'Use').click();
  // Use applies the changed configuration to the page without writing it into the view, and the
  // message says so.
  await expect(page.getByText('"Coming" still has its saved settings')).toBeVisible();

  await page.getByRole('link', { name: personName(contactOf(store, stay)) }).click();
  await expect(page).toHaveURL(/records\/guest\/1/);
});

test('selected units become the options of a new lead and get a task', async ({ page, server, signedInAs }) => {
  const { store } = server.local;
  await signedInAs('manager@demo.test', { at: '/main/dashboard' });
  // Is called again at the end, for the task. Checking a box that is already ticked changes
  // nothing, so it doesn't matter what the quote has left of the selection.
  const tick = async () => {
    for (const unit of ['B101', 'B102']) await page.getByRole('checkbox', { name: `Select ${unit}` }).check();
  };
  await tick();
  await button(page, 'Quote').click();
  await button(page, 'No').click();
  await expect(page.getByLabel('First Name')).toBeFocused();
  await expect(page.getByText('Unsaved changes')).toBeHidden();
  await page.getByLabel('First Name').fill('Quinn');
  await page.getByLabel('Last Name').fill('Quoted');
  // The waiting starts before Enter is pressed. Otherwise the request could be over before
  // anything listens for it.
  const offer = page.waitForRequest('**/deals/saveDeal/');
  await page.getByLabel('Last Name').press('Enter');
  // The date must be sent as a full UTC time with milliseconds, in the form that toISOString
  // writes, and not as a local date.
  expect((await offer).postDataJSON()).toMatchObject({ openedDate: expect.stringMatching(/\.\d{3}Z$/) });

  const quote = page.getByRole('dialog', { name: 'Send Quote' });
  await expect(quote.getByText('Quoted')).toBeVisible();
  await expect(quote.getByRole('listitem')).toHaveCount(2);
  await quote.getByRole('button', { name: /^B101 - / }).click();
  const rate = quote.getByRole('textbox', { name: 'Lease Rate' });
  await rate.fill('2500');
  await button(page, 'Submit').click();
  await expect(quote.getByText('Unsaved')).toBeHidden();
  await rate.fill('2600');
  // Plays the colleague. The page last saved 2500 and now holds 2600, while the store gets 2400,
  // so the next submit meets a value it doesn't know. The option can be found by 2500 only because
  // the first submit has been waited for.
  options(store).update(options(store).by('estimatedSize', 2500)[0]!.id, { estimatedSize: 2400 });
  await button(page, 'Submit').click();
  await expect(quote.getByText('Somebody else has just saved Lease Rate')).toBeVisible();
  await button(page, 'Show what is stored').click();
  await expect(rate).toHaveValue('2400');
  const lead = [...stays(store).all()].at(-1)!;
  // Reads the options of the lead straight from the store, as index, room number and rate. The
  // default sort compares the rows as text, which puts them in order of their index while it has
  // one digit.
  const offered = () =>
    options(store)
      .by('stayId', lead.id)
      .map(({ roomId, dealIndex, estimatedSize }) => [
        dealIndex,
        rooms(store).get(roomId!)!.LocationNumber,
        estimatedSize,
      ])
      .sort();
  await button(page, 'Move B102').press('ArrowUp');
  // B102 has moved to the front. Its rate is null because one was entered for B101 only.
  await expect.poll(offered).toEqual([
    [0, 'B102', null],
    [1, 'B101', 2400],
  ]);
  await button(page, 'Delete B102').click();
  await button(page, 'Yes').click();
  await expect.poll(offered).toHaveLength(1);
  await button(page, 'Close').click();
  await expect(page.getByRole('link', { name: /^Quinn Quoted, .*Open option/ })).toHaveCount(1);

  await tick();
  await button(page, 'Task').click();
  await expect(page).toHaveURL(/task\/new$/);
});

test("an open dashboard shows the changes of colleagues, and keeps its rows and selection while the server doesn't answer", async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  // Updates the stay and announces it to the open pages, as a colleague's change would be. The
  // update before signing in needs no announcement, since the page loads it anyway.
  const change = (statusFlag: number) => announceChange(server.local, [stays(store).update(1, { statusFlag })]);
  stays(store).update(1, { arrival: '2040-03-31', departure: '2040-04-03', statusFlag: StayStatus.reserved });
  await signedInAs('manager@demo.test', { at: '/main/dashboard/rooms;startDate=2040-03-30' });
  const name = personName(contactOf(store, stays(store).get(1)!));
  const bar = (status: string) => page.getByRole('link', { name: new RegExp(`^${name}, .*${status}`) });
  await expect(bar('Reserved')).toBeVisible();
  await page.getByRole('checkbox', { name: 'Select B101' }).check();

  const refused = page.waitForResponse('**/getDashboard');
  // Only the next loading of the dashboard fails. Later ones reach the server again.
  await page.route('**/getDashboard', (route) => route.fulfill({ status: 500 }), { times: 1 });
  change(StayStatus.checkedIn);
  // The second change must wait for the failed answer. Otherwise one request could serve both
  // changes, and the page would never have to recover.
  await refused;
  change(StayStatus.checkedOut);
  await expect(bar('Checked Out')).toBeVisible();
  await expect(page.getByRole('checkbox', { checked: true })).toHaveCount(1);
});

test('the number of free rooms is shown only after the available rooms are known', async ({ page, signedInAs }) => {
  // Within this test the name stands for an address pattern and hides the imported service.
  const rooms = '**/fetchAllCustomerRooms2/**';
  await page.route(rooms, (route) => route.abort());
  await signedInAs('manager@demo.test', { at: '/main/dashboard/rooms' });
  const failure = page.getByRole('alert').filter({ hasText: 'free rooms' });
  await expect(failure).toBeVisible();
  // While the rooms are unknown the place stays empty, so that no wrong number is shown.
  await expect(page.locator('.free')).toHaveText('');
  await page.unroute(rooms);
  await button(page, 'Try again').click();
  await expect(page.locator('.free')).toHaveText(/\d/);
  await expect(failure).toBeHidden();
});

test('the keyboard reaches units that are not drawn yet, and a selection stays with its unit', async ({
  page,
  signedInAs,
}) => {
  await signedInAs('manager@demo.test', { at: '/main/dashboard' });
  const first = page.getByRole('checkbox', { name: 'Select B101' });
  // Waits for the focus after each key press, since the next row may have to be drawn before it
  // can take the focus.
  const walk = async (key: string, rows: number[]) => {
    for (const row of rows) {
      await page.keyboard.press(key);
      await expect(page.locator(`[aria-rowindex="${row}"] input`)).toBeFocused();
    }
  };
  // The row numbers 2 to 35, where B101 is in row 2. Going down covers 3 to 35, and going up
  // covers 34 to 2, so the walk ends where it began.
  const rows = Array.from({ length: 34 }, (_, index) => index + 2);
  // Until the buttons are drawn, there are no rows below the window, and the keyboard can't reach them.
  await button(page, 'Add Guest to B101').waitFor();
  await first.check();
  await walk('ArrowDown', rows.slice(1));
  // The row of B101 has been removed from the page by now. No other row may show its tick, as
  // could happen if the selection belonged to a position.
  await expect(first).toHaveCount(0);
  await expect(page.getByRole('checkbox', { checked: true })).toHaveCount(0);
  await walk('ArrowUp', rows.toReversed().slice(1));
  await expect(first).toBeChecked();

  // The Tab key stops only once in the grid, at the control that had the focus last.
  await page.keyboard.press('ArrowRight');
  await expect(button(page, 'Add Guest to B101')).toBeFocused();
  await page.keyboard.press('Shift+Tab');
  await expect(page.getByRole('grid').locator(':focus')).toHaveCount(0);
  await page.keyboard.press('Tab');
  await expect(button(page, 'Add Guest to B101')).toBeFocused();
});

test('the card of a stay stays inside the window while sub tenants are added', async ({ page, signedInAs }) => {
  await signedInAs('manager@demo.test', { at: '/main/dashboard' });
  await page
    .getByRole('button', { name: /^Details of/ })
    .nth(4)
    .click();
  const card = page.getByRole('dialog');
  const children = card.getByRole('combobox', { name: 'Add Child Record(s)' });
  await children.press('Enter');
  // The list stays open between the clicks, so five records are picked in one go. The Escape after
  // it closes the list but must leave the card open.
  for (const place of [0, 1, 2, 3, 4]) await page.getByRole('option').nth(place).click();
  await page.keyboard.press('Escape');
  await button(card, 'SUBMIT').click();
  await expect(card.getByRole('button', { name: /^Remove/ })).toHaveCount(5);
  // A ratio of 1 demands that the whole field is in view, although five entries have been added to
  // the card.
  await expect(children).toBeInViewport({ ratio: 1 });
});

test('the dashboard keeps its scroll position for users who come back, and starts at the top when it is opened anew', async ({
  page,
  signedInAs,
}) => {
  await signedInAs('manager@demo.test', { at: '/main/dashboard' });
  const timeline = page.locator('app-timeline');
  await expect(page.locator('app-dashboard-row').first()).toBeVisible();
  await timeline.hover();
  await page.mouse.wheel(0, 900);
  const place = () => timeline.evaluate(({ scrollTop }) => scrollTop);
  await expect.poll(place).toBeGreaterThan(500);
  const before = await place();
  await page.locator('app-dashboard-row .section.long a').nth(4).click();
  await expect(page).toHaveURL(/records/);
  await expect(timeline).toBeHidden();
  await page.goBack();
  // The position can be restored only when there are rows to scroll, so they are awaited first.
  await expect(page.locator('app-dashboard-row').first()).toBeVisible();
  await expect.poll(place).toBe(before);
  for (const name of ['Arrivals', 'Dashboard'])
    await page.getByRole('navigation').getByRole('link', { name, exact: true }).click();
  // A timeline without rows would also stand at 0, so the check counts only once the rows are
  // there.
  await expect(page.locator('app-dashboard-row').first()).toBeVisible();
  await expect.poll(place).toBe(0);
});
