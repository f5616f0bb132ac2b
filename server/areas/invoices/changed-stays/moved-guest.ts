import { shownDay, todayOf } from '../../../platform/days.ts';
import type { Server } from '../../../platform/server.ts';
import { rateTypeName } from '../../core/rate-types.service.ts';
import { pointSettled, tellStaff } from '../../journey/open-points.service.ts';
import { type Stay, stays } from '../../records/records.service.ts';
import { realRoom } from '../../rooms/rooms.service.ts';
import { inRoomFrom, paysForRoom } from '../room-billing/shared-rooms.service.ts';
import { billedAtOldPrice } from './billing-notes.ts';

/** The name of the open entry about the invoices of a guest who is in the present room since this day. */
const aboutMove = (stay: Stay) => `invoices at the former price, ${inRoomFrom(stay)}`;

/**
 * An invoice keeps the price of the former room after a move into a room with another price. So the journey gets an open entry, which
 * stays until staff resolve it. It closes by itself if the guest leaves the new room before a night, because its price isn't owed then.
 */
export function tellFormerPrices(server: Server, before: Stay): void {
  const { store } = server;
  const stay = stays(store).get(before.id)!;
  if (stay.roomId === before.roomId || !realRoom(store, before)) return;
  const hadNoNight = inRoomFrom(before) >= todayOf(store, stay.customerId);
  const isMovingOn = hadNoNight && pointSettled(server, 'stay', stay.id, aboutMove(before));
  const found = paysForRoom(store, stay) ? billedAtOldPrice(store, stay, before, isMovingOn) : [];
  if (!found.length) return;
  const move = `the move into room ${realRoom(store, stay)!.LocationNumber} on ${shownDay(inRoomFrom(stay))}`;
  const texts = found.map(
    ({ ratetypeId, invoiceId }) =>
      `"${rateTypeName(ratetypeId)}" is on invoice ${invoiceId} at the price from before ${move}.`,
  );
  // The total of an invoice must be above 0, so a charge with a minus has to be added to the invoice that it corrects.
  const wayOut =
    'If the guest owes more, use "Add Charge". If the guest gets something back, open the invoice, add a charge with a minus there, ' +
    'and refund what was paid too much.';
  tellStaff(server, 'stay', stay.id, { about: aboutMove(stay), text: [...texts, wayOut].join(' ') });
}
