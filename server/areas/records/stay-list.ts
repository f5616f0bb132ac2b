/*
 * Answers the requests for lists of stays: the filtered and paged main list, the stays of a room
 * or a contact, and those related to one stay. The main list first settles the record view, which
 * may refuse the request, then builds a test and an order from the view and the request body.
 * Stays are picked from the store with these, and listedStay() turns them into rows. Only the main
 * list has pages.
 */
import { recordAddresses } from '../../../src/app/records/record-addresses.model.ts';
import type { StayRecord } from '../../../src/app/records/record.model.ts';
import { idList, isOn, optionalNumber, optionalText, wholeNumber } from '../../platform/read.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Call, Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { labels } from '../labels/labels.service.ts';
import { findView, viewsOf, type StoredRecordView } from '../record-views/record-view.service.ts';
import { rooms } from '../rooms/rooms.service.ts';
import { childAlert, listedStay, realRoom } from './listed.ts';
import { compare, compareNames } from './names.ts';
import { contacts, findContact, findStay, stays, type Stay } from './records.service.ts';
import { stayTest, type StayTest } from './stay-filter.ts';

/** At most 50 loaded rows make the list page scroll back to its top, so that a smaller page would throw the reader up. */
const pageSize = 50;

interface StayPage {
  guestInfo: StayRecord[];
  currentPage: number;
  totalCount: number;
}

export function addStayLists(server: Server): void {
  const { store } = server;
  const records = { right: 'recordManager' };
  server.post('/guest/getGuests', (call) => listStays(store, call), records);
  server.post(recordAddresses.staysOfRoom, (call) => staysOfRoom(store, call), records);
  server.post(recordAddresses.relatedStays, (call) => relatedStays(store, call), records);
  server.post(
    recordAddresses.staysOfContact,
    ({ customer, body }) => {
      const contact = findContact(store, customer.id, wholeNumber(body['guestmasterId'], 'guestmasterId'));
      return newestFirst(stays(store).by('contactId', contact.id)).map((stay) => listedStay(store, stay));
    },
    records,
  );
}

function listStays(store: Store, call: Call): StayPage {
  const { customer, body } = call;
  const view = readView(store, call);
  const test = viewTest(store, call, view);
  const order = stayOrder(store, customer.id, body);
  const hidden = view && hiddenLabels(store, customer.id, view);
  const sent = (stay: Stay) => listedStay(store, stay, hidden);

  // With masters named, their children are listed without pages, but the filter and the view still
  // apply to them.
  const masters = idList(body['masterguestinstanceId'], 'masterguestinstanceId');
  if (masters.length) {
    const children = masters.flatMap((id) => stays(store).by('masterId', findStay(store, customer.id, id).id));
    const found = children.filter(test).sort(order);
    return { guestInfo: found.map(sent), currentPage: 0, totalCount: found.length };
  }

  // A child stay stands under its master; it has a row of its own only where the master isn't listed.
  const listed: StayTest = (stay) => test(stay) && !(stay.masterId && test(stays(store).get(stay.masterId)!));
  // If a child has checked out and its master has not, a filter for checked-out stays fails the
  // master, so the child gets its own row. Without that filter both pass and only the master is
  // listed.
  const found = stays(store).by('customerId', customer.id).filter(listed);
  if (isOn(body['alertCount'])) {
    const guestInfo = found.map((stay) => alertMarks(store, stay)).filter(hasAlert);
    // The total counts the listed stays with or without an alert, so it can exceed the number of
    // entries.
    return { guestInfo, currentPage: 0, totalCount: found.length };
  }
  const page = Math.max(optionalNumber(body['page'], 'page') ?? 0, 0);
  // Pages count from 0. Page 2 needs the first 150 stays in order, of which the slice keeps the
  // last 50; a page past the end comes out empty.
  const upTo = first(found, (page + 1) * pageSize, order);
  return { guestInfo: upTo.slice(page * pageSize).map(sent), currentPage: page, totalCount: found.length };
}

/** A badge counts alerts over a whole view, so its entries carry nothing else. */
const alertMarks = (store: Store, stay: Stay) =>
  ({
    customerguestinstanceId: stay.id,
    guestAlert: stay.guestAlert,
    chatAlert: stay.chatAlert,
    childalertstatus: childAlert(store, stay),
  }) as StayRecord;

const hasAlert = ({ guestAlert, chatAlert, childalertstatus }: StayRecord) => guestAlert || chatAlert || childalertstatus;

function readView(store: Store, { user, body }: Call): StoredRecordView | undefined {
  const id = optionalNumber(body['customerrecordviewId'], 'customerrecordviewId');
  if (!id) return undefined;
  const view = findView(store, user.customerId, id);
  // An unknown view and one the user may not see get the same refusal. The check compares objects,
  // so findView() and viewsOf() must hand out the same ones.
  if (!view || !viewsOf(store, user).includes(view)) throw new Refusal(403, 'You do not have access to this record view');
  return view;
}

/** The request's filter, the statuses that it or its view names, and the view's limit to the user's own company. */
function viewTest(store: Store, { user, customer, body }: Call, view?: StoredRecordView): StayTest {
  const named = idList(body['guestStatus'], 'guestStatus');
  // Statuses in the request replace the view's defaults and are not added to them. If both are
  // empty, stays of any status pass.
  const statuses = new Set(named.length ? named : (view?.defaultstatusFlag ?? []));
  const onlyCompany = view ? view.onlycompanyrecords : isOn(body['onlycompanyrecords']);
  // Staff of the house belong to no company: to them every company's stays are theirs.
  const companyId = onlyCompany ? user.companyId : null;
  const test = stayTest(store, customer.id, body);
  return (stay) =>
    (!statuses.size || statuses.has(stay.statusFlag)) &&
    (!companyId || contacts(store).get(stay.contactId)!.companyId === companyId) &&
    test(stay);
}

function hiddenLabels(store: Store, customerId: number, view: StoredRecordView): ReadonlySet<number> {
  // A label without a group counts as group 0, so a view that names 0 hides the ungrouped ones.
  const inGroups = labels(store).by('customerId', customerId).filter(({ tagGroupId }) => view.tagGroupId.includes(tagGroupId ?? 0));
  return new Set([...view.tagId, ...inGroups.map(({ id }) => id)]);
}

type StayOrder = (one: Stay, other: Stay) => number;

function stayOrder(store: Store, customerId: number, body: Record<string, unknown>): StayOrder {
  const by = optionalText(body['orderBy'], 'orderBy') || 'lastName';
  const byName = (field: 'lastName' | 'firstName') => (one: Stay, other: Stay) =>
    compareNames(contacts(store).get(one.contactId)!, contacts(store).get(other.contactId)!, field);
  const order: StayOrder =
    by === 'arrival' || by === 'departure'
      ? (one, other) => compare(one[by], other[by])
      : by === 'locationNumber'
        ? byRoom(store, customerId)
        : byName(by === 'firstName' ? 'firstName' : 'lastName');
  const direction = body['orderType'] === 'DESC' ? -1 : 1;
  // The direction does not touch the tie-break by id. Since no two stays compare as equal,
  // separate requests for neighbouring pages agree on where one ends and the next begins.
  return (one, other) => direction * order(one, other) || one.id - other.id;
}

/** Room numbers as people read them: 9 before 10. Stays without a room come first. */
function byRoom(store: Store, customerId: number): StayOrder {
  const { compare: inOrder } = new Intl.Collator('en', { numeric: true });
  const sorted = rooms(store).by('customerId', customerId).sort((one, other) => inOrder(one.LocationNumber, other.LocationNumber));
  // Places start at 1, which leaves 0 for stays without a room. Ranking once spares the sort a
  // text comparison per pair.
  const places = new Map(sorted.map(({ id }, index) => [id, index + 1]));
  const place = (stay: Stay) => places.get(realRoom(store, stay)?.id ?? 0) ?? 0;
  return (one, other) => place(one) - place(other);
}

/** The first `count` in order. A page out of many is found without sorting them all. */
export function first<T>(items: T[], count: number, order: (one: T, other: T) => number): T[] {
  // Sorting pays off when the page is over a quarter of the list: 50 out of 199 are sorted, 50 out
  // of 200 are not. It reorders the caller's array, so pass one that may change.
  if (count * 4 > items.length) return items.sort(order).slice(0, count);
  const best: T[] = [];
  for (const item of items) {
    if (best.length === count && order(item, best[count - 1]!) >= 0) continue;
    // Finds the place behind equal items, so that ties keep their order. With 1, 3, 5 in best, a
    // new 3 goes to index 2. Dropping the last item afterwards keeps best within count.
    let [from, to] = [0, best.length];
    while (from < to) {
      const middle = (from + to) >> 1;
      if (order(item, best[middle]!) < 0) to = middle;
      else from = middle + 1;
    }
    best.splice(from, 0, item);
    if (best.length > count) best.pop();
  }
  return best;
}

const newestFirst = (list: Stay[]): Stay[] => list.sort((one, other) => compare(other.arrival, one.arrival) || other.id - one.id);

function staysOfRoom(store: Store, { customer, body }: Call) {
  const room = wholeNumber(body['customertabletId'], 'customertabletId');
  const test = stayTest(store, customer.id, body);
  // The room itself is not checked against the customer; the filter on customerId is what keeps
  // other customers' stays out.
  const found = stays(store)
    .by('roomId', room)
    .filter((stay) => stay.customerId === customer.id && test(stay))
    .sort(stayOrder(store, customer.id, body));
  return { guestInfo: found.map((stay) => listedStay(store, stay)) };
}

/** The group that a stay belongs to, then the guest's other stays. */
function relatedStays(store: Store, { customer, body }: Call) {
  const stay = findStay(store, customer.id, wholeNumber(body['guestId'], 'guestId'));
  const master = stay.masterId ? [stays(store).get(stay.masterId)!] : [];
  const group = stays(store).by('masterId', stay.masterId ?? stay.id);
  // The set keeps the first place of a stay found twice, so a guest's other stay within the group
  // appears there and not again below. Removing the stay itself works by object identity.
  const related = new Set([...master, ...group, ...newestFirst(stays(store).by('contactId', stay.contactId))]);
  related.delete(stay);
  return [...related].map((each) => listedStay(store, each));
}
