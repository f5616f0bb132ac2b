import { recordAddresses } from '../../../../src/app/records/record-addresses.model.ts';
import type { StayRecord } from '../../../../src/app/records/record.model.ts';
import { endedStatuses, StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { dayIn, daysBetween } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field } from '../../../platform/fields.ts';
import { compareNames } from '../../../platform/lists.ts';
import type { Asker } from '../../../platform/owned.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { labels } from '../../labels/labels.service.ts';
import { viewsOf, type StoredRecordView } from '../../record-views/record-view.service.ts';
import { compare, foldedNames } from '../../records/names.service.ts';
import { contactRights, contacts, ownContacts, ownStays, stays, type Stay } from '../../records/records.service.ts';
import { noRoom, rooms } from '../../rooms/rooms.service.ts';
import { childAlert, listedStay } from './listed.ts';
import { firstInOrder, orderFields } from './order.ts';
import { allOf, byGuest, stayFilter, stayTests, type StayTest } from './stay-filter.ts';

/**
 * With 50 loaded rows or fewer, the list page scrolls to its top. A smaller page size would make it do so while the user
 * scrolls down.
 */
const pageSize = 50;

interface StayPage {
  guestInfo: StayRecord[];
  currentPage: number;
  totalCount: number;
}

const orderedFilter = { ...stayFilter, ...orderFields };

const stayList = {
  ...orderedFilter,
  customerrecordviewId: field.id().optional(),
  onlycompanyrecords: field.flag(),
  guestStatus: field.list(field.id(), 200),
  masters: field.list(field.record(ownStays)).sentAs('masterguestinstanceId').like([]),
  alertCount: field.flag(),
  page: field.wholeNumber().or(0),
};

export function addStayLists(server: Server): void {
  server.post('/guest/getGuests', 'recordManager', stayList, listStays);

  const ofRoom = { ...orderedFilter, customertabletId: field.id() };
  server.post(recordAddresses.staysOfRoom, 'recordManager', ofRoom, (call) => {
    const found = ownStays.by(call, 'roomId', call.sent.customertabletId).filter(allOf(stayTests(call)));
    return { guestInfo: inOrder(call, found).map((stay) => listedStay(call, stay)) };
  });

  server.post(recordAddresses.relatedStays, 'recordManager', { guestId: field.record(ownStays) }, (call) =>
    relatedStays(call, call.sent.guestId).map((stay) => listedStay(call, stay)),
  );

  // The page of a contact lists the stays, so everybody who may open a contact can ask for them.
  server.post(recordAddresses.staysOfContact, contactRights, { guestmasterId: field.record(ownContacts) }, (call) =>
    newestFirst(ownStays.by(call, 'contactId', call.sent.guestmasterId.id)).map((stay) => listedStay(call, stay)),
  );
}

function listStays(call: Call<typeof stayList>): StayPage {
  const { store, customer, user, sent } = call;
  const view = viewOf(call);
  // The requested statuses, or the default ones of the view. An empty set means all statuses.
  const statuses = new Set(sent.guestStatus.length ? sent.guestStatus : view?.defaultstatusFlag);
  const tests: StayTest[] = [...stayTests(call), ownStays.reachedBy(call)];
  const isUnheard = unheardTest(view, statuses);
  if (statuses.size) tests.unshift((stay) => statuses.has(stay.statusFlag) || isUnheard(stay));
  // Users of the property belong to no company and see all stays.
  if (user.companyId && (view ?? sent).onlycompanyrecords)
    tests.push(byGuest(store, ({ companyId }) => companyId === user.companyId));
  const test = allOf(tests);
  const hidden = view && hiddenLabels(store, customer.id, view);
  const row = (stay: Stay) => listedStay(call, stay, hidden);

  if (sent.masters.length) {
    const children = inOrder(call, sent.masters.flatMap(({ id }) => stays(store).by('masterId', id)).filter(test));
    return { guestInfo: children.map(row), currentPage: 0, totalCount: children.length };
  }

  // A child stay has its own row only if its master isn't in the list.
  const listed: StayTest = (stay) => test(stay) && !(stay.masterId && test(stays(store).get(stay.masterId)!));
  // Most stays are long over. Looking them up by status skips those.
  const found = statuses.size
    ? [
        ...[...statuses].flatMap((status) => stays(store).by('statusFlag', status).filter(listed)),
        ...stays(store)
          .by('chatAlert', 1)
          .filter((stay) => isUnheard(stay) && listed(stay)),
      ]
    : stays(store).by('customerId', customer.id).filter(listed);
  if (sent.alertCount) {
    const alerting = found.filter((stay) => stay.guestAlert || stay.chatAlert || childAlert(call, stay));
    return { guestInfo: alerting.map((stay) => alertMarks(call, stay)), currentPage: 0, totalCount: found.length };
  }
  const upToPage = inOrder(call, found, (sent.page + 1) * pageSize);
  return { guestInfo: upToPage.slice(sent.page * pageSize).map(row), currentPage: sent.page, totalCount: found.length };
}

/**
 * Finds past stays with an unread message, so that a message after the check-out isn't missed. Applies to views that can show
 * past stays, while their default statuses are selected.
 */
function unheardTest(view: StoredRecordView | undefined, statuses: ReadonlySet<number>): StayTest {
  const usual = view?.defaultstatusFlag ?? [];
  const isUsual = usual.length > 0 && usual.every((status) => statuses.has(status));
  const added = endedStatuses.filter((status) => isUsual && view!.statusFlag.includes(status) && !statuses.has(status));
  return ({ chatAlert, statusFlag }) => chatAlert === 1 && added.includes(statusFlag);
}

/** The rows for counting alerts need only the alert marks. */
const alertMarks = (asker: Asker, stay: Stay) =>
  ({
    customerguestinstanceId: stay.id,
    guestAlert: stay.guestAlert,
    chatAlert: stay.chatAlert,
    childalertstatus: childAlert(asker, stay),
  }) as StayRecord;

function viewOf({ store, user, sent }: Call<typeof stayList>): StoredRecordView | undefined {
  if (!sent.customerrecordviewId) return undefined;
  const view = viewsOf(store, user).find(({ id }) => id === sent.customerrecordviewId);
  if (!view) throw new Refusal(403, 'You do not have access to this record view');
  return view;
}

function hiddenLabels(store: Store, customerId: number, view: StoredRecordView): ReadonlySet<number> {
  const inGroups = labels(store)
    .by('customerId', customerId)
    .filter(({ tagGroupId }) => view.tagGroupId.includes(tagGroupId ?? 0));
  return new Set([...view.tagId, ...inGroups.map(({ id }) => id)]);
}

type StayKey = (stay: Stay) => string | number;

/** Sorts stays as requested and returns the first `count`. */
function inOrder({ store, customer, sent }: Call<typeof orderFields>, found: Stay[], count = found.length): Stay[] {
  const key = stayKey(store, customer.id, sent.orderBy);
  return firstInOrder(found, count, key, sent.orderType === 'DESC', daysFrom(dayIn(customer.timeZone)));
}

/** The sort order among stays of one guest: the present stay first, then by the distance of the arrival from today. */
function daysFrom(today: string): (stay: Stay) => number {
  const known = new Map<string, number>();
  return ({ statusFlag, arrival }) => {
    if (statusFlag === StayStatus.checkedIn) return -1;
    if (!known.has(arrival)) known.set(arrival, Math.abs(daysBetween(today, arrival)));
    return known.get(arrival)!;
  };
}

function stayKey(store: Store, customerId: number, orderBy: string | null): StayKey {
  if (orderBy === 'arrival' || orderBy === 'departure') return (stay) => stay[orderBy];
  if (orderBy === 'locationNumber') return roomPlace(store, customerId);
  const name = orderBy === 'firstName' ? 'firstName' : 'lastName';
  const people = contacts(store);
  return ({ contactId }) => foldedNames(people.get(contactId)!)[name];
}

/** Sorts stays by room number. Those without a room come first. */
function roomPlace(store: Store, customerId: number): StayKey {
  const real = rooms(store)
    .by('customerId', customerId)
    .filter(({ LocationNumber }) => LocationNumber !== noRoom);
  const sorted = real.sort((a, b) => compareNames(a.LocationNumber, b.LocationNumber));
  const places = new Map(sorted.map(({ id }, index) => [id, index + 1]));
  return ({ roomId }) => places.get(roomId ?? 0) ?? 0;
}

const newestFirst = (list: Stay[]): Stay[] => list.sort((a, b) => compare(b.arrival, a.arrival) || b.id - a.id);

/** The other stays of the group, then the guest's other stays. */
function relatedStays(asker: Asker, stay: Stay): Stay[] {
  const master = ownStays.find(asker, stay.masterId);
  const group = ownStays.by(asker, 'masterId', stay.masterId ?? stay.id);
  const related = new Set([master ?? stay, ...group, ...newestFirst(ownStays.by(asker, 'contactId', stay.contactId))]);
  related.delete(stay);
  return [...related];
}
