/*
 * Compares rates that are already stored with the other rates of the same room or stay. Each clash
 * ends either in a `Refusal` or in the other rate being cut around the written one. Nothing here
 * undoes earlier writes, so a caller has to roll them back when the refusal is thrown.
 */
import { ratesClash, type OverlapMode } from '../../../src/app/rates/rate.model.ts';
import { shownDay } from '../../platform/days.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Store } from '../../platform/store.ts';
import { rateTypeName } from '../invoices/rate-types.service.ts';
import { dayPlus } from '../invoices/schedules/periods.service.ts';
import { rooms } from '../rooms/rooms.service.ts';
import { rates, type StoredRate } from './rates.service.ts';

/** After `written` were stored: refuses where one shares a day with another rate, or with "shorten" has that give way. */
export function settleOverlaps(store: Store, written: StoredRate[], mode: OverlapMode): void {
  const own = new Set(written.map(({ id }) => id));
  for (const rate of written) {
    // Read again for each written rate, so a piece split off for one of them can be cut again for
    // the next.
    const beside = rate.roomId ? rates(store).by('roomId', rate.roomId) : rates(store).by('stayId', rate.stayId);
    for (const other of beside.filter((one) => one.id !== rate.id && ratesClash(rate, one))) {
      // Two rates of the same request never shorten each other, since neither has precedence.
      if (mode === 'shorten' && !own.has(other.id)) giveWay(store, other, rate);
      else throw new Refusal(409, overlapText(store, other, own.has(other.id)));
    }
  }
}

/** It keeps its days before and after those of `to`. */
function giveWay(store: Store, { id, ...rate }: StoredRate, to: StoredRate): void {
  // If 1 to 31 January gives way to 10 to 20 January, `kept` ends on the 9th and `split` starts on
  // the 21st. If only the later days remain, they become `kept`, and the stored rate gets a new
  // start.
  const [kept, split] = [
    ...(rate.startdate < to.startdate ? [{ enddate: dayPlus(to.startdate, { days: -1 }) }] : []),
    ...(rate.enddate > to.enddate ? [{ startdate: dayPlus(to.enddate, { days: 1 }) }] : []),
  ];
  if (kept) rates(store).update(id, kept);
  else rates(store).remove(id);
  // `rate` has no id here, because the id stays with the part before `to`.
  if (split) rates(store).insert({ ...rate, ...split });
}

function overlapText(store: Store, { ratetypeId, roomId, startdate, enddate }: StoredRate, isWritten: boolean): string {
  const owner = roomId ? rooms(store).get(roomId)!.LocationNumber : 'this stay';
  const why = isWritten
    ? 'would have two rates at once'
    : `has a rate from ${shownDay(startdate)} to ${shownDay(enddate)}`;
  return `${rateTypeName(ratetypeId)} has overlapping dates: ${owner} ${why}. Nothing was saved.`;
}
