import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import type { Call } from '../../../platform/endpoint.ts';
import type { Server } from '../../../platform/server.ts';
import { pointSettled } from '../../journey/open-points.service.ts';
import { isBooked, type Stay, stays } from '../../records/records.service.ts';
import { joinSchedules, tellFixedPrices } from '../room-billing/room-schedules.service.ts';
import { keepRoomBilled } from '../room-billing/unbilled-rooms.service.ts';
import { forgetWaivedCharges } from './after-correction.ts';
import { tellUnbilled, tellVoid, uncheckedEnd } from './cancelled-stay.service.ts';
import { openChargeQuestion, tellChargedTwice, tellChargeQuestion } from './charge-updates.service.ts';
import { chargeLeavingGuest, tellWhatIsOpen } from './leaving-guest.service.ts';
import { tellAgreedPrices, tellFormerPrices } from './moved-guest.ts';

interface Options {
  /** The id of the change in the history. */
  transactionId: number;
  /** Set if the reply asks the user about the charges. Otherwise, staff read the question in the journey. */
  asksAboutCharges?: boolean | undefined;
}

/** Does all that follows from a change of a stay for its charges and schedules. `before` is the stay before the change. */
export function updateBilling(
  server: Server,
  call: Call,
  before: Stay,
  { transactionId, asksAboutCharges }: Options,
): void {
  const { store } = server;
  const after = stays(store).get(before.id)!;
  forgetWaivedCharges(server, call, before, after);
  const question = openChargeQuestion(store, before, transactionId);
  if (question && !asksAboutCharges) tellChargeQuestion(server, call, question);
  keepRoomBilled(server, before);
  tellFixedPrices(server, before);
  tellFormerPrices(server, before);
  tellAgreedPrices(server, call, before);
  if (after.statusFlag !== before.statusFlag) updateForStatus(server, call, before, after);
}

function updateForStatus(server: Server, call: Call, before: Stay, after: Stay): void {
  pointSettled(server, 'stay', after.id, uncheckedEnd);
  if (before.statusFlag === StayStatus.cancelled && isBooked(after)) tellVoid(server, call, after);
  if (after.statusFlag === StayStatus.cancelled) tellUnbilled(server, call, after);
  if (after.statusFlag === StayStatus.checkedOut) {
    chargeLeavingGuest(server, after);
    tellWhatIsOpen(server, call, after.id);
  }
}

/** Runs the merge of two stays, and joins their charges and schedules. */
export function joinBilling(server: Server, call: Call, merged: Stay, target: Stay, merge: () => void): void {
  tellChargedTwice(server, call, merged, target);
  joinSchedules(server, call, merged, target, merge);
}
