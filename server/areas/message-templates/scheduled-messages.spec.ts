/*
 * Tests who gets a scheduled message and when, by setting a fake clock and running the job by
 * hand. A test makes its own message and stays, moves the time with `itIs`, calls `send`, and
 * counts the letters that went to the address of each guest. The tests share one server, so a
 * message that stayed active would also reach the guests of later tests; most tests switch theirs
 * off at the end, and `beforeEach` does it for the rest. Changes go straight into the store or,
 * where the history of a stay matters, through `change` or an endpoint.
 */
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest';

import { CustomerMessageType } from '../../../src/app/guest-messages/stored-message.model.ts';
import { LabelValueType, ModuleId, ValueOperator } from '../../../src/app/labels/label.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { dayPlus } from '../../platform/days.ts';
import { systemCall } from '../../platform/house.ts';
import { Jobs } from '../../platform/jobs.ts';
import type { Server } from '../../platform/server.ts';
import { startTestServer } from '../../test-client.ts';
import { fixtures, itIs } from '../../test-fixtures.ts';
import { storedMessages, type StoredMessage } from '../guest-messages/stored-messages.service.ts';
import { writeHistory } from '../history/history.service.ts';
import { journeyEntries } from '../journey/journey.service.ts';
import { labels } from '../labels/labels.service.ts';
import { changeStay } from '../record-manager/editing/change-stay.service.ts';
import { contacts, stays, type Contact, type Stay } from '../records/records.service.ts';
import { rateCodes } from '../rooms/rate-codes.service.ts';
import { addScheduledMessages } from './scheduled-messages.ts';

const running = await startTestServer();
afterAll(running.close);
const { store, jobs, outbox } = running.server;
// The sample stays move with the day on which the tests run. Cancelled ones get no messages.
for (const { id } of stays(store).all()) stays(store).update(id, { statusFlag: StayStatus.cancelled });

/**
 * The ids of the intervals, and below them those of the days from which a schedule can count.
 */
const [once, daily, weekly, monthly] = [1, 2, 3, 4];
const [arrivalDay, departureDay, bookingDay, birthday] = [1, 2, 3, 4];
/**
 * A label that holds a date. With `isTag` set to "1", a schedule counts from the date that a stay
 * has for it.
 */
const dateLabel = labels(store).insert({
  customerId: 1,
  tagName: 'Lease signed',
  moduleId: [ModuleId.stay],
  tagValueTypeId: LabelValueType.date,
});

const send = () => jobs.run('scheduled messages');

// Only `Date` is faked, so that real timers and the requests to the server go on working. The loop
// switches off the automatic messages of the sample data and whatever an earlier test left active.
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] });
  for (const { id } of storedMessages(store).by('isAutomaticMessage', 1))
    storedMessages(store).update(id, { isAutomaticMessage: 0 });
});
afterEach(() => vi.useRealTimers());

/**
 * Once, on the day of arrival. Offsets count in days with unit 1 and in weeks with unit 2, so -1
 * means the day or the week before.
 */
const schedule: Partial<StoredMessage> = {
  isAutomaticMessage: 1,
  refIntervalId: once,
  refScheduledDayId: arrivalDay,
  startDateOffsetTypeId: 1,
};
/**
 * Copies a sample message, so that texts and recipients are complete. The copy drops
 * `scheduledSince`, because its time would be that of the sample; tests about the start of a
 * schedule pass their own. The limit `sentAfterManual` is 2, which lets a message go out again,
 * and tests that want one message per stay set 0. `changes` come last and win.
 */
function newMessage(changes: Partial<StoredMessage>): StoredMessage {
  const { id: _id, scheduledSince: _since, ...message } = storedMessages(store).by('Description', 'Thank you')[0]!;
  return storedMessages(store).insert({ ...message, workflowId: null, sentAfterManual: 2, ...schedule, ...changes });
}

/** A stay during which daylight saving time begins. */
const [arrival, departure] = ['2027-03-10', '2027-03-15'];
const { newContact, newStay } = fixtures(running);
/**
 * The defaults suit the tests below: five nights, a birthday on the third day of the stay, and a
 * booking on the first day that `play` covers.
 */
function newGuest(changes: Partial<Stay> = {}, person: Partial<Contact> = {}): Stay {
  const contactId = newContact({ dateOfBirth: '1990-03-12', ...person });
  const booked = { contactId, bookedOn: '2027-02-20', statusFlag: StayStatus.reserved };
  return stays(store).get(newStay(arrival, departure, { ...booked, ...changes }))!;
}
/** Changes a stay like a user, so that its history tells of it. */
const change = ({ id }: Stay, changes: Partial<Stay>) =>
  changeStay(running.server, systemCall(store, 1), stays(store).get(id)!, changes);
/**
 * Counts by e-mail address, so two stays of the same contact share one count. `Infinity` asks for
 * all letters and not just the latest ones.
 */
const lettersTo = ({ contactId }: Stay) =>
  outbox.newestFirst(Infinity).filter(({ to }) => to === contacts(store).get(contactId)!.email).length;

/**
 * Plays the days around a stay and returns the times at which the guest gets messages. The check-in is at 15:00, and the
 * check-out at 11:00. `acts` are what else happens, by its time.
 */
async function play(stay: Stay, acts: Record<string, () => void> = {}): Promise<string[]> {
  const letters: string[] = [];
  for (let day = '2027-02-20'; day < '2027-04-20'; day = dayPlus(day, { days: 1 })) {
    // 08:59 and 09:00 lie on both sides of the time at which messages go out if they set no time
    // of their own.
    for (const time of ['00:01', '08:59', '09:00', '11:00', '14:00', '15:00', '20:00']) {
      itIs(`${day}T${time}`);
      // Happens before the check-in, the check-out and the job of the same moment, so all of them
      // already see the change.
      acts[`${day.slice(5)} ${time}`]?.();
      // Read again at each step, because an act may have moved the arrival or the departure.
      const planned = stays(store).get(stay.id)!;
      if (day === planned.arrival && time === '15:00')
        stays(store).update(stay.id, { statusFlag: StayStatus.checkedIn });
      if (day === planned.departure && time === '11:00')
        stays(store).update(stay.id, { statusFlag: StayStatus.checkedOut });
      const before = lettersTo(stay);
      await send();
      // Adds the moment once for each new letter. A message that went out twice at the same time
      // would show up as two entries.
      letters.push(...Array<string>(lettersTo(stay) - before).fill(`${day.slice(5)} ${time}`));
    }
  }
  return letters;
}

// A message appears at the first time in `play` that suits it: 08:59 if it may go from 08:30 AM,
// and 00:01 of the next day if it may go from 10:00 PM to 01:00 AM. Weekly from 14 days before
// 03-10 gives 02-24, 03-03 and 03-10, and the next date would fall after the departure on 03-15.
// Monthly from 03-16 ends 40 days after the departure, on 04-24, so 04-16 still fits.
test.each<[string, Partial<StoredMessage>, string[]]>([
  ['a week before the arrival', { startDateOffset: -1, startDateOffsetTypeId: 2 }, ['03-03 09:00']],
  ['at the check-in', {}, ['03-10 15:00']],
  ['on the last day', { refScheduledDayId: departureDay, messageTimeStart: '08:30 AM' }, ['03-15 08:59']],
  [
    'after the check-out',
    { refScheduledDayId: departureDay, messageTimeStart: '02:00 PM', messageTimeEnd: '06:00 PM' },
    ['03-15 14:00'],
  ],
  ['two days after the departure', { refScheduledDayId: departureDay, startDateOffset: 2 }, ['03-17 09:00']],
  ['at the booking', { refScheduledDayId: bookingDay }, ['02-20 09:00']],
  ['on a birthday that falls into the stay', { refScheduledDayId: birthday }, ['03-12 09:00']],
  ['on the day of a label', { refScheduledDayId: dateLabel.id, isTag: '1' }, ['03-01 09:00']],
  [
    'the day before an event that falls into the stay',
    { refScheduledDayId: '-', eventTime: '2027-03-13', startDateOffset: -1 },
    ['03-12 09:00'],
  ],
  ['never for an event at another time', { refScheduledDayId: '-', eventTime: '2027-03-20' }, []],
  ['at night, where the times say so', { messageTimeStart: '10:00 PM', messageTimeEnd: '01:00 AM' }, ['03-11 00:01']],
  [
    'on the evening before the arrival, if it may be sent from 7 PM to 1 AM',
    { startDateOffset: -1, messageTimeStart: '07:00 PM', messageTimeEnd: '01:00 AM' },
    ['03-09 20:00'],
  ],
  [
    'daily until the day before the departure',
    {
      refIntervalId: daily,
      startDateOffset: 1,
      fixedEndDate: 1,
      refScheduledDayIdEnd: departureDay,
      endDateOffset: -1,
    },
    ['03-11 09:00', '03-12 09:00', '03-13 09:00', '03-14 09:00'],
  ],
  [
    'daily while it is active',
    { refIntervalId: daily, timeframeStartDate: '2027-03-12', timeframeEndDate: '2027-03-13' },
    ['03-12 09:00', '03-13 09:00'],
  ],
  [
    'weekly until the departure, as nothing else is said',
    { refIntervalId: weekly, startDateOffset: -14 },
    ['02-24 09:00', '03-03 09:00', '03-10 15:00'],
  ],
  [
    'monthly after the stay',
    {
      refIntervalId: monthly,
      refScheduledDayId: departureDay,
      startDateOffset: 1,
      fixedEndDate: 1,
      refScheduledDayIdEnd: departureDay,
      endDateOffset: 40,
    },
    ['03-16 09:00', '04-16 09:00'],
  ],
  ['once, as its limit says, however often it is due', { refIntervalId: daily, sentAfterManual: 0 }, ['03-10 15:00']],
])('a scheduled message is sent %s', async (_when, changes, moments) => {
  const message = newMessage(changes);
  // Every guest gets the date for the label, though only the case that counts from it is affected.
  expect(await play(newGuest({ labels: [{ tagId: dateLabel.id, valuedate: '2027-03-01' }] }))).toEqual(moments);
  storedMessages(store).update(message.id, { isAutomaticMessage: 0 });
});

/**
 * With the usual departure on 03-15, this is due on 03-14.
 */
const beforeDeparture = { refScheduledDayId: departureDay, startDateOffset: -1 };
const fromLabel = { refScheduledDayId: dateLabel.id, isTag: '1' } as const;
const signedOn = (valuedate: string) => ({ labels: [{ tagId: dateLabel.id, valuedate }] });
// The third entry tells what changes at which moment, in the stay or in the message. A letter is
// repeated only if a day of the stay moves to where the new date is still ahead: departure 03-20
// gives a second letter on 03-19. If the departure moves to 03-16 on 03-15, two days before it is
// 03-14, which has passed. Changes to the schedule itself, as opposed to the stay, repeat nothing.
test.each<[string, Partial<StoredMessage>, Record<string, Partial<Stay> | Partial<StoredMessage>>, string[]]>([
  [
    'again the day before the new departure',
    beforeDeparture,
    { '03-14 11:00': { departure: '2027-03-20' } },
    ['03-14 09:00', '03-19 09:00'],
  ],
  [
    'again before the new arrival',
    { startDateOffset: -1 },
    { '03-09 11:00': { arrival: '2027-03-12' } },
    ['03-09 09:00', '03-11 09:00'],
  ],
  [
    'again on the new day of a label',
    fromLabel,
    { '03-02 11:00': signedOn('2027-03-05') },
    ['03-01 09:00', '03-05 09:00'],
  ],
  ['not again if a day moves forward', fromLabel, { '03-01 11:00': signedOn('2027-02-28') }, ['03-01 09:00']],
  [
    'not again a day late',
    { ...beforeDeparture, startDateOffset: -2 },
    { '03-15 09:00': { departure: '2027-03-16' } },
    ['03-13 09:00'],
  ],
  [
    'not again if its limit is one per stay',
    { ...beforeDeparture, sentAfterManual: 0 },
    { '03-14 11:00': { departure: '2027-03-20' } },
    ['03-14 09:00'],
  ],
  ['not again if only the schedule moves', beforeDeparture, { '03-14 11:00': { startDateOffset: 0 } }, ['03-14 09:00']],
  [
    'not again if the schedule counts from another day',
    { startDateOffset: 1 },
    { '03-11 11:00': { refScheduledDayId: departureDay } },
    ['03-11 09:00'],
  ],
  [
    'not again for an event that moves',
    { refScheduledDayId: '-', eventTime: '2027-03-12' },
    { '03-12 11:00': { eventTime: '2027-03-14' } },
    ['03-12 09:00'],
  ],
  [
    'not on the day of the departure, if it was meant for the day before',
    beforeDeparture,
    { '03-14 00:01': { departure: '2027-03-14' } },
    [],
  ],
])('after a change, a scheduled message is sent %s', async (_when, changes, acts, moments) => {
  const message = newMessage(changes);
  const stay = newGuest(signedOn('2027-03-01'));
  // The names decide where a change goes: to the stay if it has such a field, otherwise to the
  // message. A test that changes a field of the stay therefore needs that field to be present in
  // it.
  const apply = (change: Partial<Stay> | Partial<StoredMessage>) =>
    Object.keys(change).some((name) => name in stay)
      ? stays(store).update(stay.id, change as Partial<Stay>)
      : storedMessages(store).update(message.id, change as Partial<StoredMessage>);
  // Wraps each change in a function, so that it happens when `play` reaches its time and not now.
  const byTime = Object.entries(acts).map(([time, change]) => [time, () => apply(change)]);
  expect(await play(stay, Object.fromEntries(byTime))).toEqual(moments);
  storedMessages(store).update(message.id, { isAutomaticMessage: 0 });
});

// The guests are booked until 03-15 but check out on 03-12 at 11:00. A message for the departure
// day from 09:00 would have begun before anybody knew that this was the day, so it is left out;
// one from 02:00 PM still goes out. An offset of 2 counts from the real check-out and gives 03-14.
test.each<[string, Partial<StoredMessage>, string[]]>([
  ['not on the day of the check-out, if its time had begun', { refScheduledDayId: departureDay }, []],
  [
    'on the day of the check-out, if its time begins later',
    { refScheduledDayId: departureDay, messageTimeStart: '02:00 PM' },
    ['03-12 14:00'],
  ],
  ['two days after the check-out', { refScheduledDayId: departureDay, startDateOffset: 2 }, ['03-14 09:00']],
  ['daily until the check-out', { refIntervalId: daily, startDateOffset: 1 }, ['03-11 09:00', '03-12 09:00']],
  ['not for an event after the check-out', { refScheduledDayId: '-', eventTime: '2027-03-14' }, []],
])('to a guest who leaves three days early, a scheduled message is sent %s', async (_when, changes, moments) => {
  const message = newMessage(changes);
  // Some users also change the departure.
  const [stay, shortened] = [newGuest(), newGuest()];
  const letters: [string[], string[]] = [[], []];
  for (let day = arrival; day < '2027-03-20'; day = dayPlus(day, { days: 1 })) {
    for (const time of ['08:59', '09:00', '11:00', '14:00']) {
      itIs(`${day}T${time}`);
      // Looks up the status that begins at this moment. At the other moments there is none, and
      // the stays are left alone.
      const status = { [`${arrival} 08:59`]: StayStatus.checkedIn, '2027-03-12 11:00': StayStatus.checkedOut };
      const statusFlag = status[`${day} ${time}`];
      if (statusFlag) {
        change(stay, { statusFlag });
        change(shortened, statusFlag === StayStatus.checkedOut ? { statusFlag, departure: day } : { statusFlag });
      }
      // Taken after the changes and before the job, so that the difference is what this run has
      // sent.
      const before = [stay, shortened].map(lettersTo);
      await send();
      for (const [index, guest] of [stay, shortened].entries())
        letters[index]!.push(...Array<string>(lettersTo(guest) - before[index]!).fill(`${day.slice(5)} ${time}`));
    }
  }
  expect(letters).toEqual([moments, moments]);
  storedMessages(store).update(message.id, { isAutomaticMessage: 0 });
});

const thanks = { refScheduledDayId: departureDay, messageTimeStart: '02:00 PM' };
/**
 * Sets the day and the status together, as for a guest who leaves on a day other than the booked
 * one.
 */
const leavesOn = (day: string) => ({ departure: day, statusFlag: StayStatus.checkedOut });
// All guests are booked until 03-15, and their acts happen at 11:00. Someone who leaves on 03-16
// has had the thanks on 03-15, and one night is too little for a second letter; leaving on 03-17
// is enough. With an offset of 2, the first date would be 03-17, but the departure moves to 03-16
// before that, so one letter goes out on 03-18.
test.each<[string, Partial<StoredMessage>, Record<string, Partial<Stay>>, string[]]>([
  ['only once if that was one night', thanks, { '2027-03-16': leavesOn('2027-03-16') }, ['2027-03-15']],
  ['again if that was two nights', thanks, { '2027-03-17': leavesOn('2027-03-17') }, ['2027-03-15', '2027-03-17']],
  [
    'again after a lease that was renewed on the day after its end',
    thanks,
    { '2027-03-16': { departure: '2027-03-31' }, '2027-03-31': leavesOn('2027-03-31') },
    ['2027-03-15', '2027-03-31'],
  ],
  [
    'the day before each departure that was booked',
    beforeDeparture,
    { '2027-03-14': { departure: '2027-03-16' }, '2027-03-16': leavesOn('2027-03-16') },
    ['2027-03-14', '2027-03-15'],
  ],
  [
    'once, two days after the departure',
    { ...thanks, startDateOffset: 2 },
    { '2027-03-16': leavesOn('2027-03-16') },
    ['2027-03-18'],
  ],
])('to a guest who stays longer than booked, a message is sent %s', async (_when, changes, acts, days) => {
  const message = newMessage(changes);
  const stay = newGuest({ statusFlag: StayStatus.checkedIn });
  const sentOn: string[] = [];
  for (let day = '2027-03-13'; day < '2027-04-05'; day = dayPlus(day, { days: 1 })) {
    const before = lettersTo(stay);
    for (const time of ['09:00', '11:00', '14:00']) {
      itIs(`${day}T${time}`);
      // On days without an act, an empty change is applied and the stay remains as it is.
      if (time === '11:00') change(stay, acts[day] ?? {});
      await send();
    }
    sentOn.push(...Array<string>(lettersTo(stay) - before).fill(day));
  }
  expect(sentOn).toEqual(days);
  storedMessages(store).update(message.id, { isAutomaticMessage: 0 });
});

test('a guest who has left gets the messages for that day, but none that was due before it was scheduled', async () => {
  const goodbye = { refScheduledDayId: departureDay, messageTimeStart: '11:00 AM' };
  const made = [newMessage(goodbye)];
  // Makes a message whose schedule begins at the present moment of the fake clock, like one that a
  // user has just saved.
  const makeNow = (changes: Partial<StoredMessage>) =>
    made.push(newMessage({ ...changes, scheduledSince: new Date().toISOString() }));
  const inHouse = { statusFlag: StayStatus.checkedIn };
  // Three guests who leave on the same day: one checks out right after the message is due, one
  // checks out later, and one has no address at first.
  const [stay, late, unreached] = [newGuest(inHouse), newGuest(inHouse), newGuest(inHouse, { email: null })];
  const checkOut = { statusFlag: StayStatus.checkedOut };
  const letters: number[][] = [];
  // The steps run in order, each followed by the job. At 11:00:20, `goodbye` reaches the first
  // guest, who has just left, and the second, who is still in the house. The two messages made at
  // 12:00 send nothing for 11:00 or for the check-outs at 13:00. At 14:00 the first guest's label
  // gets today's date, which is due after the schedule began. At 14:01 the third guest has an
  // address and gets the letter that could not be delivered before.
  for (const [time, act] of [
    ['10:59:50', () => {}],
    ['11:00:20', () => change(stay, checkOut)],
    ['12:00:00', () => [goodbye, fromLabel].map(makeNow)],
    ['13:00:00', () => [late, unreached].map((guest) => change(guest, checkOut))],
    ['14:00:00', () => change(stay, signedOn(departure))],
    ['14:01:00', () => contacts(store).update(unreached.contactId, { email: 'after-leaving@example.com' })],
  ] as const) {
    itIs(`${departure}T${time}`);
    act();
    await send();
    letters.push([stay, late, unreached].map(lettersTo));
  }
  // One row for each step, and in it the letters so far to the first, second and third guest.
  expect(letters).toEqual([
    [0, 0, 0],
    [1, 1, 0],
    [1, 1, 0],
    [1, 1, 0],
    [2, 1, 0],
    [2, 1, 1],
  ]);
  for (const { id } of made) storedMessages(store).update(id, { isAutomaticMessage: 0 });
});

// Runs the merge in both directions, because the stay that remains may or may not be the one with
// the later letter.
test.each(['first', 'second'])('a message is not sent again after a merge into the %s stay', async (kept) => {
  const message = newMessage(beforeDeparture);
  const inHouse = { statusFlag: StayStatus.checkedIn };
  // The two stays follow each other and share a contact. The day before departure is 03-11 for the
  // first and 03-14 for the second, so each has had its letter before the merge.
  const first = newGuest({ ...inHouse, departure: '2027-03-12' });
  const second = newGuest({ ...inHouse, arrival: '2027-03-12', contactId: first.contactId });
  const [merged, target] = kept === 'first' ? [second, first] : [first, second];
  for (const moment of ['2027-03-11T09:00', '2027-03-14T09:00']) {
    itIs(moment);
    await send();
  }
  const request = { masterGuestId: target.id, guestList: [merged.id] };
  await running.as('manager@demo.test').call('/management/mergeGuestRecords/', request);
  // The remaining stay now covers both periods. Its departure on 03-15 makes 03-14 due, on which a
  // letter has already gone out, so the count must stay at 2 after another run.
  change(target, { arrival, departure });
  await send();
  expect(lettersTo(first)).toBe(2);
  storedMessages(store).update(message.id, { isAutomaticMessage: 0 });
});

test('a scheduled message is sent only to the guests for whom it is meant', async () => {
  const vip = labels(store).by('tagName', 'VIP')[0]!.id;
  const corporate = rateCodes(store).by('rateCode', 'CORP')[0]!.id;
  const labelled = { tagId: vip, tagValueTypeId: LabelValueType.yesNo, valueOperatorId: 0, valueint: 1 };
  const none = { isWanted: false };
  // Each case holds changes to the message, changes to the stay, whether a letter is expected, and
  // changes to the contact. Without the third entry, a letter is expected. The clock stands at
  // 10:00 on the day before the arrival, when the message is due. The stay has five nights, so "at
  // least 5" fits and "between 6 and 9" doesn't. "CORP2" fits the rate code "CORP" only with
  // filter type 1.
  const cases: [Partial<StoredMessage>, Partial<Stay>, { isWanted: boolean }?, Partial<Contact>?][] = [
    [{}, {}],
    [{}, { statusFlag: StayStatus.cancelled }, none],
    [{}, { statusFlag: StayStatus.lead }, none],
    [{}, { statusFlag: StayStatus.checkedIn }, none],
    [{}, {}, none, { sendMessages: 0 }],
    [{ messageStatus: 0 }, {}, none],
    [{ emailText: '<p>&nbsp;</p>' }, {}, none],
    [{ recipientList: [] }, {}, none],
    [{ refCustomerMessageTypeId: CustomerMessageType.invoice }, {}, none],
    [{ numberNightsOperatorId: ValueOperator.atLeast, numberNightsFilter: 5 }, {}],
    [{ numberNightsOperatorId: ValueOperator.between, numberNightsFilter: 6, numberNightsFilterMax: 9 }, {}, none],
    [{ companyFilter: [{ negation: 0, companyId: 1 }] }, {}, none],
    [{ companyFilter: [{ negation: 0, companyId: 1 }] }, {}, undefined, { companyId: 1 }],
    [{ companyFilter: [{ negation: 1, companyId: 1 }] }, {}, none, { companyId: 1 }],
    [{ rateCodeList: [{ rateCodeId: corporate }] }, { rateCode: 'CORP' }],
    [{ rateCodeList: [{ rateCodeId: corporate }] }, { rateCode: 'CORP2' }, none],
    [{ rateCodeList: [{ rateCodeId: corporate }], rateCodeFilterType: 1 }, { rateCode: 'CORP2' }],
    [{ tagFilterLines: [labelled] }, {}, none],
    [{ tagFilterLines: [labelled] }, { labels: [{ tagId: vip, valuebool: 1 }] }],
    [{ guestassignedstatusId: 3 }, { roomId: null }, none],
    [{ guestinstancetypeId: 2 }, {}, none],
    // Due yesterday, but the second stay is booked today.
    [{ startDateOffset: -2 }, {}],
    [{ startDateOffset: -2 }, { bookedOn: '2027-03-09' }, none],
  ];
  // The results are collected and compared at the end, so that a failure shows all the cases that
  // differ.
  const [isSent, isWanted]: [boolean[], boolean[]] = [[], []];
  for (const [message, changes, wanted, person] of cases) {
    itIs('2027-03-09T10:00');
    // One message is active at a time. Otherwise a guest could get a letter from the message of an
    // earlier case.
    const { id } = newMessage({ startDateOffset: -1, ...message });
    const stay = newGuest(changes, person);
    await send();
    isSent.push(lettersTo(stay) > 0);
    isWanted.push(wanted?.isWanted ?? true);
    storedMessages(store).update(id, { isAutomaticMessage: 0 });
  }
  expect(isSent).toEqual(isWanted);
});

test('messages that were due while the server was off are sent up to a day later, and only once', async () => {
  // Keeps the expected warning out of the test output and allows the test to check it.
  const log = vi.spyOn(console, 'warn').mockReturnValue();
  const message = newMessage({ startDateOffset: -7 });
  // The last run before the gap. Nothing is due yet: seven days before the three arrivals are
  // 03-02, 03-03 and 03-04.
  itIs('2027-03-01T20:00');
  await send();
  const [missed, late, due] = ['2027-03-09', '2027-03-10', '2027-03-11'].map((day) => newGuest({ arrival: day }));
  // At 08:00 on 03-04, the message of 03-02 is 47 hours late and is given up, while that of 03-03
  // is 23 hours late and still goes out. The third is due at 09:00, and the run at 09:01 must not
  // repeat it.
  for (const time of ['08:00', '09:00', '09:01']) {
    itIs(`2027-03-04T${time}`);
    await send();
  }
  expect([missed!, late!, due!].map(lettersTo)).toEqual([0, 1, 1]);
  // One warning is expected, for the message that was given up, and it names the day on which that
  // was due.
  expect(log).toHaveBeenCalledExactlyOnceWith(expect.stringMatching(/"Thank you".*more than a day late.*03\/02\/2027/));
  storedMessages(store).update(message.id, { isAutomaticMessage: 0 });
});

test('on the day after the check-out, a guest still gets the messages that begin after it, but no others', async () => {
  const today = { refScheduledDayId: departureDay };
  // With different texts, because identical letters are sent only once.
  const made = [
    newMessage({ ...today, emailText: 'Breakfast' }),
    newMessage({ ...today, emailText: 'Goodbye', messageTimeStart: '02:00 PM' }),
  ];
  const stay = newGuest({ statusFlag: StayStatus.checkedIn });
  itIs('2027-03-14T20:00');
  await send();
  itIs('2027-03-15T11:00');
  change(stay, { statusFlag: StayStatus.checkedOut });
  // The first run since the evening of 03-14, so both messages are late. Only the one that began
  // after the check-out may still come.
  itIs('2027-03-16T14:00');
  await send();
  expect(lettersTo(stay)).toBe(1);
  for (const { id } of made) storedMessages(store).update(id, { isAutomaticMessage: 0 });
});

test.each([
  ['all day', '2027-03-13T20:00'],
  ['since the morning', '2027-03-14T08:00'],
])(
  'the journey says that a message for the day before the departure was not sent if the server was off %s',
  async (_for, last) => {
    vi.spyOn(console, 'warn').mockReturnValue();
    const message = newMessage({ ...beforeDeparture, sentAfterManual: 0 });
    const inHouse = { statusFlag: StayStatus.checkedIn };
    // The first stay below misses its message of 03-14. On 03-15 at 08:00 that is 23 hours late,
    // but the departure day has begun, so it isn't sent any more. The second stay leaves on 03-16
    // and gets its message on time at 09:00.
    itIs('2027-03-12T20:00');
    // At first this stay ends on 03-13, so its message is due on 03-12 and goes out in the next
    // run. Only then is the departure moved to 03-15.
    const extended = newGuest({ ...inHouse, departure: '2027-03-13' });
    await send();
    stays(store).update(extended.id, { departure });
    const [stay, late] = [newGuest(inHouse), newGuest({ ...inHouse, departure: '2027-03-16' })];
    itIs(last);
    await send();
    for (const time of ['08:00', '09:00', '09:01']) {
      itIs(`2027-03-15T${time}`);
      await send();
    }
    // The texts that the journey of a stay holds about this message. Entries about other messages
    // are passed over.
    const told = ({ id }: Stay) =>
      journeyEntries(store)
        .by('subject', `stay ${id}`)
        .flatMap(({ about, details }) => (about === `message ${message.id}` ? details.message : []));
    expect([stay, late, extended].map(lettersTo)).toEqual([0, 1, 1]);
    // The limit of the message allows only one for each stay, and the extended stay has had it.
    expect([stay, late, extended].map(told)).toEqual([
      [expect.stringMatching(/was not sent\. The server was off/)],
      [],
      [],
    ]);
    storedMessages(store).update(message.id, { isAutomaticMessage: 0 });
  },
);

// Both ways of ending fall on 03-14: one day before the departure, or the end of the active
// period.
test.each<[string, Partial<StoredMessage>]>([
  ['of the stay', { fixedEndDate: 1, refScheduledDayIdEnd: departureDay, endDateOffset: -1 }],
  ['on which it is active', { timeframeEndDate: '2027-03-14' }],
])('a message that was delayed is not sent after the last day %s', async (_day, end) => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const message = newMessage({ refIntervalId: daily, ...end });
  const stay = newGuest({ statusFlag: StayStatus.checkedIn });
  // The first run sends the letter for 03-13. The one for 03-14 is missed, and by the second run
  // the last day is over, so one letter is all that is expected.
  for (const moment of ['2027-03-13T20:00', '2027-03-15T09:00']) {
    itIs(moment);
    await send();
  }
  expect(lettersTo(stay)).toBe(1);
  storedMessages(store).update(message.id, { isAutomaticMessage: 0 });
});

test('a message that was not sent yet when the server stopped counts as missed', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const message = newMessage(beforeDeparture);
  // The departure on 03-25 makes the message due on 03-24 for both guests.
  const inHouse = { statusFlag: StayStatus.checkedIn, departure: '2027-03-25' };
  const guests = [newGuest(inHouse), newGuest(inHouse)];
  itIs('2027-03-23T20:00');
  await send();
  itIs('2027-03-24T09:00');
  // A second set of jobs, which can be stopped without ending those of the shared server.
  const stopping = new Jobs(store);
  // The new object takes everything from the running server except `jobs`, so the scheduled
  // messages are registered a second time but work on the same store and outbox.
  addScheduledMessages(Object.create(running.server, { jobs: { value: stopping } }) as Server);
  // Stops the jobs in the middle of the run, while the first letter is being sent. The mock
  // removes itself before it passes the letter on, so this letter and later ones go the real way.
  // The stop isn't awaited, because it is called from inside the job that is being stopped.
  const written = vi.spyOn(outbox, 'send').mockImplementationOnce((letter) => {
    void stopping.stop();
    written.mockRestore();
    return outbox.send(letter);
  });
  await stopping.run('scheduled messages');
  // It is now the day of departure, too late for a message meant for the day before. The second
  // guest therefore gets an entry in the journey and no letter, while the first, who was served,
  // gets no entry.
  itIs('2027-03-25T09:00');
  await send();
  const told = journeyEntries(store).filter(({ about }) => about === `message ${message.id}`);
  expect(guests.map(lettersTo)).toEqual([1, 0]);
  expect(told.map(({ subject }) => subject)).toEqual([`stay ${guests[1]!.id}`]);
  storedMessages(store).update(message.id, { isAutomaticMessage: 0 });
});

test('switching on a scheduled message sends nothing that was due before', async () => {
  itIs('2027-03-10T12:00');
  const manager = running.as('manager@demo.test');
  // Checks in through the endpoint, as a user does, instead of changing the status in the store.
  const checkIn = ({ id }: Stay) =>
    manager.call('/guest/updateGuestStatusFlag', { customerGuestInstanceId: id, statusFlagId: StayStatus.checkedIn });
  const stay = () => newGuest({ roomId: null });
  // The first two arrive today and the third tomorrow, so that both messages made below have
  // somebody for whom they would have been due.
  const [early, late, tomorrow] = [stay(), stay(), newGuest({ arrival: '2027-03-11' })];
  await checkIn(early);

  itIs('2027-03-10T12:01');
  // Saved through the endpoint, because that is what sets `scheduledSince`.
  const form = {
    Description: 'Greeting',
    refCustomerMessageTypeId: 1,
    refNotificationTypeId: 3,
    emailText: 'Welcome',
    recipientList: [{ id: '0', type: 'guest', messagerecipienttypeId: 1 }],
    messageStatus: 1,
    ...schedule,
  };
  const { data } = await manager.call<{ customerMessageId: number }>('/customerMessage/addMessage/', form);
  // For the guest who arrives tomorrow, this was due today at 09:00, three hours before it was
  // made.
  const dayBefore = { ...form, startDateOffset: -1 };
  await manager.call('/customerMessage/addMessage/', dayBefore);
  await send();
  // The first guest checked in at 12:00, a minute before the message existed. The second hasn't
  // checked in yet.
  expect([early, late, tomorrow].map(lettersTo)).toEqual([0, 0, 0]);

  itIs('2027-03-10T15:00');
  await checkIn(late);
  const walkIn = newGuest({ roomId: null, statusFlag: StayStatus.checkedIn });
  // This guest is in the house from the start and never goes through `checkIn`, so the test writes
  // the history of the stay itself.
  writeHistory(systemCall(store, 1), 'stay', undefined, walkIn, []);
  // A new text doesn't restart the schedule.
  await manager.call('/customerMessage/updateMessage/', { ...form, ...data, emailText: 'Good afternoon' });
  await send();
  // The check-ins at 15:00 come after the start of the schedule and bring a letter each. The guest
  // who came too early still gets none.
  expect([early, late, walkIn, tomorrow].map(lettersTo)).toEqual([0, 1, 1, 0]);
});

test('a message without an address is reported in the journey, and sent if an address is added within a day', async () => {
  const message = newMessage({ startDateOffset: -1 });
  // Neither guest has an address when the message is due at 09:00 on 03-09. One gets it the same
  // day, the other two days later.
  const [added, late] = [newGuest({}, { email: null }), newGuest({}, { email: null })];
  const told = ({ id }: Stay) =>
    journeyEntries(store)
      .by('subject', `stay ${id}`)
      .filter((entry) => entry.about === `message ${message.id}`)
      .map(({ status }) => status);
  for (const time of ['09:00', '09:01', '15:00']) {
    itIs(`2027-03-09T${time}`);
    await send();
  }
  // Three runs have failed to reach the guests, yet the journey holds one entry for each, with
  // status 0.
  expect([added, late].map(told)).toEqual([[0], [0]]);

  contacts(store).update(added.contactId, { email: 'added@example.com' });
  // The address is there from 15:01, and the runs after that must not send a second letter.
  for (const time of ['09T15:01', '09T15:02', '10T15:00']) {
    itIs(`2027-03-${time}`);
    await send();
  }
  contacts(store).update(late.contactId, { email: 'late@example.com' });
  // Two days after the message was due, a new address no longer helps.
  itIs('2027-03-11T09:00');
  await send();
  expect([added, late].map(lettersTo)).toEqual([1, 0]);
  // The entry that reported the failure now has status 1 for the guest who was reached in time. No
  // second entry is added.
  expect([added, late].map(told)).toEqual([[1], [0]]);
  storedMessages(store).update(message.id, { isAutomaticMessage: 0 });
});

test('colleagues get no copy of a message until its main recipient is known', async () => {
  // A label that holds an e-mail address. The stay has no value for it at first, so the main
  // recipient is unknown.
  const address = {
    customerId: 1,
    tagName: 'Group leader',
    moduleId: [ModuleId.stay],
    tagValueTypeId: LabelValueType.email,
  };
  const tagId = labels(store).insert(address).id;
  const message = newMessage({
    startDateOffset: -1,
    recipientList: [
      { type: 'tag', id: `${tagId}`, messagerecipienttypeId: 1 },
      { type: 'user', id: '2', messagerecipienttypeId: 2 },
    ],
  });
  const stay = newGuest();
  const sentTo: string[][] = [];
  for (const time of ['09:00', '15:00']) {
    itIs(`2027-03-09T${time}`);
    // Letters with a higher id than this one were written by the run that follows.
    const last = outbox.newestFirst()[0]!.id;
    await send();
    sentTo.push(outbox.newestFirst().flatMap(({ id, to }) => (id > last ? to : [])));
    // Comes after the first run, so the address is known only for the second. It is set again
    // after the second run, which changes nothing.
    stays(store).update(stay.id, { labels: [{ tagId, valuestring: 'leader@example.com' }] });
  }
  // At 09:00 even the colleague in copy gets nothing. At 15:00 both do, and the newest letter
  // comes first in this list.
  expect(sentTo).toEqual([[], ['manager@demo.test', 'leader@example.com']]);
  storedMessages(store).update(message.id, { isAutomaticMessage: 0 });
});

test('if a message reaches only some of its recipients, the journey asks staff to send it to the others', async () => {
  const [guest, manager] = [{ type: 'guest', id: '0' } as const, { type: 'user', id: '2' } as const];
  // Both are main recipients here, unlike in the test before. The guest has no address, but the
  // message still goes to the manager.
  const recipientList = [guest, manager].map((recipient) => ({ ...recipient, messagerecipienttypeId: 1 }));
  const message = newMessage({ startDateOffset: -1, recipientList });
  // Another name, because identical letters are sent only once.
  const stay = newGuest({}, { email: null, firstName: 'Zoe' });
  itIs('2027-03-09T09:00');
  await send();
  const told = journeyEntries(store).filter(({ about }) => about === `message ${message.id}`);
  // The entry has to say that somebody was left out, why, and what staff should do about it.
  expect(told.filter(({ subject }) => subject === `stay ${stay.id}`).map(({ details }) => details.message)).toEqual([
    expect.stringMatching(/did not reach everybody\..*no e-mail address\..*send it to them yourself/),
  ]);
  storedMessages(store).update(message.id, { isAutomaticMessage: 0 });
});
