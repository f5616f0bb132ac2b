/*
 * Reads and saves the whole list of rates of one stay or one room, optionally limited to one
 * label. Both requests find their rates through timelineOf, which also checks the user's rights.
 * Saving replaces the list: sent rates are updated or inserted, and stored ones that weren't sent
 * are removed. The writing is handed as a callback to the services that adjust the charges of the
 * stays concerned.
 */
import type { Rate } from '../../../src/app/rates/rate.model.ts';
import { atNoon } from '../../platform/days.ts';
import { demand, type Call } from '../../platform/endpoint.ts';
import { field } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { anyCompanies, companies, ownCompanies } from '../companies/companies.service.ts';
import { priceTypeName, rateTypeName } from '../core/rate-types.service.ts';
import { changeAgreedPrices } from '../invoices/changed-stays/agreed-prices.service.ts';
import { changePrices } from '../invoices/changed-stays/changed-rates.service.ts';
import { namingUnbilled } from '../invoices/room-billing/room-schedules.service.ts';
import { ownLabels } from '../labels/labels.service.ts';
import { settleOverlaps } from '../rates/overlaps.service.ts';
import { rates, type StoredRate } from '../rates/rates.service.ts';
import { demandUnlimitedUser } from '../record-views/record-view.service.ts';
import { announceChange } from '../records/announce.service.ts';
import {
  anyContacts,
  anyStays,
  contactName,
  linkableContacts,
  linkableStays,
  stays,
  staysToCome,
} from '../records/records.service.ts';
import { ownRooms } from '../rooms/rooms.service.ts';
import { checkBilling, checkTimeFrame, presetFields, priceField, timeFrame } from './rate-fields.ts';

/**
 * All three are optional here, as timelineOf demands a stay or a room itself.
 */
const context = {
  stayId: field.idOf(linkableStays).optional().sentAs('customerguestinstanceId'),
  roomId: field.idOf(ownRooms).optional().sentAs('customertabletId'),
  tagId: field.idOf(ownLabels).optional(),
};

/**
 * Company, payor and record are read with the `any` fields here. Which of them may be chosen is
 * decided in checkNamed, which knows the values that the timeline already holds.
 */
const sentRate = {
  rateId: field.id().optional(),
  ...presetFields,
  ...timeFrame,
  price: priceField(),
  companyId: field.idOf(anyCompanies).optional().titled('Company'),
  payorId: field.idOf(anyContacts).optional().titled('Payor'),
  assignedguestinstanceId: field.idOf(anyStays).optional().titled('Assigned Record'),
};

/** This field is required, because a missing list would look like an empty one, which deletes all rates. */
const sentRates = field
  .list(sentRate, 1000)
  .ifSent()
  .must('sent', (list) => list);

type Named = Pick<StoredRate, 'companyId' | 'payorId' | 'assignedguestinstanceId'>;

const keepers = ['invoices', 'manage', 'admin'] as const;

/** Requests about all rates of a stay or a room. */
export function addTimelines(server: Server): void {
  const { store } = server;
  server.post('/invoices/getRates', keepers, context, (call) =>
    timelineOf(call).held.map((rate) => listed(store, rate)),
  );

  server.post('/invoices/saveRates', keepers, { ...context, rates: sentRates }, (call) => {
    const { stayId, roomId } = call.sent;
    // Nothing is written here yet. The function must run inside changeAgreedPrices or
    // changePrices, so don't call it beforehand.
    const replace = () => replaceRates(call);
    // If both a stay and a room are sent, the stay wins, as in timelineOf.
    const stay = stays(store).get(stayId ?? 0);
    if (stay) {
      announceChange(server, [stay], { by: call.user });
      return namingUnbilled(call, [stay], () => changeAgreedPrices(server, call, stay, replace));
    }
    // A room's rates can affect several stays, so those to come in this room are determined before
    // the rates change.
    const concerned = staysToCome(call, [roomId]);
    return namingUnbilled(call, concerned, () => changePrices(server, call, concerned, replace));
  });
}

function replaceRates(call: Call<typeof context & { rates: typeof sentRates }>): Rate[] {
  const { store } = call;
  // This also checks the user's rights, so it must come before the first write below.
  const { owner, held } = timelineOf(call);
  // Holds the ids that no sent rate has claimed yet. `delete` is true only once for each held id,
  // so an unknown or repeated id leads to a new rate. If 5 and 6 are held and 5 and 9 are sent, 5
  // is updated, 9 is inserted under a new id, and 6 is removed.
  const left = new Set(held.map(({ id }) => id));
  const written = call.sent.rates!.map(({ rateId, ...rate }) => {
    checkTimeFrame(rate);
    checkNamed(call, rate, held);
    checkBilling(
      store,
      rate,
      held.find(({ id }) => id === rateId),
    );
    // A stored rate keeps the values that the timeline doesn't show: its label, its limits and its discount.
    if (rateId && left.delete(rateId)) return rates(store).update(rateId, rate);
    // `owner` comes after the sent fields and ties the new rate to the stay or room and label of
    // this request.
    return rates(store).insert({ ...rate, ...owner, customerId: call.customer.id });
  });
  for (const id of left) rates(store).remove(id);
  // Comes after the removals, so that a rate the user has just deleted can't clash with its
  // replacement. Without a mode, an overlap is refused and no rate is shortened.
  settleOverlaps(store, written);
  return written.map((rate) => listed(store, rate));
}

function checkNamed(asker: Asker, rate: Named, held: Named[]): void {
  // Collects the former values of all held rates, not just of the one with the same id, so a value
  // may also move to another rate of the timeline.
  const stored = (name: keyof Named) => held.map((former) => former[name]);
  ownCompanies.checkChoice(asker, rate.companyId, ...stored('companyId'));
  linkableContacts.checkChoice(asker, rate.payorId, ...stored('payorId'));
  linkableStays.checkChoice(asker, rate.assignedguestinstanceId, ...stored('assignedguestinstanceId'));
}

/** The rates of a label, or without a label all rates of the stay or room. */
function timelineOf(call: Call<typeof context>) {
  const { stayId, roomId, tagId } = call.sent;
  if (!stayId && !roomId) throw new Refusal(400, 'Choose a stay or a unit');
  // The rights in `keepers` don't suffice: a stay needs the right to invoices, a room an unlimited
  // user.
  if (stayId) demand(call.user, 'invoices');
  else demandUnlimitedUser(call);
  const all = stayId ? rates(call.store).by('stayId', stayId) : rates(call.store).by('roomId', roomId);
  // A rate belongs to a stay or to a room, so roomId is null for a stay. Without a tagId, `held`
  // includes labelled rates, and saving then removes those that aren't sent.
  return {
    owner: { stayId, roomId: stayId ? null : roomId, tagId },
    held: all.filter((rate) => !tagId || rate.tagId === tagId),
  };
}

/**
 * Turns a stored rate into the form that is sent, with names beside the ids. An empty name becomes
 * null.
 */
const listed = (store: Store, { id, roomId: _room, stayId: _stay, ...rate }: StoredRate): Rate => ({
  ...rate,
  rateId: id,
  startdate: atNoon(rate.startdate),
  enddate: atNoon(rate.enddate),
  ratetypename: rateTypeName(rate.ratetypeId),
  pricetypename: priceTypeName(rate.pricetypeId),
  companyName: companies(store).get(rate.companyId ?? 0)?.companyname ?? null,
  contactName: contactName(store, rate.payorId ?? null) || null,
  assignedRecord: contactName(store, stays(store).get(rate.assignedguestinstanceId ?? 0)?.contactId ?? null) || null,
});
