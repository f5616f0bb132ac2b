import { recordAddresses } from '../../../../src/app/records/record-addresses.model.ts';
import type { StayRecord } from '../../../../src/app/records/record.model.ts';
import { idList, isOn, optionalNumber, optionalText, wholeNumber } from '../../../platform/read.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { RequestCall, Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { labels } from '../../labels/labels.service.ts';
import { findView, viewsOf, type StoredRecordView } from '../../record-views/record-view.service.ts';
import { rooms } from '../../rooms/rooms.service.ts';
import { childAlert, listedStay } from './listed.ts';
import { compare, foldedNames } from './names.ts';
import { firstInOrder } from './order.ts';
import { contacts, findContact, findStay, stays, type Stay } from '../records.service.ts';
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
  server.post('/guest/getGuests', 'recordManager', (call) => listStays(store, call));
  server.post(recordAddresses.staysOfRoom, 'recordManager', (call) => staysOfRoom(store, call));
  server.post(recordAddresses.relatedStays, 'recordManager', (call) => relatedStays(store, call));
  server.post(recordAddresses.staysOfContact, 'recordManager', ({ customer, body }) => {
    const contact = findContact(store, customer.id, wholeNumber(body['guestmasterId'], 'guestmasterId'));
    return newestFirst(stays(store).by('contactId', contact.id)).map((stay) => listedStay(store, stay));
  });
}

function listStays(store: Store, call: RequestCall): StayPage {
  const { customer, body } = call;
  const view = readView(store, call);
  const statuses = namedStatuses(call, view);
  const test = viewTest(store, call, statuses, view);
  const hidden = view && hiddenLabels(store, customer.id, view);
  const sent = (stay: Stay) => listedStay(store, stay, hidden);

  const masters = idList(body['masterguestinstanceId'], 'masterguestinstanceId');
  if (masters.length) {
    const children = masters.flatMap((id) => stays(store).by('masterId', findStay(store, customer.id, id).id));
    const found = inOrder(store, call, children.filter(test));
    return { guestInfo: found.map(sent), currentPage: 0, totalCount: found.length };
  }

  // A child stay stands under its master; it has a row of its own only where the master isn't listed.
  const listed: StayTest = (stay) => test(stay) && !(stay.masterId && test(stays(store).get(stay.masterId)!));
  const found = candidates(store, customer.id, statuses).filter(listed);
  if (isOn(body['alertCount'])) {
    const alerting = found.filter((stay) => stay.guestAlert || stay.chatAlert || childAlert(store, stay));
    return { guestInfo: alerting.map((stay) => alertMarks(store, stay)), currentPage: 0, totalCount: found.length };
  }
  const page = Math.max(optionalNumber(body['page'], 'page') ?? 0, 0);
  const upToPage = inOrder(store, call, found, (page + 1) * pageSize);
  return { guestInfo: upToPage.slice(page * pageSize).map(sent), currentPage: page, totalCount: found.length };
}

/** A badge counts alerts over a whole view, so its entries carry nothing else. */
const alertMarks = (store: Store, stay: Stay) =>
  ({
    customerguestinstanceId: stay.id,
    guestAlert: stay.guestAlert,
    chatAlert: stay.chatAlert,
    childalertstatus: childAlert(store, stay),
  }) as StayRecord;

function readView(store: Store, { user, body }: RequestCall): StoredRecordView | undefined {
  const id = optionalNumber(body['customerrecordviewId'], 'customerrecordviewId');
  if (!id) return undefined;
  const view = findView(store, user.customerId, id);
  if (!view || !viewsOf(store, user).includes(view))
    throw new Refusal(403, 'You do not have access to this record view');
  return view;
}

/** The statuses that the request names, else those that its view lists by default; none means all. */
function namedStatuses({ body }: RequestCall, view?: StoredRecordView): Set<number> {
  const named = idList(body['guestStatus'], 'guestStatus');
  return new Set(named.length ? named : view?.defaultstatusFlag);
}

/** Most stays of a house are long over, and most lists are not about those: they aren't even looked at. */
function candidates(store: Store, customerId: number, statuses: Set<number>): Stay[] {
  if (!statuses.size) return stays(store).by('customerId', customerId);
  return [...statuses]
    .flatMap((status) => stays(store).by('statusFlag', status))
    .filter((stay) => stay.customerId === customerId);
}

/** The request's filter and statuses, and the view's limit to the user's own company. */
function viewTest(
  store: Store,
  { user, customer, body }: RequestCall,
  statuses: Set<number>,
  view?: StoredRecordView,
): StayTest {
  const onlyCompany = view ? view.onlycompanyrecords : isOn(body['onlycompanyrecords']);
  // Staff of the house belong to no company: to them every company's stays are theirs.
  const companyId = onlyCompany ? user.companyId : null;
  const test = stayTest(store, customer, body);
  return (stay) =>
    (!statuses.size || statuses.has(stay.statusFlag)) &&
    (!companyId || contacts(store).get(stay.contactId)!.companyId === companyId) &&
    (!test || test(stay));
}

function hiddenLabels(store: Store, customerId: number, view: StoredRecordView): ReadonlySet<number> {
  const inGroups = labels(store)
    .by('customerId', customerId)
    .filter(({ tagGroupId }) => view.tagGroupId.includes(tagGroupId ?? 0));
  return new Set([...view.tagId, ...inGroups.map(({ id }) => id)]);
}

type StayKey = (stay: Stay) => string | number;

/** Puts stays in the order that the request asks for, up to `count` of them. */
function inOrder(store: Store, { customer, body }: RequestCall, found: Stay[], count = found.length): Stay[] {
  return firstInOrder(
    found,
    count,
    stayKey(store, customer.id, optionalText(body['orderBy'], 'orderBy')),
    body['orderType'] === 'DESC',
  );
}

function stayKey(store: Store, customerId: number, orderBy: string | undefined): StayKey {
  if (orderBy === 'arrival' || orderBy === 'departure') return (stay) => stay[orderBy];
  if (orderBy === 'locationNumber') return roomPlace(store, customerId);
  const name = orderBy === 'firstName' ? 'firstName' : 'lastName';
  const people = contacts(store);
  return ({ contactId }) => foldedNames(people.get(contactId)!)[name];
}

/** Room numbers as people read them: 9 before 10. Stays without a room come first. */
function roomPlace(store: Store, customerId: number): StayKey {
  const { compare } = new Intl.Collator('en', { numeric: true });
  const real = rooms(store)
    .by('customerId', customerId)
    .filter(({ LocationNumber }) => LocationNumber !== '0');
  const sorted = real.sort((one, other) => compare(one.LocationNumber, other.LocationNumber));
  const places = new Map(sorted.map(({ id }, index) => [id, index + 1]));
  return ({ roomId }) => places.get(roomId ?? 0) ?? 0;
}

const newestFirst = (list: Stay[]): Stay[] =>
  list.sort((one, other) => compare(other.arrival, one.arrival) || other.id - one.id);

function staysOfRoom(store: Store, call: RequestCall) {
  const { customer, body } = call;
  const test = stayTest(store, customer, body);
  const ofRoom = stays(store).by('roomId', wholeNumber(body['customertabletId'], 'customertabletId'));
  const found = ofRoom.filter((stay) => stay.customerId === customer.id && (!test || test(stay)));
  return { guestInfo: inOrder(store, call, found).map((stay) => listedStay(store, stay)) };
}

/** The group that a stay belongs to, then the guest's other stays. */
function relatedStays(store: Store, { customer, body }: RequestCall) {
  const stay = findStay(store, customer.id, wholeNumber(body['guestId'], 'guestId'));
  const master = stay.masterId ? [stays(store).get(stay.masterId)!] : [];
  const group = stays(store).by('masterId', stay.masterId ?? stay.id);
  const related = new Set([...master, ...group, ...newestFirst(stays(store).by('contactId', stay.contactId))]);
  related.delete(stay);
  return [...related].map((each) => listedStay(store, each));
}
