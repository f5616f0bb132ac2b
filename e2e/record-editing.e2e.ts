/*
 * Drives the record pages in a real browser and compares what they show with what the server has
 * stored. Each test starts signed in at the front desk, and some then sign in again or open a
 * second page for another user. Most take the store from `server.local`, prepare a stay or contact
 * in it before the page loads, act through the form, and read the store again. Because saving is
 * asynchronous, they first wait for something visible, or poll, before they trust a stored value.
 * The small helpers at the top find fields by their accessible names, so a renamed label breaks
 * them.
 */
import type { Page } from '@playwright/test';

import { labels } from '../server/areas/labels/labels.service.ts';
import { contacts, personName, stays } from '../server/areas/records/records.service.ts';
import { dayPlus, shownDay, todayOf } from '../server/platform/days.ts';
import { expect, test } from './console.ts';
import { button, choose as chooseOption, pause, withoutPreloading } from './controls.ts';

// Summer time ends during the stays below.
test.use({ timezoneId: 'America/New_York' });

/**
 * A locator is evaluated anew at each use, so the same expression works before and after a save or
 * a reload.
 */
const facts = (page: Page) => page.locator('app-record-header dl');
/**
 * The typed text narrows the list, then the option is clicked. The option's name is matched as a
 * substring, so the text must fit a single option, or Playwright refuses the click.
 */
const choose = async (page: Page, field: string, text: string) => {
  await page.getByRole('combobox', { name: field, exact: true }).fill(text);
  await page.getByRole('option', { name: text }).click();
};
/**
 * `exact` is needed because "Save status" would match "Save" as well.
 */
const save = (page: Page) => page.getByRole('button', { name: 'Save', exact: true }).click();

/**
 * Returns right after the click on "SUBMIT", without waiting for a result. The caller has to
 * assert the outcome, which is the page of the new stay or a question about a taken room.
 */
async function enterStay(page: Page, lastName: string, room: string, arrival: string, nights: number) {
  await page.getByRole('link', { name: 'New record in Arrivals' }).click();
  await page.getByLabel('First Name').fill('Greta');
  await page.getByLabel('Last Name').fill(lastName);
  await choose(page, 'Room', room);
  await page.getByLabel('Arrived On').fill(arrival);
  await page.getByLabel('Number of Nights').fill(String(nights));
  await page.getByRole('button', { name: 'SUBMIT' }).click();
}

test.beforeEach(async ({ signedInAs }) => {
  await signedInAs('frontdesk@demo.test');
});

test('a guest calls, gets a room for five nights, moves to another one and leaves a day early', async ({ page }) => {
  // Five nights from Oct 31 end on Nov 5. The night of Nov 3 has 25 hours in New York, so adding 5
  // × 24 hours to midnight would end at 23:00 on Nov 4, one day short.
  await enterStay(page, 'Halvorsen', 'L101', '10/31/2030', 5);
  await expect(facts(page)).toContainText('L101');
  await expect(facts(page)).toContainText('Oct 31 – Nov 5, 2030');

  await page.getByRole('button', { name: 'Primary View Details' }).click();
  await choose(page, 'Room', 'L103');
  await save(page);
  await expect(facts(page)).toContainText('L103');

  await page.getByLabel('Number of Nights').fill('4');
  // The departure follows the number of nights before anything is saved: Oct 31 plus 4 nights is
  // Nov 4.
  await expect(page.getByLabel('Departing On')).toHaveValue('11/04/2030');
  await save(page);
  await expect(facts(page)).toContainText('Oct 31 – Nov 4, 2030');
  // After a reload, the header can't be showing values left over in the page, so this proves that
  // both changes were stored.
  await page.reload();
  await expect(facts(page)).toContainText('Oct 31 – Nov 4, 2030');
  await expect(facts(page)).toContainText('L103');
});

for (const arrival of ['late', 'not at all'])
  test(`a returning guest who is entered as a new one is recognised, even if the code of "Results" arrives ${arrival}`, async ({
    page,
    server,
  }) => {
    const { store } = server.local;
    // Recognition needs someone who is already stored with a mobile number and has at least one
    // stay.
    const known = contacts(store).find(
      ({ id, MobilePhone }) => !!MobilePhone && !!stays(store).by('contactId', id)[0],
    )!;
    const isMissing = arrival !== 'late';
    await withoutPreloading(page);
    // The script is recognised by a text inside it, because its file name isn't known here. That
    // is why each script is fetched in full before the handler decides what to do with it.
    await page.route('**/*.js', async (route) => {
      const response = await route.fetch();
      if ((await response.text()).includes('app-notification-list')) {
        // An aborted request makes the import fail, as it would if the file could not be loaded.
        if (isMissing) return route.abort();
        // On a slow connection, it arrives after the page of the guest.
        await page.waitForURL(/guest\/\d+$/);
      }
      // Passes on the response that was already fetched, so scripts without that text arrive
      // unchanged.
      await route.fulfill({ response });
    });
    // Scripts that were loaded before the route was set are requested again, and now go through
    // the handler.
    await page.reload();
    await page.getByRole('link', { name: 'New record in Arrivals' }).click();
    await page.getByLabel('First Name').fill(known.firstName);
    await page.getByLabel('Last Name').fill(known.lastName);
    // A leading "+1 " is left out, so the guest must be found although the number is typed
    // differently from how it is stored.
    await page.getByLabel('Mobile Phone', { exact: true }).fill(known.MobilePhone!.replace('+1 ', ''));
    await page.getByRole('button', { name: 'SUBMIT' }).click();
    // Without the code of the dialog, the same message has to appear in a snack bar instead.
    const results = isMissing ? page.locator('mat-snack-bar-container') : page.getByRole('dialog', { name: 'Results' });
    await expect(results).toContainText(`${personName(known)} is already a contact`);
    await expect(page).toHaveURL(/guest\/\d+$/);
    // Waits for handlers that are still running, so that none of them touches the page after the
    // test has ended.
    await page.unrouteAll({ behavior: 'wait' });
  });

test('a copied reservation belongs to the same guest and has all fields of the original', async ({ page, server }) => {
  const { store } = server.local;
  const row = page.locator('app-contact-record').first();
  // The id is the last part of the link: a path that ends in "/guest/42" gives 42.
  const first = stays(store).get(Number((await row.locator('a.opens').getAttribute('href'))!.split('/').at(-1)))!;
  await row.getByRole('button', { name: 'Actions' }).click();
  await page.getByRole('button', { name: 'Copy Reservation' }).click();
  await expect(page.getByRole('heading', { name: 'Fields' })).toBeVisible();
  await page.getByLabel('Arrived On').fill('3/5/2031');
  await page.getByLabel('Number of Nights').fill('2');
  await page.getByRole('button', { name: 'SUBMIT' }).click();
  await expect(facts(page)).toContainText('Mar 5 – Mar 7, 2031');
  // The copy is found by its arrival, which is stored as year-month-day whatever format was typed.
  // This relies on no other stay arriving on that day.
  const [copy] = stays(store).by('arrival', '2031-03-05');
  expect(copy).toMatchObject({ contactId: first.contactId, roomId: first.roomId });
  // Together, the two checks ask for the same labels in any order. `arrayContaining` alone would
  // also accept additional ones.
  expect(copy!.labels).toHaveLength(first.labels.length);
  expect(copy!.labels).toEqual(expect.arrayContaining(first.labels));
});

test('for a copy under another name, the user decides whether to rename the guest or to add a contact', async ({
  page,
  server,
}) => {
  const { store } = server.local;
  const link = await page.locator('app-contact-record a.opens').first().getAttribute('href');
  const { contactId, roomId } = stays(store).get(Number(link!.split('/').at(-1)))!;
  const idOf = (name: string) => labels(store).by('tagName', name)[0]!.id;
  // Gives the contact a value of each kind that a copy might carry over: name, email, phone,
  // company, card and label. The returned contact is kept, to show later that it did not change.
  const before = contacts(store).update(contactId, {
    firstName: 'Otto',
    lastName: 'Lind',
    email: 'otto@example.com',
    MobilePhone: '+1 555 1',
    companyId: 2,
    cctype: 'Visa',
    ccdigits: '1111',
    worldNetStoreCardRef: 1,
    labels: [{ tagId: idOf('VIP'), valuebool: 1 }],
  });
  // Copies the reservation of Otto Lind under another first name and answers the question that
  // follows. It can run a second time only because the first answer leaves Otto's name as it is.
  const copyFor = async (firstName: string, arrival: string, answer: string) => {
    await page.goto('/main/records/1/list');
    await page.getByRole('textbox', { name: 'Guest Search' }).fill('Otto Lind');
    const row = page.locator('app-contact-record').filter({ hasText: 'Otto Lind' }).first();
    await row.getByRole('button', { name: 'Actions' }).click();
    await page.getByRole('button', { name: 'Copy Reservation' }).click();
    await expect(page.getByRole('heading', { name: 'Fields' })).toBeVisible();
    await page.getByLabel('First Name').fill(firstName);
    await page.getByLabel('Mobile Phone', { exact: true }).fill('+1 555 2');
    await page.getByLabel('Arrived On').fill(arrival);
    await page.getByLabel('Number of Nights').fill('2');
    await page.getByRole('button', { name: 'SUBMIT' }).click();
    await expect(page.getByRole('dialog')).toContainText(`Is ${firstName} Lind another person`);
    await page.getByRole('button', { name: answer, exact: true }).click();
    // Waits for the page of the new stay, so that the callers read the store after the save. The
    // two arrivals differ, so only the year is checked.
    await expect(facts(page)).toContainText('2031');
  };

  await copyFor('Ida', '3/5/2031', 'Another person');
  // Otto keeps everything, including his old phone number, although another one was typed into the
  // form.
  expect(contacts(store).get(contactId)).toEqual(before);
  const [hers] = stays(store).by('arrival', '2031-03-05');
  expect(hers).toMatchObject({ roomId });
  const ida = contacts(store).get(hers!.contactId)!;
  // The new contact takes the typed name and phone and the company of the original, but none of
  // the labels.
  expect(ida).toMatchObject({ firstName: 'Ida', lastName: 'Lind', MobilePhone: '+1 555 2', companyId: 2, labels: [] });
  // Email and card belong to Otto. `filter(Boolean)` accepts null, undefined and an empty string
  // alike as "not set".
  expect([ida.email, ida.cctype, ida.worldNetStoreCardRef].filter(Boolean)).toEqual([]);

  await copyFor('Ottilie', '4/5/2031', 'New name');
  // Matching against an array also checks its length, so exactly one stay arrives that day, and it
  // belongs to the same contact.
  expect(stays(store).by('arrival', '2031-04-05')).toMatchObject([{ contactId }]);
  expect(contacts(store).get(contactId)).toMatchObject({ firstName: 'Ottilie', email: 'otto@example.com' });
});

test('a stay for another day that is created in "In House" is reserved, unless the user chooses another status', async ({
  page,
}) => {
  await page.getByRole('link', { name: 'New record in In House' }).click();
  const status = page.getByRole('combobox', { name: 'Choose Guest Status' });
  await expect(status).toHaveText('Checked In');
  // A guest can't be checked in for a later day, so the preset status changes with the arrival.
  await page.getByLabel('Arrived On').fill('3/5/2031');
  await expect(status).toHaveText('Reserved');
  await chooseOption(page, 'Choose Guest Status', 'Checked In');
  // A second change of the arrival must not override the status that the user has picked by hand.
  await page.getByLabel('Arrived On').fill('3/6/2031');
  await page.getByLabel('Number of Nights').fill('2');
  await expect(status).toHaveText('Checked In');
  await page.getByRole('link', { name: 'New record in Leads' }).click();
  // The form has unsaved input, so going to another one has to be confirmed first.
  await page.getByRole('button', { name: 'Leave' }).click();
  await expect(status).toHaveText('Lead');
  // "Lead" was preset by the view too, but a later arrival doesn't turn it into "Reserved".
  await page.getByLabel('Arrived On').fill('3/5/2031');
  await expect(status).toHaveText('Lead');
});

test('a sub tenant gets the arrival and departure of the stay, or arrives today if it has begun', async ({
  page,
  server,
}) => {
  const { store } = server.local;
  const { id } = stays(store).find(({ customerId, masterId }) => customerId === 1 && !masterId)!;
  const day = (days: number) => dayPlus(todayOf(store, 1), { days });
  // Each pair holds days from today: the arrival of the stay, and the arrival expected in the
  // form. With a departure on day 24, the first gives 24 - 20 = 4 nights. The second stay began
  // two days ago, so its sub tenant gets 24 - 0 = 24 nights, not 26.
  for (const [arrival, first] of [
    [20, 20],
    [-2, 0],
  ] as const) {
    stays(store).update(id, { arrival: day(arrival), departure: day(24) });
    await page.goto(`/main/records/guest/${id}`);
    await page.getByRole('button', { name: 'Add sub tenant' }).click();
    const form = page.getByRole('dialog');
    await expect(form.getByLabel('Arrived On')).toHaveValue(shownDay(day(first)));
    await expect(form.getByLabel('Departing On')).toHaveValue(shownDay(day(24)));
    await expect(form.getByLabel('Number of Nights')).toHaveValue(String(24 - first));
  }
});

test('an early or late check-out asks whether the stay ends today, and a return asks about a room that was sold', async ({
  page,
  server,
  signedInAs,
}) => {
  await signedInAs('new@demo.test');
  const { store } = server.local;
  const today = todayOf(store, 1);
  // The stay has begun and has four days left, so a check-out today is an early one.
  const [arrival, departure] = [dayPlus(today, { days: -2 }), dayPlus(today, { days: 4 })];
  const { id, roomId } = stays(store).find(({ customerId, statusFlag }) => customerId === 1 && statusFlag === 3)!;
  // Takes the other stays out of the room, so that no question about a taken room comes up before
  // the part that sells it.
  for (const other of stays(store).by('roomId', roomId))
    if (other.id !== id) stays(store).update(other.id, { roomId: null });
  stays(store).update(id, { arrival, departure });
  const status = page.getByRole('combobox', { name: 'Guest Status' });
  // Choosing a status stores nothing yet. It is sent with "Save status", which may open a question
  // first.
  const set = async (name: string) => {
    await chooseOption(page, 'Guest Status', name);
    await page.getByRole('button', { name: 'Save status' }).click();
  };
  const answer = (name: string) => page.getByRole('dialog').getByRole('button', { name, exact: true }).click();
  // Reads the stay anew on each call, so `expect.poll` can repeat it until the save has arrived.
  // In the pairs below, 3 is checked in and 4 is checked out.
  const stored = () => {
    const { statusFlag, departure } = stays(store).get(id)!;
    return [statusFlag, departure];
  };
  await page.goto(`/main/records/guest/${id}`);

  await set('Checked Out');
  // "Cancel" has the focus, so that Enter changes nothing if the wrong guest is open.
  await expect(button(page.getByRole('dialog'), 'Cancel')).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(page.getByText('Status not saved yet')).toBeVisible();
  expect(stored()).toEqual([3, departure]);
  // "Checked Out" is still selected after the cancelled question, so saving again is enough to get
  // the question back.
  await page.getByRole('button', { name: 'Save status' }).click();
  await answer(`Check out, keep ${shownDay(departure)}`);
  await expect(page.getByText('Guest status updated')).toBeVisible();
  expect(stored()).toEqual([4, departure]);

  // The check-out was a mistake. When it is undone, the stay has its departure again.
  await set('Checked In');
  await expect.poll(stored).toEqual([3, departure]);
  const end = page.getByLabel('Departing On');
  await page.getByRole('button', { name: 'Open Details' }).click();
  // Typed but not saved, to see which day wins when the check-out sets a departure of its own.
  await end.fill(shownDay(dayPlus(today, { days: 2 })));
  await set('Checked Out');
  await answer('End the stay today');
  await expect.poll(stored).toEqual([4, today]);
  await expect(status).toHaveText('Checked Out');
  await expect(page.getByText('Status not saved yet')).toHaveCount(0);
  // The answer to the question replaces the day that was typed.
  await expect(end).toHaveValue(shownDay(today));
  // The page must not take its own change of the departure for that of a colleague.
  await expect(page.getByText('Somebody else has just saved')).toHaveCount(0);

  await set('Checked In');
  // The offered day is the one from before the check-out, today + 4, and not the unsaved today +
  // 2.
  await answer(`Restore until ${shownDay(departure)}`);
  await expect.poll(stored).toEqual([3, departure]);

  // With a departure of yesterday, the check-out is late, and the question offers the booked day
  // instead of the later one.
  const booked = dayPlus(today, { days: -1 });
  stays(store).update(id, { departure: booked });
  await page.reload();
  await set('Checked Out');
  const question = `This stay was booked until ${shownDay(booked)}, and is charged until then. If the guest has stayed on, end it today instead.`;
  await expect(page.getByRole('dialog')).toContainText(question);
  // Meanwhile, a colleague makes the stay longer. The answer still means what its button says.
  stays(store).update(id, { departure });
  await answer(`Left on ${shownDay(booked)}`);
  await expect.poll(stored).toEqual([4, booked]);

  stays(store).update(id, { departure, statusFlag: 5 });
  // Sells the room: a reserved stay with the same room and days. Setting `id` to undefined after
  // the spread drops the copied id, so that the new stay doesn't reuse it.
  stays(store).insert({ ...stays(store).get(id)!, id: undefined, statusFlag: 2, confirmationNumber: 'SOLD' });
  await page.reload();
  await set('Checked In');
  await expect(page.getByRole('dialog')).toContainText('is taken by');
  await answer('No');
  // "No" leaves both the status and the departure as they were.
  expect(stored()).toEqual([5, departure]);
  await page.getByRole('button', { name: 'Save status' }).click();
  await answer('Yes');
  await expect.poll(stored).toEqual([3, departure]);
});

test('a field that is cleared while copying a reservation is cleared for the guest too', async ({ page, server }) => {
  const { store } = server.local;
  const row = page.locator('app-contact-record').first();
  const { contactId } = stays(store).get(
    Number((await row.locator('a.opens').getAttribute('href'))!.split('/').at(-1)),
  )!;
  const [tagId, kept] = ['Allergies', 'VIP'].map((name) => labels(store).by('tagName', name)[0]!.id);
  const vip = { tagId: kept!, valuebool: 1 as const };
  // One label will be cleared and the other left alone, to show that clearing one field doesn't
  // remove its neighbours.
  contacts(store).update(contactId, { contactTypes: [2], labels: [{ tagId: tagId!, valuestring: 'Nuts' }, vip] });
  await row.getByRole('button', { name: 'Actions' }).click();
  await page.getByRole('button', { name: 'Copy Reservation' }).click();
  await page.getByLabel('Search', { exact: true }).fill('Allergies');
  // Waits until the stored value is in the field. Emptying a field that had not been filled yet
  // would prove nothing.
  await expect(page.getByLabel('Allergies')).toHaveValue('Nuts');
  await page.getByLabel('Allergies').fill('');
  await page.getByRole('combobox', { name: 'Contact Type' }).press('Enter');
  // The contact has a single type, so one option is selected, and clicking it deselects it.
  await page.getByRole('option', { selected: true }).click();
  await page.keyboard.press('Escape');
  await page.getByLabel('Arrived On').fill('3/5/2031');
  await page.getByLabel('Number of Nights').fill('2');
  await page.getByRole('button', { name: 'SUBMIT' }).click();
  await expect(facts(page)).toContainText('Mar 5 – Mar 7, 2031');
  // The cleared label is gone altogether, not kept with an empty text.
  expect(contacts(store).get(contactId)).toMatchObject({ contactTypes: [], labels: [vip] });
});

test('the short form confirms that the guest was added, under the chosen parent', async ({ page, server }) => {
  const { store } = server.local;
  const parent = stays(store).find((stay) => stay.statusFlag === 2 && stay.guestinstancetypeId === 1)!;
  await page.goto('/main/guest-manager/new');
  await page.getByLabel('First Name').fill('Greta');
  await page.getByLabel('Last Name').fill('Short');
  const search = page.getByLabel('Link Guest Search');
  // Only the first search fails. `times: 1` lets the next one through to the server.
  await page.route('**/guest/search/**', (route) => route.fulfill({ status: 500, json: { error: 'Not now' } }), {
    times: 1,
  });
  await search.fill('HR');
  await expect(page.getByText('Not now')).toBeVisible();
  await search.fill(parent.confirmationNumber);
  // Going on to another field without picking a search result leaves the link undecided, which has
  // to block "Submit".
  await page.getByLabel('Confirmation #').fill('SH1');
  await expect(page.getByText('Choose an entry under "Select Guest", or clear this field')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Submit' })).toBeDisabled();
  await page.getByRole('combobox', { name: 'Select Guest' }).click();
  await page.getByRole('option').nth(1).click();
  await page.getByRole('button', { name: 'Submit' }).click();
  await expect(page.getByText('Greta Short has been added')).toBeVisible();
  expect(stays(store).by('confirmationNumber', 'SH1')).toMatchObject([{ masterId: parent.id }]);
  await pause(page);
  // The form keeps its values, but "Submit" asks before it creates the same guest again.
  await page.getByRole('button', { name: 'Submit' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'No' }).click();
  expect(stays(store).by('confirmationNumber', 'SH1')).toHaveLength(1);

  // Without a connection, the guest isn't added, and the form keeps the input.
  await server.stop();
  await page.getByLabel('Confirmation #').fill('SH2');
  await page.getByRole('button', { name: 'Submit' }).click();
  await expect(page.getByText('The live connection to the server is lost')).toBeVisible();
  await server.start();
  await page.getByRole('button', { name: 'Submit' }).click();
  await expect(page.getByText('Greta Short has been added')).toBeVisible();
  // Read from `server.local` again, because the server was restarted in between. A count of 1 also
  // shows that the failed attempt was not stored later on.
  expect(stays(server.local.store).by('confirmationNumber', 'SH2')).toHaveLength(1);
});

test('a taken room is booked only if the user confirms, and a failed save keeps the input', async ({ page }) => {
  await enterStay(page, 'Ibsen', 'L104', '3/5/2031', 3);
  await expect(facts(page)).toContainText('L104');
  // Ibsen stays from Mar 5 to Mar 8, so an arrival on Mar 7 overlaps by one night.
  await enterStay(page, 'Grieg', 'L104', '3/7/2031', 3);
  await expect(page.getByText('Room L104 is taken by Greta Ibsen')).toBeVisible();
  await page.getByRole('button', { name: 'No', exact: true }).click();
  await expect(page.getByLabel('Last Name')).toHaveValue('Grieg');
  // Arriving on the day Ibsen leaves is no conflict. The departure stays at Mar 7 + 3 = Mar 10, so
  // two nights remain.
  await page.getByLabel('Arrived On').fill('3/8/2031');

  const broken = '**/guest/addNewGuest/';
  // Answered in the browser, so this request doesn't reach the server and nothing is stored by it.
  await page.route(broken, (route) =>
    route.fulfill({ status: 500, json: { error: 'Something went wrong on the server' } }),
  );
  await page.getByRole('button', { name: 'SUBMIT' }).click();
  await expect(page.getByText('Something went wrong on the server')).toBeVisible();
  await page.unroute(broken);
  await page.getByRole('button', { name: 'SUBMIT' }).click();
  await expect(facts(page)).toContainText('Mar 8 – Mar 10, 2031');
});

test('the number 0 in an own field stays when another field is saved', async ({ page, server }) => {
  const { store } = server.local;
  // 0 is falsy, so a check for a truthy value while saving would drop it like an empty field.
  const number = { tagId: labels(store).by('tagName', 'Number of Adults')[0]!.id, valueint: 0 };
  stays(store).update(42, { labels: [number] });
  await page.goto('/main/records/guest/42');
  await button(page, 'Open Details').click();
  await page.getByLabel('City').fill('Bergen');
  await save(page);
  await expect(page.getByText('Guest details saved')).toBeVisible();
  expect(stays(store).get(42)!.labels).toMatchObject([number]);
});

test('two users who edit the same stay see what is stored and keep what they are typing', async ({
  page,
  elsewhereAs,
}) => {
  const other = await elsewhereAs('admin@demo.test');
  for (const desk of [page, other]) {
    await desk.goto('/main/records/guest/42');
    await desk.getByRole('button', { name: 'Open Details' }).click();
    // Typing starts only after the stored values have arrived in both pages, or they could replace
    // the input.
    await expect(desk.getByLabel('Last Name')).not.toHaveValue('');
  }
  await page.getByLabel('Zip Code').fill('0150');
  await page.getByLabel('City').fill('Oslo');
  // Switching to the other view must not lose a value that hasn't been saved.
  await page.getByRole('button', { name: 'Primary View Details' }).click();
  await expect(page.getByLabel('Zip Code')).toHaveValue('0150');
  await other.getByLabel('City').fill('Bergen');
  await other.getByLabel('Country').fill('Norway');
  await save(other);
  // Country was untouched here, so the new value appears without a reload. City was being edited,
  // so the input stays and a message names the field.
  await expect(page.getByLabel('Country')).toHaveValue('Norway');
  await expect(page.getByText('Somebody else has just saved City.')).toBeVisible();
  await expect(page.getByLabel('City')).toHaveValue('Oslo');

  await other.getByLabel('Title').fill('Captain');
  // Both save at the same moment. Each save may write only the fields its user changed, or Oslo or
  // Captain would be lost.
  await Promise.all([save(page), save(other)]);
  for (const desk of [page, other]) {
    const stored = { City: 'Oslo', 'Zip Code': '0150', Country: 'Norway', Title: 'Captain' };
    for (const [field, value] of Object.entries(stored))
      await expect(desk.getByLabel(field, { exact: true })).toHaveValue(value);
  }
  await other.close();
});

test('a super-admin moves a stored card to a new contact, and is asked before another card is replaced', async ({
  elsewhereAs,
  server,
}) => {
  const page = await elsewhereAs('admin@demo.test');
  const { store } = server.local;
  // Two contacts with a stored card: one gives its card away, and the other would lose its own if
  // the transfer went through.
  const [source, owner] = contacts(store).filter(({ customerId, cctype }) => customerId === 1 && Boolean(cctype));
  await page.goto(`/main/records/contact/${source!.id}`);
  // Matches any card by its four digits between dashes, whatever its type.
  const card = page.locator('app-record-header').getByRole('button', { name: / - \d{4} - / });
  await card.click();
  await page.getByRole('combobox', { name: 'Contact', exact: true }).fill(personName(owner!));
  await page.getByRole('option', { name: personName(owner!) }).click();
  await page.getByRole('button', { name: 'Transfer', exact: true }).click();
  const question = page.getByRole('dialog', { name: 'Replace Stored Card' });
  for (const person of [source!, owner!]) await expect(question).toContainText(personName(person));
  await question.getByRole('button', { name: 'No' }).click();
  expect(contacts(store).get(owner!.id)).toEqual(owner);
  await page.getByRole('combobox', { name: 'Contact', exact: true }).click();
  await page.getByRole('option', { name: 'New Contact' }).click();
  const entry = page.getByRole('dialog', { name: 'New Contact' });
  await entry.getByLabel('First Name').fill('Anne-Marie');
  await entry.getByLabel('Last Name').fill('Payer');
  await entry.getByRole('button', { name: 'SUBMIT' }).click();
  // The contact that was just created is selected at once, so the transfer can go on without
  // another search.
  await expect(page.getByRole('combobox', { name: 'Contact', exact: true })).toHaveValue('Anne-Marie Payer');
  await page.getByRole('button', { name: 'Transfer', exact: true }).click();
  await expect(page.getByText('CC Transferred')).toBeVisible();
  // The card has left its former contact, whose page is still open.
  await expect(card).toBeHidden();
  await page.close();
});
