/*
 * Tests label administration through its endpoints and checks the results directly in the store.
 * All tests share one server and its demo data, so changes made by one test are still there in the
 * next, and their order matters. The helpers look labels up by name, send edits as the admin user
 * and collect the records that hold a label. Two tests call service functions directly, without a
 * request.
 */
import { afterAll, expect, test } from 'vitest';

import type { BuildingRoom, Label, LabelListValue } from '../../../src/app/labels/label.model.ts';
import { customers, users } from '../../platform/accounts.ts';
import { startTestServer } from '../../test-client.ts';
import { companies, ownCompanies } from '../companies/companies.service.ts';
import { documents } from '../documents/documents.service.ts';
import { storedMessages } from '../guest-messages/stored-messages.service.ts';
import { itemTemplates } from '../invoices/setup/setup.service.ts';
import { recordViews } from '../record-views/record-view.service.ts';
import { contacts, stays } from '../records/records.service.ts';
import { acceptedLabels } from '../records/label-values.service.ts';
import { labels, listValues, sentLabel } from '../labels/labels.service.ts';
import { withoutLabel } from '../labels/value-holders.service.ts';
import { fieldRules } from '../labels/visibility.service.ts';

const { server, as, close } = await startTestServer();
afterAll(close);
const { store } = server;
const { call, user } = as('admin@demo.test');
/**
 * Reads the store on each call, so the result includes earlier edits. A label that was renamed or
 * deleted is no longer found under its old name.
 */
const named = (name: string) => sentLabel(store, labels(store).by('tagName', name)[0]!);
/**
 * Sends the complete label with the changes on top, as a form would, so the fields that a test
 * doesn't mention go along unchanged.
 */
const edit = (name: string, changes: Partial<Label>) => call('/tagging/editLabel', { ...named(name), ...changes });
const holders = (collection: typeof stays | typeof contacts | typeof companies, id: number) =>
  [...collection(store).all()].filter(({ labels }) => labels.some(({ tagId }) => tagId === id));
/**
 * Returns the labels in the order in which the endpoint lists them, which the tests of the order
 * rely on.
 */
const listed = async () => (await call<Label[]>('/management/getAllLabelsForCustomer?skipSubLabels=1')).data;

// Each row changes a valid form in one respect, or in two for the first and last. The last row
// must succeed: "PARKING" differs from "Parking" in case, and an address with streetAddress2 is
// enough without a city.
test.each([
  [{ tagName: 'Parking', placeholderident: 'TAGID' }, 'This Placeholder can not be used'],
  [{ placeholderident: 'size:bed' }, 'This Placeholder can not be used'],
  [{ tagName: 'Parking' }, 'Placeholder and Name must be unique'],
  [{ placeholderident: 'parking' }, 'Placeholder and Name must be unique'],
  [{ address: { city: 'Bergen' } }, 'Addresses must include an identifier'],
  [{ moduleId: [1, 4] }, 'A label of posts is a Yes/No or a List'],
  [{ tagName: 'PARKING', address: { streetAddress2: 'Back yard' } }, undefined],
])('adding a label with %j gives the error: %s', async (more, error) => {
  const label = { tagName: 'Locker', placeholderident: 'locker', moduleId: [1], tagValueTypeId: 2, ...more };
  expect((await call('/tagging/addLabel', label)).error).toBe(error);
});

test('a label can keep its placeholder, even one that is no longer allowed', async () => {
  const { tagId } = named('Pet');
  const { placeholderident } = labels(store).get(tagId)!;
  // Written straight into the store, because the endpoint refuses a placeholder with a colon.
  labels(store).update(tagId, { placeholderident: 'pet:size' });
  expect((await edit('Pet', { showInGuestRow: 1 })).error).toBeUndefined();
  // The exception holds for the unchanged placeholder alone. Another one with a colon is refused,
  // even though the stored one has a colon too.
  expect((await edit('Pet', { placeholderident: 'pet:kind' })).error).toBe('This Placeholder can not be used');
  // The second placeholder is the beginning of the first. Replacing "pet:size" must leave
  // "[label.pet]" as it is.
  const message = storedMessages(store).update(1, { messageText: '[label.pet:size] [label.pet]' });
  await edit('Pet', { placeholderident });
  expect(storedMessages(store).get(message.id)!.messageText).toBe(`[label.${placeholderident}] [label.pet]`);
});

test('deleting a label removes it from records, views and rules, but is refused while a saved filter uses it', async () => {
  const ids = ['Signed Lease', 'Contract Until', 'Parking'].map((name) => named(name).tagId);
  // The filter reads "Parking or Pet": connectorId 2 joins a row to the one before it with "or".
  const rows = [{ tagId: ids[2] }, { tagId: named('Pet').tagId, connectorId: 2 }];
  const cars = (labels: object[]) => ({ FilterName: 'Cars', labels: { labels } });
  const { data: saved } = await call<object>('/guestFilter/saveGuestFilter', cars(rows));
  // Makes sure that there is something to remove. Without holders the checks after the deletion
  // would prove nothing.
  expect(holders(stays, ids[2]!).length).toBeGreaterThan(0);
  // A change of type is refused like a deletion while the filter uses the label.
  for (const refused of [
    await call('/tagging/deleteLabel', { tagId: ids[2] }),
    await edit('Parking', { tagValueTypeId: 2 }),
  ])
    expect(refused.error).toContain('The saved filter "Cars" uses this label');
  // Leaves just the row for Pet in the filter, so that Parking can be deleted in the loop below.
  await call('/guestFilter/updateGuestFilter', { ...saved, ...cars(rows.slice(1)) });
  for (const tagId of ids) {
    expect((await call('/tagging/deleteLabel', { tagId })).status).toBe(200);
    expect([...holders(stays, tagId), ...holders(companies, tagId)]).toEqual([]);
    // In views and in rules, tagId is a list, so flatMap joins the lists of all records into one.
    expect([...recordViews(store).all(), ...fieldRules(store).all()].flatMap((view) => view.tagId)).not.toContain(
      tagId,
    );
  }
});

test('a new placeholder is replaced in all texts that use the label, and these texts are listed before a deletion', async () => {
  // The name is inserted in each form that a new placeholder must reach: plain, capitalised, with
  // a part after the colon, after another label's colon, and in both conditions. The second line
  // is fixed. Its similar names, other case, guest field and plain word must survive the
  // replacement.
  const text = (name: string) =>
    `[label.${name}] [Label.${name}:city] [label.employer:${name}] [if|label.${name}]a[endif] [ifnot|label.${name}]b[endif] ` +
    '[label.vip_gift] [label.my_vip] [label.VIP] [guest.vip] vip';
  const message = storedMessages(store).update(1, { messageText: text('vip'), emailText: `<p>${text('vip')}</p>` });
  const document = documents(store).update(1, { documentHTML: text('vip') });
  itemTemplates(store).update(1, { invoiceitemname: text('vip') });
  const setUp = (name: string) => ({ SETTINGS_CUSTOMMESSAGE_TEMPLATE: text(name), SETTINGS_GUESTCHAT: 1 });
  customers(store).update(1, { config: setUp('vip') });
  // The second customer has the same text. Comparing with toBe further down shows that its record
  // wasn't even rewritten.
  const others = customers(store).update(2, { config: setUp('vip') });
  const keywords = store.collection<{ id: number; keyword: string; placeholders: object[] }>('keywords');
  keywords.update(1, { placeholders: [{ placeholderText: text('vip') }] });
  const { tagId } = named('VIP');
  // In a replacement string, JavaScript reads "$&" as the matched text. This name therefore shows
  // that the new placeholder is inserted literally: 'vip'.replace('vip', '$&') would give "vip"
  // again.
  expect((await edit('VIP', { placeholderident: '$&' })).status).toBe(200);
  expect(customers(store).get(1)!.config).toEqual(setUp('$&'));
  expect(customers(store).get(2)).toBe(others);
  expect(keywords.get(1)!.placeholders).toEqual([{ placeholderText: text('$&') }]);
  expect(storedMessages(store).get(1)).toMatchObject({ messageText: text('$&'), emailText: `<p>${text('$&')}</p>` });
  expect(documents(store).get(1)!.documentHTML).toBe(text('$&'));
  expect(itemTemplates(store).get(1)!.invoiceitemname).toBe(text('$&'));
  // The message appears once, although both its text and its e-mail use the label.
  expect((await call('/tagging/getTextsNamingLabel', { tagId })).data).toEqual([
    'the configuration',
    `the document "${document.documentName}"`,
    'the invoice item template "Nightly Room Charge"',
    `the keyword "${keywords.get(1)!.keyword}"`,
    `the message "${message.Description}"`,
  ]);

  // The e-mail editor writes "&" as "&amp;".
  storedMessages(store).update(1, { messageText: '', emailText: '[label.$&amp;]' });
  // The stored placeholder is "$&" while the e-mail contains "$&amp;", so the search has to find
  // the encoded spelling as well.
  await edit('VIP', { placeholderident: 'gift' });
  expect(storedMessages(store).get(1)!.emailText).toBe('[label.gift]');

  // After the colon, "city" means the company's city, not the label.
  storedMessages(store).update(1, { messageText: '[label.city] [label.employer:city]' });
  // The label first takes the name "city", so that the next edit has to tell its own placeholder
  // from the company's city.
  await edit('VIP', { placeholderident: 'city' });
  await edit('VIP', { placeholderident: 'home' });
  expect(storedMessages(store).get(1)!.messageText).toBe('[label.home] [label.employer:city]');
});

// The neighbour takes over what x leaves behind. In "a | x & b" the part "x & b" shrinks to b,
// which then follows the "|". In "a & (x | b)" b gets the "&" and the opening bracket. Brackets
// that held nothing but x disappear, as the last row shows.
test.each([
  ['x & a', 'a'],
  ['a | x & b', 'a | b'],
  ['a & x | b', 'a | b'],
  ['a & (x | b)', 'a & (b)'],
  ['(a | x) & b', '(a) & b'],
  ['a & (x | x) | b', 'a | b'],
])('the filter "%s" without x becomes "%s"', (before, after) => {
  // Turns the short notation into filter rows, with the character code of the letter as tagId. "a
  // & (x | b)" gives three rows: a without a connector, x with connector 1 and one opening
  // bracket, b with connector 2 and one closing bracket.
  const rows = (text: string) =>
    [...text.matchAll(/([&|]?) ?(\(*)(\w)(\)*)/g)].map(([, connector, open, name, close]) => ({
      tagId: name!.charCodeAt(0),
      connectorId: { '&': 1, '|': 2 }[connector!],
      numberOpenBrackets: open!.length,
      numberCloseBrackets: close!.length,
    }));
  expect(withoutLabel(rows(before), 'x'.charCodeAt(0))).toEqual(rows(after));
});

// Type 3 is a number, which can't read a stored date.
test("a new type removes the values that it can't read, but not the field rules", async () => {
  const { tagId } = named('Deposit Due');
  stays(store).update(1, { labels: [{ tagId, valuedate: '2030-01-01' }] });
  await edit('Deposit Due', { tagValueTypeId: 3 });
  expect(holders(stays, tagId)).toEqual([]);
  // The rules refer to the label and not to its values, so they outlive the change of type.
  expect([...fieldRules(store).all()].flatMap((rule) => rule.tagId)).toContain(tagId);

  const before = holders(stays, named('Purpose of Stay').tagId).length;
  // Type 5 is the building list. Its values are choices of a list too, so the stays keep theirs.
  await edit('Purpose of Stay', { tagValueTypeId: 5 });
  expect(holders(stays, named('Purpose of Stay').tagId)).toHaveLength(before);
});

// The label is read before it becomes inactive, so the form sent later has its earlier settings.
test('adding an inactive label again, with the same name and type, restores it with its values', async () => {
  const label = named('Purpose of Stay');
  const before = holders(stays, label.tagId).length;
  expect(before).toBeGreaterThan(0);
  await edit('Purpose of Stay', { active: 0 });
  // A new label has neither an id nor values. Without them the server has to recognise the
  // inactive label by its name.
  const { tagId: _id, values: _values, ...form } = label;
  // Type 2 differs from the type of the inactive label, so nothing is restored and the message
  // names the label in the way.
  const answer = await call('/tagging/addLabel', { ...form, tagValueTypeId: 2 });
  expect(answer.error).toContain('The inactive label "Purpose of Stay" has this name');

  // The same id and values show that the old label came back and no second one was made. The stays
  // must hold as many values as before, even though isguestinstance is sent as 0.
  const { data: back } = await call<Label>('/tagging/addLabel', { ...form, active: 1, isguestinstance: 0 });
  expect([back.tagId, back.values]).toEqual([label.tagId, label.values]);
  expect(holders(stays, back.tagId)).toHaveLength(before);
  expect((await listed()).map(({ tagId }) => tagId)).toContain(back.tagId);
});

// The value starts at the contact. Switching isguestinstance to 1 moves it to the stays, and
// switching to 0 brings it back.
test('values move with their label from the contact to the stay and back', async () => {
  const value = { tagId: named('Allergies').tagId, valuestring: 'Nuts' };
  const { id, contactId } = stays(store).get(2)!;
  contacts(store).update(contactId, { labels: [value] });
  await edit('Allergies', { isguestinstance: 1 });
  expect(stays(store).get(id)!.labels).toContainEqual(value);
  expect(contacts(store).get(contactId)!.labels).toEqual([]);
  // A contact can hold only one value.
  const counted = async () => (await call('/tagging/countGuestsWithSeveralValues', { tagId: value.tagId })).data;
  // A second stay of the same customer is given to this contact, so that one guest has two stays
  // whose values can be compared.
  const other = stays(store).find((stay) => stay.contactId !== contactId && stay.customerId === 1)!;
  stays(store).update(other.id, { contactId, labels: [value] });
  // Two stays with "Nuts" are one distinct value and don't count. Once the second says "Milk", the
  // guest has two and the count is 1.
  expect(await counted()).toEqual({ count: 0 });
  stays(store).update(other.id, { labels: [{ ...value, valuestring: 'Milk' }] });
  expect(await counted()).toEqual({ count: 1 });
  // With this stay empty, "Nuts" on the first stay is the one value left to return to the contact.
  stays(store).update(other.id, { labels: [] });
  await edit('Allergies', { isguestinstance: 0 });
  expect([holders(stays, value.tagId), contacts(store).get(contactId)!.labels]).toEqual([[], [value]]);
});

// The label becomes a system field first, and then the user loses superAdmin. The user doesn't get
// it back, so the tests below run without it too.
test('only the appearance of a system field can be changed', async () => {
  await edit('View', { systemTag: 1 });
  users(store).update(user.id, { superAdmin: false });
  const { tagId } = named('View');
  // The calls run in this order. The first four would change the kind or existence of the field or
  // its structure and get 403; the colour passes.
  const answers = [
    await edit('View', { systemTag: 0 }),
    await edit('View', { tagValueTypeId: 2 }),
    await call('/tagging/deleteLabel', { tagId }),
    await call('/tagging/setBuildingStructure', { tagId }),
    await edit('View', { color: '#123456' }),
  ];
  expect(answers.map(({ status }) => status)).toEqual([403, 403, 403, 403, 200]);
});

test('labels and groups that are not named in a new order keep their positions', async () => {
  const [vip, allergies, assistant, floor] = ['VIP', 'Allergies', 'Assistant E-mail', 'Floor'].map(named);
  // The place in the argument list becomes the index, so a call reads like the wanted order.
  const order = (...entries: object[]) =>
    call('/tagging/setLabelOrder', { orderedLabelList: entries.map((entry, index) => ({ ...entry, index })) });
  // Allergies isn't named. It keeps the second place, while the two named labels share the first
  // and third in their new order.
  await order({ tagId: assistant!.tagId }, { tagId: vip!.tagId });
  const person = (await listed()).filter(({ tagGroupName }) => tagGroupName === 'Person');
  expect(person.slice(0, 3).map(({ tagId }) => tagId)).toEqual([assistant!.tagId, allergies!.tagId, vip!.tagId]);

  // The null group alone could also mean that no group was sent. isUngrouped states that the label
  // really leaves its group.
  await order({ tagId: floor!.tagId, tagGroupId: null, isUngrouped: true });
  // Here null stands for the labels without a group. They move to the front, and Person, which
  // isn't named, keeps the second place.
  await call('/tagging/setTagGroupOrder', { groups: [{ tagGroupId: null }, { tagGroupId: named('Pet').tagGroupId }] });
  const groups = [...new Set((await listed()).map(({ tagGroupName }) => tagGroupName))];
  expect([groups[0], groups[1], groups.at(-1), named('Floor').tagGroupId]).toEqual([null, 'Person', 'Stay', null]);
});

test('buildings form a tree without circles and have labels and a base room', async () => {
  const { tagId } = named('Building');
  // Relies on the demo data, where the first two values are the campus and a lighthouse that
  // stands below it.
  const [campus, lighthouse] = listValues(store).by('tagId', tagId);
  const save = (value: object) => call<LabelListValue[]>('/tagging/saveValue/', { tagId, values: [value] });
  // Putting the campus below the lighthouse would close a circle, so the answer is 400. This call
  // spells the id tagvalueId and the next one tagValueId, which covers both spellings.
  expect((await save({ tagvalueId: campus!.id, parenttagvalueId: lighthouse!.id })).status).toBe(400);

  // Creates a list label that describes buildings. Its one choice, "Gas", is then stored as a
  // value of the lighthouse.
  const entry = { tagName: 'Heating', placeholderident: 'heating', tagValueTypeId: 4, values: [{ valuename: 'Gas' }] };
  const [heating] = (await call<Label[]>('/tagging/saveAdditionalInfo', { tagId, additionalInfo: [entry] })).data;
  const additionalInfo = [{ tagId: heating!.tagId, valuelist: heating!.values![0]!.tagvalueId }];
  expect((await save({ tagValueId: lighthouse!.id, additionalInfo })).data).toMatchObject([
    { valuename: 'Lighthouse', additionalInfo },
  ]);

  const building = { tagValueId: lighthouse!.id };
  const { customertabletId } = (await call<BuildingRoom[]>('/tagging/getbuildingRooms', building)).data[0]!;
  const rooms = await call<BuildingRoom[]>('/tagging/saveBuildingBaseRoom', { ...building, customertabletId });
  expect(rooms.data[0]!.baseroom).toBe(customertabletId);

  // For the admin of another customer the label doesn't exist, hence 404 and not 403.
  expect((await as('admin@other.test').call('/tagging/deleteLabel', { tagId })).status).toBe(404);
  // Deleting the building label must take the label that describes its buildings along, as well as
  // the buildings themselves.
  await call('/tagging/deleteLabel', { tagId });
  expect([labels(store).get(heating!.tagId), listValues(store).get(campus!.id)]).toEqual([undefined, undefined]);
});

// The second argument holds the stored values and the third the sent ones.
test('an unchanged value is accepted, and a new one must be visible to the user and not read-only', () => {
  const asker = { store, user: as('travel@northwind.test').user };
  // A company of the same customer that this user can't see. It is the value that may stay but may
  // not be newly chosen.
  const foreign = companies(store).find(({ id, customerId }) => customerId === 1 && !ownCompanies.find(asker, id))!;
  const employer = { tagId: named('Employer').tagId, valuecompany: foreign.id };
  const source = { tagId: named('Booking Source').tagId, valuelist: named('Booking Source').values![0]!.tagvalueId };
  // Sending a copy shows that values are compared by content. The booking source isn't sent but
  // stays in the result, because this user can't change it.
  expect(acceptedLabels(asker, [employer, source], [{ ...employer }])).toEqual([employer, source]);
  expect(() => acceptedLabels(asker, [], [employer])).toThrow('"Employer" names something that does not exist');
  expect(() => acceptedLabels(asker, [], [source])).toThrow('"Booking Source" is read only');
});
