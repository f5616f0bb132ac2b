import { may } from '../../../../src/app/core/rights.model.ts';
import type { RecordUpdateReply } from '../../../../src/app/records/open-record.model.ts';
import { shownMoney } from '../../../../src/app/shared/money/money.model.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field } from '../../../platform/fields.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { tellResults } from '../../records/announce.service.ts';
import { linkableStays, stayRights, stays, type Stay } from '../../records/records.service.ts';
import { changedStays, outdatedItems, taxPlace } from './outdated-items.ts';
import { saveItem } from './save-item.ts';

/**
 * After the save of a stay: the unbilled charges that don't fit it any more, to ask about. Of billed ones the user is told.
 * Whoever may not see charges leaves the question to the next one who may.
 */
export function offerChargeUpdates(
  server: Server,
  { store, user }: Call,
  before: Stay,
  transactionId?: number,
): Pick<RecordUpdateReply, 'chargeUpdates' | 'transactionId'> {
  const hasChanged = Boolean(transactionId) && markChanged(store, before, transactionId!);
  const [changed] = changedStays(store).by('stayId', before.id);
  if (!changed) return {};
  const found = outdatedItems(store, changed);
  if (found.length && !may(user, 'invoices')) {
    const text = 'The price of this stay is open: somebody who may see its charges has to confirm the change.';
    if (hasChanged)
      tellResults(server, user, stayRights, before.id, [{ notificationtypeId: 2, icon: 'payments', text }]);
    return {};
  }
  const obstacles = found.flatMap(({ obstacle }) => obstacle ?? []);
  tellResults(server, user, 'invoices', before.id, obstacles);
  const chargeUpdates = found.flatMap(({ obstacle, shares }) =>
    obstacle ? [] : shares.map(({ chargeId }) => chargeId!),
  );
  if (chargeUpdates.length) return { chargeUpdates, transactionId: changed.transactionId };
  changedStays(store).remove(changed.id);
  return {};
}

/** Whether anything has changed that charges follow from. */
function markChanged(store: Store, before: Stay, transactionId: number): boolean {
  const stay = stays(store).get(before.id)!;
  if (taxPlace(stay) === taxPlace(before) && JSON.stringify(stay.labels) === JSON.stringify(before.labels))
    return false;
  const { id: stayId, customerId, arrival, departure, roomId, roomTypeId, labels } = before;
  const standing = { arrival, departure, roomId, roomTypeId, labels };
  const [open] = changedStays(store).by('stayId', stayId);
  if (open) changedStays(store).update(open.id, { transactionId, before: [...open.before, standing] });
  else changedStays(store).insert({ customerId, stayId, transactionId, before: [standing] });
  return true;
}

const answer = {
  stay: field.record(linkableStays).optional().sentAs('customerguestinstanceId'),
  transactionId: field.id(),
};

export function addChargeUpdates(server: Server): void {
  const { store } = server;
  /** A question that is answered is asked no more. */
  const take = ({ sent: { stay, transactionId } }: Call<typeof answer>) => {
    const changed = changedStays(store)
      .by('stayId', stay?.id ?? 0)
      .find((one) => one.transactionId === transactionId);
    if (changed) changedStays(store).remove(changed.id);
    return changed;
  };

  server.post('/invoices/checkForChargeUpdates/', 'invoices', answer, (call) => {
    const changed = take(call);
    if (!changed)
      throw new Refusal(409, 'The charges were not updated: the record has changed again, or they are up to date');
    const results = outdatedItems(store, changed).map(({ item, shares, was, is, obstacle }) => {
      if (obstacle) return obstacle;
      saveItem(
        server,
        call,
        item,
        shares.map(({ chargeId, chargename, comment, price, payeeId }) => ({
          ...{ chargename, price, payeeId },
          chargeId: chargeId!,
          comment: comment ?? null,
          taxrates: [],
        })),
      );
      const text = `"${item.invoiceitemname}" is now ${shownMoney(is)} with tax (was ${shownMoney(was)}).`;
      return { notificationtypeId: 1, icon: 'receipt', text };
    });
    tellResults(server, call.user, 'invoices', changed.stayId, results);
    return {
      result: results.some(({ notificationtypeId }) => notificationtypeId === 1)
        ? 'Charges Updated'
        : 'No charge was updated',
    };
  });

  server.post('/invoices/keepCharges', 'invoices', answer, (call) => ({ kept: Boolean(take(call)) }));
}
