import { may } from '../../../../src/app/core/rights.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { shownMoney, sum } from '../../../../src/app/shared/money/money.model.ts';
import type { Call } from '../../../platform/endpoint.ts';
import type { Server } from '../../../platform/server.ts';
import { pricedTypes, sharesBilledRoom } from '../../rates/unbilled-rooms.service.ts';
import { tellResults } from '../../records/announce.service.ts';
import { type Stay, stays } from '../../records/records.service.ts';
import { charges, itemsFor, itemsOn, ownItems } from '../invoices.service.ts';
import { changedStays } from './after-change.ts';

/**
 * Tells the user what a guest who is checked out has not been billed for. While "Update Charges?" is open, the sum may still
 * change, so call it after the check-out and again after the answer.
 */
export function tellUnbilledLeaving(server: Server, call: Omit<Call, 'sent'>, stayId: number): void {
  const { store, user } = call;
  const stay = stays(store).get(stayId)!;
  const isAsked = changedStays(store).by('stayId', stayId).length > 0;
  if (stay.statusFlag !== StayStatus.checkedOut || isAsked || !may(user, 'invoices')) return;
  const text = whatIsMissing(call, stay);
  if (text) tellResults(server, call, 'invoices', stayId, [{ notificationtypeId: 2, icon: 'payments', text }]);
}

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
  const isFree = itemsFor(store, stay.id).length || !pricedTypes(store, stay).length || sharesBilledRoom(store, stay);
  return isFree ? undefined : 'The guest leaves, but nothing has been charged for this stay.';
}
