import { may } from '../../../../src/app/core/rights.model.ts';
import { isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import type { RecordNotification, RecordUpdateReply } from '../../../../src/app/records/open-record.model.ts';
import { shownMoney } from '../../../../src/app/shared/money/money.model.ts';
import { shownDay } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field } from '../../../platform/fields.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { tellResults } from '../../records/announce.service.ts';
import { contactName, stayRights, stays, type Stay } from '../../records/records.service.ts';
import { itemsFor, ownItems, personOf, type StoredItem } from '../invoices.service.ts';
import { outlastedSchedules } from '../schedules/outlasted.ts';
import { isMadeFor, spanOf } from '../schedules/periods.service.ts';
import { ownLinks } from '../schedules/schedules.service.ts';
import { changedStays, closeChange, outdated, outdatedItems, taxPlace, type ChangedStay } from './outdated-items.ts';
import { itemsAtPrice, itemsOfPayors, oldPayor, oldPrice } from './old-prices.service.ts';
import { deleteItem, saveItem } from './save-item.ts';

const mostTold = 20;

/**
 * After the save of a stay: the charges that don't fit it any more and can follow, to ask about. Of others the user is told,
 * with the answer if there is something to ask. Whoever may not see charges leaves both to the next one who may.
 */
export function offerChargeUpdates(
  server: Server,
  call: Call,
  before: Stay,
  transactionId?: number,
): Pick<RecordUpdateReply, 'chargeUpdates' | 'transactionId'> {
  const { store } = call;
  const hasChanged = Boolean(transactionId) && markChanged(store, before, transactionId!);
  const [changed] = changedStays(store).by('stayId', before.id);
  if (!changed?.before.length) return {};
  const found = seenItems(call, changed);
  if (found.length < outdatedItems(store, changed).length) {
    const text = 'The price of this stay is open: somebody who may see its charges has to confirm the change.';
    if (hasChanged)
      tellResults(server, call, stayRights, before.id, [{ notificationtypeId: 2, icon: 'payments', text }]);
    if (!found.length) return {};
  }
  const chargeUpdates = found.flatMap(({ staysAsItIs, shares }) =>
    staysAsItIs ? [] : shares.map(({ chargeId }) => chargeId!),
  );
  if (chargeUpdates.length) return { chargeUpdates, transactionId: changed.transactionId };
  tellObstacles(server, call, changed);
  closeChange(store, changed, maySee(call));
  return {};
}

/** Others may pay for a stay, and be beyond the user's reach. */
function maySee(call: Omit<Call, 'sent'>): (item: StoredItem) => boolean {
  const reaches = ownItems.reachedBy(call);
  return (item) => may(call.user, 'invoices') && reaches(item);
}

const seenItems = (call: Call, changed: ChangedStay) =>
  outdatedItems(call.store, changed).filter(({ old }) => maySee(call)(old));

function tellObstacles(server: Server, call: Call, changed: ChangedStay): void {
  const obstacles = seenItems(call, changed).flatMap(({ obstacle }) => obstacle ?? []);
  const access = may(call.user, 'invoices') ? 'invoices' : stayRights;
  tellResults(server, call, access, changed.stayId, [...obstacles, ...unbilledRest(call, changed)]);
}

/** What is billed by nobody since the stay is longer than its schedules reach. */
function unbilledRest(call: Call, { stayId, before }: ChangedStay): RecordNotification[] {
  const { store, user } = call;
  const [former] = before;
  const reaches = ownLinks.reachedBy(call);
  const found = former ? outlastedSchedules(store, stays(store).get(stayId)!, former.departure) : [];
  const texts = found.map(({ link, text }) => (may(user, 'invoices') && reaches(link) ? text : restIsOpen));
  return [...new Set(texts)].map((text) => ({ notificationtypeId: 2, icon: 'warning', text }));
}

const restIsOpen =
  'The stay is longer than its schedules reach: somebody who may see its charges has to say who is billed for the rest.';

/** Call it after every change of a stay's dates, room or labels. Says whether charges may follow from it. */
export function markChanged(store: Store, before: Stay, transactionId: number): boolean {
  const stay = stays(store).get(before.id)!;
  if (taxPlace(stay) === taxPlace(before) && JSON.stringify(stay.labels) === JSON.stringify(before.labels))
    return false;
  const { id: stayId, customerId, arrival, departure, roomId, roomTypeId, labels } = before;
  const standing = { arrival, departure, roomId, roomTypeId, labels };
  const [open] = changedStays(store).by('stayId', stayId);
  const atPrice = itemsAtPrice(store, before).map(({ id }) => id);
  const repriced = [...(open?.repriced ?? []), ...atPrice];
  if (open) changedStays(store).update(open.id, { transactionId, before: [...open.before, standing], repriced });
  else changedStays(store).insert({ customerId, stayId, transactionId, before: [standing], repriced });
  return true;
}

/** Before two stays are merged: whoever does it reads what then stands twice for the same nights. */
export function tellChargedTwice(server: Server, call: Omit<Call, 'sent'>, merged: Stay, target: Stay): void {
  const chargedOn = ({ id }: Stay) => itemsFor(call.store, id).filter((item) => isByTime(item) && item.price > 0);
  const begins = (one: StoredItem, other: StoredItem) => isMadeFor(one.startdate)(spanOf(other));
  const isLike = (one: StoredItem) => (other: StoredItem) =>
    one.ratetypeId === other.ratetypeId && (begins(one, other) || begins(other, one));
  const twice = chargedOn(merged).filter((item) => chargedOn(target).some(isLike(item)));
  const seen = twice.filter(maySee(call));
  const names = seen.map(({ invoiceitemname, startdate }) => `"${invoiceitemname}" from ${shownDay(startdate)} on`);
  const text = `The same nights are charged twice now: ${names.join(', ') || 'tell somebody who may see the charges'}.`;
  if (twice.length)
    tellResults(server, call, stayRights, target.id, [{ notificationtypeId: 2, icon: 'payments', text }]);
}

/** What follows from the rates of an item's days: the items for which it does, and what to say of one once it doesn't. */
const ofRates = [
  [itemsAtPrice, oldPrice],
  [itemsOfPayors, oldPayor],
] as const;

/** Makes a change of rates. The user is told which charges stay at the old price, or with the old payor. */
export function changePrices<T>(server: Server, call: Omit<Call, 'sent'>, concerned: Stay[], change: () => T): T {
  const { store } = call;
  const sees = maySee(call);
  const followed = ofRates.flatMap(([itemsOf, old]) =>
    concerned.flatMap((stay) => itemsOf(store, stay).flatMap((item) => (sees(item) ? { item, old } : []))),
  );
  const changed = change();
  const texts = followed.flatMap(({ item, old }) => {
    const text = old(store, item);
    return text ? (concerned.length > 1 ? `${contactName(store, personOf(store, item))}: ${text}` : text) : [];
  });
  const [shown, more] = [texts.slice(0, mostTold), texts.length - mostTold];
  const all = more > 0 ? [...shown, `${more} further charges stay as they are.`] : shown;
  const guestId = concerned.length > 1 ? undefined : concerned[0]?.id;
  const notifications = all.map((text) => ({ notificationtypeId: 2, icon: 'warning', text }));
  tellResults(server, call, 'invoices', guestId, notifications);
  return changed;
}

/** The change of a stay is answered on its own page, or on that of who pays for it. */
const answer = { transactionId: field.id() };

export function addChargeUpdates(server: Server): void {
  const { store } = server;
  const asked = (call: Call<typeof answer>) =>
    changedStays(store)
      .by('transactionId', call.sent.transactionId)
      .find((one) => one.customerId === call.customer.id);

  server.post('/invoices/checkForChargeUpdates/', 'invoices', answer, (call) => {
    const changed = asked(call);
    if (!changed?.before.length)
      throw new Refusal(409, 'The charges were not updated: the record has changed again, or they are up to date');
    const results = seenItems(call, changed).flatMap(({ old }) => {
      // The one before may just have grown into its days.
      const found = outdated(store, old, changed);
      if (!found) return [];
      const { item, shares, was, is, repriced, obstacle, staysAsItIs } = found;
      if (staysAsItIs) return obstacle!;
      if (obstacle) {
        deleteItem(server, call, old);
        const text = `"${old.invoiceitemname}" (${shownMoney(was)} with tax) is removed: it lay outside the new dates.`;
        return { notificationtypeId: 1, icon: 'receipt', text };
      }
      saveItem(
        server,
        call,
        item,
        shares.map(({ chargeId, chargename, comment, price, payeeId }) => ({
          chargename,
          price,
          payeeId,
          chargeId: chargeId!,
          comment: comment ?? null,
          taxrates: [],
        })),
      );
      const text = `"${item.invoiceitemname}" is now ${shownMoney(is)} with tax (was ${shownMoney(was)}).`;
      const stale = repriced && oldPrice(store, item);
      return { notificationtypeId: 1, icon: 'receipt', text: stale ? `${text} ${stale}` : text };
    });
    closeChange(store, changed, maySee(call));
    tellResults(server, call, 'invoices', changed.stayId, [...results, ...unbilledRest(call, changed)]);
    return {
      result: results.some(({ notificationtypeId }) => notificationtypeId === 1)
        ? 'Charges Updated'
        : 'No charge was updated',
    };
  });

  server.post('/invoices/keepCharges', 'invoices', answer, (call) => {
    const changed = asked(call);
    if (!changed) return { kept: false };
    // Where there was nothing to choose, the question itself has told them.
    if (seenItems(call, changed).some(({ staysAsItIs }) => !staysAsItIs)) tellObstacles(server, call, changed);
    closeChange(store, changed, maySee(call), true);
    return { kept: true };
  });
}
