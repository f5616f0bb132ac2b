import { endedStatuses, waitingStatuses } from '../../../../src/app/records/stay-status.model.ts';
import { todayOf } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { forgetWaivedExpenses } from '../../expenses/next-expense.service.ts';
import { type Transaction, writeChanges } from '../../history/history.service.ts';
import { updateBilling } from '../../invoices/changed-stays/update-billing.service.ts';
import { announceChange } from '../../records/announce.service.ts';
import { type Stay, stays } from '../../records/records.service.ts';
import { replacedDays, roomsLeft } from '../../records/room-nights.service.ts';
import { updateTasks } from '../../tasks/planning/following.service.ts';
import { changeableFields } from '../record-fields.ts';
import { tellWhoKeepsRoom } from './availability.service.ts';
import { confirmationNumberOf, confirmedStatuses } from './confirmation-number.service.ts';
import { tellBilledDays } from './status-messages.ts';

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
  forgetWaivedExpenses(server, call, before, after);
  updateTasks(server, call, before);
  tellWhoKeepsRoom(server, call, before);
  if (after.statusFlag !== before.statusFlag) tellBilledDays(server, call, after);
  // Billing comes last, so that the list of what isn't paid is at the end of "Results".
  updateBilling(server, call, before, { transactionId: transaction.id, asksAboutCharges });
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
