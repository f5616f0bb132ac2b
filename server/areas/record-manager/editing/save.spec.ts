/*
 * Tests the details request from the outside: forms are loaded over a socket, saved over HTTP, and
 * the result is checked in a reloaded form, the store or the history. The tests share one server
 * and its data, so what one saves is still there for the next. They therefore look up a stay by
 * its properties instead of counting on a fixed id.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';

import { LabelValueType as type } from '../../../../src/app/labels/label.model.ts';
import type {
  RecordData,
  RecordDetails,
  RecordUpdateReply,
  UpdatedRecord,
} from '../../../../src/app/records/open-record.model.ts';
import { verifiedPhone } from '../../../../src/app/records/record.model.ts';
import { startTestServer, type TestServer } from '../../../test-client.ts';
import { historyOf } from '../../history/history.service.ts';
import { journeyEntries } from '../../journey/journey.service.ts';
import { labels } from '../../labels/labels.service.ts';
import { contactOf, contacts, stays, type Stay } from '../../records/records.service.ts';

let running: TestServer;
beforeAll(async () => (running = await startTestServer()));
afterAll(() => running.close());

/**
 * Reads the store anew at each call, and only once `beforeAll` has set `running`.
 */
const saved = (id: number) => stays(running.server.store).get(id)!;
const someStay = (test: (stay: Stay) => boolean) =>
  stays(running.server.store).find((stay) => stay.customerId === 1 && test(stay))!;

/** Opens a stay like its details form, and returns a function that saves the form with some changes. */
async function opened(username: string, stayId: number) {
  const user = running.as(username);
  const desk = await user.connect();
  const load = async () => {
    await desk.send('getGuestDetails', { guestId: stayId, guestMasterId: null, datatype: 1 });
    for (;;) {
      // The results of a save arrive by the same event: skip them.
      const { generalinfotab } = await desk.next<RecordDetails>('sendGuestDetails');
      if (generalinfotab) return generalinfotab.guestdata;
    }
  };
  const data: RecordData = await load();
  // The room and days go out under both old and new names, as the server prefers the new ones.
  // `changes` comes last and so overrides both.
  const save = (changes: object) =>
    user.call<RecordUpdateReply>('/guest/updateGuestDetails', {
      ...data,
      customerTabletId: data.customerTabletid,
      arrivalDate: data.SessionStartDate,
      departureDate: data.SessionEndDate,
      datatype: 1,
      guestId: String(stayId),
      guestMasterId: null,
      additionalFieldValues: null,
      ...changes,
    });
  // `data` is not refreshed by a save or by `load`. A second `save` therefore still starts from
  // the values of the first load, like a form left open.
  return { ...desk, data, load, save };
}

test('a save changes only the edited fields, and the history lists them', async () => {
  const { store } = running.server;
  const { id, contactId } = someStay(({ statusFlag }) => statusFlag === 3);
  const { data, save, load } = await opened('frontdesk@demo.test', id);
  const before = historyOf(store, ['stay', id], ['contact', contactId]);
  // A form sent back unedited must not add to the history, and its reply has no transaction id.
  expect((await save({})).data).toEqual({ result: 'Guest details saved' });
  expect(historyOf(store, ['stay', id], ['contact', contactId])).toEqual(before);

  // At +13:00 this noon is still 30 April in UTC, so the expected 1 May shows that the day is kept
  // as written. The status and record type are sent too, but must be ignored.
  const changes = {
    lastName: 'Bell <3',
    dateOfBirth: '1980-05-01T12:00:00+13:00',
    arrivalDate: '2024-03-05',
    statusFlag: 5,
    guestinstancetypeId: 2,
  };
  const { data: reply } = await save(changes);
  expect(await load()).toMatchObject({
    lastName: 'Bell <3',
    dateOfBirth: '1980-05-01',
    SessionStartDate: '2024-03-05',
    statusFlag: 3,
    guestinstancetypeId: data.guestinstancetypeId,
  });
  const [ofStay, ofContact] = historyOf(store, ['stay', id], ['contact', contactId]);
  expect(ofStay).toMatchObject({ transactionId: reply.transactionId, actionId: 2, user: 'Fiona Castellanos' });
  // The history shows days first: 2024-03-01 becomes 01-03-2024.
  const arrival = data.SessionStartDate!.split('-').reverse().join('-');
  // An exact comparison, so the ignored status and type may not turn up here either.
  expect(ofStay!.details).toEqual([
    { fieldname: 'Arrival', oldvalue: arrival, newvalue: '05-03-2024', tagvaluetypeId: 8 },
  ]);
  // The history escapes the `<`, while the field itself keeps it, as the reloaded form above
  // shows.
  expect(ofContact!.details).toContainEqual({
    fieldname: 'Last Name',
    oldvalue: data.lastName,
    newvalue: 'Bell &#60;3',
    tagvaluetypeId: null,
  });
});

test("two users who save the same stay keep each other's changes and are told of conflicts", async () => {
  const { id } = someStay(({ statusFlag }) => statusFlag === 2);
  const [fiona, ada] = [await opened('frontdesk@demo.test', id), await opened('admin@demo.test', id)];
  // Both forms were loaded before either save, so each sends the other's field with its old value.
  // That value equals the loaded one and is left out, so neither change is undone.
  await Promise.all([fiona.save({ MobilePhone: '+1 555 1' }), ada.save({ email: 'new@example.com' })]);
  expect(await fiona.load()).toMatchObject({ MobilePhone: '+1 555 1', email: 'new@example.com' });
  expect(await ada.load()).toMatchObject({ MobilePhone: '+1 555 1', email: 'new@example.com' });
  expect(await fiona.next<UpdatedRecord[]>('sendUpdatedGuestIds')).toContainEqual({ guestId: id, alertstatus: 0 });

  const adults = labels(running.server.store).by('tagName', 'Number of Adults')[0]!.id;
  const count = (value: number) => ({ labels: [{ tag: { tagId: adults }, guestList: [{ value }] }] });
  await fiona.save(count(7));
  // Ada's form still has the old phone and number of adults, while Fiona has stored new ones, so
  // both are reported as overwritten. The e-mail is not: the stored value already equals the one
  // sent.
  expect((await ada.save({ MobilePhone: '+1 555 2', email: 'new@example.com', ...count(8) })).data.result).toBe(
    'Guest details saved. A colleague changed this at the same time: Mobile Phone, Number of Adults',
  );
  // The form is just as outdated, but the last change of the phone was now Ada's own, which is no
  // conflict.
  expect((await ada.save({ MobilePhone: '+1 555 3' })).data.result).toBe('Guest details saved');
});

test('a phone number that has changed is no longer verified', async () => {
  const { store } = running.server;
  const { id, contactId } = someStay((stay) => {
    const { MobilePhone, mobileVerificationStatusId } = contactOf(store, stay);
    return Boolean(MobilePhone) && mobileVerificationStatusId === verifiedPhone;
  });
  // Both numbers start out verified, so that the test can tell whether changing the second one
  // leaves the status of the first alone.
  contacts(store).update(contactId, { mobilePhone2: '+1 555 4', mobileVerificationStatusId2: verifiedPhone });
  const { save, load } = await opened('frontdesk@demo.test', id);
  await save({ lastName: 'Bell', mobilePhone2: '+1 555 5' });
  expect(await load()).toMatchObject({ mobileVerificationStatusId: verifiedPhone, mobileVerificationStatusId2: null });
});

test('a label of the form that is sent without a value is cleared, and other labels stay', async () => {
  const { store } = running.server;
  const id = (name: string) => labels(store).by('tagName', name)[0]!.id;
  const stay = someStay((each) => each.labels.some(({ tagId }) => tagId === id('Parking')) && each.statusFlag !== 3);
  const { save } = await opened('frontdesk@demo.test', stay.id);
  const value = (name: string, sent: unknown) => ({ tag: { tagId: id(name) }, guestList: [{ value: sent }] });
  // Parking is listed as available but has no value, which clears it. Purpose of Stay is not
  // mentioned at all and must stay as it was. The 0 adults must be stored as a value, not taken
  // for an empty field.
  const { status } = await save({
    labels: [value('Number of Adults', 0), value('VIP', true), value('Deposit Due', '2024-03-05T12:00:00-10:00')],
    availableTagIds: [id('Parking'), id('Number of Adults'), id('VIP'), id('Deposit Due')],
  });
  expect(status).toBe(200);
  const purpose = stay.labels.find(({ tagId }) => tagId === id('Purpose of Stay'));
  const stored = [
    purpose,
    { tagId: id('Number of Adults'), valueint: 0 },
    { tagId: id('Deposit Due'), valuedate: '2024-03-05' },
  ];
  expect(saved(stay.id).labels).toEqual(expect.arrayContaining(stored));
  expect(saved(stay.id).labels.some(({ tagId }) => tagId === id('Parking'))).toBe(false);
  const [ofStay] = historyOf(store, ['stay', stay.id]);
  // A cleared yes/no label is told as a change from Yes to No.
  expect(ofStay!.details).toContainEqual({
    fieldname: 'Parking',
    oldvalue: 'Yes',
    newvalue: 'No',
    tagvaluetypeId: type.yesNo,
  });
  // VIP is sent with the stay's form but belongs to the contact, so it is stored there.
  expect(contacts(store).get(stay.contactId)!.labels).toContainEqual({ tagId: id('VIP'), valuebool: 1 });
});

test('bad input is refused with a clear sentence and changes nothing', async () => {
  const stay = someStay(({ statusFlag }) => statusFlag === 2);
  const { save } = await opened('frontdesk@demo.test', stay.id);
  // Several cases pair a valid phone number of the contact with a bad value of the stay. They show
  // that both halves of the form are checked before either is written. The name of a single space
  // counts as empty.
  const cases: [changes: object, sentence: string][] = [
    [{ email: 'nobody' }, '"Email" must be an e-mail address'],
    [{ MobilePhone: '1', departureDate: '2001-01-01' }, 'The departure is before the arrival'],
    [{ firstName: ' ', lastName: null }, 'Enter a first or a last name'],
    [{ MobilePhone: '1', customerTabletId: 9999 }, '"Room" names something that does not exist'],
    [{ MobilePhone: '1', departureDate: 'soon' }, '"Departure" must be a date'],
    [
      { MobilePhone: '1', labels: [{ tag: { tagId: 9999 }, guestList: [{ value: 1 }] }] },
      'One of the fields does not exist any more',
    ],
  ];
  for (const [changes, error] of cases) expect(await save(changes)).toEqual({ status: 400, error });
  // `stay` was read before the refused saves, so one partial write among them would show up here.
  expect(saved(stay.id)).toEqual(stay);
  expect(contacts(running.server.store).get(stay.contactId)!.MobilePhone).not.toBe('1');
  const { call } = running.as('admin@other.test');
  // For a user of another customer the stay does not seem to exist: the answer is 404, not 403.
  expect((await call('/guest/updateGuestDetails', { datatype: 1, guestId: stay.id })).status).toBe(404);
});

test('resolving the last open journey entry of a stay ends its alert', async () => {
  const { store } = running.server;
  const openOn = (id: number) =>
    journeyEntries(store)
      .by('subject', `stay ${id}`)
      .filter(({ status }) => !status);
  // Exactly one open entry is needed: with a second one, resolving the first would not be the
  // last.
  const stay = stays(store).find(({ id, customerId }) => customerId === 1 && openOn(id).length === 1)!;
  const [entry] = openOn(stay.id);
  const { call } = running.as('frontdesk@demo.test');
  await call('/guest/updateGuestDetails', {
    datatype: 2,
    guestId: stay.id,
    guestOrders: [{ orderId: entry!.id, orderStatus: 1 }],
  });
  expect(saved(stay.id).guestAlert).toBe(0);
  expect(journeyEntries(store).get(entry!.id)).toMatchObject({ status: 1, resolvedBy: 3 });
});
