import { fold } from '../../../../src/app/core/fold.model.ts';
import type { RecordFilter, RecordQuickFilter } from '../../../../src/app/records/filters/record-filters.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { dayIn } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field, type FieldsOf } from '../../../platform/fields.ts';
import type { TestsOf } from '../../../platform/lists.ts';
import type { Asker } from '../../../platform/owned.ts';
import type { Store } from '../../../platform/store.ts';
import { labelFilter, labelTest } from '../../labels/label-filter.service.ts';
import { addressTest, foldedNames, phoneTest, wordsOf } from '../../records/names.service.ts';
import { contacts, type Contact, type Stay } from '../../records/records.service.ts';
import { stayValues } from '../../records/system-values.service.ts';
import { noRoom, ownRooms, roomsInTickedBuildings, roomTypeOf } from '../../rooms/rooms.service.ts';
import type { orderFields } from './order.ts';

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

/** Fields of the console's filters that `stay-list.ts` reads. */
type ReadByList = 'customerrecordviewId' | 'guestStatus' | keyof typeof orderFields;
/** Fields that no list reads. The console uses them itself, or stores them with a saved filter. */
type StoredOnly = 'allStatuses' | 'FilterName' | 'lnksavedguestfilterId' | 'customerId' | 'userId';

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
} satisfies FieldsOf<RecordFilter & RecordQuickFilter, ReadByList | StoredOnly>;

/** The tests for a filter request. Fast tests come first. */
export function stayTests(call: Call<typeof stayFilter>): StayTest[] {
  const { store, customer, sent } = call;
  const people = contacts(store);
  const inBuildings = roomsInTickedBuildings(call, sent.buildingFilter);
  const confirmation = sent.confirmationNum?.toLowerCase();
  const labelled = labelTest(sent.labels);

  const tests: TestsOf<typeof stayFilter, StayTest, 'arriveType' | 'arriveDateTo' | 'departType' | 'departDateTo'> = {
    excludestatus: sent.excludestatus.length && (({ statusFlag }) => !sent.excludestatus.includes(statusFlag)),
    instanceTypeId: sent.instanceTypeId && (({ instanceTypeId }) => instanceTypeId === sent.instanceTypeId),
    loyaltyTypes:
      sent.loyaltyTypes.length && (({ loyaltyStatusId }) => sent.loyaltyTypes.includes(loyaltyStatusId ?? 0)),
    excludeAttention: sent.excludeAttention && (({ guestAlert, chatAlert }) => !guestAlert && !chatAlert),
    filterBy: sent.filterBy && presets[sent.filterBy]!(dayIn(customer.timeZone)),
    arriveDate: sent.arriveDate && dayTest('arrival', sent.arriveType, sent.arriveDate, sent.arriveDateTo),
    departDate: sent.departDate && dayTest('departure', sent.departType, sent.departDate, sent.departDateTo),
    customertabletId: sent.customertabletId && (({ roomId }) => roomId === sent.customertabletId),
    roomTypeId: sent.roomTypeId && ((stay) => roomTypeOf(store, stay) === sent.roomTypeId),
    buildingFilter: sent.buildingFilter.length && (({ roomId }) => inBuildings.has(roomId ?? 0)),
    confirmationNum:
      confirmation && (({ confirmationNumber }) => confirmationNumber.toLowerCase().includes(confirmation)),
    payeeId: sent.payeeId && (({ payeeId, contactId }) => (payeeId ?? contactId) === sent.payeeId),
    companyId: sent.companyId && (({ contactId }) => people.get(contactId)!.companyId === sent.companyId),
    nameSearch: soughtTest(call, sent.nameSearch),
    labels: labelled && ((stay) => labelled(stayValues(store, stay, sent.labels))),
  };
  return Object.values(tests).flatMap((test) => test || []);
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
