import { endedStatuses, waitingStatuses } from '../../../../src/app/records/stay-status.model.ts';
import { todayOf } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { forgetWaivedExpenses } from '../../expenses/next-expense.service.ts';
import { type Transaction, writeChanges } from '../../history/history.service.ts';
import { openChargeQuestion, tellChargeQuestion } from '../../invoices/changed-stays/charge-updates.service.ts';
import { tellFormerPrices } from '../../invoices/changed-stays/moved-guest.service.ts';
import { tellFixedPrices } from '../../invoices/room-billing/room-schedules.service.ts';
import { keepRoomBilled } from '../../invoices/room-billing/unbilled-rooms.service.ts';
import { forgetWaivedCharges } from '../../invoices/stay-schedules/linking.service.ts';
import { announceChange } from '../../records/announce.service.ts';
import { type Stay, stays } from '../../records/records.service.ts';
import { replacedDays, roomsLeft } from '../../records/room-nights.service.ts';
import { updateTasks } from '../../tasks/planning/following.service.ts';
import { changeableFields } from '../record-fields.ts';
import { tellWhoKeepsRoom } from './availability.service.ts';
import { confirmationNumberOf, confirmedStatuses } from './confirmation-number.service.ts';
import { tellAboutStatus } from './status-messages.ts';

interface Options {
  /** Set if the reply asks the user about the charges. Otherwise, staff read the question in the journey. */
  asksAboutCharges?: boolean;
}

/**
 * Changes a stay, and does everything that follows from the change. All forms, buttons and rules that change a stay call this.
 * Only merges don't: see `mergeStays`. Alerts and payment settings are written elsewhere, because nothing follows from them.
 *
 * It refuses nothing, so check the change before. Pass only the edited fields, because others may have changed since the stay was
 * read. Returns the entry in the history, or undefined if nothing has changed.
 */
export function changeStay(
  server: Server,
  call: Call,
  before: Stay,
  edited: Partial<Stay>,
  { asksAboutCharges }: Options = {},
): Transaction | undefined {
  const { store, user } = call;
  const changes = { ...edited, ...resulting(store, before, { ...before, ...edited }) };
  const transaction = writeChanges(call, 'stay', changeableFields, before, { ...before, ...changes });
  if (!transaction) return undefined;
  const after = stays(store).update(before.id, changes);

  // Functions that get only `before` read the changed stay from the store.
  forgetWaivedCharges(server, call, before, after);
  forgetWaivedExpenses(server, call, before, after);
  const question = openChargeQuestion(store, before, transaction.id);
  if (question && !asksAboutCharges) tellChargeQuestion(server, call, question);
  keepRoomBilled(server, before);
  tellFixedPrices(server, before);
  tellFormerPrices(server, call, before);
  updateTasks(server, call, before);
  tellWhoKeepsRoom(server, call, before);
  if (after.statusFlag !== before.statusFlag) tellAboutStatus(server, call, before, after);
  announceChange(server, [before], { by: user });
  return transaction;
}

/** The values that follow from a change and are stored with it. */
function resulting(store: Store, before: Stay, after: Stay): Partial<Stay> {
  const isMoved = after.arrival !== before.arrival || after.departure !== before.departure;
  return {
    ...(after.roomId !== before.roomId && roomsLeft(store, before, after)),
    ...(isMoved && { replacedDays: replacedDays(store, before, after) }),
    ...(after.statusFlag !== before.statusFlag && resultingFromStatus(store, before, after)),
  };
}

function resultingFromStatus(store: Store, before: Stay, after: Stay): Partial<Stay> {
  const today = todayOf(store, before.customerId);
  const isBooked = waitingStatuses.includes(before.statusFlag) && confirmedStatuses.includes(after.statusFlag);
  return {
    confirmationNumber: confirmationNumberOf(store, after),
    bookedOn: isBooked ? today : before.bookedOn,
    endedOn: endedStatuses.includes(after.statusFlag) ? (before.endedOn ?? today) : null,
  };
}
