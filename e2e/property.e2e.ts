/*
 * Drives the administration pages for rooms, buildings, room types and the booking widget in a
 * browser, and checks the outcome in the store of the local server. Each test signs in, acts
 * through labels and roles, and then reads or writes that same store through accessors such as
 * rooms, stays and listValues. Writing to the store sets up cases that would take many steps on
 * the pages. The steps of a test depend on their order, because later ones use the rooms,
 * buildings and stays that earlier ones left behind.
 */
import { widgetSettings } from '../server/areas/booking-widget/widget.service.ts';
import { labels, listValues } from '../server/areas/labels/labels.service.ts';
import { contactOf, personName, stays } from '../server/areas/records/records.service.ts';
import { buildingOf, rooms, roomTypes } from '../server/areas/rooms/rooms.service.ts';
import { customers, users } from '../server/platform/accounts.ts';
import { expect, test } from './console.ts';
import { button, choose } from './controls.ts';

// The question is answered with "No" twice and with "Yes" once, so the test covers both the kept
// and the changed state.
test('before a room or building becomes inactive or its lease ends, the user is told who is booked there', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  // The stay needs a room, because the room, its building and the guest's name are all derived
  // from it. Without such a stay in the sample data, the test fails right here.
  const stay = stays(store).find(
    ({ customerId, roomId, statusFlag }) => customerId === 1 && !!roomId && statusFlag === 3,
  )!;
  const room = rooms(store).get(stay.roomId!)!;
  // A building is an entry of the list values, so buildingOf gives an id that is looked up there.
  const building = listValues(store).get(buildingOf(store, room)!)!;
  const guest = personName(contactOf(store, stay));
  const question = page.getByRole('dialog');

  await signedInAs('admin@demo.test', { at: `/main/administration/room/${room.id}` });
  await page.getByRole('checkbox', { name: 'Active' }).uncheck();
  await page.locator('room-form').getByRole('button', { name: 'Save' }).click();
  await expect(question).toContainText(`Make Room ${room.LocationNumber} inactive?`);
  await expect(question).toContainText(guest);
  await button(question, 'No').click();
  // The box on the page is already unticked, but the stored room must still be active, because
  // "No" has to stop the save.
  expect(rooms(store).get(room.id)!.TabletStatus).toBe(1);

  // The departure is the boundary for the two lease ends below. A lease that ends on 1/5/2040, the
  // day of departure, is saved without a question. One that ends on 1/3/2040 leaves the guest
  // booked for two more days, so the question appears.
  stays(store).update(stay.id, { departure: '2040-01-05' });
  await page.getByRole('checkbox', { name: 'Active' }).check();
  await button(page, 'Room').click();
  await page.getByLabel('Lease End').fill('1/5/2040');
  await page.locator('room-form').getByRole('button', { name: 'Save' }).click();
  // The first lease end must be saved before the next one is typed, otherwise the two saves could
  // run into each other.
  await expect(page.getByText('Unsaved changes')).toBeHidden();
  await page.getByLabel('Lease End').fill('1/3/2040');
  await page.locator('room-form').getByRole('button', { name: 'Save' }).click();
  await expect(question).toContainText(`End the lease of Room ${room.LocationNumber} on 01/03/2040?`);
  await expect(question).toContainText(`These guests are booked there after that: ${guest}`);
  await button(question, 'No').click();

  await page.goto(`/main/administration/buildings/${building.id}`);
  await choose(page, 'Status', 'Inactive');
  await page.getByRole('button', { name: 'Save' }).first().click();
  await expect(question).toContainText(`Make ${building.valuename} inactive?`);
  await button(question, 'Yes').click();
  await expect(page.getByText('Value Saved')).toBeVisible();
  // The store is read once, without waiting, so the message "Value Saved" has to be seen first.
  expect(listValues(store).get(building.id)!.active).toBe(0);
});

test("a copied room gets labels and tasks, and the original doesn't change", async ({ page, server, signedInAs }) => {
  const { store } = server.local;
  // Looks the room up again at each call, so an assertion after a save sees the record as it is
  // then.
  const room = (number: string) => rooms(store).by('LocationNumber', number)[0]!;
  // Goes from the label's name to its value on the room by way of tagId. The result is undefined
  // if the room doesn't have the label, and the check for removed labels relies on that.
  const valueOf = (number: string, name: string) =>
    room(number).labels.find(({ tagId }) => labels(store).get(tagId)!.tagName === name);
  const save = () => page.locator('room-form').getByRole('button', { name: 'Save' }).click();
  const source = room('L101');

  await signedInAs('admin@demo.test', { at: '/main/administration/rooms' });
  await page.getByRole('button', { name: 'Filter', exact: true }).click();
  await page.getByRole('checkbox', { name: 'Harbour Campus' }).check();
  await page.getByLabel('Room Number').fill('101');
  await page.getByRole('button', { name: 'Get Rooms' }).click();
  // Both numbers contain 101. A list of patterns demands exactly two items in this order, so it
  // also proves that the filter leaves out other rooms.
  await expect(page.getByRole('main').getByRole('listitem')).toHaveText([/L101/, /B101/]);

  await page.getByRole('button', { name: 'Copy Room L101' }).click();
  // B101 is in the list above, so this number is taken. The save leads to a question, and after
  // "No" the form is still open for another number.
  await page.getByLabel('Room Number').fill('B101');
  await save();
  // Names match by substring unless exact is set, so "No" could also hit a button such as "Add
  // Note".
  await page.getByRole('button', { name: 'No', exact: true }).click();
  await page.getByLabel('Room Number').fill('L601');
  await choose(page, 'Label', 'Key Cabinet');
  await page.getByLabel('Value').fill('East 4');
  await expect(page.getByText('Add the chosen label')).toBeVisible();
  await page.getByRole('button', { name: 'Add Label' }).click();
  // Only the first request is cut off. The first save therefore ends with the message that the
  // server didn't answer, the second one asks, and "Send again" sends the request that gets
  // through.
  await page.route('**/addRoom/', (route) => route.abort(), { times: 1 });
  await save();
  await expect(page.getByText("The server didn't answer")).toBeVisible();
  await save();
  await page.getByRole('button', { name: 'Send again' }).click();
  await expect(page.getByRole('heading', { name: 'Room L601' })).toBeVisible();
  expect(room('L101')).toEqual(source);
  // The copy must have all labels of the source, but may have more, because "Key Cabinet" was
  // added to it.
  expect(room('L601').labels).toEqual(expect.arrayContaining(source.labels));
  expect(valueOf('L601', 'Key Cabinet')).toMatchObject({ valuestring: 'East 4' });

  // The typed text moves together with its panel.
  await choose(page, 'Building', '--');
  await page.getByRole('button', { name: 'Remove Balcony' }).click();
  // The wait starts together with the click. If it started afterwards, a quick request could be
  // over already and the wait would time out.
  await Promise.all([
    page.waitForRequest('**/roomHistory'),
    page.getByRole('button', { name: 'Primary View History' }).click(),
  ]);
  // The building and the balcony were changed before the history was opened. The save after this
  // step shows that the changes outlive the switch between panels.
  await page.getByRole('button', { name: 'Open Details' }).click();
  await save();
  await expect(page.getByText('Room Edited')).toBeVisible();
  // Choosing "--" has the same effect as the remove button: the room no longer has the label at
  // all, rather than one with an empty value.
  expect([valueOf('L601', 'Building'), valueOf('L601', 'Balcony')]).toEqual([undefined, undefined]);

  await page.getByRole('button', { name: 'Add Note' }).click();
  await page.getByLabel('Subject').fill('Painted');
  await page.getByLabel('Subject').press('Enter');
  await expect(page.getByText('Note Added')).toBeVisible();
  // After a reload the note can only come from the server, not from what the page still remembers.
  await page.reload();
  await expect(page.locator('.main app-journey-item')).toContainText('Painted');

  // A rate was typed but not added. Neither saving nor leaving the page may lose it.
  const rates = page.locator('app-room-rates');
  await rates.getByRole('button', { name: 'Add New' }).click();
  await rates.getByLabel('Price', { exact: true }).fill('77');
  await rates.getByRole('button', { name: 'Save' }).click();
  await expect(rates).toContainText('Press "Add" for the new rate');
  await page.getByRole('link', { name: 'All Rooms' }).click();
  await expect(page.getByText('Leave without saving?')).toBeVisible();
});

test('a building is added, put into the tree, and one of its neighbours shares a room', async ({
  page,
  server,
  signedInAs,
}) => {
  await signedInAs('admin@demo.test', { at: '/main/administration/buildings' });
  await page.getByRole('link', { name: 'Add New Building' }).click();
  await page.locator('app-building-form').getByLabel('Building Name').fill('Sail Loft');
  await page.getByRole('button', { name: 'Save' }).click();
  // The address ends in digits once the building has an id, so the form now edits a stored
  // building.
  await expect(page).toHaveURL(/buildings\/\d+$/);
  await expect(page.getByLabel('Direct URL')).toHaveValue(/buildingId=\d+$/);
  await page.getByRole('combobox', { name: 'Parent' }).click();
  await page.getByRole('option', { name: 'Lighthouse' }).click();
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Unsaved changes')).toBeHidden();

  await page.getByRole('link', { name: 'Buildings', exact: true }).click();
  await expect(page.getByRole('row', { name: 'Sail Loft' })).toContainText('Lighthouse');
  await page.getByRole('button', { name: 'Clear filter' }).click();
  await page.getByRole('link', { name: 'Lighthouse' }).click();
  await page.getByRole('combobox', { name: 'Parent' }).click();
  await expect(page.getByRole('option', { name: 'Midtown North' })).toBeVisible();
  // Lighthouse can't be its own parent, and Sail Loft lies below it, so either choice would close
  // a circle in the tree. The option checked before this proves that the list is open. Otherwise a
  // count of 0 would also hold for a list that hasn't loaded.
  await expect(page.getByRole('option', { name: /Sail Loft|Lighthouse/ })).toHaveCount(0);
  await page.keyboard.press('Escape');

  // Other servers send null for an empty list.
  await page.route('**/getRoomSharingInfo', async (route) => {
    const answer = await route.fetch();
    // The replacement works on the text of the answer, so it reaches empty lists at any depth.
    await route.fulfill({ response: answer, body: (await answer.text()).replaceAll('[]', 'null') });
  });
  await page.getByRole('button', { name: /s \(\d+\)/ }).click();
  await page.getByRole('row', { name: 'L101' }).getByText('Share with customer').click();
  await page.getByRole('option', { name: 'Harbour Suites' }).click();
  await expect(page.getByText('Room sharing updated.')).toBeVisible();
  const { store } = server.local;
  // Sharing creates a second room with the number L101 for the other customer. The first one found
  // is the original, so it is skipped.
  const [, copy] = rooms(store).by('LocationNumber', 'L101');
  const inHouse = stays(store).find(({ customerId, statusFlag }) => customerId === 1 && statusFlag === 3)!;
  const { customerId, id: roomId } = copy!;
  // Puts a guest into the shared copy by cloning a stay of customer 1. The id is cleared so that
  // the clone doesn't replace the original, and masterId so that it doesn't keep that stay's
  // reference.
  stays(store).insert({ ...inHouse, id: undefined, customerId, roomId, masterId: null });
  // Choosing the same customer a second time takes the sharing back, which would close a room that
  // now has a guest.
  await page.getByRole('option', { name: 'Harbour Suites' }).click();
  // The question may open before this key arrives. Escape would then close it.
  await page.keyboard.press('Tab');
  await expect(page.getByRole('dialog')).toContainText('These guests are booked there: 1 guest of Harbour Suites');
  const isOpen = () => rooms(store).get(roomId)!.TabletStatus;
  expect(isOpen()).toBe(1);
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  // No message is awaited after "Yes", so the store is polled until the room of the other customer
  // is closed.
  await expect.poll(isOpen).toBe(0);

  // A list value without an address stands for one that isn't a building. Its id exists, yet the
  // building page must report it as not found instead of opening it for editing.
  const [ofAnotherLabel] = listValues(server.local.store).filter(({ address }) => !address);
  await page.goto(`/main/administration/buildings/${ofAnotherLabel!.id}`);
  await expect(page.getByText('Somebody may have deleted it.')).toBeVisible();
});

test('the settings of the booking widget refuse a text for a number, and show the uploaded icon', async ({
  page,
  server,
  signedInAs,
}) => {
  await signedInAs('admin@demo.test', { at: '/main/administration/bookingwidget' });
  // Browsers let an "e" into number inputs because it can belong to an exponent, but the input
  // then reports an empty value. The page must not mistake that for a field left blank.
  await page.getByLabel('Minimum Nights').press('e');
  await page.keyboard.press('Tab');
  await expect(page.getByText('This is not a number')).toBeVisible();

  await page.getByRole('tab', { name: 'Mapping', exact: true }).click();
  const amenities = page.getByRole('group', { name: 'Amenities' });
  await amenities.getByRole('button', { name: 'Add', exact: true }).click();
  await amenities.locator('input[type=file]').setInputFiles('server/areas/core/sample/pictures/room.png');
  // The pattern fixes only the start and the end of the name, so the server may put something
  // between them.
  await expect(amenities.getByRole('textbox', { name: 'Icon' })).toHaveValue(/^room.*png$/);
  // The stored number is still 2, so the refused text has neither replaced nor cleared it.
  expect(widgetSettings(server.local.store).by('propertyname', 'minimumNights')).toMatchObject([{ value: 2 }]);
});

test("the picture of a room type can be saved and removed, also while the list doesn't load", async ({
  page,
  server,
  signedInAs,
}) => {
  await signedInAs('admin@demo.test', { at: '/main/administration/rooms/types' });
  await page.getByRole('button', { name: /^Studio/ }).click();
  const type = page.getByRole('region', { name: /^Studio/ });
  // After the save, the list can't be loaded.
  let isSaved = false;
  // The flag is set when the save leaves the page, so the list still loads before that and fails
  // from then on.
  await page.route('**/editRoomType/', (route) => ((isSaved = true), route.continue()));
  await page.route('**/getRoomTypesByCustomer?*', (route) => (isSaved ? route.abort() : route.continue()));
  // Each call first lets the list load again, and then waits until the form counts as saved. That
  // has to happen although the list request after the save is cut off.
  const save = async () => {
    isSaved = false;
    await type.getByRole('button', { name: 'Submit' }).first().click();
    await expect(type.getByText('Unsaved changes')).toBeHidden();
  };
  await type.locator('input[type=file]').setInputFiles('public/logo.png');
  await save();
  await type.getByRole('button', { name: 'Remove Image' }).click();
  await save();
  // This save changes only the order, after the image was removed. It would bring the image back
  // if the form still sent old data from before the failed reload.
  await type.getByLabel('Order').fill('3');
  await save();
  expect(roomTypes(server.local.store).by('roomTypeName', 'Studio')[0]).toMatchObject({
    roomTypeImage: null,
    roomTypeOrder: 3,
  });
});

test('the first user of a new customer is led from the empty page to a stay in a room of a building', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  // The new customer is a copy of an existing one without its id. Logo, config and words are
  // emptied, so that nothing set up there helps the new user.
  const { id: _id, ...other } = customers(store).by('name', 'Alpine Student Living')[0]!;
  const customerId = customers(store).insert({ ...other, name: 'Quay House', logo: '', config: {}, words: {} }).id;
  const { id: _userId, ...admin } = users(store).by('username', 'admin@other.test')[0]!;
  users(store).insert({ ...admin, customerId, username: 'first@quay.test', departmentIds: [] });

  await signedInAs('first@quay.test');
  await expect(page.locator('header').getByText('Quay House')).toBeVisible();
  await page.getByRole('link', { name: 'Configuration' }).last().click();
  // The config starts out empty, so "Room Number" is switched on before the test fills in the
  // field of that name for the first room.
  await page.getByRole('switch', { name: 'Room Number' }).click();
  await expect(page.getByText('Config Option Saved')).toBeVisible();

  await page.goto('/main');
  await page.getByRole('link', { name: 'Buildings' }).click();
  await page.getByRole('link', { name: 'Make that label' }).click();
  await button(page, 'Save Label').click();
  // The user enters a building before the form has loaded the building label.
  await page.route('**/getBuildingTag?*', (route) => void setTimeout(() => void route.continue(), 500));
  await page.getByRole('link', { name: 'Add New Building' }).click();
  await expect(page).toHaveURL(/buildings\/new$/);
  await page.getByLabel('Building Name').fill('Quay One');
  await button(page, 'Save').click();
  await expect(page.getByText('Value Saved')).toBeVisible();

  // Each stage starts again from the first page, loaded anew, so its links have to reflect what
  // was added just before.
  await page.goto('/main');
  await page.getByRole('link', { name: 'Rooms' }).last().click();
  await button(page, 'Add the first room').click();
  await page.getByLabel('Room Number').fill('101');
  await choose(page, 'Building', 'Quay One');
  await expect(page.getByRole('checkbox', { name: 'Active' })).toBeChecked();
  await button(page, 'Save').click();
  await expect(page.getByText('Room added')).toBeVisible();

  await page.goto('/main');
  await page.getByRole('link', { name: 'New Guest' }).first().click();
  await page.getByLabel('First Name').fill('Ole');
  await page.getByLabel('Last Name').fill('Berg');
  await choose(page, 'Choose Guest Status', 'Reserved');
  await choose(page, 'Room', '101');
  await page.getByRole('button', { name: 'Submit' }).click();
  await expect.poll(() => stays(store).by('customerId', customerId)).toHaveLength(1);
  const [stay] = stays(store).by('customerId', customerId);
  // Follows the stay to its room by id, which proves that the chosen "101" is the new customer's
  // own room.
  expect(rooms(store).get(stay!.roomId!)).toMatchObject({ LocationNumber: '101', customerId });
});
