import { fold } from '../../../../src/app/core/fold.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { dayIn } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field } from '../../../platform/fields.ts';
import type { Asker } from '../../../platform/owned.ts';
import type { Store } from '../../../platform/store.ts';
import { labelFilter, labelTest } from '../../labels/label-filter.service.ts';
import { addressTest, foldedNames, phoneTest, wordsOf } from '../../records/names.service.ts';
import { contacts, type Contact, type Stay } from '../../records/records.service.ts';
import { stayValues } from '../../records/system-values.service.ts';
import { noRoom, ownRooms, roomsInTickedBuildings, roomTypeOf } from '../../rooms/rooms.service.ts';

export type StayTest = (stay: Stay) => boolean;

/**
 * The stays of a preset. "currentlyStaying" leaves out only past stays without an unread message: the filter dialog's reset
 * sets it without showing it, also for views of leads and arrivals.
 */
const presets: Record<string, (today: string) => StayTest> = {
  currentlyStaying:
    (today) =>
    ({ departure, statusFlag, chatAlert }) =>
      departure >= today || statusFlag === StayStatus.checkedIn || chatAlert === 1,
  arrivingToday:
    (today) =>
    ({ arrival }) =>
      arrival === today,
  departingToday:
    (today) =>
    ({ departure }) =>
      departure === today,
  upcoming:
    (today) =>
    ({ arrival }) =>
      arrival > today,
  past:
    (today) =>
    ({ departure }) =>
      departure < today,
};

const id = field.id().optional();
const ids = field.list(field.id());
const day = field.day().optional();
const comparison = field.text(20).optional();

/** The filter fields of a list request. */
export const stayFilter = {
  excludestatus: ids,
  instanceTypeId: id,
  loyaltyTypes: ids,
  excludeAttention: field.flag(),
  filterBy: field.oneOf(Object.keys(presets)).optional(),
  arriveType: comparison,
  arriveDate: day,
  arriveDateTo: day,
  departType: comparison,
  departDate: day,
  departDateTo: day,
  customertabletId: id,
  roomTypeId: id,
  buildingFilter: ids,
  confirmationNum: field.text().optional(),
  payeeId: id,
  companyId: id,
  nameSearch: field.text().optional(),
  labels: labelFilter,
};

/** The tests for a filter request. Fast tests come first. */
export function stayTests(call: Call<typeof stayFilter>): StayTest[] {
  const { store, customer, sent } = call;
  const people = contacts(store);
  const tests: StayTest[] = [];

  if (sent.excludestatus.length) tests.push(({ statusFlag }) => !sent.excludestatus.includes(statusFlag));
  if (sent.instanceTypeId) tests.push(({ instanceTypeId }) => instanceTypeId === sent.instanceTypeId);
  if (sent.loyaltyTypes.length) tests.push(({ loyaltyStatusId }) => sent.loyaltyTypes.includes(loyaltyStatusId ?? 0));
  if (sent.excludeAttention) tests.push(({ guestAlert, chatAlert }) => !guestAlert && !chatAlert);
  if (sent.filterBy) tests.push(presets[sent.filterBy]!(dayIn(customer.timeZone)));
  if (sent.arriveDate) tests.push(dayTest('arrival', sent.arriveType, sent.arriveDate, sent.arriveDateTo));
  if (sent.departDate) tests.push(dayTest('departure', sent.departType, sent.departDate, sent.departDateTo));

  if (sent.customertabletId) tests.push(({ roomId }) => roomId === sent.customertabletId);
  if (sent.roomTypeId) tests.push((stay) => roomTypeOf(store, stay) === sent.roomTypeId);
  if (sent.buildingFilter.length) {
    const inBuildings = roomsInTickedBuildings(call, sent.buildingFilter);
    tests.push(({ roomId }) => inBuildings.has(roomId ?? 0));
  }

  const confirmation = sent.confirmationNum?.toLowerCase();
  if (confirmation) tests.push(({ confirmationNumber }) => confirmationNumber.toLowerCase().includes(confirmation));
  if (sent.payeeId) tests.push(({ payeeId, contactId }) => (payeeId ?? contactId) === sent.payeeId);
  if (sent.companyId) tests.push(({ contactId }) => people.get(contactId)!.companyId === sent.companyId);
  const isSought = soughtTest(call, sent.nameSearch);
  if (isSought) tests.push(isSought);
  const labelled = labelTest(sent.labels);
  if (labelled) tests.push((stay) => labelled(stayValues(store, stay, sent.labels)));
  return tests;
}

/**
 * Finds stays by a typed text. If it contains an e-mail address, only that is compared. Otherwise, each word must occur in the
 * guest's name, the room or the confirmation number; or the whole text is a part of a phone number. Undefined if nothing was
 * typed.
 */
export function soughtTest(asker: Asker, typed: string | null): StayTest | undefined {
  const addressed = addressTest(typed);
  if (addressed) return byGuest(asker.store, addressed);
  const words = wordsOf(typed).map((word) => wordTest(asker, word));
  if (!words.length) return undefined;
  const [hasWords, called] = [allOf(words), phoneTest(typed)];
  const isCalled = called && byGuest(asker.store, called);
  return isCalled ? (stay) => hasWords(stay) || isCalled(stay) : hasWords;
}

function wordTest(asker: Asker, word: string): StayTest {
  const named = byGuest(asker.store, (contact) => foldedNames(contact).whole.includes(word));
  const fitting = ownRooms
    .list(asker)
    .filter(({ LocationNumber: number }) => number !== noRoom && fold(number).includes(word));
  const roomIds = new Set(fitting.map((room) => room.id));
  const isThere: StayTest = ({ roomId }) => roomIds.size > 0 && roomIds.has(roomId ?? 0);
  return (stay) => named(stay) || isThere(stay) || stay.confirmationNumber.toLowerCase().includes(word);
}

/** Turns a test of contacts into a test of stays. The result is cached, because a guest can have many stays. */
export function byGuest(store: Store, test: (contact: Contact) => boolean): StayTest {
  const people = contacts(store);
  const [unknown, yes, no] = [0, 1, 2];
  let answers = new Uint8Array(people.size + 1);
  return ({ contactId }) => {
    if (contactId >= answers.length) answers = new Uint8Array(contactId * 2);
    if (answers[contactId] === unknown) answers[contactId] = test(people.get(contactId)!) ? yes : no;
    return answers[contactId] === yes;
  };
}

/** Combines several tests into one. For 100,000 stays, nested functions need a fifth less time than a loop. */
export function allOf([first = () => true, ...others]: StayTest[]): StayTest {
  return others.reduce((a, b) => (stay) => a(stay) && b(stay), first);
}

function dayTest(which: 'arrival' | 'departure', type: string | null, from: string, until: string | null): StayTest {
  switch (type) {
    case 'before':
      return (stay) => stay[which] < from;
    case 'after':
      return (stay) => stay[which] > from;
    case 'between':
      return (stay) => stay[which] >= from && (!until || stay[which] <= until);
    default:
      return (stay) => stay[which] === from;
  }
}
