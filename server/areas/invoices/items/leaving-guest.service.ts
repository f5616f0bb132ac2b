import { may } from '../../../../src/app/core/session/rights.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { shownMoney, sum } from '../../../../src/app/shared/money/money.model.ts';
import type { Call } from '../../../platform/endpoint.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { tellStaff } from '../../journey/open-points.service.ts';
import { pricedTypes, sharesBilledRoom } from '../../rates/unbilled-rooms.service.ts';
import { tellResults } from '../../records/announce.service.ts';
import { type Stay, stays } from '../../records/records.service.ts';
import { charges, itemsFor, itemsOn, ownItems } from '../invoices.service.ts';
import { changedStays } from './after-change.ts';
import { uncheckedEnd } from './cancelled-stay.service.ts';

/**
 * Tells the user what a guest who is checked out has not been billed for. If the user can't see charges and there are none, staff
 * read so in the journey. While the question "Update Charges?" is open, the sum may still change. So call this after the
 * check-out, and again after the answer.
 */
export function tellUnbilledLeaving(server: Server, call: Omit<Call, 'sent'>, stayId: number): void {
  const { store, user } = call;
  const stay = stays(store).get(stayId)!;
  const isAsked = changedStays(store).by('stayId', stayId).length > 0;
  if (stay.statusFlag !== StayStatus.checkedOut || isAsked) return;
  if (user.id && may(user, 'invoices')) {
    const text = whatIsMissing(call, stay);
    if (text) tellResults(server, call, 'invoices', stayId, [{ notificationtypeId: 2, icon: 'payments', text }]);
  } else if (isUncharged(store, stay)) {
    const text = `${nothingCharged} Somebody who may see the charges has to open "Payments" on this page.`;
    tellStaff(server, 'stay', stayId, { customerId: stay.customerId, about: uncheckedEnd, text });
  }
}

const nothingCharged = 'The guest leaves, but nothing has been charged for this stay.';

/** Whether nobody was charged for a stay in a room with a price. */
const isUncharged = (store: Store, stay: Stay): boolean =>
  !itemsFor(store, stay.id).length && pricedTypes(store, stay).length > 0 && !sharesBilledRoom(store, stay);

function whatIsMissing(call: Omit<Call, 'sent'>, stay: Stay): string | undefined {
  const { store } = call;
  const own = itemsOn(store, { stayId: stay.id, contactId: null })
    .filter(ownItems.reachedBy(call))
    .flatMap(({ id }) => charges(store).by('invoiceitemId', id))
    .filter(({ invoiceId, payeeId }) => !invoiceId && payeeId === stay.contactId);
  const total = sum(own.flatMap(({ price, tax }) => [price, tax]));
  if (total > 0)
    return (
      `The guest leaves, but ${shownMoney(total)} has no invoice yet. ` +
      'To bill it now, tick the charges under "Payments" and press "Add Charges to Invoice".'
    );
  return isUncharged(store, stay) ? nothingCharged : undefined;
}
