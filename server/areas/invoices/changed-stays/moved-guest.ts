import { shownMoney } from '../../../../src/app/shared/money/money.model.ts';
import { shownDay, todayOf } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import type { Server } from '../../../platform/server.ts';
import { priceTypeName, rateTypeName } from '../../core/rate-types.service.ts';
import { pointSettled, tellStaff } from '../../journey/open-points.service.ts';
import { rates } from '../../rates/rates.service.ts';
import { rateOn, ratesForStay } from '../../rates/stay-rates.service.ts';
import { tellWarnings } from '../../records/announce.service.ts';
import { type Stay, stays } from '../../records/records.service.ts';
import { realRoom } from '../../rooms/rooms.service.ts';
import { readsAboutCharges } from '../changes.ts';
import { isSamePrice } from '../room-billing/room-schedules.service.ts';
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

/** Identifies the open journey entry which says that an agreed price also counts in the new room. */
export const aboutAgreed = 'agreed prices in a new room';

/**
 * Tells the user who moves a guest that an agreed price also counts in the new room, if that room costs more or less than the former
 * one. If the user may not see charges, other staff read it in the journey.
 */
export function tellAgreedPrices(server: Server, call: Call, before: Stay): void {
  const { store } = server;
  const stay = stays(store).get(before.id)!;
  if (stay.roomId === before.roomId) return;
  pointSettled(server, 'stay', stay.id, aboutAgreed);
  if (!paysForRoom(store, stay) || !realRoom(store, before)) return;
  const ratetypeIds = rates(store)
    .by('stayId', stay.id)
    .map((rate) => rate.ratetypeId);
  const texts = [...new Set(ratetypeIds)].flatMap((ratetypeId) => {
    const rateOf = (version: Stay, isAgreed: boolean) =>
      rateOn(
        ratesForStay(store, version, ratetypeId).filter((rate) => !rate.optional && Boolean(rate.stayId) === isAgreed),
        inRoomFrom(stay),
      );
    const [agreed, listed, was] = [rateOf(stay, true), rateOf(stay, false), rateOf(before, false)];
    if (!agreed || !listed || isSamePrice(listed, was) || isSamePrice(listed, agreed)) return [];
    const [old, other] = [agreed, listed].map(
      ({ price, pricetypeId }) => `${shownMoney(price)} ${priceTypeName(pricetypeId)}`,
    );
    return `"${rateTypeName(ratetypeId)}" stays at the agreed ${old}, the new room costs ${other}. To change that, use "Set Financials".`;
  });
  if (readsAboutCharges(call)) return tellWarnings(server, call, 'invoices', stay.id, 'warning', texts);
  const text =
    'The guest has moved, and goes on at the agreed price. If the price of the new room is owed, somebody who may see the charges ' +
    'has to use "Set Financials" under "Payments".';
  if (texts.length) tellStaff(server, 'stay', stay.id, { about: aboutAgreed, text });
}
