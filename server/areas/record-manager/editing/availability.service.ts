import type { Availability } from '../../../../src/app/records/open-record.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { dayPlus, shownDay } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field } from '../../../platform/fields.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { tellWarnings } from '../../records/announce.service.ts';
import { asksAbout, obstacles } from '../../records/free-rooms.service.ts';
import { contactOf, ownStays, personName, type Stay, stayRights, stays } from '../../records/records.service.ts';
import {
  type House,
  houseOf,
  newNights,
  type Nights,
  nightsBlocked,
  nightsHeld,
  othersInRoom,
  overlap,
  type RoomHolder,
} from '../../records/room-nights.service.ts';
import { noRoom, ownRooms, realRoom } from '../../rooms/rooms.service.ts';
import { stayStatus } from '../record-fields.ts';

const free: Availability = { status: 0, message: '' };

export const wantedRoom = {
  roomId: field.id().optional().sentAs('customerTabletid'),
  from: field.day().optional().sentAs('SessionStartDate'),
  to: field.day().optional().sentAs('SessionEndDate'),
  /** The stay for which the room is wanted. Missing for a new stay. */
  stayId: field.id().optional().sentAs('customerGuestInstanceId'),
  /** The new status, if that changes. */
  statusFlag: stayStatus.optional().sentAs('statusflag'),
  masterId: field.id().optional().sentAs('masterguestinstanceId'),
  contactId: field.id().optional().sentAs('guestMasterId'),
};

/** For each user: the room and days that were free when they asked last. */
const toldFree = new WeakMap<Store, Map<number, string>>();

export function availability(call: Call<typeof wantedRoom>): Availability {
  const { store, user } = call;
  const { roomId, from: arrival, to: departure, stayId, statusFlag, masterId, contactId } = call.sent;
  if (!roomId || !arrival || !departure) return free;
  const before = ownStays.find(call, stayId);
  const after = {
    ...(before ?? { ...newBooking, masterId, contactId }),
    roomId,
    arrival,
    departure,
    ...(statusFlag && { statusFlag }),
  };
  const message = roomQuestion(call, before, after);
  if (!toldFree.has(store)) toldFree.set(store, new Map());
  toldFree.get(store)!.set(user.id, message ? '' : nameOf(after));
  return message ? { status: 1, message } : free;
}

/**
 * Two users may have been told at the same time that a room is free. The second one to save gets an error (a race condition).
 */
export function checkStillFree(call: Call, before: Stay | undefined, after: RoomHolder): void {
  if (toldFree.get(call.store)?.get(call.user.id) !== nameOf(after)) return;
  const taken = takenRoom(call, before, after);
  if (taken) throw new Refusal(409, `${taken}. It was still free a moment ago. To book it anyway, save again.`);
}

const newBooking = { id: null, statusFlag: StayStatus.reserved };

const nameOf = ({ roomId, arrival, departure }: RoomHolder) => [roomId, arrival, departure].join(' ');

function leavesLate({ customer }: Call, { checkouttime }: Stay): boolean {
  const usual = customer.config['SETTINGS_STANDARDCHECKOUTTIME'];
  return Boolean(usual && checkouttime && checkouttime > String(usual));
}

/** The guest's name, or "Somebody" if the user may not see that stay. */
const nameFor = (call: Call, { id }: Stay): string => {
  const stay = ownStays.find(call, id);
  return stay ? personName(contactOf(call.store, stay)) : 'Somebody';
};

/** A warning if a guest leaves later than usual and another guest arrives in the room on the same day. */
export function arrivalBeforeLeaving(call: Call, stay: Stay): string | undefined {
  const room = ownRooms.find(call, stay.roomId);
  if (!room || room.LocationNumber === noRoom || !asksAbout(room) || !leavesLate(call, stay)) return undefined;
  const next = othersInRoom(call.store, stay).find(({ arrival }) => arrival === stay.departure);
  return next && `${nameFor(call, next)} arrives in room ${room.LocationNumber} on the day of this late departure`;
}

/**
 * The question for the user before a stay changes to `after`, if its room is taken or not available on its new nights.
 * Undefined if the room is free. `before` is the stored stay, if there is one. Ask before anything is written, and write only
 * after "Yes".
 */
export function roomQuestion(call: Call, before: Stay | undefined, after: RoomHolder): string | undefined {
  const taken = takenRoom(call, before, after);
  return taken && `${taken}. Do you want to continue?`;
}

/** The reason why the room isn't free, as a sentence for an error or a remark. */
export function takenRoom(call: Call, before: Stay | undefined, after: RoomHolder): string | undefined {
  const { store } = call;
  const room = ownRooms.find(call, after.roomId);
  if (!room || room.LocationNumber === noRoom) return undefined;
  const house = houseOf(call);
  const { nights, others, closed } = obstacles(house, room, before, after);
  if (others.length) return `Room ${room.LocationNumber} is taken${byWhom(call, house, others)}`;
  if (closed) return `Room ${room.LocationNumber} is not available (${closed})`;

  if (!asksAbout(room) || !nights.some(({ start }) => start === after.arrival)) return undefined;
  const late = othersInRoom(store, after).find((stay) => stay.departure === after.arrival && leavesLate(call, stay));
  return late && `${nameFor(call, late)} leaves room ${room.LocationNumber} at ${late.checkouttime} that day`;
}

/**
 * If a change of its status, room or days makes a stay give up its room, the user is told which sub tenants are still in it. `before` is
 * the stay before the change.
 */
export function tellWhoKeepsRoom(server: Server, call: Call, before: Stay): void {
  const { store } = call;
  const room = realRoom(store, before);
  const subTenants = stays(store)
    .by('masterId', before.id)
    .filter(({ roomId }) => roomId === room?.id);
  if (!room || !subTenants.length) return;
  const house = houseOf(call);
  const isToCome = ({ end }: Nights) => end > house.today;
  // The nights that the stay has given up are those that the reverse change would gain.
  const givenUp = newNights(house, stays(store).get(before.id), before).filter(isToCome);
  const isKept = (held: Nights) => isToCome(held) && givenUp.some((nights) => overlap(held, nights));
  const keepers = subTenants.filter((tenant) => nightsHeld(house, tenant).some(isKept));
  if (!keepers.length) return;
  const text = `Room ${room.LocationNumber} is still taken${byWhom(call, house, keepers)}. Sub tenants keep their room when the main guest leaves it.`;
  tellWarnings(server, call, stayRights, before.id, 'bed', [text]);
}

function byWhom(call: Call, house: House, others: Stay[]): string {
  const known = others.filter(ownStays.reachedBy(call)).map((stay) => {
    const period = [stay.arrival, stay.departure].map(shownDay).join(' - ');
    return [`${personName(contactOf(call.store, stay))}, ${period}`, ...remarksOn(house, stay)].join(', ');
  });
  if (!known.length) return '';
  return ` by ${[...known, ...(known.length < others.length ? ['others'] : [])].join(', and by ')}`;
}

/** Explains why a stay takes the room outside of its booked days. */
function remarksOn(house: House, stay: Stay): string[] {
  const { arrival, departure } = stay;
  const held = nightsHeld(house, stay);
  return [
    held.some(({ start }) => start < arrival) ? 'already checked in' : '',
    held.some(({ end }) => end > departure) ? 'still checked in' : '',
    ...nightsBlocked(house, stay).map(({ start, end }) =>
      end > departure ? `blocked until ${shownDay(dayPlus(end, { days: -1 }))}` : `blocked from ${shownDay(start)}`,
    ),
  ].filter(Boolean);
}
