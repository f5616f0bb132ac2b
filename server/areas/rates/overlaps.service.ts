import { overlapModes, ratesClash, type OverlapMode } from '../../../src/app/rates/rate.model.ts';
import { dayPlus, shownDay } from '../../platform/days.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Store } from '../../platform/store.ts';
import { priceTypeName, rateTypeName, subRateTypes } from '../core/rate-types.service.ts';
import { rooms } from '../rooms/rooms.service.ts';
import { rates, type StoredRate } from './rates.service.ts';

/**
 * Call it after the `written` rates were stored. If one of them overlaps another rate, it refuses, or with "shorten" shortens
 * the other rate. `mode` is missing if the user had no choice; then it refuses.
 */
export function settleOverlaps(store: Store, written: StoredRate[], mode?: OverlapMode): void {
  const own = new Set(written.map(({ id }) => id));
  for (const rate of written) {
    const beside = rate.roomId ? rates(store).by('roomId', rate.roomId) : rates(store).by('stayId', rate.stayId);
    for (const other of beside.filter((rival) => rival.id !== rate.id && ratesClash(rate, rival))) {
      const canGiveWay = !own.has(other.id) && areListedTogether(rate, other);
      if (mode === 'shorten' && canGiveWay) giveWay(store, other, rate);
      else throw new Refusal(409, overlapText(store, other, own.has(other.id)) + (mode && canGiveWay ? wayOut : ''));
    }
  }
}

/** Whether the grid lists both rates together. Users don't see other rates, so these are never shortened. */
const areListedTogether = (a: StoredRate, b: StoredRate): boolean =>
  a.pricetypeId === b.pricetypeId && (a.ratesubtypeId ?? null) === (b.ratesubtypeId ?? null);

/** Shortens a rate, so that it doesn't overlap the rate `to`. If `to` lies in its middle, it is split into two rates. */
export function giveWay(store: Store, { id, ...rate }: StoredRate, to: StoredRate): void {
  const [kept, split] = [
    ...(rate.startdate < to.startdate ? [{ enddate: dayPlus(to.startdate, { days: -1 }) }] : []),
    ...(rate.enddate > to.enddate ? [{ startdate: dayPlus(to.enddate, { days: 1 }) }] : []),
  ];
  if (kept) rates(store).update(id, kept);
  else rates(store).remove(id);
  if (split) rates(store).insert({ ...rate, ...split });
}

const wayOut = ` To shorten the existing rates, choose the overlap option "${overlapModes.find(({ value }) => value === 'shorten')!.text.trim()}". It deletes rates that lie completely within the new dates.`;

function overlapText(store: Store, rate: StoredRate, isWritten: boolean): string {
  const { ratetypeId, roomId, startdate, enddate } = rate;
  const subType = subRateTypes.find(({ ratesubtypeId }) => ratesubtypeId === rate.ratesubtypeId)?.ratesubtypename;
  const kind = [subType, priceTypeName(rate.pricetypeId)].filter(Boolean).join(', ');
  const owner = roomId ? rooms(store).get(roomId)!.LocationNumber : 'this stay';
  const why = isWritten
    ? 'would have two rates at once'
    : `has a rate (${kind}) from ${shownDay(startdate)} to ${shownDay(enddate)}`;
  const otherPrice = roomId ? ' For a guest with another price, enter it at the stay, under "Set Financials".' : '';
  return `${rateTypeName(ratetypeId)} has overlapping dates: ${owner} ${why}. Nothing was saved.${otherPrice}`;
}
