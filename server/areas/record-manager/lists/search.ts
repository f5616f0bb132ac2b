/*
 * Answers a search box with stays, each as an id and a readable label, plus contact details for
 * users with the right to them. `matching` chooses between looking up one stay, returning a group,
 * and filtering the customer's stays by text. `searchStays` then turns each match into a row with
 * `found` and `leadDetails`.
 */
import { may } from '../../../../src/app/core/session/rights.model.ts';
import type { LeadDetails } from '../../../../src/app/dashboard/dashboard.model.ts';
import { endedStatuses } from '../../../../src/app/records/stay-status.model.ts';
import { daysBetween, shownDay } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field } from '../../../platform/fields.ts';
import type { Asker } from '../../../platform/owned.ts';
import type { Store } from '../../../platform/store.ts';
import { contactOf, linkableStays, personName, stays, type Stay } from '../../records/records.service.ts';
import { buildingOf, realRoom } from '../../rooms/rooms.service.ts';
import { firstInOrder } from './order.ts';
import { allOf, soughtTest, type StayTest } from './stay-filter.ts';

/**
 * Limits only the search by text. A group is returned whole.
 */
const mostFound = 50;

interface FoundStay {
  label: string;
  value: number;
}

const id = field.id().optional();

/**
 * `guestId` has two uses: with the text "-" it is the stay to look up, with any other typed text
 * it narrows the result to that stay.
 */
export const staySearch = {
  text: field.text().or(''),
  anytime: field.flag(),
  notChildren: field.flag(),
  guestId: id,
  assignedguestinstanceId: id,
  customerTabletId: id,
  buildingId: id,
};

/**
 * Finds stays by a typed text (see `soughtTest`). Past stays are included only with `anytime`. The text "-" looks up a single
 * stay by its id. An empty text with `assignedguestinstanceId` gives that stay, followed by its group.
 */
export function searchStays(call: Call<typeof staySearch>): FoundStay[] {
  return matching(call).map((stay) => ({ ...found(call.store, stay), ...leadDetails(call, stay) }));
}

/** The contact details that a quote shows. Only for users who may make quotes. */
export function leadDetails({ store, user }: Asker, stay: Stay): LeadDetails {
  // Spreading the empty object adds nothing, so such users still get the label and the id.
  if (!may(user, 'dashboard')) return {};
  const { firstName, lastName, email, MobilePhone } = contactOf(store, stay);
  const { arrival, departure, confirmationNumber, guestinstancetypeId } = stay;
  return {
    firstName,
    lastName,
    email,
    MobilePhone,
    confirmationNumber,
    guestinstancetypeId,
    SessionStartDate: arrival,
    SessionEndDate: departure,
    lengthofstay: daysBetween(arrival, departure),
  };
}

function matching(call: Call<typeof staySearch>): Stay[] {
  const { store, sent } = call;
  const known = linkableStays.find(call, sent.text === '-' ? sent.guestId : sent.assignedguestinstanceId);
  if (sent.text === '-') return known ? [known] : [];
  const isSought = soughtTest(call, sent.text);
  // `groupOf` reads the store directly, so its stays must be checked against the user's reach
  // here.
  if (!isSought) return known ? groupOf(store, known).filter(linkableStays.reachedBy(call)) : [];

  const { guestId, customerTabletId, buildingId } = sent;
  const tests: StayTest[] = [];
  if (!sent.anytime) tests.push(({ statusFlag }) => !endedStatuses.includes(statusFlag));
  if (sent.notChildren) tests.push(({ masterId }) => masterId === null);
  if (guestId) tests.push((stay) => stay.id === guestId);
  if (customerTabletId) tests.push(({ roomId }) => roomId === customerTabletId);
  if (buildingId) tests.push((stay) => inBuilding(store, stay, buildingId));
  // `allOf` stops at the first failing test, so the text is compared only for stays that pass the
  // cheaper tests above.
  tests.push(isSought);
  // Filters all stays in one pass: `linkableStays.list` would need a second one.
  const all = stays(store).by('customerId', call.customer.id);
  // The latest arrivals come first. Stays with the same arrival are sorted by ascending id, so 7
  // comes before 9.
  return firstInOrder(
    all.filter(allOf([...tests, linkableStays.reachedBy(call)])),
    mostFound,
    ({ arrival }) => arrival,
    true,
  );
}

function found(store: Store, stay: Stay): FoundStay {
  const room = realRoom(store, stay)?.LocationNumber;
  // A stay without a real room has no room part, and the filter below also drops its separator.
  const parts = [personName(contactOf(store, stay)), room, `${shownDay(stay.arrival)} to ${shownDay(stay.departure)}`];
  return { value: stay.id, label: parts.filter(Boolean).join(' - ') };
}

function inBuilding(store: Store, stay: Stay, buildingId: number): boolean {
  const room = realRoom(store, stay);
  return room !== undefined && buildingOf(store, room) === buildingId;
}

/**
 * The set keeps the first of any duplicates, so the given stay remains at the front. For stay 5
 * with master 3 and children 5 and 6, the list 5, 3, 5, 6 becomes 5, 3, 6. A stay without a master
 * counts as the master itself.
 */
function groupOf(store: Store, stay: Stay): Stay[] {
  const master = stays(store).get(stay.masterId ?? stay.id)!;
  return [...new Set([stay, master, ...stays(store).by('masterId', master.id)])];
}
