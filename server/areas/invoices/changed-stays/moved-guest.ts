import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { shownDay } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import type { Server } from '../../../platform/server.ts';
import { rateTypeName } from '../../core/rate-types.service.ts';
import { pointSettled, tellStaff, wasTold } from '../../journey/open-points.service.ts';
import { tellWarnings } from '../../records/announce.service.ts';
import { type Stay, stays } from '../../records/records.service.ts';
import { roomsInTurn } from '../../records/room-nights.service.ts';
import { realRoom } from '../../rooms/rooms.service.ts';
import { standingOf } from '../charges/after-change.ts';
import type { StoredItem } from '../invoices.service.ts';
import { costs, type Price } from '../pricing/day-prices.ts';
import { isSamePrice } from '../room-billing/room-schedules.service.ts';
import { hasRoom, inRoomFrom } from '../room-billing/shared-rooms.service.ts';
import { billedAtOldPrice } from './billing-notes.ts';
import { seesAll } from './charge-updates.service.ts';

/** The names of the open entries about a stay begin like this. There is one entry for each room, and for each time in it. */
const aboutFormerPrices = 'invoices at the price of a former room';

const entriesFor = (stay: Stay): string[] =>
  stay.statusFlag === StayStatus.cancelled
    ? []
    : roomsInTurn(stay).map(({ roomId, start }) => `${aboutFormerPrices}: room ${roomId} from ${start}`);

/**
 * An invoice keeps the price of the former room after a move into a room with another price. So the journey gets an open entry,
 * which stays until staff resolve it. It closes by itself if the guest leaves the new room before a night, because the price of
 * that room isn't owed then.
 */
export function tellFormerPrices(server: Server, call: Call, before: Stay): void {
  const { store } = server;
  const stay = stays(store).get(before.id)!;
  const { id, roomId, cameFromId } = stay;
  const [left, about] = [before, stay].map((version) => entriesFor(version).at(-1));
  const isClosed = left !== undefined && !entriesFor(stay).includes(left) && pointSettled(server, 'stay', id, left);

  const isMove = roomId !== before.roomId;
  // A cancelled stay that is booked again gets its room back.
  if (!about || !cameFromId || !hasRoom(store, stay) || !(isMove || !hasRoom(store, before))) return;
  const from = inRoomFrom(stay);
  const former = { ...standingOf(before), roomId: cameFromId };
  // After several moves, an invoice can have the price of an earlier room. Staff were told so then. If the guest only moves back, what
  // they were told about that room counts.
  const isBack = isClosed && roomId === before.cameFromId;
  const isLaterMove = wasTold(store, 'stay', id, isBack ? about : aboutFormerPrices);
  const isOld = (item: StoredItem, was: Price | undefined, now: Price, day: string) =>
    day >= from && (costs(item, was) || (isLaterMove && (isClosed || !isSamePrice(was, now))));
  const found = billedAtOldPrice(store, stay, former, isOld);
  if (!found.length) return;

  const since = `also in room ${realRoom(store, stay)!.LocationNumber} from ${shownDay(from)} on.`;
  const texts = found.map(
    ({ ratetypeId, invoiceId }) =>
      `"${rateTypeName(ratetypeId)}" is on invoice ${invoiceId} at the price of the former room, ${since}`,
  );
  const wayOut = 'To bill the difference, use "Add Charge", with a minus for what the guest gets back.';
  tellStaff(server, 'stay', id, { about, text: [...texts, wayOut].join(' '), isNew: isMove && !isBack });

  // `billingNotes` names only the prices of the last room.
  const named = billedAtOldPrice(store, stay, former).map(({ text }) => text);
  const others = found.flatMap(({ text }) => (named.includes(text) ? [] : text));
  if (seesAll(call, id)) tellWarnings(server, call, 'invoices', id, 'warning', others);
}
